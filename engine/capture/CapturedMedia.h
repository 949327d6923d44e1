#pragma once

// The files of one recording dialog. It asks for a place before each recording, and says what has become of it. When
// the list goes, so do the recordings that nobody wants; files that it has not recorded stay.

#include "platform/base/String.h"

#include <list>

namespace OrvanAV {

class CCapturedMedia {
public:
    CCapturedMedia(const CString& path, const CString& prefix) : m_path(path), m_prefix(prefix) {}
    ~CCapturedMedia(); // deletes a recording that is not kept
    CCapturedMedia(const CCapturedMedia&) = delete;

    const CString& GetPathName() const { return m_path; }
    const CString& GetPrefix() const { return m_prefix; }
    void SetRecorded() { m_isRecorded = true; } // from now on the file is ours
    bool IsDelete() const { return m_isDelete; }
    void SetDelete(bool isDelete) { m_isDelete = isDelete; }

private:
    const CString m_path;
    const CString m_prefix;
    bool m_isRecorded = false;
    bool m_isDelete = true;
};

class CCapturedMediaList {
public:
    virtual ~CCapturedMediaList() = default;

    const CString& GetPath() const { return m_folder; } // where recordings go
    void SetPath(const CString& folder) { m_folder = folder; }
    const CString& GetPrefix() const { return m_prefix; } // of their names
    void SetPrefix(const CString& prefix) { m_prefix = prefix; }

    // A place for the next recording: a new one, or one whose recording was not kept. Null when the folder has gone.
    CCapturedMedia* GetCapturedMedia(const CString& extension);
    CCapturedMedia* Find(const CString& path); // or null

protected:
    virtual CString GetNewPathName(const CString& extension) const = 0; // that nothing has yet; empty: there is none

private:
    CString m_folder;
    CString m_prefix;
    std::list<CCapturedMedia> m_media;
};

} // namespace OrvanAV
