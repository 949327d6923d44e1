#pragma once

// What belongs together on the timeline, and which clip decides where the others go: FilmLayout.h.
//
//   title            [T]             begins over b, and goes with it
//   pictures   [aaaa][bbbbbb][cc]    decide
//   sound      [aaaa][bbbbbbbb]      is linked to its picture and goes with it, however far it reaches
//
// What follows counts for nothing: neither for the length of an edit, nor for how far others have room.

#include "app/document/SelectionCreators.h"
#include "app/document/SourceRangeMap.h"

#include <map>
#include <unordered_map>

// Of clips that are edited together, the pictures, or else the sounds. Captions only decide for themselves.
SourceSelection GetDecidingClips(const SourceSelection& clips);
// The others, when captions of the clips are among them: those are fitted to their clips in the end (ClipEdits.h).
SourceSelection LeaveOutTheirCaptions(const SourceSelection& clips);
// Those of the clips that are linked to pictures among them, and from which picture of its file each comes, or null.
std::map<Timeline::CSource*, const Timeline::CSource*> GetSoundsOfPictures(const SourceSelection& clips);
// Of those, after an edit: the sounds of which nothing is left. The file of a clip may have sound for only some of its
// pictures.
SourceSelection GetCutOffSounds(const std::map<Timeline::CSource*, const Timeline::CSource*>& before);

SourceSelection GetGroup(Timeline::CSource& clip, const SourceSelection& among); // it, and what is linked to it

// Where a moment of a clip has come to lie, or would if it was not cut off. `map` was the clip's when the moment was at
// this position, from its own time to the timeline.
OrvanAV::CTPos GetMoment(const Timeline::CSource& clip, const OrvanAV::CTimeXForm& map, OrvanAV::CTPos position);

struct PlacedClip {
    Timeline::CSource* clip;
    const Timeline::CTrack* track;
    OrvanAV::CTRange range; // on the timeline
};

// Of linked clips, sound goes with the picture of its moment. The others go with the pictures on the lowest track, each
// with the nearest.
class LinkedClips {
public:
    LinkedClips(); // of the open film
    PlacedClip GetDecidingFor(const PlacedClip& clip) const;
    void AddTracksOf(const Timeline::CSource& clip, PtrSelection<Timeline::CTrack>& tracks) const; // of its group

private:
    class Group;
    std::unordered_map<std::int32_t, std::shared_ptr<const Group>> m_groups; // by their ids
};

// The pictures of a track, for what lies over them on others.
class PictureRow {
public:
    explicit PictureRow(const Timeline::CTrack& track);
    // With this clip goes what begins over it at this time; where two overlap, with the later one. Null: there is none.
    const SourceRangeMap::Entry* Find(OrvanAV::CTPos start) const;
    bool IsCrossedBy(const OrvanAV::CTRange& logo) const; // three clips or more from end to end: it belongs to none

private:
    SourceRangeMap m_clips;
    std::vector<OrvanAV::CTPos> m_ends; // the last one up to each clip
};
