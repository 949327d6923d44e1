#include "engine/transitions/Stage.h"

namespace OrvanAV::Compositors {

namespace {

Picture GetPicture(const CVideoFrame& frame) {
    const CRect& rect = frame.GetLogicalRect();
    return rect.IsRectEmpty() ? Picture() : Picture{frame.GetBitmap()->GetPixels().Part(frame.GetValidRect()), rect};
}

class CDrawnOp : public CCompositorOp {
public:
    CmdResult Apply(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& frameA, CVideoFrame& frameB,
                    CBitmapAllocator* allocator, const CRect& rect) override {
        Kernel::CPtr<CBitmap> bitmap;
        if (!m_params || !allocator->CreateBitmap(bitmap, rect.Width(), rect.Height(), PixelFormat::Bgra32, false, 1)) {
            return CmdFailed;
        }
        if (!rect.IsRectEmpty() && Paint(Draw(frameA, frameB), bitmap->GetSurface(), rect.TopLeft())) {
            bitmap->SetPixelFormat(PixelFormat::Bgr32); // nobody needs to blend it
        }
        output = new CVideoFrame;
        output->SetBitmap(bitmap);
        output->SetLogicalRect(rect);
        output->SetValidRect(CRect(CPoint(), rect.Size()));
        return CmdDone;
    }

    Kernel::CPtr<const CDrawnParams> m_params;

private:
    Image Draw(const CVideoFrame& frameA, const CVideoFrame& frameB) const {
        const CRect frame = m_params->GetScaledProjectRect();
        const double x = m_params->GetProjectSize().cx / 2.0, y = m_params->GetProjectSize().cy / 2.0;
        const Stage stage{m_params->GetProgress(), GetPicture(frameA).Within(frame), GetPicture(frameB).Within(frame),
                          O2DDblRect(-x, -y, x, y), frame};
        return stage.progress >= 1 ? stage.b : stage.progress > 0 ? m_params->Draw(stage) : stage.a;
    }
};

} // namespace

CParamsTarget* CDrawnParams::CreateTarget() const {
    return new CDrawnOp;
}

bool CDrawnParams::SetIntoTarget(CParamsTarget* target) const {
    auto* const operation = dynamic_cast<CDrawnOp*>(target);
    if (operation) {
        operation->m_params = static_cast<const CDrawnParams*>(Clone());
    }
    return operation != nullptr;
}

bool CDrawnParams::Transform(const O2DLtPlanar& offered, O2DLtPlanar& accepted) {
    constexpr double Largest = 3; // the whole frame is needed, also when most of it is zoomed out of sight
    const O2DLtPlanar all = GetTakenTransform() + offered;
    const auto suits = [](double factor, int length) { return factor * length >= 2 && factor <= Largest; };
    if (!all.IsScaleOrTranslate() || !suits(all.GetM11(), GetProjectSize().cx) ||
        !suits(all.GetM22(), GetProjectSize().cy)) {
        return false;
    }
    accepted = offered;
    return true;
}

} // namespace OrvanAV::Compositors
