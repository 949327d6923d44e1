#pragma once

#include "discdesigner/rendering/DrawObject.h"

// Draws a page: backgrounds first, labels last, all else in its order. The picture has 32 bits a pixel and is clear
// where nothing is. Null when it was stopped, or there is no memory.
Kernel::CPtr<OrvanGDI::CLtBitmap> RenderPage(const std::vector<Kernel::CPtr<DrawObject>>& objects,
                                             const RendererInfo& info);
