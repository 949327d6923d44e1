#pragma once

// Which part of a time in an edit field the arrow keys change, by how much, and where it stands.

#include "engine/foundation/TimeBase.h"

class CEdit;

class EditParser {
public:
    virtual ~EditParser() = default;
    virtual OrvanAV::CTPos GetStep() const = 0;
    virtual void SelectField() = 0; // again, after the text has changed
};

// "0:01:02.500" or "0:01:02/12": the part where the caret stands. If all is selected, the seconds.
class TimeEditParser : public EditParser {
public:
    TimeEditParser(CEdit& edit, OrvanAV::CTDur fraction);
    OrvanAV::CTPos GetStep() const override;
    void SelectField() override;

private:
    enum Field { Hours, Minutes, Seconds, Fraction };

    CEdit& m_edit;
    const OrvanAV::CTDur m_fraction;
    Field m_field = Seconds;
};

// A single number.
class FramesEditParser : public EditParser {
public:
    FramesEditParser(CEdit& edit, OrvanAV::CTDur step) : m_edit(edit), m_step(step) {}
    OrvanAV::CTPos GetStep() const override { return OrvanAV::CTPos(m_step); }
    void SelectField() override;

private:
    CEdit& m_edit;
    const OrvanAV::CTDur m_step;
};
