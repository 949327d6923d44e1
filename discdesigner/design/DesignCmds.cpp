#include "discdesigner/design/DesignCmds.h"

#include "discdesigner/design/PageCmds.h"
#include "discdesigner/templates/MenuResources.h"

void CmdSetActivePage(BurnDoc& document, int index) {
    document.SetActivePage(index);
    document.Tell(Hint(Hint::ActivePage, document.GetActivePage()));
}

void CmdReflowPages(BurnDoc& document, const CString& layout) {
    document.ReflowPages(layout);
    document.Tell(Hint(Hint::Pages));
}

void CmdBurnDocSize(BurnDoc& document, const DocSize& docSize) {
    const DocSize before = std::exchange(document.GetInfo().burnDocSize, docSize);
    document.GetInfo().chosenDocSize = docSize;
    if (document.GetNumChapters() == 0) { // only an intro is left
        document.GetInfo().introChapter = false;
    }
    MenuResources::Get()->SetDocSize(docSize);
    for (int i = 0; i < document.GetNumAllPages(); ++i) {
        ScaleTexts(*document.GetPage(i), before);
    }
    document.SetModifiedFlag();
    document.ReflowPages(); // layouts may have other places for this format
    KeepAllWithinReach(document);
    document.Tell(Hint(Hint::BurnDocSize));
}

void CmdSetChapterPoints(BurnDoc& document, const std::vector<ChapterPoint>& points) {
    document.SetChapterPoints(document.AddMissingChapter(points));
    document.SetModifiedFlag();
    CmdReflowPages(document);
}

void CmdChapterPoint(BurnDoc& document, int number, const ChapterPoint& changed) {
    const ChapterPoint* const chapter = document.GetChapterPoint(number);
    if (!chapter || *chapter == changed) {
        return;
    }
    const bool sameName = chapter->text == changed.text;
    document.SetChapterPoint(number, changed);
    document.SetModifiedFlag();
    document.Tell(Hint(sameName ? Hint::Posters : Hint::Labels, document.GetChapterPointPage(number)));
}

void CmdIntroChapter(BurnDoc& document, bool on) {
    document.GetInfo().introChapter = on;
    document.SetModifiedFlag();
    CmdReflowPages(document);
}

void CmdShowChapters(BurnDoc& document, bool on) {
    document.GetInfo().showChapters = on;
    KeepAllWithinReach(document); // the names have other places then
    document.SetModifiedFlag();
    document.Tell(Hint(Hint::Posters));
}

void CmdSetUserBackgrounds(BurnDoc& document, const std::vector<CString>& paths) {
    document.SetUserBackgrounds(paths);
    document.SetModifiedFlag();
    document.Tell(Hint(Hint::UserBackgrounds));
}

void CmdGlobalXmlApply(BurnDoc& document, bool on) {
    document.GetInfo().prefs.globalXmlPageApply = on;
    document.Tell(Hint(Hint::GlobalApply));
}
