#pragma once

// A stretch of time: the extent of a clip, what to play, what to render.

#include "engine/foundation/TimeBase.h"
#include "platform/kernel/Interval.h"
#include "platform/kernel/Persist.h"

#include <limits>

namespace OrvanAV {

class CDouble128;

class CTRange : public CPersist, public Kernel::CRange<CTPos, CTDur> {
public:
    using Interval = Kernel::CInterval<CTPos>;

    CTRange() = default;
    CTRange(CTPos left, CTPos right) : CRange(left, right) {}
    CTRange(const Interval& interval) : CRange(interval) {}

    void Serialize(CArchive& archive) override; // which ends are open is not stored
    unsigned int GetHash() const { return GetLeft().GetHash() ^ GetRight().GetHash(); }

    CTPos Centre() const; // towards zero
    void Centre(CDouble128& exact) const;
    // The point at a part of the range, 0 the left end and 1 the right one, and back. Parts may lie outside 0 to 1.
    CTPos Interpolate(double part) const;
    double GetParam(CTPos position) const; // the range must not be a single point
    // The point of this range that stands where the position stands in the source.
    CTPos EvaluatePos(CTPos position, const CTRange& source) const { return Interpolate(source.GetParam(position)); }

    // From the first tick there can be to the last.
    bool IsFull() const { return GetLeft() == first && GetRight() == last; }
    void SetFull() { SetRange(first, last); }

    void SetToStandardRate(double rate);   // both ends, as CTBase
    void SetFromStandardRate(double rate); // both ends, as CTBase

private:
    static constexpr std::int64_t first = std::numeric_limits<std::int64_t>::min();
    static constexpr std::int64_t last = std::numeric_limits<std::int64_t>::max();
};

template<TimeValue T>
CTRange operator+(CTRange range, const T& by) {
    range.Offset(CTPos(by.GetSamples()));
    return range;
}

} // namespace OrvanAV
