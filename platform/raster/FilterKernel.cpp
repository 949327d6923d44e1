#include "platform/raster/FilterKernel.h"

#include <cmath>
#include <numbers>

CFilterKernel* CFilterKernel::_Create_(std::int32_t type) {
    return type == None ? nullptr : new CFilterKernel(type);
}
void CFilterKernel::_Destroy_(CFilterKernel* kernel) {
    delete kernel;
}

double CFilterKernel::GetSupport() const {
    return m_scale * (m_type == Box ? 1 : m_type == Cubic ? 4 : m_type == Sinc ? 2 * m_lobes : 2);
}

double CFilterKernel::GetValue(double offset) const {
    const double x = std::abs(offset / m_scale);
    if (x >= GetSupport() / m_scale / 2) {
        return m_type == Box && x == 0.5 ? 0.5 : 0; // a sample between two belongs to both
    }
    switch (m_type) {
    case Box:
        return 1;
    case Cubic: // through all samples, with their slopes
        return x < 1 ? (1.5 * x - 2.5) * x * x + 1 : ((-0.5 * x + 2.5) * x - 4) * x + 2;
    case Sinc: {
        const double angle = std::numbers::pi * x;
        return x < 1e-9 ? 1 : m_lobes * std::sin(angle) * std::sin(angle / m_lobes) / (angle * angle);
    }
    default:
        return 1 - x;
    }
}
