#pragma once

// Files and folders by their path. Paths have "/" between their parts, also those answered here; every call takes "\"
// and mixed paths too.

#include "platform/base/String.h"

#include <atomic>

// For calls of the system and of other libraries, and back. Each name on a disk comes back as it was, also one with a
// "\" or with bytes that are no text.
std::string ToNative(const CString& path);
CString FromNative(std::string_view path);

CString FullPath(const CString& path); // from the root, without "." and ".."; the file need not exist

// True on success.
bool DeleteFileW(const CString& path);
bool MoveFileW(const CString& from, const CString& to); // also to another disk; never over an existing file
bool CreateDirectoryW(const CString& path);             // the parent folder must exist
bool CreateFolder(const CString& path);                 // with those above it; one that exists is fine
bool CreatePrivateFolder(const CString& path);          // the same; only the user may look into a new one
bool RemoveDirectoryW(const CString& path);             // an empty one

// Called while a file is copied; answer false to stop.
using CopyProgress = bool (*)(ULONGLONG done, ULONGLONG total, void* data);
// Copies content and time of last write, also over an existing file. A copy that fails or is stopped leaves what was at
// `to`, and the reason in errno: ECANCELED when it was stopped.
bool CopyFileEx(const CString& from, const CString& to, CopyProgress progress = nullptr, void* data = nullptr,
                const std::atomic<bool>* cancel = nullptr);

CString GetTempPathW(); // the user's own folder for passing files, with "/" at the end; it survives a restart
CString GetTempFileNameW(const CString& folder, const CString& prefix); // a new, empty file; empty when that fails

// Known folders, without "/" at the end; empty when there is none.
enum SpecialFolder {
    CSIDL_DESKTOP = 0,
    CSIDL_PERSONAL = 5, // documents
    CSIDL_APPDATA = 26, // settings
    CSIDL_LOCAL_APPDATA = 28,
    CSIDL_INTERNET_CACHE = 32, // what can be made again
    CSIDL_SYSTEM = 37
};
CString GetSpecialFolder(int folder);
CString GetProgramFolder(); // where the program lies, with what came with it; without "/" at the end

// Of the disk that holds the path, which need not exist yet.
bool GetDiskFreeSpaceExW(const CString& path, ULONGLONG& bytes); // free for the user; false: not known
bool HasRoom(const CString& path, ULONGLONG bytes);              // true also when that is not known
bool IsFatVolume(const CString& path);                           // no file above 4 GiB fits there

// For HRESULT_FROM_WIN32.
inline constexpr DWORD ERROR_PATH_NOT_FOUND = 3;
inline constexpr DWORD ERROR_ACCESS_DENIED = 5;
inline constexpr DWORD ERROR_SHARING_VIOLATION = 32;
inline constexpr DWORD ERROR_DISK_FULL = 112;
