#pragma once

#include "discdesigner/rendering/DrawObject.h"

// What lies over a chapter or a button while it is chosen on a disc: the border or frame of a picture, or a whole
// button, in one colour. A picture of a page that is clear everywhere else.
Kernel::CPtr<OrvanGDI::CLtBitmap> RenderHighlight(const DrawObject& chosen, RendererInfo info, COLORREF colour,
                                                  int opacity);
