#pragma once

// What the designer works on: the chapters of the film, and the pages of the menu, over which they are spread in their
// order. Commands change it, and tell the views.

#include "discdesigner/design/BurnInfo.h"
#include "discdesigner/design/Hint.h"
#include "discdesigner/design/Page.h"
#include "discdesigner/design/PageDrawObjects.h"
#include "engine/foundation/TimeRange.h"
#include "platform/windows/Document.h"

#include <functional>

// All that the user changes in the designer, as it was at some time.
struct DesignState {
    std::vector<Kernel::CPtr<const Page>> pages; // copies
    int activePage = 0;
    std::vector<ChapterPoint> chapterPoints;
    std::vector<CString> userBackgrounds;
    DocSize burnDocSize;
    std::optional<DocSize> chosenDocSize;
    bool introChapter = false, showChapters = true;
};
bool operator==(const DesignState& a, const DesignState& b); // whichever page was shown

class BurnDoc : public CDocument {
public:
    explicit BurnDoc(BurnInfo& info); // edits the chapters and the design in `info`

    BurnInfo& GetInfo() const { return m_info; }
    void Tell(Hint hint) { UpdateAllViews(nullptr, Hint::Number, &hint); }

    // --- Pages. Behind those in use wait others that the user has changed ---
    int GetNumPages() const; // in use
    int GetNumAllPages() const { return static_cast<int>(m_pages.size()); }
    Page* GetPage(int index) const;       // null beyond the last of all
    int FindPage(const Page* page) const; // -1: none
    bool HasNextPage(const Page* page) const;
    bool HasPreviousPage(const Page* page) const { return FindPage(page) > 0; }
    // The page to which a button leads; one that leads nowhere is not shown.
    std::optional<int> GetTarget(const Page& page, XmlButton::Action button) const;

    int GetActivePageIndex() const { return m_activePage; } // -1: none
    Page* GetActivePage() const { return GetPage(m_activePage); }
    void SetActivePage(int index); // ignored when there is no such page

    // Makes as many as the chapters need: copies of the last one. Pages that nobody has changed go when they are not
    // needed. With the name of a layout, each page is about to get that one.
    void ReflowPages(const CString& layout = {});

    // --- What is seen ---
    // What is seen on a page: on one that is only proposed for a place, and on one of the menu.
    PageContent GetPageContent(int index, const XmlPage& page) const;
    PageContent GetPageContent(const Page& page) const { return GetPageContent(FindPage(&page), page); }
    // As it is on a disc, and so long after the page came up.
    PageContent GetDiscContent(const Page& page) const;
    PageContent GetPlayingContent(const Page& page, double seconds) const;
    std::vector<Kernel::CPtr<DrawObject>> GetDrawObjects(const Page& page) const {
        return CreateDrawObjects(page, GetPageContent(page));
    }
    bool IsMoving(const Page& page) const;
    PageDrawObjectPositions GetPositions(const Page& page) const {
        return PageDrawObjectPositions(GetDrawObjects(page));
    }
    RendererInfo GetRendererInfo(const Page& page) const;            // but for the size of the picture
    PosterFrames* GetPosterFrames() const { return m_posterFrames; } // null: chapters have no pictures
    void SetPosterFrames(PosterFrames* posters) { m_posterFrames = posters; }

    // --- Chapters. Those that a disc can have are numbered from 0, after the one that plays before the menu: -1 ---
    // Where those stand among these; the others are too short.
    std::vector<std::size_t> FindValidChapters(const std::vector<ChapterPoint>& points) const;
    // Menus only lead to chapters: what comes before the first one would be missing on the disc, and gets one.
    std::vector<ChapterPoint> AddMissingChapter(std::vector<ChapterPoint> points) const;
    void SetChapterPoints(std::vector<ChapterPoint> points);
    const std::vector<ChapterPoint>& GetChapterPoints() const { return m_chapterPoints; } // all
    int GetNumChapters() const;
    const ChapterPoint* GetChapterPoint(int number) const;         // null when there is none
    void SetChapterPoint(int number, const ChapterPoint& changed); // at the same position
    OrvanAV::CTRange GetChapterRange(int number) const;            // to the next one, or the film's end
    std::optional<int> GetChapterAt(OrvanAV::CTPos position) const;
    int GetFirstChapter(int page) const;          // the first chapter on this page, by number
    Page* GetChapterPointPage(int chapter) const; // null when none shows it

    // --- The user's own pictures, as paths ---
    const std::vector<CString>& GetUserBackgrounds() const { return m_userBackgrounds; }
    void SetUserBackgrounds(const std::vector<CString>& paths) { m_userBackgrounds = paths; }

    // --- Taking back ---
    DesignState GetState() const;
    void SetState(const DesignState& state, int activePage); // and tells the views
    int GetNumChanges() const { return m_numChanges; }       // since it was made

    // --- To and from the program ---
    bool LoadDesign(); // false: there is none
    void SaveDesign() { m_info.xmlContentStream = GetDesign(); }
    CString GetDesign() const; // as it is now
    // As it would be if the user had ended what is being typed on a page.
    void SaveOpenDesign(BurnInfo& info) const;
    std::function<void(BurnDoc&)> addTyped; // puts that into another design
    std::function<void()> onModified;
    void SetModifiedFlag(bool modified = true) override;
    bool SaveModified() override; // gives back the chapters, and the design if the user wants that

private:
    int GetNumPlaces(Page& page) const;

    BurnInfo& m_info;
    PosterFrames* m_posterFrames = nullptr;
    std::vector<Kernel::CPtr<Page>> m_pages;
    int m_activePage = -1;
    std::vector<ChapterPoint> m_chapterPoints;
    std::vector<std::size_t> m_valid; // indices of those that a disc can have
    std::vector<CString> m_userBackgrounds;
    int m_numChanges = 0;
};
