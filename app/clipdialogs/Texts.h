#pragma once

#include "platform/base/Types.h"

enum ClipDialogText : UINT {
    Text_PlayTrimmed = 478,
    Text_DragInPoint = 695,
    Text_DragOutPoint = 696,
    Text_SetInPoint = 1030,
    Text_SetOutPoint = 1031,
    Text_GoToStart = 25210,
    Text_GoToEnd,
    Text_ZoomIn,
    Text_ZoomOut
};

inline constexpr UINT IDB_PLAY_TRIMMED = 1027;
inline constexpr UINT IDD_TRIMMER = 1008;
inline constexpr UINT IDD_SPLIT = 1428;
inline constexpr int IDC_TIME_LABEL = 1058;
inline constexpr int IDC_TIME = 1059;
