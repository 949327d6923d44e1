#pragma once

// Inside this folder: films and menus become the files of a DVD.

#include "platform/discs/DiscInputs.h"

// Into VIDEO_TS and AUDIO_TS in the folder, which must be empty.
void AuthorDvd(const OrvanBurnAS::CDiscProject& project, const DiscInputs& inputs, const CString& folder,
               DiscTask& task);
