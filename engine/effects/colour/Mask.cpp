#include "engine/effects/colour/Mask.h"

#include "engine/effects/RowOps.h"

namespace OrvanAV::Effects {

namespace {

ENTER_EFFECT(CMaskParams)

PIXEL_LOOP void LookUpLuminance(DWORD* pixels, int count, const DWORD* table) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        pixels[i] = table[Luminance(WithoutHiddenColours(pixels[i]))];
    }
}

class CMaskOp : public CRowOp {
public:
    CMaskOp() { Set({}); }
    void Set(const CMaskParams& params) {
        m_channel = params.GetChannel();
        const double ramp = std::max(params.GetHighIn() - params.GetLowIn(), 1e-10);
        for (int i = 0; i < 256; ++i) {
            const double value = (params.GetInvert() ? 255 - i : i) / 255.0;
            const double part = std::clamp((value - params.GetLowIn()) / ramp, 0.0, 1.0);
            const double opacity = TweenNumber(params.GetLowOut(), params.GetHighOut(), part);
            m_pixels[i] = MakePixel(255, 255, 255, static_cast<DWORD>(RoundHalfUp(opacity * 255)));
        }
    }

private:
    CmdResult ExecuteInPlace(INPLACESTRUCT& work) override {
        return AddAlpha(work, m_threadCount) ? CRowOp::ExecuteInPlace(work) : CmdFailed;
    }
    void MapRow(DWORD* pixels, int count) const override {
        if (m_channel == Channel::Luminance) {
            return LookUpLuminance(pixels, count, m_pixels);
        }
        constexpr int Shifts[] = {0, 16, 8, 0, 24};
        const int shift = Shifts[static_cast<int>(m_channel)];
        for (int i = 0; i < count; ++i) {
            pixels[i] = m_pixels[WithoutHiddenColours(pixels[i]) >> shift & 255];
        }
    }

    Channel m_channel;
    DWORD m_pixels[256];
};

} // namespace

CParamsTarget* CMaskParams::CreateTarget() const {
    return new CMaskOp;
}
bool CMaskParams::SetIntoTarget(CParamsTarget* target) const {
    return SetInto<CMaskOp>(target, *this);
}

} // namespace OrvanAV::Effects
