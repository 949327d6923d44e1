#pragma once

// Numbers of the texts that the standard dialogs and boxes show; they stand in resources.cpp.

#include "platform/base/Types.h"

namespace Texts {

enum : UINT {
    openTitle = 61440, // of the dialog that opens a file
    saveTitle = 61441,
    replaceFile = 61442,   // %1: its name
    folderHasGone = 61443, // these three: why a document cannot be saved where it is. %1: its name
    driveIsSilent,
    mayNotBeChanged,
    cannotOpenFromDrive, // %1: the name that was typed
    enterInteger = 61712,
    enterNumber,
    enterIntegerBetween,
};

} // namespace Texts
