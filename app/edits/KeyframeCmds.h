#pragma once

// The keys of an envelope, be it of numbers or of parameter sets. Keys are named by their numbers, which last: undo and
// redo bring back the exact list.

#include "app/document/KestravaCmd.h"
#include "app/edits/Exchange.h"

class KeyframeEnvelopeCmd : public CKestravaCmd {
public:
    explicit KeyframeEnvelopeCmd(Timeline::CEnvelope& envelope);
    const Selection* GetSelection() const override { return m_envelopeSelection.get(); }

protected:
    Timeline::CEnvelope& GetEnvelope() const { return m_keys.GetEnvelope(); }
    void Exchange() override { m_keys.Exchange(); }
    void TellKeys(const std::vector<int>& keys) const; // that are new, or about to go

private:
    EnvelopeKeys m_keys;
    const std::unique_ptr<Selection> m_envelopeSelection;
};

class AddKeyframeCmd : public KeyframeEnvelopeCmd {
public:
    // In the time of the envelope. The key gets the value that there is, and is otherwise like the nearest one.
    AddKeyframeCmd(Timeline::CEnvelope& envelope, OrvanAV::CTPos position)
        : KeyframeEnvelopeCmd(envelope), m_position(position) {}
    CString GetDescription(int lengthLimit) const override;
    int GetAddedKey() const { return m_added; }
    void Undo() override;

protected:
    void Change() override;

private:
    const OrvanAV::CTPos m_position;
    int m_added = Timeline::CEnvelope::NoKey;
};

// Several changes of the same keys in a row are one step.
class KeyframeSelectionCmd : public KeyframeEnvelopeCmd {
public:
    explicit KeyframeSelectionCmd(const IndexSelection& keys);
    bool IsNoOp() const override { return m_indices.empty(); }
    bool CanMerge(OCCmd* newer) const override;
    const Selection* GetSelection() const override { return m_selection.get(); }

protected:
    const std::vector<int> m_indices;

private:
    const std::unique_ptr<Selection> m_selection;
};

// An envelope of parameter sets keeps its last key.
class DeleteKeyframeCmd : public KeyframeSelectionCmd {
public:
    using KeyframeSelectionCmd::KeyframeSelectionCmd;
    CString GetDescription(int lengthLimit) const override;
    bool CanMerge(OCCmd*) const override { return false; }
    void Redo() override;

protected:
    void Change() override;
    void TellAfter() const override;
};

class ChangeKeyframeTypeCmd : public KeyframeSelectionCmd {
public:
    ChangeKeyframeTypeCmd(const IndexSelection& keys, OrvanAV::KeyInterpolation type)
        : KeyframeSelectionCmd(keys), m_type(type) {}
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;

protected:
    void Change() override;

private:
    const OrvanAV::KeyInterpolation m_type;
};

// How keys keep their place when their owner is trimmed.
class ScaleKeyframeCmd : public KeyframeSelectionCmd {
public:
    ScaleKeyframeCmd(const IndexSelection& keys, OrvanAV::KeyMode mode) : KeyframeSelectionCmd(keys), m_mode(mode) {}
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;

protected:
    void Change() override;

private:
    const OrvanAV::KeyMode m_mode;
};

class MoveKeyframeCmd : public KeyframeSelectionCmd {
public:
    using KeyframeSelectionCmd::KeyframeSelectionCmd;
    void SetPosition(OrvanAV::CTPos position) { m_position = std::max(position, OrvanAV::CTPos(0)); } // on the timeline
    void SetOffset(OrvanAV::CTDur offset) { m_offset = offset; } // in the time of the envelope
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;

protected:
    void Change() override;
    OrvanAV::CTPos GetNewTime(int key) const;

private:
    std::optional<OrvanAV::CTPos> m_position;
    OrvanAV::CTDur m_offset;
};

// Also up and down: keys of numbers.
class MoveNodeCmd : public MoveKeyframeCmd {
public:
    explicit MoveNodeCmd(const NodeSelection& keys);
    void SetValue(double value) { m_value = value; }
    void SetValueOffset(double offset) { m_valueOffset = offset; }
    bool IsNoOp() const override;

protected:
    void Change() override;

private:
    double GetNewValue(int key) const;

    Timeline::CDoubleEnvelope& m_numbers;
    std::optional<double> m_value;
    double m_valueOffset = 0;
};

// Gives all keys the same settings. Changes by the same control, one after the other, are one step; 0 is none.
class ParamsCmd : public KeyframeSelectionCmd {
public:
    ParamsCmd(const KeyframeSelection& keys, const OrvanAV::CParams& params, UINT control = 0);
    CString GetDescription(int lengthLimit) const override;
    bool CanMerge(OCCmd* newer) const override;

protected:
    void Change() override;

private:
    const Kernel::CPtr<OrvanAV::CParams> m_params;
    const UINT m_control;
};
