#pragma once

// The numbers of the timeline's texts and pictures; resources.cpp has them.

#include "platform/base/Types.h"

namespace TimelineUI {

enum TextId : UINT {
    IDS_MUTE_BUTTON = 245,
    IDS_MINIMISE_BUTTON = 247,
    IDS_EXPAND_BUTTON = 249,
    IDS_BLEND_MODE_BUTTON = 266,
    IDS_EXPANDED = 352,
    IDS_MINIMISED = 353,
    IDS_RENAME = 479,
    IDS_IN_OUT_POINTS = 609,
    IDS_CLIP_KEYFRAMES = 610,
    IDS_HIDE_ATTRIBUTES = 611,
    IDS_ATTRIBUTES_BUTTON = 645,
    IDS_HIDE_BUTTON = 646,
    IDS_PIN_BUTTON = 647,
    IDS_ATTRIBUTES_OF = 662,
    IDS_RESIZE_HEADER = 663,
    IDS_GAIN_SLIDER = 13'001,
    IDS_PAN_SLIDER,
    IDS_OPACITY_SLIDER
};

inline constexpr UINT IDB_NO_POSTER = 235, IDB_SLIDER_THUMB = 346;
inline constexpr UINT IDC_RULER = 140;

} // namespace TimelineUI
