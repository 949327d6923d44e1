#pragma once

#include "platform/base/Types.h"

enum ExportText : UINT {
    Text_ContinueAfterExport = 56,
    Text_DeleteTemplate = 122,
    Text_TemplateExists = 123,
    Text_TemplateReadOnly = 124,
    Text_ReplaceTemplate = 125,
    Text_TooLong = 146,
    Text_NoSpace = 152,
    Text_NoTemplates = 224,
    Text_CloseAfterExport = 225,
    Text_DefaultName = 226,
    Text_IdenticalExport = 375,
    Text_FileInUse = 666,
    Text_CustomFolder = 734,
    Text_DVD = 860,
    Text_VCD = 862,
    Text_DVCamcorder = 868,
    Text_HDV = 870,
    Text_File = 872,
    Text_Player = 874,
    Text_Sharing = 876,
    Text_SwitchToAdvanced = 879,
    Text_SwitchToBasic = 880,
    Text_ExportMovie = 1000,

    Text_QualityDraft = 33900,                // and the better ones, in order
    Text_Progressive = Text_QualityDraft + 5, // and the orders of fields
    Text_VideoSummary = Text_Progressive + 3,
    Text_PictureSummary,
    Text_RateSummary,
    Text_AudioSummary,
    Text_SoundSummary,
    Text_Mono,
    Text_Stereo,
    Text_Uncompressed,
    Text_BitRateSummary,
    Text_DurationSummary,
    Text_SizeUnknown,
    Text_Megabytes,
    Text_Gigabytes,
    Text_TemplatesNotSaved,
    Text_BadValue,
    Text_MediaMissing,
    Text_MoreMissing,
    Text_Starting,
    Text_TimeLeft,
    Text_Paused,
    Text_Finishing,
    Text_Pause,
    Text_Resume,
    Text_StopQuestion,
    Text_StopDiscard,
    Text_StopKeep,
    Text_StopNot,
    Text_Failed,
    Text_DoneCaption,
    Text_Done,
    Text_DoneInPart,
    Text_TooLargeForFat
};

enum ExportDialog : UINT {
    Dialog_Templates = 1048,
    Dialog_FileType = 1050,
    Dialog_Progress = 33900,
    Dialog_CustomExport
};

enum ExportControl : UINT {
    Export_SwitchMode = 716,
    Export_Delete = 1002,
    Export_Quality = 1010,
    Export_Customize = 1064,
    Export_KeepFile = 1071,
    Export_Types = 1085,
    Export_Summary = 1088,
    Export_FileSize = 1093,
    Export_SelectedRange = 1140,
    Export_Templates = 4053,

    Export_FileName = 100,
    Export_Progress,
    Export_TimeLeft,
    Export_Pause,
    Export_ShowInFolder,
    Export_VideoGroup,
    Export_AudioGroup,
    Export_FileGroup,
    Export_FirstField = 200
};
