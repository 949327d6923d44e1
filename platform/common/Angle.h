#pragma once

#include <cmath>
#include <numbers>

// An angle that may be more than a full turn. Positive ones turn anticlockwise on the screen.
class OCAngle {
public:
    enum RadianType { Radians = 0 };

    constexpr OCAngle() = default;
    constexpr OCAngle(int hundredths) : m_radians(hundredths * std::numbers::pi / 18000) {} // of a degree
    constexpr OCAngle(double radians, RadianType) : m_radians(radians) {}
    OCAngle(double) = delete; // degrees or radians?

    void SetFromRadians(double radians) { m_radians = radians; }
    constexpr double GetRadians() const { return m_radians; }
    int Get() const { return static_cast<int>(std::lround(m_radians * 18000 / std::numbers::pi)); } // hundredths

private:
    double m_radians = 0;
};
