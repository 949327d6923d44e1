#pragma once

#include "platform/base/Types.h"

enum ExportText : UINT {
    Text_ExportMovie = 1000,
    Text_DefaultName = 226,
    Text_NoSpace = 152,
    Text_FileInUse = 666,
    Text_QualityBest = 33900,
    Text_QualityGood,
    Text_QualityNormal,
    Text_QualityLow,
    Text_QualityDraft,
    Text_VideoSummary,
    Text_AudioSummary,
    Text_Mono,
    Text_Stereo,
    Text_Duration,
    Text_TimeLeft,
    Text_Pause,
    Text_Resume,
    Text_Failed,
    Text_Done
};

inline constexpr UINT Dialog_Progress = 33900;
