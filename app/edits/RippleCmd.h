#pragma once

// What follows an edit moves by as much as that has made the film longer or shorter: clips, keys of their tracks, and
// markers. As in the tests, b4-8 is a picture from second 4 to 8, B its sound, v a cutaway over it, m music:
//
//   b ends at 6         v9-10 | a0-4 b4-8 c8-12 || A0-4 B4-9 C8-12 | m0-20
//                       v9-10 | a0-4 b4-6 c6-10 || A0-4 B4-7 C6-10 | m0-20
//   b goes              v5-7 | a0-4 b4-8 c8-12
//                       v5-7 | a0-4 c4-8
//   b is dragged to 12  a0-4 b4-8 c8-12
//                       a0-4 b12-16 c16-20
//   x is pasted at 6    a0-4 b4-8
//                       a0-4 b4-6 x6-9 b9-11
//
// How far it reaches is the user's choice ("RippleMode"): the tracks of the edited clips, all tracks beside them, these
// and the markers, or the whole film. With "Linking", also the tracks of clips that are linked to pictures which move.
//
//  1. Sound and captions go exactly as far as their picture, whatever the track.
//  2. Only the edited clips of one row count, the lowest with pictures; each closes its own gap.
//  3. What follows stops at pictures that stay.
//  4. A transition stays as long as it was, up to half of a clip.
//  5. What follows begins on a frame if it did so before.
//     Between frames it lies where the film was cut at another rate: then it meets its new neighbour as it has met the
//     old one.
//  6. Captions that are edited alone, or sound without its picture, move nothing.
//  7. On other tracks, what begins together with the edited clip stays, and nothing goes before 0.
//  8. Keys and markers move from the cut; those in time that goes gather there.
//  9. A clip that lay on another one leaves no gap.
// 10. Sound that has lost its picture, and lies exactly where other sound comes to lie, goes to a free track.

#include "app/edits/FilmTimes.h"
#include "app/edits/PositionCmds.h"

#include <unordered_map>

class RippleCmd : public PositionsCmd {
public:
    enum Mode { Mode_Tracks, Mode_Related, Mode_RelatedAndMarkers, Mode_All };
    enum Kind { Resizes, Moves }; // to delete a clip is to leave nothing of its length

    // Before the edit: its clips. They are moved to another time, or keep the place where they begin.
    void SetEditedSources(const SourceSelection& clips, Kind kind);
    // Or room on tracks for clips that have come in there.
    void SetStart(OrvanAV::CTPos start) { m_start = start; }
    void SetShift(OrvanAV::CTDur shift) { m_shift = shift; }
    void AddTrack(Timeline::CTrack* track, const SourceSelection& staying);

    void Collect();                                               // after the edit: what moves
    const SourceSelection& GetHidden() const { return m_hidden; } // for free tracks, once that is done

    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;
    void Notify(int hint) const override;

protected:
    void Change() override;
    void ChangePositions() override;
    void Exchange() override;

private:
    struct Clip { // as it was before the edit
        Timeline::CSource* clip;
        OrvanAV::CTRange was;
        bool isEdited;
        const Timeline::CSource* picture = nullptr; // with which it goes
        OrvanAV::CTDur by{};

        bool IsGone() const { return !clip->GetParent(); }
        OrvanAV::CTRange GetNow() const { return was + by; } // of those that were not edited
    };
    struct Row {
        Timeline::CTrack* track;
        std::vector<Clip> clips; // by their starts, the longest first
        bool ripples = false;
    };
    struct Step { // of an edited clip, or of all that were moved
        const Timeline::CSource* clip;
        OrvanAV::CTRange was;
        bool isAtStart;     // what begins later follows; or else only what also ends later
        OrvanAV::CTPos cut; // from where keys and markers do
        OrvanAV::CTDur shift;
    };
    std::vector<Row> GetFilm() const;
    bool IsReached(const Timeline::CTrack& track) const; // by the mode

    void FindSteps(const std::vector<Row>& film);
    void AddStepsOfResized(const Row& row);
    void AddStepOfMoved(const Row& row);
    OrvanAV::CTDur LimitToRoom(const Row& row, const Step& step) const;
    bool LiesBehind(const Clip& x, const Row& row, const Step& step) const;
    OrvanAV::CTDur GetShift(const Clip& x, const Row& row) const; // of all steps behind which it lies

    void MoveRow(Row& row);
    void MoveLinkedRows(std::vector<Row>& film);
    void MoveWithPictures(Row& row);
    void FindHidden(const Row& row);
    void MoveMarkers();
    void Move(Timeline::CSource& clip, OrvanAV::CTDur by);
    void MoveKeys(const Timeline::CTrack& track, OrvanAV::CTPos from, OrvanAV::CTDur by); // of the track itself
    void ExchangeMarkerPositions();

    const OrvanAV::CTDur m_halfFrame = FilmTimes::GetHalfFrame(); // asked for with each pair of clips

    // --- What was edited ---
    Kind m_kind = Moves;
    PtrSelection<Timeline::CTrack> m_tracks;
    SourceSelection m_edited;
    std::vector<std::pair<const Timeline::CTrack*, Clip>> m_before; // each where it was
    const Timeline::CTrack* m_row = nullptr;                        // whose edited clips count
    OrvanAV::CTPos m_start;
    OrvanAV::CTDur m_shift;
    std::vector<Step> m_steps;

    // --- What moves ---
    std::unordered_map<const Timeline::CSource*, OrvanAV::CTDur> m_shifts;
    SourceSelection m_hidden;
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
};
