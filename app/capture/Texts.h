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
    Text_NoMicrophone,
    Text_WaitingForFilm,
    Text_Recording,
    Text_NoFolder,
    Text_CutShort,
};

} // namespace Capture
