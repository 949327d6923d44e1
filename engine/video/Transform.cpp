#include "engine/video/Transform.h"

#include "engine/video/PixelKernels.h"
#include "platform/base/Archive.h"
#include "platform/media/ScaledPicture.h"
#include "platform/raster/Blend.h"

#include <cmath>

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CTransformCmd, CVideoEffectCmd)

void CTransformCmd::CopyFrom(const CCmd& other) {
    if (const auto* const transform = dynamic_cast<const CTransformCmd*>(&other)) {
        CVideoEffectCmd::CopyFrom(other);
        m_placement = transform->m_placement;
        m_encoder = transform->m_encoder;
    }
}

void CTransformCmd::Serialize(CArchive& archive) {
    archive << std::int32_t{11};
    m_placement.Serialize(archive);
    archive << std::int32_t{m_encoder.size.cx} << std::int32_t{m_encoder.kind};
}

CString CTransformCmd::GetName() const {
    const Kernel::CMatrix m = m_placement.transform.GetMatrix();
    CString name;
    name.Format(u"Transform (%.2f, %.2f, %.2f)\\n(%.2f, %.2f, %.2f)\\n(%.2f, %.2f, %.2f)", m.M11, m.M12, m.M13, m.M21,
                m.M22, m.M23, m.M31, m.M32, m.M33);
    return name;
}

double CTransformCmd::GetOwnCost() const {
    return GetOutputArea() * (m_placement.quality == ResampleOption::Nearest ? 2 : 5) + 80000;
}

CRect CTransformCmd::GetRequiredRect(const CRect& output) const {
    return m_placement.GetRequiredRect(GetPreConfigRect(*GetInputPin(0)), output);
}

// A whole picture of a file that only gets the encoder's size does without pixels. Null for all others.
std::shared_ptr<const DecodedPicture> CTransformCmd::ScaleForEncoder(const CVideoFrame& input) const {
    const std::shared_ptr<const DecodedPicture>& picture = input.GetBitmap()->GetPicture();
    const CRect whole({}, m_encoder.size);
    if (!picture || whole.IsRectEmpty() || whole != GetOutputRect(0) || !m_placement.clip.IsEmpty() ||
        !m_placement.transform.IsScaleOrTranslate() || m_placement.quality == ResampleOption::Nearest ||
        input.GetValidRect() != CRect({}, picture->GetSize())) {
        return nullptr;
    }
    const auto meets = [this](const CPoint& from, const CPoint& to) {
        const O2DDblPoint placed = m_placement.transform.ApplyTo(O2DDblPoint(from));
        return std::hypot(placed.x - to.x, placed.y - to.y) < 1e-3;
    };
    const CRect& logical = input.GetLogicalRect();
    return meets(logical.TopLeft(), whole.TopLeft()) && meets(logical.BottomRight(), whole.BottomRight())
               ? ScalePicture(*picture, m_encoder, 2 * m_placement.quality)
               : nullptr;
}

// Wholly covered, the output needs no alpha. A pixel at the border that is covered in part would become darker.
bool CTransformCmd::IsFilled(const CRect& placed, const CRect& picture) const {
    if (!m_placement.clip.IsEmpty() || !m_placement.transform.IsScaleOrTranslate()) {
        return false;
    }
    O2DDblRect covered = m_placement.transform.ApplyTo(O2DDblRect(picture));
    covered.NormalizeRect();
    constexpr double Rounding = 1e-3;
    covered.Inflate(Rounding, Rounding);
    return covered.left <= placed.left && covered.top <= placed.top && covered.right >= placed.right &&
           covered.bottom >= placed.bottom;
}

CmdResult CTransformCmd::ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) {
    const CRect logical = input.GetLogicalRect();
    const CRect placed = ClipToOutputRect(m_placement.GetPlacedRect(logical), 0);
    O2DLtPlanar back;
    if (placed.IsRectEmpty() || !m_placement.transform.GetInverse(back)) {
        output = CreateEmptyFrame();
        return output ? CmdDone : CmdFailed;
    }
    CPoint shift;
    if (m_placement.clip.IsEmpty() && m_placement.IsWholeShift(shift)) {
        return Shift(output, input, shift);
    }
    const bool isFilled = IsFilled(placed, logical);
    const PixelFormat format = isFilled ? input.GetBitmap()->GetPixelFormat() : PixelFormat::Bgra32;

    Kernel::CPtr<CBitmap> bitmap;
    if (!GetBitmapAllocator()->CreateBitmapConstrained(bitmap, placed.Width(), placed.Height(), format, false, 1)) {
        return CmdFailed;
    }
    const CRect area(CPoint(), placed.Size());
    if (const std::shared_ptr<const DecodedPicture> scaled = ScaleForEncoder(input)) {
        bitmap->SetPicture(scaled);
    } else {
        const O2DLtPlanar toSource =
            O2DLtTranslate(placed.TopLeft()) + back + O2DLtTranslate(input.ToBitmap(CRect()).TopLeft());
        O2DPolyDblPolygon clip = m_placement.clip;
        clip.Transform(O2DLtTranslate(-placed.TopLeft()));
        BlendPicture(*bitmap, area, *std::as_const(input).GetBitmap(), input.GetValidRect(), toSource,
                     m_placement.quality, BlendMode::Copy, 255, &clip, !isFilled);
    }
    output = new CVideoFrame;
    output->SetBitmap(bitmap);
    output->SetLogicalRect(placed);
    output->SetValidRect(area);
    return CmdDone;
}

CmdResult CTransformCmd::Shift(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input, const CPoint& by) const {
    const CRect placed = ClipToOutputRect(input.GetLogicalRect() + by, 0);
    const CRect pixels = input.ToBitmap(placed - by);
    if (input.GetUseCount() > 1) {
        output = ShareRect(input, placed, pixels);
    } else {
        output = &input;
        output->SetLogicalRect(placed);
        output->SetValidRect(pixels);
    }
    return CmdDone;
}

} // namespace OrvanAV::Cmd::Video
