#pragma once

// Filters whose output feeds back: how they are designed, and the effect that runs one. A ratio is a frequency divided
// by the sample rate.

#include "engine/audioeffects/AudioEffect.h"

namespace OrvanAV::Effects::Audio {

// y[n] = a0 x[n] + a1 x[n-1] + a2 x[n-2] + b1 y[n-1] + b2 y[n-2]
struct StageCoefficients {
    double a0 = 1, a1 = 0, a2 = 0, b1 = 0, b2 = 0;
    bool operator==(const StageCoefficients&) const = default;
};
using Stages = std::vector<StageCoefficients>; // the sound goes through one after the other, or unchanged through none
using FilterDesign = std::vector<Stages>;      // each gets the sound, and what they make is added

enum class Side { Low, High };
inline constexpr double LowestRatio = 0.0002, HighestRatio = 0.4998; // that can be designed; others are moved inside

// Lets one side of the ratio through. The ripple is in hundredths; the number of poles is even.
Stages DesignStages(double ratio, Side passed, double ripple, int poles);
StageCoefficients DesignShelf(double ratio, Side raised, double decibels);

// A whole filter at once: y[n] = a[0] x[n] + a[1] x[n-1] + ... + b[1] y[n-1] + b[2] y[n-2] + ...; b[0] is 0. Low edges
// need more digits than it has: sound goes through the stages.
struct Polynomials {
    std::vector<double> a{1}, b{0}; // of one length
};
Polynomials DesignPolynomial(double ratio, Side passed, double ripple, int poles);
// One after the other, or what both make of the sound added.
Polynomials CombineStages(const Polynomials& one, const Polynomials& other, bool series);

class CRecursiveFilterParams : public CAudioEffectParams {
public:
    virtual FilterDesign GetFilterStages(int sampleRate) const = 0; // asked only of a set that is no identity
    Polynomials GetCoefficients(int sampleRate) const;              // the same filter
    CAudioEffectEnvelopeWrapper* CreateEnvelopeWrapper() const override;
};

} // namespace OrvanAV::Effects::Audio
