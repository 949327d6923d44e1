#pragma once

// A whole number of 64 bits and a fraction beside it: tick counts have more digits than a double holds, and are scaled
// all the same. The fraction lies between -1 and 1 and may have either sign, so 3.5 is {3, 0.5} or {4, -0.5}.

#include "engine/foundation/Rounding.h"

#include <concepts>

class CArchive;

namespace OrvanAV {

class CDouble128 {
public:
    CDouble128() = default;
    template<std::integral T>
    CDouble128(T value) : m_integer(static_cast<std::int64_t>(value)) {}
    CDouble128(double value) : m_integer(RoundTowardZero(value)), m_fraction(Rest(value, m_integer)) {}
    CDouble128(std::int64_t integer, double fraction) { SetAndNormalize(integer, fraction); }

    std::int64_t GetInteger() const { return m_integer; }
    double GetFraction() const { return m_fraction; }
    explicit operator double() const { return static_cast<double>(m_integer) + m_fraction; }
    std::int64_t Round() const { return Add(m_integer, RoundNearest(m_fraction)); } // halves to the even number
    std::int64_t Floor() const { return Add(m_integer, RoundDown(m_fraction)); }
    std::int64_t Ceil() const { return Add(m_integer, RoundUp(m_fraction)); }

    CDouble128 operator-() const;
    CDouble128& operator+=(const CDouble128& other) { return *this = *this + other; }
    CDouble128& operator-=(const CDouble128& other) { return *this = *this - other; }
    CDouble128& operator*=(const CDouble128& other) { return *this = *this * other; }

    friend CDouble128 operator+(const CDouble128& a, const CDouble128& b);
    friend CDouble128 operator-(const CDouble128& a, const CDouble128& b);
    friend CDouble128 operator*(const CDouble128& a, const CDouble128& b); // the product of the whole parts is exact
    friend CDouble128 operator/(const CDouble128& a, const CDouble128& b);
    friend bool operator==(const CDouble128&, const CDouble128&) = default; // by form, not by value

    // Sum of two 64-bit numbers that stays at the end of the range instead of going round.
    static std::int64_t Add(std::int64_t a, std::int64_t b);

private:
    static double Rest(double value, std::int64_t whole) {
        const double rest = value - static_cast<double>(whole);
        return std::fabs(rest) < 1 ? rest : 0; // beyond 64 bits, or no number
    }
    void SetAndNormalize(std::int64_t integer, double fraction);

    std::int64_t m_integer = 0;
    double m_fraction = 0;
};

CArchive& operator<<(CArchive&, const CDouble128&);
CArchive& operator>>(CArchive&, CDouble128&);

} // namespace OrvanAV
