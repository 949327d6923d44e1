#include "engine/effects/filters/FilterOp.h"
#include "engine/effects/filters/FilterParams.h"
#include "platform/raster/Blend.h"
#include "platform/raster/MemoryBitmap.h"

#include <array>

namespace OrvanAV::Effects {

// What is left of a rectangle without another one.
static std::array<CRect, 4> GetBands(const CRect& outer, const CRect& without) {
    const CRect hole = without & outer;
    if (hole.IsRectEmpty()) {
        return {outer};
    }
    return {CRect(outer.left, outer.top, outer.right, hole.top), CRect(outer.left, hole.top, hole.left, hole.bottom),
            CRect(hole.right, hole.top, outer.right, hole.bottom),
            CRect(outer.left, hole.bottom, outer.right, outer.bottom)};
}

class CFrameOp : public TFilterOp<CFrameParams> {
    CmdResult ExecuteInPlace(INPLACESTRUCT& work) override {
        const CPoint origin = work.bitmapRect.TopLeft();
        if ((work.requestedRect & work.frameRect) != work.requestedRect) { // the bitmap holds anything beside it
            const Kernel::CPtr<CBitmap> picture = work.bitmap;
            work.bitmap = MakeBitmapBeside(*picture, picture->Size(), PixelFormat::Bgra32);
            if (!work.bitmap) {
                return CmdFailed;
            }
            const CRect part = work.frameRect - origin;
            work.bitmap->Clear(0);
            work.bitmap->BitBlt(part.left, part.top, part.Width(), part.Height(), *picture, part.left, part.top);
        }
        const CRect frame = m_params.GetScaledProjectRect();
        CRasterMemoryBitmap dot(1, 1, 32);
        dot.Clear(m_params.GetARGB());
        for (const CRect& band : GetBands(frame & work.requestedRect, m_params.GetFrameRect().GetMappedRect(frame))) {
            if (!band.IsRectEmpty()) {
                BlendPicture(*work.bitmap, band - origin, dot, dot.GetClipRect(),
                             O2DLtGeneral::FromTo(band - origin, dot.GetClipRect()), ResampleOption::Nearest);
            }
        }
        return CmdDone;
    }
};
ENTER_FILTER(CFrameParams, CFrameOp)

void CFrameParams::Serialize(CArchive& archive) { // without the record of its base
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    OCFF::Serialize(archive, m_colour);
    m_frameRect.Serialize(archive);
}

CFrameParams* CFrameParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CFrameParams*>(other);
    if (!to) {
        return nullptr;
    }
    auto* const between = new CFrameParams;
    between->m_colour = TweenColour(progress, m_colour, to->m_colour);
    for (const auto side : {&O2DDblRect::left, &O2DDblRect::top, &O2DDblRect::right, &O2DDblRect::bottom}) {
        between->m_frameRect.*side = TweenNumber(m_frameRect.*side, to->m_frameRect.*side, progress);
    }
    return between;
}

bool CFrameParams::IsEqual(const CParams& other) const {
    const auto* const frame = dynamic_cast<const CFrameParams*>(&other);
    return frame && frame->m_frameRect == m_frameRect && frame->m_colour == m_colour;
}

} // namespace OrvanAV::Effects
