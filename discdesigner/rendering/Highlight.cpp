#include "discdesigner/rendering/Highlight.h"

#include "discdesigner/rendering/DrawObjects.h"
#include "discdesigner/rendering/Renderer.h"

namespace {

Kernel::CPtr<DrawObject> MakeBox(const LabelDrawObject& label) {
    const O2DDblQuad around = GetQuadsOfWord(label).border;
    const Kernel::CPtr<QSDrawObject> box = new QSDrawObject(XmlQuickShapeItem());
    box->SetQuickShape(0);
    box->SetDim({static_cast<int>(around.GetWidth()), static_cast<int>(around.GetHeight())});
    box->SetRotate(label.GetRotate());
    box->SetTranslate(O2DLtTranslate(around.GetMidPoint()));
    const Kernel::CPtr<OrvanGDI::CLtBitmap> solid = new OrvanGDI::CLtBitmap(1, 1, 32);
    solid->Clear(0xFF000000);
    box->SetPicture(solid);
    return box;
}

} // namespace

// Without what shines around it.
Kernel::CPtr<DrawObject> MakeLit(const DrawObject& chosen, int leastBorder) {
    Kernel::CPtr<DrawObject> lit;
    if (const auto* const shape = dynamic_cast<const QSDrawObject*>(&chosen)) {
        const Kernel::CPtr<QSDrawObject> copy = new QSDrawObject(*shape);
        copy->SetBorderWidth(std::max(copy->GetBorderWidthL(), leastBorder * MenuUnits::PerPixel));
        copy->SetBorderOpacity({});
        lit = copy;
    } else if (const auto* const frame = dynamic_cast<const ImageDrawObject*>(&chosen)) {
        lit = new ImageDrawObject(*frame);
    } else if (const auto* const button = dynamic_cast<const ButtonDrawObject*>(&chosen)) {
        const Kernel::CPtr<ButtonDrawObject> copy = new ButtonDrawObject(*button);
        copy->SetUseMask(true);
        lit = copy;
    } else if (const auto* const label = dynamic_cast<const LabelDrawObject*>(&chosen)) {
        lit = MakeBox(*label);
    }
    if (lit) {
        lit->SetLayerEffects({});
        lit->SetVisible(true);
    }
    return lit;
}

Kernel::CPtr<OrvanGDI::CLtBitmap> RenderHighlight(const DrawObject& chosen, RendererInfo info,
                                                  const HighlightLook& look) {
    const Kernel::CPtr<DrawObject> lit = MakeLit(chosen, look.leastBorder);
    if (!lit) {
        return nullptr;
    }
    info.posterFrames = nullptr; // what is left then is the border
    const Kernel::CPtr<OrvanGDI::CLtBitmap> highlight = RenderPage({lit}, info);
    for (int y = 0; highlight && y < highlight->Height(); ++y) {
        BYTE* pixel = highlight->GetBits() + static_cast<std::ptrdiff_t>(y) * highlight->Width() * 4;
        for (int x = 0; x < highlight->Width(); ++x, pixel += 4) {
            pixel[0] = GetBValue(look.colour);
            pixel[1] = GetGValue(look.colour);
            pixel[2] = GetRValue(look.colour);
            pixel[3] = static_cast<BYTE>(pixel[3] * look.opacity / 255);
        }
    }
    return highlight;
}
