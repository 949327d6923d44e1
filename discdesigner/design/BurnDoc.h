#pragma once

// What the designer works on: the chapters of the film and the pages of the menu. There are no pages yet.

#include "discdesigner/burning/BurnInfo.h"
#include "platform/windows/Document.h"

class Page;

class BurnDoc : public CDocument {
public:
    explicit BurnDoc(BurnInfo& info); // takes its chapters

    int GetNumPages() const { return 0; }
    Page* GetPage(int /*index*/) const { return nullptr; }

    // --- Chapters. Those that a disc can have are numbered from 0, after the one that plays before the menu: -1 ---
    void SetChapterPoints(std::vector<ChapterPoint> points);
    const std::vector<ChapterPoint>& GetChapterPoints() const { return m_chapterPoints; } // all
    int GetNumChapters() const;
    const ChapterPoint* GetChapterPoint(int number) const; // null when there is none
    std::optional<int> GetChapterAt(OrvanAV::CTPos position) const;

private:
    BurnInfo& m_info;
    std::vector<ChapterPoint> m_chapterPoints;
    std::vector<std::size_t> m_valid; // indices of those that a disc can have
};
