#pragma once

// A chapter of a disc: where in the film it begins, what its button says and shows, and what happens when it ends.

#include "engine/foundation/TimeBase.h"
#include "platform/base/String.h"
#include "platform/base/Translation.h"

#include <vector>

struct ChapterPoint {
    enum Progress : std::int32_t { ReturnToTitle, NextChapter };

    OrvanAV::CTPos GetPosterFramePosition() const { return position + posterFrameOffset; }

    // For chapters in the order of their positions: which of them a disc can have. Each keeps the least length in
    // milliseconds to the next one that it can have, and to the end of the film.
    static std::vector<bool> ValidDuration(const std::vector<ChapterPoint>& points, OrvanAV::CTPos end,
                                           std::int64_t minimum);

    CString text = Translated(u"Chapter Point");
    OrvanAV::CTPos position;
    OrvanAV::CTDur posterFrameOffset; // from there to the picture on its button
    Progress progress = NextChapter;
    bool isOnlyForDisc = false; // made for what comes before the film's first chapter, and not changed by the user

    friend bool operator==(const ChapterPoint&, const ChapterPoint&) = default;
};
