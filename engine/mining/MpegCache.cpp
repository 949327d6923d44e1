#include "engine/mining/MpegCache.h"

#include "platform/base/File.h"
#include "platform/media/IndexStore.h"
#include "platform/media/MediaFile.h"
#include "platform/media/PacketIndex.h"
#include "platform/media/SoundReader.h"

#include <algorithm>

namespace OrvanAV {

CMpegCache& CMpegCache::Instance() {
    static CMpegCache cache;
    return cache;
}

void CMpegCache::Initialise(const CString& folder, std::int64_t limit) {
    IndexStore::SetFolder(folder, limit);
}
CString CMpegCache::GetFolderPath() const {
    return IndexStore::GetFolder();
}

bool CMpegCache::GetIndex(const CString& path, MpegIndexFlags kind, CString& indexPath) const {
    indexPath = IndexStore::Find(path, kind == MpegIndex_Audio ? u".aix" : u".vix");
    return !indexPath.IsEmpty();
}

void CMpegCache::IndexFile(const CString& path, int kinds, CMpegCacheObserver& observer) {
    Done();
    m_stop = false;
    m_thread = std::thread([this, path, kinds, &observer] { observer.OnEnd(Index(path, kinds, observer)); });
}
void CMpegCache::Done() {
    m_stop = true;
    if (m_thread.joinable()) {
        m_thread.join();
    }
}

bool CMpegCache::Index(const CString& path, int kinds, CMpegCacheObserver& observer) const {
    MediaFileFacts facts;
    CString reason;
    CFileStatus status;
    if (!CFile::GetStatus(path, status) || !ReadMediaFile(path, m_stop, facts, reason)) {
        return false;
    }
    std::vector<std::shared_ptr<StreamScan>> scans;
    for (int stream = 0; stream < std::ssize(facts.streams); ++stream) {
        const bool isVideo = facts.streams[static_cast<std::size_t>(stream)].isVideo;
        if (isVideo && (kinds & (MpegIndex_Video | MpegIndex_Stream))) {
            scans.push_back(PacketIndex::Get(path, status, stream));
        } else if (!isVideo && (kinds & MpegIndex_Audio)) {
            scans.push_back(SoundIndex::Get(path, status, stream));
        }
    }
    int percent = 0;
    while (percent < 100 && !scans.empty()) {
        percent = 100;
        for (const auto& scan : scans) {
            percent = std::min(percent, scan->GetPercent());
        }
        observer.OnProgress(percent);
        if (m_stop) {
            return false;
        }
        if (percent < 100) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    }
    return std::ranges::all_of(scans, [](const auto& scan) { return scan->Save(); });
}

} // namespace OrvanAV
