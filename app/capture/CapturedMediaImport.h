#pragma once

// Takes new recordings into the film.

#include "engine/foundation/TimeBase.h"
#include "platform/base/String.h"

#include <optional>
#include <vector>

// Into the media pane, which is shown, and if wanted also to the end of the timeline, one after the other.
void ImportCapturedFiles(const std::vector<CString>& paths, bool alsoToTimeline = false);

struct NarrationPlace {
    OrvanAV::CTPos from = {};      // where the film stood
    OrvanAV::CTPos start = {};     // of the voice, a moment later
    OrvanAV::CTPos latestEnd = {}; // of the clip; 0: it is as long as the recording
};

struct NarrationPiece {
    CString path = {};
    OrvanAV::CTPos from = {}, end = {};          // where the film stood, and where the clip ends
    std::optional<std::uint64_t> filmState = {}; // since the clip is in it, see OCCmdStack; none: it never came there
};

// A voice also becomes a clip of the track for narration, where it was spoken. What the track held there makes room:
//
//   before   [ a     ][ b     ]
//   after    [ a ][ new  ][ b ]
//
// All of it is one undo step. A piece whose place it takes goes first, and gives back what had made room for it. When
// the file cannot be read, the film stays as it is.
NarrationPiece ImportNarration(const CString& path, const NarrationPlace& place,
                               const std::optional<NarrationPiece>& replaced);
