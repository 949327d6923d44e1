#pragma once

// What an edit of clips draws after itself: cross-fades where clips of a track overlap now, captions that still fit,
// and what follows moves (RippleCmd.h). An edit makes one of these before it changes anything, runs its own commands,
// then calls Finish():
//
//   RippleEdit edit(clips);
//   trim->SetSelection(edit.GetClips());
//   edit.GetTransaction().Do(trim);
//   edit.Finish();
//
// All of it is one undo step. The user switches both on and off: "AutoTransitions", "Rippling".

#include "app/document/CmdStack.h"
#include "app/edits/Companions.h"
#include "app/edits/RippleCmd.h"

#include <set>

class AutoXFadeEdit {
public:
    AutoXFadeEdit();
    CmdTransaction& GetTransaction() { return m_transaction; }

    // Tracks on which clips will change.
    void AddTrack(Timeline::CTrack* track);
    void AddTracks(const std::set<Timeline::CTrack*>& tracks);
    void AddSelection(const SourceSelection& clips); // their tracks
    void AddMoving(const SourceSelection& clips);    // what then lies before 0 is cut off in the end
    void Ripple(RippleCmd& ripple);                  // what has been told of the edit
    void Finish();

private:
    CmdTransaction m_transaction;
    PtrSelection<Timeline::CTrack> m_tracks;
    Timeline::OverlapMap m_before;
    SourceSelection m_moving;
};

class RippleEdit : public AutoXFadeEdit {
public:
    explicit RippleEdit(const SourceSelection& clips, // with those that are linked to them
                        RippleCmd::Kind kind = RippleCmd::Resizes);
    const SourceSelection& GetClips() const { return m_clips; } // for the edit: without their captions
    void Finish();

private:
    struct Caption {
        Timeline::CSource *caption, *clip;
        OrvanAV::CTRange range, clipRange; // before the edit
    };
    void FindCaptions();
    void FitCaptions();

    const SourceSelection m_clips;
    std::vector<Caption> m_captions;
    std::map<Timeline::CSource*, const Timeline::CSource*> m_sounds; // with their pictures
    Kernel::CPtr<RippleCmd> m_ripple;                                // null: nothing follows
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
