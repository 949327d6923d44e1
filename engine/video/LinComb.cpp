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

// Each addition stops at black and white. So that nothing is lost on the way, the sum of the weights stays between 0
// and 1 where it can.
std::vector<int> CLinComb::GetOrder() const {
    std::vector<int> left(m_weights.size()), order;
    for (std::size_t i = 0; i < left.size(); ++i) {
        left[i] = static_cast<int>(i);
    }
    for (double sum = 0; !left.empty(); sum += m_weights[static_cast<std::size_t>(order.back())]) {
        auto next = std::find_if(left.begin(), left.end(), [&](int i) {
            const double with = sum + m_weights[static_cast<std::size_t>(i)];
            return with >= 0 && with <= 1;
        });
        next = next == left.end() ? left.end() - 1 : next;
        order.push_back(*next);
        left.erase(next);
    }
    return order;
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
    if (!GetBitmapAllocator()->CreateBitmapConstrained(bitmap, sum.Width(), sum.Height(), GetSumFormat(sum), true, 1)) {
        return CmdFailed;
    }
    for (const int i : GetOrder()) {
        const CVideoFrame& frame = *GetInputFrame(i);
        const CRect shown = frame.GetLogicalRect() & sum;
        const CPoint at = frame.ToBitmap(shown).TopLeft();
        if (!shown.IsRectEmpty()) {
            AccumulateBitmapWeighted(*bitmap, shown.left - sum.left, shown.top - sum.top, shown.Width(), shown.Height(),
                                     *frame.GetBitmap(), m_weights[static_cast<std::size_t>(i)], at.x, at.y);
        }
    }
    const Kernel::CPtr<CVideoFrame> output(new CVideoFrame);
    output->SetBitmap(bitmap);
    output->SetLogicalRect(sum);
    output->SetValidRect(CRect(CPoint(), sum.Size()));
    output->SetFieldInfo(GetInputFrame(0)->GetFieldInfo());
    return Deliver(0, output);
}

} // namespace OrvanAV::Cmd::Video
