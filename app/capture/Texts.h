#pragma once

// Texts of this folder.

#include "platform/base/Types.h"

namespace Capture {

enum TextId : UINT {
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
};

} // namespace Capture
