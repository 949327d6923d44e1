#pragma once

// A curve through a few knots, both ways from 0 to 1. Before the first knot and behind the last one it is level.

#include "platform/base/Types.h"

#include <vector>

class CArchive;

namespace Kernel {

class CSpline {
public:
    struct Knot {
        double x, y;
        bool operator==(const Knot& other) const;
    };

    CSpline() : CSpline({{0, 0}, {1, 1}}) {}
    explicit CSpline(std::vector<Knot> knots) { Set(std::move(knots)); }

    // They are moved inside and put in order; of two at one place the first stays. None give the diagonal.
    void Set(std::vector<Knot> knots);
    const std::vector<Knot>& GetKnots() const { return m_knots; }
    bool IsLinear() const { return m_linear; } // straight from knot to knot
    void SetLinear(bool linear) { m_linear = linear; }

    double LinearInterpolate(double x) const;
    double CubicInterpolate(double x) const; // bends as little as it can, and may swing beyond 0 and 1
    double Interpolate(double x) const { return m_linear ? LinearInterpolate(x) : CubicInterpolate(x); }
    // The values at even steps from one place to another, scaled and shifted, as bytes.
    void CreateTable(BYTE* table, int count, double from, double to, double scale, double offset) const;

    bool operator==(const CSpline& other) const { return m_linear == other.m_linear && m_knots == other.m_knots; }
    void Serialize(CArchive& archive);

private:
    void Bend();
    double GetValue(double x, bool bent) const;

    std::vector<Knot> m_knots;
    std::vector<double> m_bends; // the second derivative at each knot
    bool m_linear = false;
};

} // namespace Kernel
