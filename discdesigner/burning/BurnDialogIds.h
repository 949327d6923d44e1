#pragma once

#include "platform/base/Types.h"

enum BurnDialogTemplate : UINT {
    Dialog_WriteDisc = 15024,
    Dialog_WriteFromImage = 15025,
    Dialog_WriteImage = 15141,
    Dialog_WriteChosenImage = 15173, // where to was chosen before
    Dialog_WriteChosenDisc = 15221   // and how the film is exported
};

// Not every dialog has all of them.
enum BurnControl : int {
    Burn_Browse = 15037,
    Burn_Disc = 15050,
    Burn_Speeds = 15052,
    Burn_Drives = 15054,
    Burn_TimeLeft = 15056,
    Burn_Action = 15059,
    Burn_Progress = 15060,
    Burn_Begin = 15061,
    Burn_Bitrate = 15062,
    Burn_ExportStage = 15065,
    Burn_RenderStage = 15066,
    Burn_WriteStage = 15068,
    Burn_Label = 15140,
    Burn_Path = 15148,
    Burn_ExportTick = 15160,
    Burn_RenderTick = 15161,
    Burn_WriteTick = 15163,
    Burn_PathGroup = 15215,
    Burn_Pause = 15233,
    Burn_OpenFolder = 15234
};

inline constexpr UINT Picture_Tick = 15026;
