#pragma once

// Inside this folder: a disc that is kept in a folder, to be written later. The folder has the disc's name and holds
// its files, and a description of it, Name.qdi.

#include "platform/discs/DiscTask.h"

// Builds the disc with `build`, which gets an empty folder for its files. Only when it is complete does it take the
// place of an older one. Whatever else has that name is left alone, and so is what people have put beside a disc's
// files.
void MakeDiscFolder(const OrvanBurnAS::CDiscProject& project, const CString& parent, const DiscTask& task,
                    const std::function<void(const CString&)>& build);
