#pragma once

// Moves what follows an edit, and takes it back: clips, keys of their tracks, and markers.
//
//   before   |--[aaaa][edited][bbbb][cc]--|
//   after    |--[aaaa][ed][bbbb][cc]------|
//
// Which clips, and how far: FilmLayout.h. How far it reaches is the user's choice ("RippleMode"): the tracks of the
// edited clips, all tracks beside them, these and the markers, or the whole film. With "Linking", what belongs to the
// pictures follows them.

#include "app/edits/PositionCmds.h"

class RippleCmd : public PositionsCmd {
public:
    enum Mode { Mode_Tracks, Mode_Related, Mode_RelatedAndMarkers, Mode_All };

    void Move(Timeline::CSource& clip, OrvanAV::CTDur by);
    void Move(Timeline::CMarker& marker, OrvanAV::CTDur by);
    void MoveKeys(const Timeline::CTrack& track, OrvanAV::CTPos from, OrvanAV::CTDur by); // of the track itself

    // Or it makes room on tracks by itself, for clips that have come in there or will.
    void SetStart(OrvanAV::CTPos start) { m_start = start; }
    void SetShift(OrvanAV::CTDur shift) { m_shift = shift; }
    void AddTrack(Timeline::CTrack* track, const SourceSelection& staying) {
        m_tracks.Add(track);
        m_staying.AddAll(staying.GetAll());
    }

    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;
    void Do() override;
    void Notify(int hint) const override;

protected:
    void Change() override;
    void ChangePositions() override;
    void Exchange() override;

private:
    void ExchangeMarkerPositions();

    std::map<const Timeline::CSource*, OrvanAV::CTDur> m_shifts;
    MarkerSelection m_markers;
    SavedValues<Timeline::CMarker, OrvanAV::CTPos> m_markerPositions;
    struct Keys {
        Timeline::CEnvelope* envelope;
        OrvanAV::CTPos from;
        OrvanAV::CTDur by;
    };
    std::vector<Keys> m_movingKeys;
    EnvelopeSelection m_envelopes;
    std::vector<EnvelopeKeys> m_keys;

    PtrSelection<Timeline::CTrack> m_tracks; // that get room
    SourceSelection m_staying;
    OrvanAV::CTPos m_start;
    OrvanAV::CTDur m_shift;
};
