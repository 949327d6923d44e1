#pragma once

// Texts of the dialogs of envelopes and keys. Those of parameters are in Labels.h.

#include "platform/base/Types.h"

namespace EditorText {

enum : UINT {
    Mix = 52,
    Mute = 68,
    Solo = 69,
    AddKeyframe = 71,
    More = 72,
    Opacity = 180,
    Gain = 181,
    Pan = 182,
    Effects = 183,
    MuteTips = 245,
    SoloTips = 246,
    Duration = 256,
    KeyframeMode = 268,
    Reset = 334,
    KeyframeTime = 384,
    Interpolation = 385,
    Transition = 395,
    Absolute = 475,
    InAnimation = 521,
    Envelope = 575,
    Effect = 582,
    EffectGroup = 583,
    Parameters = 620,
    Proportional = 640,
    RelativeToStart = 641,
    RelativeToEnd = 642,
    Gallery = 659,
    Muted = 723,
    Animation = 759,
    ApplyToAll = 804,
    MoveUp = 813,
    MoveDown = 814,
    AddEffect = 815,
    Delete = 816,
    Select = 818,
    Replace = 819,
    OutAnimation = 821,
    MultipleSelection = 854,
    Save = 935,
    PreviousKeyTips = 33116,
    NextKeyTips = 33117,
    ReplaceEffect = 52400,
    MoveEffect = 52401,
    Hold = 52402,
    Linear = 52403,
    QuadraticSlow = 52404,
    QuadraticFast = 52405,
    CubicSmooth = 52406,
    CubicSharp = 52407,
    ParametersOfKey = 52408,
};

} // namespace EditorText
