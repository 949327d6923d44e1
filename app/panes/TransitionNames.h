#pragma once

// The names of transitions, and beside them their pictures.

enum TransitionName : unsigned int {
    IDS_CROSS_FADE = 221,
    IDS_LINEAR_WIPE = 865,
    IDS_CLOCK_WIPE = 16,
    IDS_IRIS_WIPE = 341,
    IDS_CROSS_BLUR = 5,
    IDS_PUSH = 10,
    IDS_SLIDE = 11,
    IDS_SQUEEZE = 1059,
    IDS_ZOOM_AND_SPIN = 983,
    IDS_CROSS_ZOOM = 461,
    IDS_SPIRAL = 466,
    IDS_COLOUR_FADE = 469,
    IDS_RANDOM_BLOCKS = 556,
    IDS_SPIRAL_BLOCKS = 35,
    IDS_ZIG_ZAG_BLOCKS = 559,
    IDS_CHECKERBOARD = 44,
    IDS_BLINDS = 560,
    IDS_BANDS = 561,
    IDS_3D_BLINDS = 577,
    IDS_3D_SWAP = 584,
    IDS_3D_TUMBLE = 585,
    IDS_3D_FLIP = 592,
    IDS_3D_PAGE_ROLL = 12,
};
