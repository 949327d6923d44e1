#pragma once

// What an edit of clips draws after itself: cross-fades where clips of a track overlap now, and what lies behind the
// clips moves up. An edit makes one of these before it changes anything, runs its own commands, then calls Finish():
//
//   RippleEdit edit(RippleEdit::AtEnd);
//   edit.GetTransaction().Do(trim);
//   edit.Finish();
//
// All of it is one undo step. The user switches both on and off: "AutoTransitions", "Rippling".

#include "app/document/CmdStack.h"
#include "app/edits/RippleCmd.h"

#include <set>

class AutoXFadeEdit {
public:
    AutoXFadeEdit();
    CmdTransaction& GetTransaction() { return m_transaction; }

    // Tracks on which clips change. Those that the edit has not yet changed are recorded as they are.
    void AddTrack(Timeline::CTrack* track, bool record = true);
    void AddTracks(const std::set<Timeline::CTrack*>& tracks, bool record = true);
    void AddSelection(const SourceSelection& clips); // their tracks
    void AddOverlaps(const Timeline::OverlapMap& before);
    void Finish();

private:
    CmdTransaction m_transaction;
    PtrSelection<Timeline::CTrack> m_tracks;
    Timeline::OverlapMap m_before;
};

class RippleEdit : public AutoXFadeEdit {
public:
    enum Anchor { AtEnd, AtStart }; // which end of the clips the edit moves
    // Around the clips that the user has selected, or around others.
    explicit RippleEdit(Anchor anchor, bool noEndBound = false, bool withLinked = true);
    RippleEdit(Anchor anchor, bool noEndBound, const SourceSelection& clips);
    void SetShift(OrvanAV::CTDur shift) { m_shift = shift; } // instead of how far that end has moved
    void Finish();

private:
    OrvanAV::CTPos GetAnchorPos() const;
    static SourceSelection GetSelected(bool withLinked);

    const Anchor m_anchor;
    const SourceSelection m_clips;
    Kernel::CPtr<RippleCmd> m_ripple; // null: nothing follows
    OrvanAV::CTPos m_before;
    std::optional<OrvanAV::CTDur> m_shift;
};

// Gives the transitions between overlapping clips the length of the overlap, and takes them back where there is none.
class AutoXFadeCmd : public CKestravaCmd {
public:
    AutoXFadeCmd(const Timeline::OverlapMap& before, const Timeline::OverlapMap& after);
    CString GetDescription(int) const override { return {}; } // a part of the edit that has made it necessary
    bool IsNoOp() const override { return m_selection.IsEmpty(); }
    const TransitionSelection* GetSelection() const override { return &m_selection; }

protected:
    void Change() override;
    void Exchange() override;

private:
    struct State {
        OrvanAV::CTDur duration;
        bool fadeCurve; // only sound has one
        bool overlap;
    };
    static State Get(const Timeline::CTransition& transition);
    static void Set(Timeline::CTransition& transition, const State& state);
    void Add(Timeline::CTransition* transition, const State& state);

    TransitionSelection m_selection;
    SavedValues<Timeline::CTransition, State> m_states;
    std::vector<EnvelopeKeys> m_keys;
};
