#pragma once

// Inside this folder: what was found out of a media file is kept for later runs, beside the indexes. A film of hundreds
// of clips then opens without a look into each of them. Any thread may call it.

#include "platform/base/File.h"
#include "platform/media/MediaFile.h"

bool LoadFacts(const CString& path, const CFileStatus& status, MediaFileFacts& facts); // of the file as it is now
void SaveFacts(const CString& path, const CFileStatus& status, const MediaFileFacts& facts);
