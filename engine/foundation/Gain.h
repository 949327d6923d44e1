#pragma once

// How loud a clip, a track or the whole film is: decibels, 0 for unchanged, minus infinity for silence.

#include "platform/common/FPExcept.h"
#include "platform/kernel/Persist.h"

namespace OrvanAV {

// Faders run from -1 (silence) through 0 (0 dB) towards 1 (without limit), with finer steps around the middle.
double FaderPosTodB20Safe(double position);
double dB20ToFaderPosSafe(double decibels);

class CGain : public CPersist {
public:
    CGain() = default;
    explicit CGain(double decibels) : m_decibels(decibels) {}
    static CGain FromFaderPos(double position) { return CGain(FaderPosTodB20Safe(position)); }
    static constexpr double GetMinusInf() { return OCFPExcept::GetInfinityDouble(false); }

    double GetdB() const { return m_decibels; }
    void SetdB(double decibels) { m_decibels = decibels; }
    bool IsUnity() const { return *this == CGain(); }
    void SetUnity() { m_decibels = 0; }
    bool IsMinusInf() const { return OCFPExcept::IsMinusInfinity(m_decibels); }
    void SetMinusInf() { m_decibels = GetMinusInf(); }

    double GetLinear() const; // what to multiply samples by
    void SetLinear(double factor);
    double GetFaderPos() const { return dB20ToFaderPosSafe(m_decibels); }
    void SetFaderPos(double position) { m_decibels = FaderPosTodB20Safe(position); }

    CGain& operator+=(const CGain& other) { return m_decibels += other.m_decibels, *this; } // one after the other
    friend CGain operator+(CGain a, const CGain& b) { return a += b; }
    friend bool operator==(const CGain& a, const CGain& b); // to a millionth of a decibel

    void Serialize(CArchive& archive) override;

private:
    double m_decibels = 0;
};

} // namespace OrvanAV
