#pragma once

// Asks what is in media files, and waits for the answers; but not twice for a file that does not answer, as on a drive
// that sleeps. Such a file is late: it counts as unreadable until it has answered. One list for the whole process. Any
// thread may call it.

#include "engine/foundation/MediaFileStreams.h"

#include <set>

namespace OrvanAV {

class CMine;

namespace LateFiles {

// False when the file cannot be read, or is late.
bool GetFormats(CMine& mine, const CString& path, int milliseconds, Kernel::CPtr<CMediaFileStreamsInfo>& streams);

// Asks all at once, so that they are known afterwards, and waits until no answer has come for so long.
void AskForAll(CMine& mine, const std::set<CString>& paths, int milliseconds);

// Its drive does not answer, or has not said yet what is in it.
bool IsLate(const CString& path);

std::set<CString> TakeAnswered(); // those that were late, and have answered since the last call

} // namespace LateFiles

} // namespace OrvanAV
