#pragma once

// The straight map t' = a * t + b between two times: of a file, of the timeline, of playing, of the screen.

#include "engine/foundation/Double128.h"
#include "engine/foundation/TimeRange.h"

namespace OrvanAV {

// How a mapped time becomes whole ticks.
enum Round_Mode {
    Round_Nearest, // halves to the even tick
    Round_Down,
    Round_Up,
    Round_TowardZero,
    Round_HalfUp
};

class CTimeXForm : public CPersist {
public:
    CTimeXForm() = default; // changes nothing
    CTimeXForm(double scale, const CDouble128& translate) : m_scale(scale), m_translate(translate) {}
    CTimeXForm(const CTRange& target, const CTRange& source) { SetFromRanges(target, source); }

    double GetScale() const { return m_scale; }
    void SetScale(double scale) { m_scale = scale; }
    const CDouble128& GetTranslate() const { return m_translate; }
    void SetTranslate(const CDouble128& translate) { m_translate = translate; }
    void Set(double scale, const CDouble128& translate) { m_scale = scale, m_translate = translate; }
    void SetIdentity() { Set(1, 0); }
    bool IsIdentity() const { return !HasScale() && !HasTranslate(); }
    bool HasScale() const;
    bool HasTranslate() const;
    void AndTranslate(const CDouble128& by) { m_translate += by; }

    // The map of this scale that sends the source position to the target position.
    void SetFromAB(double scale, CTPos target, CTPos source);
    // Becomes the map from the source range to the target. A source without length changes nothing.
    void SetFromRanges(const CTRange& target, const CTRange& source);

    bool GetInverse(CTimeXForm& inverse) const; // false, and nothing changed, when the scale is next to 0
    CTimeXForm GetInverse() const;              // the identity then

    CTPos ApplyTo(CTPos position, Round_Mode mode) const;
    CTDur ApplyTo(CTDur duration, Round_Mode mode) const; // only scaled
    void ApplyTo(CTRange& range, Round_Mode mode) const;
    void ApplyTo(CDouble128& value) const;
    void ApplyMax(CTRange& range) const; // the smallest whole range around the image
    void ApplyMin(CTRange& range) const; // the largest one inside it

    CTimeXForm& operator+=(const CTimeXForm& next); // first this, then the next
    friend CTimeXForm operator+(CTimeXForm first, const CTimeXForm& next) { return first += next; }
    friend bool operator==(const CTimeXForm& a, const CTimeXForm& b); // to a millionth

    void Serialize(CArchive& archive) override;

private:
    void ApplyEnds(CTRange& range, Round_Mode left, Round_Mode right) const;

    double m_scale = 1;
    CDouble128 m_translate;
};

} // namespace OrvanAV
