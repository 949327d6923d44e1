#pragma once

// The numbers of the storyboard's texts, pictures and keys.

namespace Storyboard {

enum Text : unsigned int {
    Text_TooManyTracks = 49,
    Text_ToStoryboard = 101,
    Text_ToTimeline = 102,
    Text_Effects = 183,
    Text_Storyboard = 708,
    Text_ClipsAreLinked = 709,
    Text_AddCaption = 799,
    Text_SelectAll = 803,
    Text_SelectCaption = 855,
    Text_Gap = 857,
    Text_NoTransition = 858,
    Text_PanAndZoom = 929,
    Text_DropClipsHere = 940,
    Text_NoRoomForSounds = 43600,
    Text_SoundsNeedPictures = 43601,
    Text_OnlyTrack = 43602,
    Text_SoundsWithoutPictures = 43603,
    Text_BackToFilm = 43604,
    Text_SoundsGoOnBars = 43605
};

enum PictureID : unsigned int {
    Cursor_Grab = 355,
    Cursor_Drag = 356,
    Picture_Chapter = 1016,
    Picture_Caret = 1430,
    Picture_Music = 1431,
    Picture_Narration = 1432
};

inline constexpr unsigned int IDR_STORYBOARD_KEYS = 110;
inline constexpr unsigned int ID_ADD_CAPTION = 53400; // a command

} // namespace Storyboard
