#pragma once

#include <cstdint>
#include <memory>

// The weight of a sample by its distance.
class CFilterKernel {
public:
    enum Type : std::int32_t { None = 0, Box = 1, Linear = 2, Cubic = 3, Sinc = 8 };

    explicit CFilterKernel(std::int32_t type) : m_type(type) {} // others than these are linear
    static CFilterKernel* _Create_(std::int32_t type);          // null for None
    static void _Destroy_(CFilterKernel* kernel);

    void SetScale(double scale) { m_scale = scale; } // 2 reaches twice as far
    void SetLobes(double lobes) { m_lobes = lobes; } // of a sinc, on each side
    double GetSupport() const;                       // how wide all offsets with a weight are together
    double GetValue(double offset) const;

private:
    std::int32_t m_type;
    double m_scale = 1;
    double m_lobes = 3;
};
