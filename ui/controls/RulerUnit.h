#pragma once

// How times are shown and typed everywhere in the program: as the user has chosen it in the View menu.

#include "engine/foundation/TimeBase.h"
#include "platform/base/String.h"

#include <memory>
#include <span>
#include <vector>

class CEdit;
class EditParser;

class RulerUnit {
public:
    // Counted in units: a long mark with its text at every label step, short ones at every tick step.
    struct Step {
        double label;
        double tick;
    };

    virtual ~RulerUnit() = default;

    // With `nearest`, a time between two frames counts as the nearer one, not as the one that is seen then.
    virtual CString Format(OrvanAV::CTPos position, bool nearest = false) const = 0;
    virtual OrvanAV::CTPos Parse(const CString& text) const = 0;
    virtual std::unique_ptr<EditParser> CreateEditParser(CEdit& edit) const = 0;

    std::span<const Step> GetSteps() const { return m_steps; } // the finest first
    OrvanAV::CTDur GetUnit() const { return m_unit; }
    double GetRate() const { return m_rate; } // units a second

protected:
    RulerUnit(double rate, std::vector<Step> steps);

private:
    const std::vector<Step> m_steps;
    const double m_rate;
    OrvanAV::CTDur m_unit{1};
};

class TimeUnit : public RulerUnit { // milliseconds
public:
    TimeUnit();
    CString Format(OrvanAV::CTPos position, bool nearest) const override;
    OrvanAV::CTPos Parse(const CString& text) const override;
    std::unique_ptr<EditParser> CreateEditParser(CEdit& edit) const override;
};

class TimeAndFramesUnit : public RulerUnit {
public:
    explicit TimeAndFramesUnit(double rate);
    CString Format(OrvanAV::CTPos position, bool nearest) const override;
    OrvanAV::CTPos Parse(const CString& text) const override;
    std::unique_ptr<EditParser> CreateEditParser(CEdit& edit) const override;
};

class FramesUnit : public RulerUnit {
public:
    explicit FramesUnit(double rate);
    CString Format(OrvanAV::CTPos position, bool nearest) const override;
    OrvanAV::CTPos Parse(const CString& text) const override;
    std::unique_ptr<EditParser> CreateEditParser(CEdit& edit) const override;

protected:
    using RulerUnit::RulerUnit;
};

class SamplesUnit : public FramesUnit { // of sound
public:
    explicit SamplesUnit(double rate);
    CString Format(OrvanAV::CTPos position, bool nearest) const override;
};

// --- The one that the user has chosen ---
const RulerUnit* GetRulerUnit(); // null before the first film
void SetRulerUnit(std::unique_ptr<RulerUnit> unit);
CString FormatTime(OrvanAV::CTPos time, bool nearest = false);
OrvanAV::CTPos ParseTime(const CString& text);
