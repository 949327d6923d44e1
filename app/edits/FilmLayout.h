#pragma once

// Where everything goes after an edit. Before it, each clip is asked what it hangs on:
//
//   title              [T]                 a moment of the picture below its start
//   pictures   [aaaaaa][bbbbbb]--[cccc]    the end of the clip before it, with a cut, a transition or a gap
//   sound      [aaaaaaaa][bbbb]  [cccc]    its picture
//   music      [mmmmmmmmmmmmmmmmmmmmmm]    nothing: it stays
//
// The edit then does its work and cares for nothing else. Afterwards each clip goes where its hold says:
//
//   FilmLayout layout(clips);
//   edit.GetTransaction().Do(trim);
//   layout.Apply(edit);
//
// Four edits, written as in the tests: b4-8 is a clip from second 4 to 8, B its sound, v a cutaway over it, m music.
//
//   b ends at 6         v9-10 | a0-4 b4-8 c8-12 || A0-4 B4-9 C8-12 | m0-20
//                       v7-8 | a0-4 b4-6 c6-10 || A0-4 B4-7 C6-10 | m0-20
//   b goes              v5-7 w9-10 | a0-4 b4-8 c8-12
//                       v3-5 w5-6 | a0-4 c4-8
//   b is dropped at 12  w9-10 | a0-4 b4-8 c8-12 d12-16
//                       w5-6 | a0-4 c4-8 b8-12 d12-16
//   x is pasted at 6    v7-8 | a0-4 b4-8
//                       v10-11 | a0-4 b4-6 x6-9 b9-11
//
// Nothing hangs on itself: pictures hang on those before them or below, and all else on pictures. While "Rippling" is
// off, only captions follow their clips. "Linking" says what is edited together; what merely follows stays in step with
// its picture all the same.

#include "app/document/CmdStack.h"
#include "app/document/SelectionCreators.h"

#include <deque>
#include <optional>
#include <set>
#include <span>
#include <unordered_map>

class AutoXFadeEdit;
class LinkedClips;
class RippleCmd;

class FilmLayout {
public:
    enum Kind {
        Changes,
        Moves, // to a time: what follows keeps its distance
        Drops  // onto others: they make room, and close up where it was
    };
    using Rows = std::set<const Timeline::CTimeObject*>;                     // tracks
    explicit FilmLayout(const SourceSelection& edited, Kind kind = Changes); // with what is linked to them
    FilmLayout(const Rows& rows, bool ripples);                              // where clips come in

    // What has come into the film since. Those on this track stand between two others, or in their transition: each of
    // these fades into the new ones then.
    void Insert(const SourceSelection& clips, const Timeline::CTrack& track, OrvanAV::CTPos at);
    // In the rows. Some clips may have come in already.
    void MakeRoom(OrvanAV::CTPos at, OrvanAV::CTDur length, const SourceSelection& staying);

    void Apply(AutoXFadeEdit& edit);
    void Collect(RippleCmd& ripple); // only what moves

    // Before clips are dropped, with rippling: where others will let them in, and on which track. None, if they only
    // move.
    using Openings = std::vector<std::pair<const Timeline::CTrack*, OrvanAV::CTPos>>;
    Openings FindOpenings(OrvanAV::CTDur by);
    OrvanAV::CTPos GetCaret() const; // where it shows the same picture as before

    // --- On the storyboard: clips of one row get another order, length or transition, whatever the settings ---
    explicit FilmLayout(const Timeline::CTrack& row);
    struct Place {
        Timeline::CSource* clip;
        OrvanAV::CTDur overlap; // with the clip before it, as far as both have room; below 0: a gap
    };
    void Arrange(std::span<const Place> row, OrvanAV::CTDur later = {}); // than the row has begun so far
    // How much later, so that the sound of its pictures has room. Other clips that would begin before 0 can be left
    // where they are.
    OrvanAV::CTDur FindMissingRoom(SourceSelection& others);
    void Leave(const SourceSelection& clips);

private:
    struct Held { // a clip; or a marker or the caret, which are like titles without a length
        enum Kind {
            Moment, // of the host. On the storyboard, `by` tells how long the host is still seen alone
            End,    // of the host, and a gap: below 0 they share a transition
            Start,  // of the host, and a distance
            Time,   // of the film
            Free    // it stays where the edit has put it
        };
        Timeline::CSource* clip = nullptr;
        Timeline::CMarker* marker = nullptr;
        const Timeline::CTrack* track = nullptr;
        bool isVideo = true, isCaption = true;
        bool isEdited = false;
        bool isNew = false;

        // --- Before the edit ---
        OrvanAV::CTRange was;
        OrvanAV::CTimeXForm map; // from the clip's own time
        OrvanAV::CTDur fadeIn;   // what it shared with those before it
        Kind kind = Free;
        Held* host = nullptr;
        OrvanAV::CTDur by;         // a distance, as its kind says
        std::vector<Held*> lower;  // pictures below, for when the moment of the host has been cut off
        bool isOverOthers = false; // it hangs on a clip below, or on one that does
        bool isLinked = false;     // to the host
        bool isInStep = false;     // it is the host's sound
        bool isOverGap = false;    // on the storyboard: it goes on over the one behind its host
        Held* neighbour = nullptr; // the host of an end, and the gap, if the edit leaves them
        OrvanAV::CTDur neighbourBy;
        Held* next = nullptr; // the one that hangs on its end, on the same track

        // --- After the edit ---
        bool isGone = false;
        bool isTakenAlong = false;
        bool hasNewPlace = false;            // in its row
        bool isLost = false;                 // what it hung on is not there any more
        OrvanAV::CTRange now;                // where the edit has left it
        std::optional<OrvanAV::CTPos> start; // where it goes
        OrvanAV::CTDur late;                 // as others were in its way
        OrvanAV::CTRange GetNewRange() const;
    };
    class Row;
    using Pictures = std::vector<Row>; // from the lowest track up

    // --- Before the edit: what hangs on what ---
    void HoldFilm(const LinkedClips& links, const SourceSelection* only = nullptr);
    void HoldTrack(const Timeline::CTrack& track, const SourceSelection* only, const LinkedClips& links,
                   Pictures& pictures);
    Held& HoldMoment(OrvanAV::CTPos position, const Pictures& pictures);
    void FindHold(Held& x, Held* before, Held* picture, const Pictures& pictures);
    static void HangOverPictures(Held& x);
    std::vector<Held*> FindBelow(OrvanAV::CTPos start, const Pictures& pictures) const;
    static Held* FindLastPicture(OrvanAV::CTPos start, const Pictures& pictures, Held* otherwise);
    Held* Find(const Timeline::CSource* clip) const; // or null
    static void Hang(Held& x, Held::Kind kind, Held* host, OrvanAV::CTDur by = {});
    std::pair<Held*, Held*> FindNeighbours(const Timeline::CTrack& track, OrvanAV::CTPos at); // null: there is none

    // --- After the edit: what was dropped among others ---
    void ChangePlaces();
    void MakeRow(const Timeline::CTrack& track);
    void ChangePlace(Held& first, Held& last);
    static void PutBetween(Held& first, Held& last, const OrvanAV::CTRange& dropped, Held* before, Held* behind);

    // --- Where everything begins ---
    void FindStarts();
    OrvanAV::CTPos GetStart(Held& x);
    OrvanAV::CTPos GetEnd(Held& x) { return GetStart(x) + (x.isGone ? OrvanAV::CTDur() : x.now.Size()); }
    OrvanAV::CTPos FindStart(Held& x);
    OrvanAV::CTPos FindHeldStart(Held& x); // where its hold says
    OrvanAV::CTPos FindStartBehind(const Held& x);
    static OrvanAV::CTDur GetMostOverlap(const Held& x, const Held& later); // for which both have room
    OrvanAV::CTPos FindStartOver(Held& x, Held& host, std::span<Held* const> lower);
    bool IsMoved(const Held& x) const; // by the user, from where it would be
    bool IsCarried(const Held& x) const;

    // --- What lies over the pictures ---
    void KeepApart();
    static bool Covers(const Held& x, OrvanAV::CTPos start, const Held& other);
    static OrvanAV::CTPos FindFreePlace(const Held& x, std::span<Held* const> over, OrvanAV::CTPos filmEnd);

    // --- The other ripple modes ---
    void TakeOthersAlong();
    static int GetMode();
    bool IsReached(const Timeline::CTrack& track) const; // by the mode
    bool LiesBehind(const Held& x, const Held& clip, OrvanAV::CTDur by) const;

    // --- What follows from it ---
    void CollectKeys(RippleCmd& ripple) const;
    void FitCaptions(CmdTransaction& edit);
    static OrvanAV::CTPos GetOldPlace(const Held& x);
    void GoToFreeTracks(CmdTransaction& edit) const;
    const Held* FindLeaving(const Held& one, const Held& other) const;

    static bool HasNewLength(const Held& x);
    static bool StandsInRow(const Held& x);
    static bool StandsAlone(const Held& x); // with its row: no picture carries it

    // --- On the storyboard ---
    void HoldOverlays(const Timeline::CTrack& row);
    OrvanAV::CTPos KeepOutOfTransition(const Held& x, OrvanAV::CTPos start);

    const bool m_isStoryboard = false;
    bool m_hasNewOrder = false;
    Openings m_openings;
    const SourceSelection m_edited;
    const Kind m_kind = Changes;
    const bool m_ripples;
    Rows m_rows;   // in which the edit happens: clips there hang on those before them
    Rows m_groups; // with these tracks
    std::deque<Held> m_clips;
    std::unordered_map<const Timeline::CSource*, Held*> m_known;
    const Held* m_caret = nullptr;
};
