#include "platform/kernel/Gradient.h"

#include "platform/base/Archive.h"
#include "platform/kernel/Colours.h"

#include <algorithm>

namespace Kernel {

IMPLEMENT_DYNAMIC(CGradient, CObject)
IMPLEMENT_SERIAL(CGradientSolid, CGradient, 1)

DWORD CGradientSolid::GetQuadValueDword(double position) const {
    const auto next = std::ranges::upper_bound(m_stops, position, {}, &Stop::position);
    if (next == m_stops.begin() || next == m_stops.end()) {
        return next == m_stops.begin() ? next->colour : m_stops.back().colour;
    }
    const Stop& last = next[-1];
    return TweenColour((position - last.position) / (next->position - last.position), last.colour, next->colour);
}

bool CGradientSolid::operator==(const CGradient& other) const {
    const auto* const solid = dynamic_cast<const CGradientSolid*>(&other);
    return solid && solid->m_stops == m_stops;
}

void CGradientSolid::Serialize(CArchive& archive) {
    if (archive.IsStoring()) {
        archive << static_cast<std::uint32_t>(m_stops.size());
        for (const Stop& stop : m_stops) {
            archive << stop.position << stop.colour;
        }
        return;
    }
    std::uint32_t count = 0;
    archive >> count;
    archive.CheckCount(count, sizeof(double) + sizeof(DWORD));
    std::vector<Stop> stops(count);
    double reached = 0;
    bool sound = count > 0;
    for (Stop& stop : stops) {
        archive >> stop.position >> stop.colour;
        sound = sound && stop.position >= reached && stop.position <= 1;
        reached = stop.position;
    }
    if (!sound) {
        archive.Fail(CArchiveException::genericException);
    }
    m_stops = std::move(stops);
}

} // namespace Kernel
