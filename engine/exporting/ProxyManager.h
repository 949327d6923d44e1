#pragma once

// Proxies are copies of media that are quicker to read, and are played in their place. Nothing writes any yet, and the
// list is not kept. Any thread may call it.

#include "engine/foundation/StreamInfo.h"
#include "engine/foundation/TimeRange.h"

#include <map>
#include <mutex>

namespace OrvanAV {

class CProxyManager {
public:
    struct Stream {
        CString path;
        int number = 0;
        friend auto operator<=>(const Stream&, const Stream&) = default;
    };
    static CProxyManager& Instance();

    void Register(const Stream& source, const Stream& proxy);
    // False when there is none, when they are not allowed, and when it was made before the source last changed.
    bool LookUp(const Stream& source, bool allow, const FILETIME& sourceTime, Stream& proxy) const;
    // A file that has moved keeps its proxies; one with another name is another file. True when any were kept.
    bool OnSourcePathChanged(const CString& oldPath, const CString& newPath);

private:
    mutable std::mutex m_lock; // guards the map
    std::map<Stream, Stream> m_proxies;
};

// A range of a source as the same one of its proxy. Media times are the stream's own units, others are ticks.
CTRange ToProxyTime(CTRange range, bool mediaTime, const CMediaStreamInfo& source, const CMediaStreamInfo& proxy);

} // namespace OrvanAV
