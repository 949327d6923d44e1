#include "engine/effects/filters/FilterOp.h"
#include "engine/effects/filters/FilterParams.h"

namespace OrvanAV::Effects {

class CNoiseOp : public TFilterOp<CNoiseParams> {
    CmdResult ExecuteInPlace(INPLACESTRUCT& work) override {
        const CRect area = work.requestedRect &= work.frameRect;
        if (!GiveFourBytes(work.bitmap)) {
            return CmdFailed;
        }
        const PlacedPixels picture = ToWrite(*work.bitmap, work.bitmapRect);
        const Grain grain{m_params.GetScaledProjectRect().Size(),
                          m_params.GetSeed() + static_cast<std::uint32_t>(m_params.GetObjectTime().GetMilliseconds()),
                          RoundWithin(m_params.GetPercentage(), 1 << 20) * 256 / 100, m_params.GetGrainSize()};
        ForRows(m_threadCount, area.Height(), [&](int row) {
            grain.AddTo(picture.At(area.left, area.top + row), {area.left, area.top + row}, area.Width());
        });
        return CmdDone;
    }
};
ENTER_FILTER(CNoiseParams, CNoiseOp)

void CNoiseParams::SetPercentage(double percentage) {
    m_Percentage.Set(RoundWithin(percentage, INT_MAX));
}

CNoiseParams* CNoiseParams::TweenParams(double progress, const CParams* other) const {
    auto* const between = static_cast<CNoiseParams*>(WithSettings::TweenParams(progress, other));
    if (between) {
        between->SetSeed(GetSeed());
    }
    return between;
}

} // namespace OrvanAV::Effects
