#pragma once

// Takes new recordings into the film.

#include "engine/foundation/TimeBase.h"
#include "platform/base/String.h"

#include <optional>
#include <vector>

// To the media pane, which is shown.
void ImportCapturedFiles(const std::vector<CString>& paths);

// A voice also becomes a clip of the track for narration, where it was spoken. What the track held there makes room:
//
//   before   [ a     ][ b     ]
//   after    [ a ][ new  ][ b ]
//
// All of it is one undo step. Answers where the clip ends. Without a start, or when the file cannot be read, the film
// stays as it is.
OrvanAV::CTPos ImportNarration(const CString& path, std::optional<OrvanAV::CTPos> start);
