#pragma once

// How the values of an envelope are shown: as a height between 0 and 1, and as a text.

#include "platform/base/String.h"

class EnvMapper {
public:
    virtual ~EnvMapper() = default;
    virtual double FromNormal(double height) const = 0;
    virtual double DeltaFromNormal(double height) const = 0; // of a distance
    virtual double ToNormal(double value) const = 0;
    virtual double Clamp(double value) const = 0;
    virtual CString Format(double value) const = 0;
    virtual double GetDefault() const { return 0; }
};

class LinearEnvMapper : public EnvMapper {
public:
    LinearEnvMapper(double low, double high) : m_high(high), m_low(low) {}
    double FromNormal(double height) const override { return m_low + (m_high - m_low) * height; }
    double DeltaFromNormal(double height) const override { return (m_high - m_low) * height; }
    double ToNormal(double value) const override { return (value - m_low) / (m_high - m_low); }
    double Clamp(double value) const override;
    CString Format(double value) const override;

private:
    double m_high;
    double m_low;
};

// Positions of a fader: -1 is silence, 0 the unchanged sound.
class VolumeEnvMapper : public LinearEnvMapper {
public:
    VolumeEnvMapper();
    CString Format(double value) const override;
};

class PanEnvMapper : public LinearEnvMapper {
public:
    PanEnvMapper() : LinearEnvMapper(-1, 1) {}
    CString Format(double value) const override;
};

// Left is at the top.
class InversePanEnvMapper : public PanEnvMapper {
public:
    double FromNormal(double height) const override { return -PanEnvMapper::FromNormal(height); }
    double DeltaFromNormal(double height) const override { return -PanEnvMapper::DeltaFromNormal(height); }
    double ToNormal(double value) const override { return 1 - PanEnvMapper::ToNormal(value); }
};

class OpacityEnvMapper : public LinearEnvMapper {
public:
    OpacityEnvMapper() : LinearEnvMapper(0, 1) {}
    CString Format(double value) const override;
    double GetDefault() const override { return 1; }
};

class MixEnvMapper : public OpacityEnvMapper {};

// Two states, the values `base` (off) and base + 1 (on).
class MuteEnvMapper : public EnvMapper {
public:
    explicit MuteEnvMapper(double base) : m_base(base) {}
    double FromNormal(double height) const override;
    double DeltaFromNormal(double height) const override;
    double ToNormal(double value) const override { return value - m_base; }
    double Clamp(double value) const override;
    CString Format(double value) const override;

private:
    double m_base;
};
class MuteVideoEnvMapper : public MuteEnvMapper {
public:
    MuteVideoEnvMapper() : MuteEnvMapper(0) {}
};
class MuteAudioEnvMapper : public MuteEnvMapper {
public:
    MuteAudioEnvMapper() : MuteEnvMapper(-1) {}
};
