#pragma once

// Pages of a menu as a disc needs them.

#include "discdesigner/design/BurnDoc.h"

#include <functional>

struct RenderedMenuPage {
    Kernel::CPtr<OrvanGDI::CLtBitmap> picture; // in the pixels of the disc's frame
    Kernel::CPtr<OrvanGDI::CLtBitmap> mask;    // of the same size: blue where a chosen button lights up, else white
    struct Button {
        PageElement element;
        CRect area;
        std::array<int, 4> neighbours = {}; // in this list: where the keys up, down, left and right lead
    };
    std::vector<Button> buttons; // to chapters in their order, and to the pages before and behind
};

// Pictures of chapters that are still to come are grey: see PosterFrames::IsComplete.
RenderedMenuPage RenderMenuPage(const BurnDoc& document, const Page& page);
int CountMenuButtons(const BurnDoc& document, const Page& page);
// Draws a page of which something moves, as CDiscMenu wants it; empty: it stands still. The document must stay, and its
// chapters' pictures must be patient.
std::function<bool(double seconds, BYTE* pixels)> AnimateMenuPage(const BurnDoc& document, const Page& page);
