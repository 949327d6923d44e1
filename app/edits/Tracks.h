#pragma once

// Which track is whose, and where clips go that were aimed at none.
//
//   Captions     titles and shapes over the pictures
//   Narration    the user's voice
//   Music        songs
//   the others   pictures, and for each track of them another one with the sound that they brought along
//
// The first three are known by their names, and made when they are needed. There may be several of a name: the lowest
// is the first that there was.
// So whatever is pasted or dropped, nobody's captions hide a picture, and no sound fades another one that lay there.

#include "app/document/CmdStack.h"
#include "app/document/Selections.h"

#include <optional>

enum class NamedTrack : unsigned int { Narration = 81, Captions = 790, Music = 800 }; // the texts with their names

CString GetTrackName(NamedTrack name);
Timeline::CTrack* FindTrack(NamedTrack name); // or null
bool IsNamedTrack(const Timeline::CTimeObject* track, NamedTrack name);
bool IsNamedTrack(const Timeline::CTimeObject* track);   // one of the three
bool HoldsOnlySound(const Timeline::CTimeObject* track); // none that came with pictures, such as music
bool IsCaption(const Timeline::CSource* clip);           // a text or a shape that lies over the pictures

// For clips that were aimed at no track: the lowest, which the storyboard shows, and over which others are laid. Null:
// there is none, or sound would get in between that of pictures.
Timeline::CTrack* FindTrackFor(bool video);
// The one with the sound of these pictures, or with the pictures of this sound; else an empty one, or null.
Timeline::CTrack* FindPartnerTrack(const Timeline::CTrack& track);

// For sound that came with pictures of that track: its partner first, then empty ones. Not all have room.
std::vector<Timeline::CTrack*> GetTracksForSoundOf(const Timeline::CTrack& pictures);

// --- New tracks come first among those of their medium, but below the captions ---
Timeline::CTrack& AddTrack(CmdTransaction& edit, bool video, const CString& name);
Timeline::CTrack& AddTrack(CmdTransaction& edit, bool video);     // "Audio Track 3"
Timeline::CTrack& AddSoundTrackBelowOthers(CmdTransaction& edit); // the exception
Timeline::CTrack& EnsureTrack(CmdTransaction& edit, NamedTrack name);

// --- Room ---
// How long a transition may be at one end of a clip, given the one at its other end: never are three pictures mixed,
// and at least a frame of each is seen.
OrvanAV::CTDur GetMostOverlap(OrvanAV::CTDur length, OrvanAV::CTDur atOtherEnd);

// The two clips that fade into each other there, or begin or end to do so.
using FadingClips = std::pair<Timeline::CSource*, Timeline::CSource*>;
std::optional<FadingClips> FindTransition(const Timeline::CTrack& track, OrvanAV::CTPos position);

void MoveToFreeTrack(CmdTransaction& edit, Timeline::CSource& clip); // at its time

// --- Instead of a track where a new clip would hide others ---
// Would clips of the track disappear behind it at this time? Not those that only meet it in a transition, nor those
// that rippling moves out of its way.
bool WouldHideClips(const Timeline::CTrack& track, const OrvanAV::CTRange& time, bool ripples,
                    const SourceSelection& moving = {}); // which leave their places
// One that is free then, or a new one. Either looks or sounds the same: nothing lands on a track that is muted or grey.
Timeline::CTrack& EnsureCaptionsAbove(CmdTransaction& edit, const Timeline::CTrack& track,
                                      const OrvanAV::CTRange& time); // that of the captions first
Timeline::CTrack& EnsurePicturesAbove(CmdTransaction& edit, Timeline::CTrack& track,
                                      const OrvanAV::CTRange& time); // below the captions
Timeline::CTrack& EnsureSoundBeside(CmdTransaction& edit, const Timeline::CTrack& track, const OrvanAV::CTRange& time,
                                    bool isOfPictures = false); // else it goes among music
