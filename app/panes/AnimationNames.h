#pragma once

// The names of the animations of titles.

enum AnimationName : unsigned int {
    IDS_TEXT_FLY = 812,
    IDS_TEXT_ZOOM_AND_FADE = 758,
    IDS_TEXT_SLIDE = 765,
    IDS_TEXT_SPIN = 808,
    IDS_TEXT_SPIRAL = 809,
    IDS_TEXT_SPRING = 766,
    IDS_TEXT_EXPLODE = 767,
    IDS_TEXT_RAIN = 773,
    IDS_TEXT_TYPE = 901,
    IDS_TEXT_POP_UP = 902,
    IDS_TEXT_BLINDS = 903,
    IDS_TEXT_GHOST = 904,
    IDS_TEXT_BLUR = 905,
    IDS_TEXT_MOTION_BLUR = 906,
    IDS_TEXT_GLOW = 907,
};
