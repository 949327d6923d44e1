#pragma once

// What the user does to the design as a whole. Each command changes the document and tells the views. DesignHistory
// takes it back.

#include "discdesigner/design/BurnDoc.h"

void CmdSetActivePage(BurnDoc& document, int index);
void CmdReflowPages(BurnDoc& document, const CString& layout = {}); // see BurnDoc::ReflowPages
void CmdBurnDocSize(BurnDoc& document, const DocSize& docSize);

void CmdSetChapterPoints(BurnDoc& document, const std::vector<ChapterPoint>& points);
void CmdChapterPoint(BurnDoc& document, int number, const ChapterPoint& changed); // its name, picture or end
void CmdIntroChapter(BurnDoc& document, bool on); // the first chapter plays before the menu
void CmdShowChapters(BurnDoc& document, bool on); // with pictures

void CmdSetUserBackgrounds(BurnDoc& document, const std::vector<CString>& paths);
void CmdGlobalXmlApply(BurnDoc& document, bool on); // does what is chosen for a page go to all?
