#pragma once

// Proxies are copies of media that are quicker to read, and are played in their place. The list of them is kept between
// runs of the program. A proxy has the time of its source's last change: a source that has changed since has none. Any
// thread may call it.

#include "engine/foundation/StreamInfo.h"
#include "engine/foundation/TimeRange.h"

#include <filesystem>
#include <map>
#include <mutex>
#include <set>

namespace OrvanAV {

class CProxyManager {
public:
    struct Stream {
        CString path;
        int number = 0;
        friend auto operator<=>(const Stream&, const Stream&) = default;
    };
    static CProxyManager& Instance();

    void Load(const CString& listPath);    // reads the list, which is written to the same file at each change
    void SetFolder(const CString& folder); // for new ones

    // The source's time is that from before it was read: it may have grown since, while it was copied from a card.
    // One that is needed is also played where proxies are not wanted.
    using FileTime = std::filesystem::file_time_type;
    static FileTime GetTime(const CString& source);
    void Add(const Stream& source, FileTime sourceTime, const Stream& proxy, bool isNeeded = false);
    void EnableProxy(const CString& source, bool enable); // of all its streams
    bool IsProxyEnabled(const Stream& source) const;      // and there is one
    bool ProxyExists(const Stream& source);               // one that is out of date is deleted
    // False when there is none, when they are not allowed, and when the source has changed since it was made.
    bool LookUp(const Stream& source, bool allow, const FILETIME& sourceTime, Stream& proxy) const;
    // A file that has moved keeps its proxies; one with another name is another file. True when any were kept.
    bool OnSourcePathChanged(const CString& oldPath, const CString& newPath);

    bool CanWrite() const;                                    // false: the drive for new ones does not answer
    CString GetNewProxyFileName(const CString& source) const; // its folder is there
    CString GetNewAudioFileName(const CString& source) const;
    void DeleteUnused(); // of recordings that were deleted. It waits for drives

private:
    struct Entry {
        Stream proxy;
        bool isNeeded = false;
        std::uint64_t sourceSize = 0; // 0: not known
    };
    static bool IsUpToDate(const Entry& entry, const FILETIME& sourceTime, std::uint64_t sourceSize);
    void Save() const;
    void Read(CArchive& archive);
    CString GetFolder() const;
    CString GetNewFileName(const CString& source, const char16_t* extension) const;
    static void DeleteProxy(const CString& path, const CString& folder);

    mutable std::mutex m_lock; // guards what follows. Drives may be asleep, so nobody asks them while he has it
    std::map<Stream, Entry> m_proxies;
    std::set<CString> m_disabled; // sources whose proxies are not played
    CString m_listPath;
    CString m_folder;
};

// A range of a source as the same one of its proxy. Media times are the stream's own units, others are ticks.
CTRange ToProxyTime(CTRange range, bool mediaTime, const CMediaStreamInfo& source, const CMediaStreamInfo& proxy);

} // namespace OrvanAV
