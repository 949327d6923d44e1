#pragma once

// What the program and the disc designer tell each other: the film's chapters, the format of the disc, the design of
// its menus, and what the user may do.

#include "discdesigner/design/BurnPrefs.h"
#include "discdesigner/design/ChapterPoint.h"
#include "discdesigner/templates/DocSize.h"
#include "platform/drawing/Bitmap.h"

#include <algorithm>

// What the text of the disc's settings has.
struct BurnInfoStreamInfo {
    BurnInfoStreamInfo() = default;
    explicit BurnInfoStreamInfo(const CString& xml); // nothing, when it is no such text

    std::optional<bool> showChapters;
    std::optional<bool> introChapter;
    std::optional<DocSize> docSize;
    std::optional<bool> docSizeIsChosen;
    std::optional<CString> label;

    friend bool operator==(const BurnInfoStreamInfo&, const BurnInfoStreamInfo&) = default;
};

struct BurnInfo {
    enum Functionality : DWORD {
        WriteDisc = 0x1,
        MenuDesign = 0x2, // the designer's window is shown; without it one of the next but one does its work and ends
        WriteDiscImage = 0x4,
        StartWriteDisc = 0x8,
        StartWriteFolder = 0x10,
        StartWriteDiscImage = 0x20,
        DiscSettings = 0x40,
        ChapterEndAction = 0x80,
        WriteDVDOrVCD = 0x100 // the user can leave for the program's own export to a disc
    };

    const std::vector<ChapterPoint>& GetChapterPoints() const { return m_chapterPoints; } // by position
    void SetChapterPoints(std::vector<ChapterPoint> points) {
        std::ranges::stable_sort(points, {}, &ChapterPoint::position);
        m_chapterPoints = std::move(points);
    }
    void StreamXml(const BurnInfoStreamInfo& settings); // takes over what there is
    void SaveXmlStream();                               // the text of the disc's settings

    // The first chapter plays before the menu, and has no button there. Only DVDs can.
    bool HasIntro() const { return introChapter && useMenus && burnDocSize.IsDVD(); }

    DWORD availableFunctionality = WriteDisc | MenuDesign | WriteDiscImage | DiscSettings | ChapterEndAction;
    bool showChapters = true; // the menus have pictures of them
    bool introChapter = false;
    bool useMaximumPageCount = false;
    int maximumPageCount = 1;
    CRect initialFramePos;
    DocSize burnDocSize;
    std::optional<DocSize> chosenDocSize; // by the user, for the menu; else it follows from the film
    BurnPrefs prefs;
    CString proposedLabel;                         // the film's name, for a disc that the user hasn't named
    CString filmName;                              // the title of a new menu; empty: it has not been saved yet
    CString xmlContentStream;                      // the design of the menus
    Kernel::CPtr<OrvanGDI::CBitmap> thumbnails[2]; // of a design that has changed, 4:3 and 16:9
    CString xmlBurnInfoStream;                     // the settings of the disc
    OrvanAV::CTPos endTime;                        // of the film
    bool offersVCD = true;                         // with WriteDVDOrVCD: the program can write both
    bool useMenus = true;
    bool loopPlayback = true; // of a disc without menus

private:
    std::vector<ChapterPoint> m_chapterPoints;
};
