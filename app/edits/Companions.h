#pragma once

// What belongs together on the timeline, and which clip decides how far the others move: RippleCmd.h.
//
//   title            [T]             begins over b, and goes with it
//   pictures   [aaaa][bbbbbb][cc]    decide
//   sound      [aaaa][bbbbbbbb]      is linked to its picture and goes with it, however far it reaches
//
// What follows counts for nothing: neither for the length of an edit, nor for how far others have room.

#include "app/document/SelectionCreators.h"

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

// With which of them sound and captions go: the picture of their moment, or else the one beside which they lie.
class LinkedPictures {
public:
    void Add(Timeline::CSource& clip, const OrvanAV::CTRange& range); // if it is a picture that is linked
    Timeline::CSource* FindFor(const Timeline::CSource& clip, const OrvanAV::CTRange& range) const; // or null

private:
    std::unordered_multimap<std::int32_t, std::pair<Timeline::CSource*, OrvanAV::CTRange>> m_byLink;
};
