#pragma once

// The menu as a disc player shows it: which button is chosen, and what the keys of a remote control do.

#include "discdesigner/design/PageElements.h"
#include "discdesigner/templates/XmlPage.h"
#include "engine/foundation/TimeRange.h"

class BurnDoc;

struct PagePreviewConfig {
    enum Mode { Off, Intro, Menu, Chapter }; // the intro or a chapter of the film plays
    Mode mode = Off;
    int page = 0;
    int chapter = -1;
    PageElement chosen = {}; // on that page

    friend bool operator==(const PagePreviewConfig&, const PagePreviewConfig&) = default;
};

enum class RemoteKey { Up, Down, Left, Right, Enter, Menu };

// The colour over a chosen button. It is thinner over buttons that are only a name, so that this can be read.
XmlPage::Highlight GetHighlight(const BurnDoc& document, const XmlPage& page);
// What lights up on the page while one is chosen; see Highlight.h. Null: nothing does.
Kernel::CPtr<OrvanGDI::CLtBitmap> RenderChosen(const BurnDoc& document,
                                               const std::vector<Kernel::CPtr<DrawObject>>& objects,
                                               const PageElement& chosen, const RendererInfo& info,
                                               const XmlPage::Highlight& highlight);

PagePreviewConfig StartMenu(const BurnDoc& document);
PagePreviewConfig PressKey(const BurnDoc& document, const PagePreviewConfig& now, RemoteKey key);
// What happens when the film has reached the end of what was chosen.
PagePreviewConfig EndPlaying(const BurnDoc& document, const PagePreviewConfig& now);
// The part of the film that plays. A chapter may go on into the next ones.
OrvanAV::CTRange GetPlayedRange(const BurnDoc& document, const PagePreviewConfig& now);
