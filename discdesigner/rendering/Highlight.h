#pragma once

#include "discdesigner/rendering/DrawObject.h"

// What lies over a chapter or a button while it is chosen on a disc: the border or frame of a picture, a whole button,
// or the box around a text, in one colour. A picture of a page that is clear everywhere else.
struct HighlightLook {
    COLORREF colour;
    int opacity;     // to 255
    int leastBorder; // in pixels of the page: televisions don't show thinner ones
};
Kernel::CPtr<OrvanGDI::CLtBitmap> RenderHighlight(const DrawObject& chosen, RendererInfo info,
                                                  const HighlightLook& look);

// Its shape alone, opaque, to be drawn without pictures of the film. Null: nothing lights up there.
Kernel::CPtr<DrawObject> MakeLit(const DrawObject& chosen, int leastBorder);
