#pragma once

// From the values of a page to what is drawn on it.

#include "discdesigner/rendering/DrawObject.h"
#include "discdesigner/templates/XmlPage.h"

class XmlLayout;

struct PageChapter {
    CString text;
    OrvanAV::CTPos posterFrame;
    std::optional<PlayingChapter> playing = {}; // instead, where chapters move
};

// What a page shows besides its own values.
struct PageContent {
    std::vector<PageChapter> chapters; // for the places of its layout, in their order
    bool showChapters = true;          // their pictures; the names stay
    bool isOnlyPage = false;           // one or two pictures are larger then
    double seconds = 0;                // since the page came up, for what moves behind it
};

const XmlLayout* GetLayout(const XmlPage& page); // for the format of the disc; null without

// From the lowest to the highest: the background, pictures of chapters, their names, buttons, the title. Pictures,
// names and buttons have the IDs of their places in the layout. Places without a chapter are there too, unless there is
// none at all. Without a layout there is only the background.
std::vector<Kernel::CPtr<DrawObject>> CreateDrawObjects(const XmlPage& page, const PageContent& content);
// The sizes of texts that suit a page: those of its layout, but a long title is smaller.
struct TextSizes {
    int title, label;
};
TextSizes GetFittingSizes(const XmlPage& page);
// The page has changed: texts of its usual sizes (`before`) get the new ones. Those that the user has sized stay.
void FitTexts(XmlPage& page, const TextSizes& before);
void FitTexts(XmlPage& page); // all follow
void SetTitleText(XmlPage& page, const CString& text);
// On discs of another shape layouts have other sizes. All texts change in that measure, or names would run together.
void ScaleTexts(XmlPage& page, const DocSize& before); // for which it was made
DocSize GuessDisc(const XmlPage& page);                // that is

// How they are drawn, but for the size of the picture. It shows nothing when the layout does not suit the disc.
RendererInfo GetRendererInfo(const XmlPage& page);
