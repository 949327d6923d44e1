#pragma once

// What follows an edit: which clips, and how far. The rules are those of RippleCmd.h; what belongs to what is answered
// by Companions.h.

#include "app/edits/Companions.h"

#include <map>
#include <optional>
#include <span>

// What an edit has done.
struct RippledEdit {
    enum Kind {
        Inserts, // clips, at the start
        Moves,   // what starts with them or later goes along
        Removes, // and leaves a gap
        Resizes  // a clip, which keeps its start, whichever end has changed
    };
    Kind kind = Inserts;
    OrvanAV::CTPos start;                  // clips that start earlier stay where they are
    OrvanAV::CTPos end;                    // what ends earlier stays, and so do keys and markers
    OrvanAV::CTDur shift;                  // of what lies behind; a clip that was resized knows it
    SourceSelection clips;                 // that decide for the others
    PtrSelection<Timeline::CTrack> rows;   // on which they lie
    PtrSelection<Timeline::CTrack> tracks; // of all that was edited
    OrvanAV::CTPos movingEnd;              // of clips that move, before they did

    // Of a clip that was resized, as it was.
    OrvanAV::CTimeXForm map;
    OrvanAV::CTDur transition; // with the clip before it
    OrvanAV::CTDur spare;      // by which another one reached farther
    using Ends = std::map<const Timeline::CSource*, OrvanAV::CTPos>;
    std::shared_ptr<const Ends> ends; // of all that the user has resized at once, as they were
};

// Made when the edit is done and nothing behind it has moved.
class RipplePlan {
public:
    explicit RipplePlan(const RippledEdit& edit);

    struct Follower {
        Timeline::CSource* clip;
        const Timeline::CSource* deciding;
        OrvanAV::CTDur by;
    };
    const std::vector<Follower>& GetClips() const { return m_clips; }
    const SourceSelection& GetFreeClips() const { return m_freeClips; }         // that may get another track
    const EnvelopeSelection& GetEnvelopes() const { return m_envelopes; }       // of tracks
    using Markers = std::vector<std::pair<Timeline::CMarker*, OrvanAV::CTDur>>; // and how far each goes
    const Markers& GetMarkers() const { return m_markers; }
    OrvanAV::CTDur GetShift() const { return m_shift; }
    OrvanAV::CTPos
    GetMovedFrom() const; // with all that is later. Of a clip that has lost its start the rest moves, too
    bool IsEmpty() const { return m_clips.empty() && m_envelopes.IsEmpty() && m_markers.empty(); }

private:
    // --- Where: the tracks ---
    void FindFirstBehind();
    void FindTracks();
    void FindRows();
    void FindTracksAbove(const PtrSelection<Timeline::CTrack>& edited);
    void FindLinkedTracks();
    void FindReach(const Timeline::CTrack& row, OrvanAV::CTDur length);
    OrvanAV::CTDur GetNeeded(const Timeline::CTrack& row, OrvanAV::CTDur length) const;
    bool MayStay(const Timeline::CTrack& row, const SourceRangeMap::Entry& clip, OrvanAV::CTDur gap) const;
    bool IsAboveEdit(const Timeline::CTrack& track) const;
    std::optional<PlacedClip> FindPictureUnder(const Timeline::CTrack& row, OrvanAV::CTPos position) const;
    std::vector<SourceRangeMap::Entry> GetFollowers(const Timeline::CTrack& row) const;

    // --- How far, if it has room ---
    void FitShift();
    void FitToResized();
    void LimitTo(const Timeline::CTrack& row);
    void AlignToFrames();

    // --- What ---
    void Collect(Timeline::CTrack& track);
    void CollectMarkers();
    bool IsBeyondReach(const Timeline::CTrack& track, OrvanAV::CTPos start) const;
    OrvanAV::CTPos GetEndOfSongs(const Timeline::CTrack& track) const; // 0: there are none
    bool Follows(const Timeline::CTrack& track, const OrvanAV::CTRange& range) const;
    OrvanAV::CTDur GetShiftOf(const PlacedClip& deciding) const;
    OrvanAV::CTDur GetShiftInRow(const Timeline::CTrack& track, const OrvanAV::CTRange& range) const;
    OrvanAV::CTDur GetShiftOverEdit(const PlacedClip& clip) const;
    OrvanAV::CTDur GetShiftOfMarker(OrvanAV::CTPos position) const;
    std::optional<PlacedClip> FindPictureBelow(const PlacedClip& clip) const;
    std::optional<PlacedClip> FindPicture(OrvanAV::CTPos position, std::span<Timeline::CTrack* const> tracks) const;
    const PictureRow& GetPictures(const Timeline::CTrack& track) const;

    const RippledEdit& m_edit;
    const LinkedClips m_links;
    TrackEnum m_all;
    OrvanAV::CTPos m_firstBehind;             // where the next clip of the edited tracks begins: it may fade in
    const int m_mode;                         // RippleCmd::Mode
    PtrSelection<Timeline::CTrack> m_rows;    // all move by the same amount
    PtrSelection<Timeline::CTrack> m_above;   // what lies there goes with the pictures below
    PtrSelection<Timeline::CTrack> m_reached; // the rows, and the tracks of what is linked to their clips
    std::map<const Timeline::CTrack*, OrvanAV::CTPos> m_reach; // of the edit, on a track above others
    mutable std::map<const Timeline::CTrack*, PictureRow> m_pictures;
    mutable std::map<const Timeline::CTrack*, OrvanAV::CTPos> m_endsOfSongs;
    OrvanAV::CTDur m_shift;            // of what lies behind the edit
    OrvanAV::CTDur m_ownShift;         // of a clip that was resized
    OrvanAV::CTDur m_transitionBehind; // that is left of it when it has got shorter

    std::vector<Follower> m_clips;
    SourceSelection m_freeClips;
    EnvelopeSelection m_envelopes;
    Markers m_markers;
};
