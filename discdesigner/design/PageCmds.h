#pragma once

// What the user does to a page, or to all that a choice goes to.

#include "discdesigner/design/BurnDoc.h"
#include "discdesigner/design/PageParts.h"
#include "discdesigner/templates/MenuUnits.h"

#include <functional>

// All pages, also those that wait behind the ones in use, or only the active one: as the user wants it.
std::vector<Page*> GetTargetPages(const BurnDoc& document);

// What was chosen in a gallery.
void CmdPageApplyXml(BurnDoc& document, PagePart part, const XmlObject& object);

constexpr int LeastPointSize = 6 * MenuUnits::PerPoint, MostPointSize = 288 * MenuUnits::PerPoint;
void CmdPageTitleText(BurnDoc& document, const CString& text);
// Changes the style of titles or labels. The rest of each page's own style stays.
void CmdPageTextAtts(BurnDoc& document, PagePart part, const std::function<void(PageLook::Text&)>& change);

// What a page shows, plays and moves besides what its template says.
struct PageSetup {
    CString ownBackground; // a path; empty: one of the program's
    bool animateBackground = false, animateChapters = false;
    XmlPage::MusicUsage musicUsage = XmlPage::None;
    CString music; // a path
    int loopSeconds = 15;
};
void CmdPageSetup(BurnDoc& document, const PageSetup& setup, bool forAllPages);

void CmdPageSetSelection(BurnDoc& document, Page& page, const PageSelection& selection);

// --- Dragging: the page itself follows the mouse ---
// Changes a page from what it was before: an element, which lay there, is moved, turned and sized by a transform of the
// page. The name of a chapter goes along with its picture, and stays as near to that. Texts get another point size,
// buttons are only moved.
void TransformElement(const BurnDoc& document, Page& page, const XmlPage& before,
                      const PageDrawObjectPositions& positions, const PageElement& element, const O2DLtGeneral& change);
// It has ended. What was dragged out of the page comes back as far as one needs to take hold of it. Other pages with
// this layout may follow.
void CmdPageTransform(BurnDoc& document, Page& page, const PageElement& element);

// On a disc of another shape: what was moved to one side of a wide menu would lie beside a narrow one, where nobody
// finds it, and the pages and chapters behind it.
void KeepAllWithinReach(const BurnDoc& document);

// Lies something that is selected elsewhere than the layout has it, or in another size? Then it can go back.
bool HasMovedSelection(const BurnDoc& document, const Page& page);
void CmdPageResetPlaces(BurnDoc& document, Page& page);
