#pragma once

// After an edit, moves what lies behind it: clips, keys, and markers.
//
//   before   |--[aaaa][edited][bbbb][cc]--|
//   after    |--[aaaa][ed][bbbb][cc]------|
//
// How far it reaches is the user's choice ("RippleMode"): the tracks of the edited clips, all tracks beside them, these
// and the markers, or the whole film. With "Linking", what belongs to the pictures follows them (Companions.h).
//
// Nothing that the edit does not name gets lost on the way. Clips of these tracks keep their order: all move by the
// same amount, as far as each track has room. What lies over pictures stays over them, and goes to a free track where
// it would come to lie on others. No clip leaves its group.

#include "app/edits/PositionCmds.h"
#include "app/edits/RipplePlan.h"

class AutoXFadeEdit;

class RippleCmd : public PositionsCmd {
public:
    enum Mode { Mode_Tracks, Mode_Related, Mode_RelatedAndMarkers, Mode_All };

    // Of clips that are edited together, those that need a ripple each: others follow them. Where all tracks move by
    // the same amount, that is one of those that lie beside each other.
    static SourceSelection GetLeaders(const SourceSelection& clips);

    // --- Before the edit: what it does. Nothing: clips come in at the start ---
    void SetStart(OrvanAV::CTPos start) { m_edit.start = m_edit.end = start; }
    void SetMoving(const SourceSelection& clips); // what starts with them or later goes along
    void SetLeaving(const SourceSelection& clips, const SourceSelection& all); // and leave a gap
    // One of several perhaps, from the last to the first. It keeps its start, whichever end changes.
    void SetResized(Timeline::CSource& clip, const SourceSelection& all,
                    const std::shared_ptr<const RippledEdit::Ends>& ends);

    // --- Or after it ---
    void AddTrack(Timeline::CTrack* track, const SourceSelection& edited);
    void SetShift(OrvanAV::CTDur shift) { m_edit.shift = shift; }
    void SetOwner(AutoXFadeEdit* edit) { m_owner = edit; } // is told of the clips before they move; may be null

    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;
    void Do() override;
    void Notify(int hint) const override;

protected:
    void Change() override;
    void ChangePositions() override;
    void Exchange() override;

private:
    void SetEdited(RippledEdit::Kind kind, const SourceSelection& deciding, const SourceSelection& all);
    void MoveMarkers();
    void ExchangeMarkerPositions();

    RippledEdit m_edit;
    AutoXFadeEdit* m_owner = nullptr; // until it is done

    std::map<const Timeline::CSource*, OrvanAV::CTDur> m_shifts; // until it is done
    OrvanAV::CTPos m_movedFrom;
    EnvelopeSelection m_envelopes; // of tracks
    std::vector<EnvelopeKeys> m_keys;
    MarkerSelection m_markers;
    SavedValues<Timeline::CMarker, OrvanAV::CTPos> m_markerPositions;
    SavedMarkerLists m_markerLists;
    FreeMarkers m_removedMarkers; // that would lie before 0
};
