#pragma once

// The only place that joins and cuts paths. Paths have "/"; "\" and mixed paths are understood too, and a path that
// begins with a drive ("C:\...", from a film made elsewhere) counts as absolute.

#include "platform/base/String.h"

class OCFileName {
public:
    OCFileName() = default;
    OCFileName(const CString& path) : m_path(path) {}
    operator const CString&() const { return m_path; }
    bool IsEmpty() const { return m_path.IsEmpty(); }

    void SetName(const CString& name); // keeps folder and extension
    void MakeUnique();                 // "name (2).ext" and so on until nothing has this path
    // A path in the folder that nothing has: the prefix, a number, the extension.
    void SetToUnique(const CString& folder, const CString& prefix, const CString& extension);

    // Parts
    static CString GetPath(const CString& path);  // the folder, without "/" at the end
    static CString GetFile(const CString& path);  // the last part, whole
    static CString GetName(const CString& path);  // the last part, without extension unless it is a folder
    static CString GetTitle(const CString& path); // the last part, without extension
    static CString GetExt(const CString& path);   // "mp4"; the dot of ".hidden" begins none

    static CString Join(const CString& folder, const CString& path); // an absolute path stays as it is
    static CString AddBackslash(const CString& path);                // the one separator at the end
    static CString RemoveBackslash(const CString& path);
    static bool IsAbsolute(const CString& path);

    // One spelling for each path. Relative ones stay as they are.
    static CString ToUNC(const CString& path);
    static CString FromUNC(const CString& path) { return ToUNC(path); }

    // "..\clips\a.mp4", as films store it; empty when it would climb more folders than this, or up to the root.
    static CString GetRelativePath(const CString& folder, const CString& path, int mostSteps = 3);

    // Files and folders on the disk
    static bool Exists(const CString& path); // a file
    static bool ExistsAsDir(const CString& path);
    static bool IsSameFileAs(const CString& a, const CString& b); // also by two names of one file
    static bool GetFileTime(const CString& path, FILETIME& created, FILETIME& read, FILETIME& written);
    static bool CreateFolder(const CString& path);    // and those above it; true when it is there afterwards
    static bool DeleteDirectory(const CString& path); // with all that is in it; links are not followed
    static bool MakeWritable(const CString& path);

    static CString GetCSIDL(int folder); // 0 desktop, 5 documents, 28 local data; empty when there is none
    static CString GetNewTempFileName(); // a new, empty file
    static CString GetInvalidCharacters();

private:
    CString m_path;
};
