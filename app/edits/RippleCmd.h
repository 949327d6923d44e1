#pragma once

// After an edit, moves what lies behind it: clips, keys, and markers.
//
//   before   |--[aaaa][edited][bbbb][cc]--|
//   after    |--[aaaa][ed][bbbb][cc]------|
//
// How far it reaches is the user's choice ("RippleMode"): the tracks of the edited clips, all tracks beside them, these
// and the markers, or the whole film. With "Linking", tracks of linked clips follow too, and so does what lies above
// the pictures. No clip leaves its group.

#include "app/edits/PositionCmds.h"

#include <unordered_map>

class AutoXFadeEdit;

class RippleCmd : public PositionsCmd {
public:
    enum Mode { Mode_Tracks, Mode_Related, Mode_RelatedAndMarkers, Mode_All };

    // `fromStart`: the edit has moved the start of its clips, so they go back with the others, the other way.
    // `noEndBound`: clips that end inside the edited range move too.
    explicit RippleCmd(bool fromStart = false, bool noEndBound = false)
        : m_fromStart(fromStart), m_noEndBound(fromStart || noEndBound) {}

    void SetEditedSources(const SourceSelection& clips); // as they are before the edit
    void AddTrack(Timeline::CTrack* track, const SourceSelection& edited) { m_tracks.push_back({track, edited}); }
    void SetStart(OrvanAV::CTPos start) { m_start = m_end = start; }
    void SetShift(OrvanAV::CTDur shift) { m_shift = m_fromStart ? -shift : shift; }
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
    struct EditedTrack {
        Timeline::CTrack* track;
        SourceSelection edited;
    };
    struct Moving {
        SourceSelection clips;
        EnvelopeSelection envelopes;
        MarkerSelection markers;
    };
    class LinkedGroup;
    using LinkedGroups = std::unordered_map<std::int32_t, LinkedGroup>; // by their link ids
    static LinkedGroups FindLinkedGroups();                             // none while linked clips go their own ways
    Moving Collect(bool withLinking) const;
    void CollectTrack(Timeline::CTrack& track, const SourceSelection& edited, const LinkedGroups& groups,
                      Moving& moving) const;
    void CutBeforeZero();
    void MoveMarkers();

    const bool m_fromStart;
    const bool m_noEndBound;
    OrvanAV::CTPos m_start; // clips that start earlier stay where they are
    OrvanAV::CTPos m_end;   // what ends earlier stays, and so do keys and markers
    OrvanAV::CTDur m_shift;
    std::vector<EditedTrack> m_tracks;
    AutoXFadeEdit* m_owner = nullptr; // until it is done

    EnvelopeSelection m_envelopes; // of tracks
    std::vector<EnvelopeKeys> m_keys;
    MarkerSelection m_markers;
    SavedValues<Timeline::CMarker, OrvanAV::CTPos> m_markerPositions;
    SavedMarkerLists m_markerLists;
    FreeMarkers m_removedMarkers; // that would lie before 0
};
