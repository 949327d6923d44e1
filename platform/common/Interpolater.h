#pragma once

#include "platform/kernel/RefCount.h"

#include <cmath>

// How far on the way from one state to another the state between them is: 0 is the first, 1 the second.
class OCInterpolater : public Kernel::CRefCount {
public:
    explicit OCInterpolater(double position) : m_position(position) {}

    double GetPosition() const { return m_position; }
    double Interpolate(double from, double to) const { return from + (to - from) * m_position; }
    int Interpolate(int from, int to) const { // to the nearest, halves upwards
        return static_cast<int>(std::floor(Interpolate(static_cast<double>(from), static_cast<double>(to)) + 0.5));
    }

private:
    double m_position;
};
