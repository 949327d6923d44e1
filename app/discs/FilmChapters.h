#pragma once

// The chapters of the open film, which are markers there, as the disc library has them.

#include "app/document/KestravaDoc.h"
#include "discdesigner/design/ChapterPoint.h"

std::vector<ChapterPoint> GetChapterPoints(CKestravaDoc& document);
// Makes these the chapters of the film: markers are added, changed and deleted.
void SetChapterPoints(CCmdSession& session, CKestravaDoc& document, const std::vector<ChapterPoint>& points);
