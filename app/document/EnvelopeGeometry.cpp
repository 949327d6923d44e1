#include "app/document/EnvelopeGeometry.h"

#include "app/document/TimeObject.h"

#include <algorithm>
#include <cmath>

using namespace OrvanAV;

EnvelopeGeometry::EnvelopeGeometry(const Timeline::CTimeObject& owner, const CSize& row,
                                   const CTimeXForm& timelineToPixels)
    : m_toPixels(owner.GetTimelineXForm() + timelineToPixels), m_width(row.cx),
      m_valueHeight(std::max<int>(row.cy - 2 * Margin, 1)) {}

double EnvelopeGeometry::PosToX(CTPos position) const {
    CDouble128 x(position.GetSamples());
    m_toPixels.ApplyTo(x);
    return static_cast<double>(x);
}

CTPos EnvelopeGeometry::XToPos(double x) const {
    CDouble128 position(x);
    m_toPixels.GetInverse().ApplyTo(position);
    return position.Round();
}

CPoint EnvelopeGeometry::KeyToPoint(CTPos position, double value) const {
    constexpr double Far = 1e8; // a key may be hours away in a row that shows a frame
    return {static_cast<int>(std::lround(std::clamp(PosToX(position), -Far, Far))), ValueToY(value)};
}
