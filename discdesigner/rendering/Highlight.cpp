#include "discdesigner/rendering/Highlight.h"

#include "discdesigner/rendering/DrawObjects.h"
#include "discdesigner/rendering/Renderer.h"

namespace {

template<class Object>
bool CopyPlain(const DrawObject& chosen, Kernel::CPtr<DrawObject>& plain) {
    const auto* const object = dynamic_cast<const Object*>(&chosen);
    if (object) {
        plain = new Object(*object);
        plain->SetLayerEffects({});
    }
    return object != nullptr;
}

} // namespace

Kernel::CPtr<OrvanGDI::CLtBitmap> RenderHighlight(const DrawObject& chosen, RendererInfo info, COLORREF colour,
                                                  int opacity) {
    Kernel::CPtr<DrawObject> plain;
    if (!CopyPlain<QSDrawObject>(chosen, plain) && !CopyPlain<ButtonDrawObject>(chosen, plain) &&
        !CopyPlain<ImageDrawObject>(chosen, plain)) {
        return nullptr;
    }
    info.posterFrames = nullptr; // what is left then is the border
    const Kernel::CPtr<OrvanGDI::CLtBitmap> highlight = RenderPage({plain}, info);
    for (int y = 0; highlight && y < highlight->Height(); ++y) {
        BYTE* pixel = highlight->GetBits() + static_cast<std::ptrdiff_t>(y) * highlight->Width() * 4;
        for (int x = 0; x < highlight->Width(); ++x, pixel += 4) {
            pixel[0] = GetBValue(colour);
            pixel[1] = GetGValue(colour);
            pixel[2] = GetRValue(colour);
            pixel[3] = static_cast<BYTE>(pixel[3] * opacity / 255);
        }
    }
    return highlight;
}
