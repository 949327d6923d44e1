#pragma once

// Where the keys of an envelope stand in a row of the timeline window: times along the row, values from 0 at its bottom
// to 1 at its top.

#include "engine/foundation/TimeTransform.h"
#include "platform/base/Rect.h"

namespace Timeline {
class CTimeObject;
}

class EnvelopeGeometry {
public:
    EnvelopeGeometry() = default;
    EnvelopeGeometry(const Timeline::CTimeObject& owner, const CSize& row, const OrvanAV::CTimeXForm& timelineToPixels);

    int GetWidth() const { return m_width; }
    int GetRowHeight() const { return m_valueHeight + 2 * Margin; }
    int GetLeft() const { return 0; }
    int GetKeyTolerance() const { return KeyHalfSize; } // how far from a key it is still hit

    int ValueToY(double value) const { return Margin + m_valueHeight - static_cast<int>(m_valueHeight * value); }
    double YToValue(int y) const { return static_cast<double>(Margin + m_valueHeight - y) / m_valueHeight; }
    double DeltaYToValue(int dy) const { return -static_cast<double>(dy) / m_valueHeight; }
    double PosToX(OrvanAV::CTPos position) const; // from the owner's own time
    OrvanAV::CTPos XToPos(double x) const;
    CPoint KeyToPoint(OrvanAV::CTPos position, double value) const;

    static constexpr int KeyHalfSize = 6; // the marks are 11 pixels wide

private:
    static constexpr int Margin = 2;

    OrvanAV::CTimeXForm m_toPixels;
    int m_width = 0;
    int m_valueHeight = 1;
};
