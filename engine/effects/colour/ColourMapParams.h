#pragma once

#include "engine/effects/EffectParams.h"

#include <array>

namespace OrvanAV::Effects {

// An effect that looks at each pixel alone: it is the same before and after any transform.
class CPixelParams : public CEffectParams {
public:
    bool UsesVerticalCoherence() const override { return false; }

protected:
    bool Transform(const O2DLtPlanar& offered, O2DLtPlanar& accepted) override { return accepted = offered, true; }
};

using ColourList = std::array<COLORREF, 256>;

// One that works by tables, and so can be folded into the table of another.
class CColourMapParams : public CPixelParams {
public:
    virtual void MapColours(ColourList& colours) const = 0; // as it would do to pixels
    virtual bool IsOnlyTable() const { return true; }       // false when it does more, which folding would lose
};

} // namespace OrvanAV::Effects
