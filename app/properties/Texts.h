#pragma once

// The numbers of the texts of the properties. Those that only this folder needs stand in resources.cpp.

namespace PropText {

enum : unsigned int {
    // Of every dialog
    HelpTips = 25,
    AddToLibraryTips = 26,
    AddToMediaPane = 29,
    AddToGallery = 634,

    // The pane and its tabs
    PaneTitle = 199,
    FormatTab = 890,
    PropertiesTab = 891,
    EffectsTab = 892,
    AnimationTab = 893,
    NothingSelected = 52'200,

    // Kinds of objects
    AudioGroup = 229,
    VideoGroup = 230,
    AudioTrack = 231,
    VideoTrack = 232,
    AudioClip = 432,
    VideoClip = 433,
    MadeClip = 471,
    TextClip = 977,
    TextObject = 978,
    SeveralKinds = 52'201,

    // Sections
    More = 72,
    Audio = 681,
    Playback = 842,
    Video = 843,

    // Sound and picture
    Mute = 68,
    Solo = 69,
    Gain = 181,
    Pan = 182,
    Opacity = 203,
    MuteTips = 245,
    SoloTips = 246,
    BlendMode = 266,

    // Clips
    EnableExtending = 73,
    MediaProperties = 96,
    StartTime = 255,
    Duration = 256,
    Loop = 284,
    Static = 285,
    PlaySpeed = 331,
    Advanced = 333,
    Reverse = 530,
    Undersampling = 844,
    MatchClipDuration = 1384,

    // Markers
    Position = 594,
    MarkerHeading = 595,
    ChapterPoint = 599,
    ChapterEndAction = 629,
    NextChapter = 630,
    TitleMenu = 631,
};

} // namespace PropText
