#pragma once

// How files of a thread take their places, where the usual way of a CReplaceFile does not do.

#include "platform/base/String.h"

#include <cerrno>

// For who must not wait until a disk has taken what he writes, which may last seconds. While one lives, a CReplaceFile
// of this thread takes the place of a file in the folder before it lies on the disk. Then another thread has to call
// FlushFolder.
class LaterFlush {
public:
    explicit LaterFlush(const CString& folder);
    ~LaterFlush();
    LaterFlush(const LaterFlush&) = delete;
    LaterFlush& operator=(const LaterFlush&) = delete;

private:
    const std::string m_folder;
};

// All that is in it, and the names. False when the disk refuses them.
bool FlushFolder(const CString& folder);
// Only the names: what was moved there has arrived. False when the disk refuses them.
bool FlushNames(const CString& folder);

// While one lives, what this thread writes took hours to make. A CReplaceFile that may not take the place of the old
// file stays beside it under another name, and what an earlier one left on a drive that was unplugged is deleted.
class LongWork {
public:
    LongWork();
    ~LongWork();
    LongWork(const LongWork&) = delete;
    LongWork& operator=(const LongWork&) = delete;
};
constexpr int KeptBeside = EOWNERDEAD; // the errno then, with the file's other name

// The errno of a file or folder that is complete and in its place, when its name was refused. CFileException says so.
constexpr int RefusedName = ENOTRECOVERABLE; // no disk answers these two itself
void KeepName(const CString& path);          // flushes it, or throws that
