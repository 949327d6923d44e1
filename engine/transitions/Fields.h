#pragma once

// Masks from formulas. A field gives each place on the stage its share of the second image, from 0 to 1. Written
// without branches, it is worked out for eight pixels at once.

#include "engine/transitions/Stage.h"
#include "platform/kernel/Processor.h"

namespace OrvanAV::Compositors {

inline float Saturate(float share) {
    share = share > 0 ? share : 0;
    return share < 1 ? share : 1;
}

template<class Field>
PIXEL_LOOP void FillShares(BYTE* shares, int first, int count, float atZero, float step, float y, const Field field) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        shares[i] = static_cast<BYTE>(static_cast<int>(field(atZero + step * float(first + i), y) * 255 + 0.5f));
    }
}

template<class Field>
Mask MaskOf(const Stage& stage, const Field& field) {
    return [field, m = stage.ToPixels().GetInverse().GetMatrix()](const Run& run, BYTE* shares) {
        FillShares(shares, run.left, run.Count(), float(m.M11 / 2 + m.M13), float(m.M11),
                   float(m.M22 * (run.y + 0.5) + m.M23), field);
    };
}

// An edge on its way from 0 to 1. The way is made longer by the feather, so that the edge begins and ends out of sight.
class Sweep {
public:
    Sweep(double progress, double featherPercent)
        : m_feather(float(featherPercent / 100)), m_middle(float(progress) * (1 + m_feather) - m_feather / 2) {}

    // The share at a place of the way. Without a feather, the edge is as soft as a pixel there is long.
    float operator()(float place, float pixel) const {
        return Saturate((m_middle - place) / (m_feather > pixel ? m_feather : pixel) + 0.5f);
    }

private:
    float m_feather, m_middle;
};

} // namespace OrvanAV::Compositors
