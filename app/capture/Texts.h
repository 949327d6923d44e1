#pragma once

// Texts of this folder.

#include "platform/base/Types.h"

namespace Capture {

enum TextId : UINT {
    Text_NoCamcorder = 357,
    Text_WriteToCamcorder = 627,
    Text_NotType1 = 628,
    Text_CamcorderFiles = 671,

    Text_Record = 41300,
    Text_Stop,
    Text_Ready,
    Text_Searching,
    Text_Starting,
    Text_BeginsSoon,
    Text_NoMicrophone,
    Text_WaitingForFilm,
    Text_Recording,
    Text_NoFolder,
    Text_CutShort,
    Text_Capture,
    Text_NoDevices,
    Text_ChooseDevice,
    Text_NoPictures,
    Text_NoSound,
    Text_PictureFormat,
    Text_LostPictures,
    Text_WindowsMedia,
    Text_Avi,
    Text_Wav,
    Text_ChooseFolder,
    Text_AskDelete,
    Text_TrackNumber,
    Text_TrackTitle,
    Text_TrackLength,
    Text_WindowsMediaAudio,
    Text_Play,
    Text_Rip,
    Text_SearchingDrives,
    Text_NoDrive,
    Text_ReadingDisc,
    Text_NoDisc,
    Text_ChooseTracks,
    Text_Ripping,
    Text_Ripped,
    Text_Codec,
    Text_Decoder,
    Text_FoundWith,
    Text_NoDecoders,
    Text_TapeUnknown, // and in the order of TapeState:
    Text_TapeStopped,
    Text_TapePlaying,
    Text_TapePaused,
    Text_TapeRewinding,
    Text_TapeWinding,
    Text_TapeBeingRecorded,
    Text_TapeReady,
    Text_TapeRecording,
    Text_TapeFiles,
    Text_Write,
    Text_TapeWriteReady,
    Text_TapeWriting,
    Text_TapeDone,
};

} // namespace Capture
