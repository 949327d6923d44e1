#pragma once

#include "platform/base/Types.h"

enum ClipDialogText : UINT {
    Text_SceneSearchFailed = 99,
    Text_PlayScene = 100,
    Text_Split = 301,
    Text_PlayTrimmed = 478,
    Text_DragInPoint = 695,
    Text_DragOutPoint = 696,
    Text_SetInPoint = 1030,
    Text_SetOutPoint = 1031,
    Text_GoToStart = 25210,
    Text_GoToEnd,
    Text_ZoomIn,
    Text_ZoomOut,
    Text_DragCut = 41401,
    Text_ClickScene
};

inline constexpr UINT IDB_PLAY_TRIMMED = 1027;
inline constexpr UINT IDD_TRIMMER = 1008;
inline constexpr UINT IDD_SPLIT = 1428;
inline constexpr UINT IDD_SCENES = 1044;
inline constexpr int IDC_TIME_LABEL = 1058;
inline constexpr int IDC_TIME = 1059;

enum SceneControl : UINT {
    Scene_SelectAll = 3,
    Scene_SelectNone,
    Scene_More,
    Scene_Fewer,
    Scene_DeleteSplit = 1002,
    Scene_Progress = 1081,
    Scene_Threshold,
    Scene_ThresholdValue,
    Scene_ThresholdLabel,
    Scene_CancelSearch = 1126,
    Scene_SearchLabel
};
