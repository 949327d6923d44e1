#include "engine/video/LinComb.h"

#include "engine/video/PixelKernels.h"
#include "platform/base/Archive.h"

#include <algorithm>

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CLinComb, CVideoCmd)

void CLinComb::CopyFrom(const CCmd& other) {
    if (const auto* const sum = dynamic_cast<const CLinComb*>(&other)) {
        CVideoCmd::CopyFrom(other);
        m_weights = sum->m_weights;
    }
}

void CLinComb::Serialize(CArchive& archive) {
    archive << std::int32_t{10};
    CVideoCmd::Serialize(archive);
    archive << static_cast<std::int32_t>(m_weights.size());
    for (const double weight : m_weights) {
        archive << weight + 0.0; // 0 has no sign
    }
}

// Opaque only when every picture fills the sum.
PixelFormat CLinComb::GetSumFormat(const CRect& sum) const {
    PixelFormat format = PixelFormat::Bgr24;
    for (int i = 0; i < GetInputCount(); ++i) {
        const CVideoFrame& frame = *GetInputFrame(i);
        const PixelFormat own = frame.GetBitmap()->GetPixelFormat();
        if (IsDrawnWithAlpha(own) || (frame.GetLogicalRect() & sum) != sum) {
            return PixelFormat::Bgra32;
        }
        format = std::max(format, own);
    }
    return format;
}

CmdResult CLinComb::Execute() {
    CRect all;
    for (int i = 0; i < GetInputCount(); ++i) {
        if (!GetInputFrame(i)) {
            return CmdFailed;
        }
        all |= GetInputFrame(i)->GetLogicalRect();
    }
    if (IsIdentity()) {
        return Deliver(0, GetInputFrame(0));
    }
    const CRect sum = ClipToOutputRect(all, 0);
    if (sum.IsRectEmpty()) {
        return Deliver(0, CreateEmptyFrame());
    }
    Kernel::CPtr<CBitmap> bitmap;
    if (!GetBitmapAllocator()->CreateBitmapConstrained(bitmap, sum.Width(), sum.Height(), GetSumFormat(sum), false,
                                                       1)) {
        return CmdFailed;
    }
    std::vector<WeightedPicture> pictures;
    for (int i = 0; i < GetInputCount(); ++i) {
        const CVideoFrame& frame = *GetInputFrame(i);
        const CRect shown = frame.GetLogicalRect() & sum;
        if (!shown.IsRectEmpty()) {
            pictures.push_back({frame.GetBitmap()->GetPixels().Part(frame.ToBitmap(shown)),
                                (shown - sum.TopLeft()).TopLeft(), m_weights[static_cast<std::size_t>(i)]});
        }
    }
    SumPictures(bitmap->GetSurface(), pictures);
    const Kernel::CPtr<CVideoFrame> output(new CVideoFrame);
    output->SetBitmap(bitmap);
    output->SetLogicalRect(sum);
    output->SetValidRect(CRect(CPoint(), sum.Size()));
    output->SetFieldInfo(GetInputFrame(0)->GetFieldInfo());
    return Deliver(0, output);
}

} // namespace OrvanAV::Cmd::Video
