#pragma once

// Asks what is in media files, and waits for the answers; but not twice for a file that does not answer, as on a drive
// that sleeps. Such a file is late: it counts as unreadable until it has answered. One list for the whole process. Any
// thread may call it.

#include "engine/foundation/MediaFileStreams.h"

#include <map>
#include <set>

namespace OrvanAV {

class CMine;

namespace LateFiles {

// False when the file cannot be read, or is late.
bool GetFormats(CMine& mine, const CString& path, int milliseconds, Kernel::CPtr<CMediaFileStreamsInfo>& streams);

// What is in files; null where one cannot be read.
using Answers = std::map<CString, Kernel::CPtr<CMediaFileStreamsInfo>>;

// Asks all at once, and answers what is known after so long. The others are late.
Answers AskForAll(CMine& mine, const std::set<CString>& paths, int milliseconds);

// Its drive does not answer, or has not said yet what is in it.
bool IsLate(const CString& path);

// It only takes long to find out: it will answer.
bool IsBeingRead(const CString& path);
bool IsAnyBeingRead();

Answers TakeAnswered(); // of those that were late, and have answered since the last call

} // namespace LateFiles

} // namespace OrvanAV
