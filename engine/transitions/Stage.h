#pragma once

// What the transitions that draw have in common: each gets a stage with both pictures, and answers an image.
//
// A picture is a sheet as large as the frame. Where it is transparent the tracks below show through, never the other
// picture; so nothing is left of A at the end, whatever B holds, and a missing side is simply an empty sheet.

#include "engine/transitions/CompositorParams.h"
#include "engine/transitions/Image.h"

namespace OrvanAV::Compositors {

// Places on the stage are square pixels of the film at its full size, counted from its middle, with y downwards.
struct Stage {
    double progress; // above 0 and below 1
    Picture a, b;
    O2DDblRect bounds; // of the frame
    CRect frame;       // the same in the pixels that are made

    O2DLtGeneral ToPixels() const { return O2DLtGeneral::FromTo(bounds, frame); }
    double GetPixelSize() const { return std::max(bounds.Width() / frame.Width(), bounds.Height() / frame.Height()); }
    // From the middle to the corner that lies farthest in a direction.
    double GetReach(const O2DDblPoint& direction) const {
        return std::abs(direction.x) * bounds.right + std::abs(direction.y) * bounds.bottom;
    }
    // Of what takes only a share of the time, around its middle.
    double GetMiddleProgress(double share) const {
        return std::clamp((progress - 0.5) / std::max(share, 1e-9) + 0.5, 0.0, 1.0);
    }
    Stage Reversed() const { return {1 - progress, b, a, bounds, frame}; } // played backwards
};

inline O2DDblPoint Towards(double angle) {
    return {std::cos(angle), std::sin(angle)};
}

class CDrawnParams : public CCompositorParams {
public:
    CDrawnParams() = default;
    CDrawnParams(const CDrawnParams& other) : CCompositorParams() { *this = other; } // keeps the size it is drawn at
    CDrawnParams& operator=(const CDrawnParams&) = default;

    virtual Image Draw(const Stage& stage) const { return stage.progress > 0.5 ? stage.b : stage.a; } // a cut

    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    // Any pixel may come from anywhere in the frame, and go anywhere.
    void GetRequiredRects(CRect& rectA, CRect& rectB, const CRect&) const override {
        rectA = rectB = GetScaledProjectRect();
    }
    CRect GetAffectedRect(const CRect&, const CRect&) const override { return GetScaledProjectRect(); }

protected:
    // It is drawn straight into the pixels that are wanted: those of a small preview, or those that are not square.
    bool Transform(const O2DLtPlanar& offered, O2DLtPlanar& accepted) override;
};

} // namespace OrvanAV::Compositors
