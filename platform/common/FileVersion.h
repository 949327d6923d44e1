#pragma once

// Tells whether a path still holds the same file. The size counts, too: a copied file can have the time of the one that
// it replaces.

#include "platform/base/File.h"

struct FileVersion {
    FileVersion() = default;
    FileVersion(const FILETIME& time, ULONGLONG size) : time(time), size(size) {}
    explicit FileVersion(const CFileStatus& file) : time(file.m_mtime), size(file.m_size) {}

    friend bool operator==(const FileVersion& a, const FileVersion& b) {
        return a.time == b.time && (a.size == b.size || a.size == 0 || b.size == 0);
    }

    FILETIME time;      // of the last write
    ULONGLONG size = 0; // 0: not known, as of clips that were read by an earlier run
};
