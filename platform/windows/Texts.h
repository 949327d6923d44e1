#pragma once

// Numbers of the texts that the standard dialogs and boxes show; they stand in resources.cpp.

#include "platform/base/Types.h"

namespace StandardTexts {

enum : UINT {
    OpenTitle = 61440, // of the dialog that opens a file
    SaveTitle = 61441,
    ReplaceFile = 61442,   // %1: its name
    FolderHasGone = 61443, // these three: why a document cannot be saved where it is. %1: its name
    DriveIsSilent,
    MayNotBeChanged,
    CannotOpenFromDrive, // %1: the name that was typed
    EnterInteger = 61712,
    EnterNumber,
    EnterIntegerBetween,
};

} // namespace StandardTexts
