#pragma once

// Which track each pasted clip goes to. They keep their distance in tracks, sound goes with its picture, and titles
// stay above their pictures:
//
//   copied   track 1   [title]         pasted on track 1   Captions        [title]
//            track 2   [aaaaaaa]                           track 1         [aaaaaaa]
//            track 3      [bbbbbbb]                        track 2            [bbbbbbb]
//            sound 2   [aaaaaaa]                           sound 1         [aaaaaaa]

#include "app/document/Selections.h"
#include "app/edits/Tracks.h"

#include <optional>

struct PasteDestination {
    Timeline::CTrack* track;
    SourceSelection clips;
};

// Where there are too few tracks below the target they begin higher, or get new ones. `partner` takes the clips of the
// other medium than the target's: null leaves them out, and without one it is found, or made.
std::vector<PasteDestination> PlanPaste(const Selection& pasted, Timeline::CTrack& target,
                                        std::optional<Timeline::CTrack*> partner, CmdTransaction& edit);

// All pictures but captions did.
bool ComeFromOneTrack(const Selection& pasted);

// For sounds that were aimed at no track: what somebody says stays among the narration.
NamedTrack GetTrackForSounds(const Selection& pasted);

// Titles that are linked to a picture from another track, or lie above all others.
SourceSelection GetCopiedCaptions(const SourceSelection& copied);
