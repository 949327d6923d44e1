#pragma once

// Infinities, which mark "no limit" and silence, and code that may leave the floating-point unit in another state.

#include <cfenv>
#include <limits>

class OCFPExcept {
public:
    static constexpr double GetInfinityDouble(bool positive) {
        return positive ? std::numeric_limits<double>::infinity() : -std::numeric_limits<double>::infinity();
    }
    static constexpr bool IsPlusInfinity(double value) { return value == GetInfinityDouble(true); }
    static constexpr bool IsMinusInfinity(double value) { return value == GetInfinityDouble(false); }
};

// Around calls of plug-ins: rounding, and what is done about errors, are as before afterwards.
class OCFPSession {
public:
    OCFPSession() { std::feholdexcept(&m_before); }
    ~OCFPSession() { std::fesetenv(&m_before); }
    OCFPSession(const OCFPSession&) = delete;
    OCFPSession& operator=(const OCFPSession&) = delete;

private:
    std::fenv_t m_before;
};
