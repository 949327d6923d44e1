#pragma once

// The numbers of this folder's texts; resources.cpp has them.

enum HowToText : unsigned int {
    IDS_HOWTO_CLIP = 392,
    IDS_HOWTO_VIDEO_CLIP = 433,
    IDS_HOWTO_TITLE = 787,
    IDS_HOWTO_BACK = 822,
    IDS_HOWTO_FORWARD = 823,
    IDS_HOWTO_HOME = 824,
    IDS_SWITCH_TO_STORYBOARD = 894,
    IDS_SELECT_FIRST = 895,
    IDS_HOWTO_TRANSITION = 897,
    IDS_HOWTO_TEXT_CLIP = 908,
    IDS_HOWTO_TASKS = 909,
    IDS_ADD_CLIPS_FIRST = 910,
    IDS_HELP_TITLE = 41500,
    IDS_SELECT_ONLY_ONE = 42701,
};
