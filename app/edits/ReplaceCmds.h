#pragma once

// Put another transition, animation or envelope in the place of one. These places are never empty: what is deleted is
// replaced by a default that does nothing.

#include "app/document/KestravaCmd.h"
#include "app/edits/Exchange.h"

class ChangeTransitionCmd : public CKestravaCmd {
public:
    enum DurationMode { KeepDuration, NewDuration, NoDuration };
    // A null source stands for the default. Transitions of another medium than the source are left out.
    ChangeTransitionCmd(const TransitionSelection& replaced, const Timeline::CTransition* source, DurationMode mode);
    CString GetDescription(int lengthLimit) const override;
    bool IsValid() const override { return !m_places.empty(); }
    const Selection* GetSelection() const override { return &m_owners; }
    std::unique_ptr<Selection> CreateResultSelection() const override;

protected:
    void Change() override;
    void Exchange() override;
    void TellBefore() const override;
    void TellAfter() const override;

private:
    struct Place {
        Timeline::CSource* clip;
        bool out;
        std::unique_ptr<Timeline::CTransition> other; // the one that is not in the film
    };
    std::vector<Place> m_places;
    SourceSelection m_owners;
};

class ChangeAnimationCmd : public CKestravaCmd {
public:
    // A null source stands for the default. The new one lasts as long as the old one, unless that is to be ignored.
    ChangeAnimationCmd(Timeline::CAnimation* replaced, const Timeline::CAnimation* source, bool ignoreCurrentDuration);
    ChangeAnimationCmd(Timeline::CDrawObject* object, bool out, const Timeline::CAnimation* source,
                       bool ignoreCurrentDuration);
    ~ChangeAnimationCmd() override;
    CString GetDescription(int lengthLimit) const override;
    const Selection* GetSelection() const override { return &m_selection; }
    std::unique_ptr<Selection> CreateResultSelection() const override;

protected:
    void Change() override;
    void Exchange() override;
    void TellBefore() const override;
    void TellAfter() const override;

private:
    Timeline::CTextObject* m_object; // null: this changes nothing
    const bool m_out;
    std::unique_ptr<Timeline::CAnimation> m_other; // the one that is not in the film
    DrawObjectSelection m_selection;
};

class ChangeEnvelopeCmd : public CKestravaCmd {
public:
    // A null source resets the envelope. `relative`: the key times count from the starts of the owners. `paste`: the
    // keys join those that are there.
    ChangeEnvelopeCmd(Timeline::CEnvelope& target, const Timeline::CEnvelope* source, bool relative, bool paste);
    // Where the clip stood from which the source was copied; negative: it is from none.
    void SetPastePosition(OrvanAV::CTPos position) { m_pastePosition = position; }
    CString GetDescription(int lengthLimit) const override;
    bool IsValid() const override;
    const Selection* GetSelection() const override { return m_selection.get(); }
    std::unique_ptr<Selection> CreateResultSelection() const override { return m_selection->Clone(); }

protected:
    void Change() override;
    void Exchange() override;
    void TellAfter() const override;

private:
    Timeline::CEnvelope& m_target;
    const std::unique_ptr<Timeline::CEnvelope> m_source; // or null
    const bool m_relative;
    const bool m_paste;
    OrvanAV::CTPos m_pastePosition = -1;
    EnvelopeKeys m_keys;
    bool m_muted;
    const std::unique_ptr<Selection> m_selection;
};

// Gives a made picture the settings of another one.
class ChangeProcSourceCmd : public CKestravaCmd {
public:
    ChangeProcSourceCmd(Timeline::CVideoProcSource& clip, const Timeline::CVideoProcSource& source);
    CString GetDescription(int lengthLimit) const override;
    bool IsValid() const override;
    const Selection* GetSelection() const override { return &m_selection; }

protected:
    void Change() override;
    void Exchange() override { m_keys.Exchange(); }
    void TellAfter() const override;

private:
    Timeline::CKeyframeEnvelope& m_target;
    Timeline::CKeyframeEnvelope m_source;
    EnvelopeKeys m_keys;
    const SourceSelection m_selection;
};
