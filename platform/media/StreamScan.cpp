#include "platform/media/StreamScan.h"

#include "platform/base/File.h"
#include "platform/common/KnownFiles.h"

#include <algorithm>
#include <list>
#include <utility>

namespace {

constexpr std::int64_t LongFile = 8 << 20; // shorter ones are read through in a moment

std::mutex heldLock; // guards the scans that are held
// The one asked for last comes first. Never destroyed: a miner may hang beyond main().
auto& heldScans = *new std::list<std::shared_ptr<StreamScan>>;

const struct ReleaseAtEnd {
    ~ReleaseAtEnd() { StreamScan::Release(); }
} atEnd;

// A scan that is no longer needed ends, which takes as long as its drive is silent.
template<class Scans>
void EndScans(Scans scans) {
    std::thread ending([scans = std::move(scans)]() mutable { scans = {}; });
    if (KnownFiles::IsAnySilent()) {
        ending.detach();
    } else {
        ending.join();
    }
}

} // namespace

void StreamScan::Hold(const std::shared_ptr<StreamScan>& scan) {
    constexpr std::size_t Most = 16;
    std::shared_ptr<StreamScan> oldest;
    {
        const std::lock_guard lock(heldLock);
        heldScans.remove(scan);
        heldScans.push_front(scan);
        if (heldScans.size() > Most) {
            oldest = std::move(heldScans.back());
            heldScans.pop_back();
        }
    }
    if (oldest) {
        EndScans(std::move(oldest));
    }
}

void StreamScan::Release(const CString& path) {
    std::list<std::shared_ptr<StreamScan>> released;
    {
        const std::lock_guard lock(heldLock);
        for (auto scan = heldScans.begin(); scan != heldScans.end();) {
            const auto current = scan++;
            if (path.IsEmpty() || (*current)->m_name.path.CompareNoCase(path) == 0) {
                released.splice(released.end(), heldScans, current);
            }
        }
    }
    if (!released.empty()) {
        EndScans(std::move(released));
    }
}

void StreamScan::End() {
    m_stop = true;
    m_thread.join();
}

void StreamScan::Run() {
    const ReadingOrder rank(m_rank);
    if (Load()) {
        return Complete();
    }
    CFileStatus status;
    CFile::GetStatus(m_name.path, status);
    {
        const std::lock_guard lock(m_lock);
        m_fileSize = static_cast<std::int64_t>(status.m_size);
    }
    CString reason;
    const std::unique_ptr<AvInput> input = AvInput::Open(m_name.path, m_stop, reason, m_purpose, m_name.stream);
    AVStream* const stream = input ? input->FindStream(m_name.stream) : nullptr;
    if (stream) {
        input->Follow(*stream);
        Scan(*input, *stream);
    }
    if (input ? input->HasReadErrors() : IsOfDrive(reason)) {
        m_failed = Clock::now();
    }
    Complete();
    if (stream && !m_stop && static_cast<std::int64_t>(status.m_size) >= LongFile) {
        Save();
    }
}

void StreamScan::Complete() {
    {
        const std::lock_guard lock(m_lock);
        m_complete = true;
    }
    m_changed.notify_all();
}

MediaResult StreamScan::GetEnd() const {
    return m_failed.load() == Clock::time_point() ? MediaResult::NothingThere : MediaResult::Unreadable;
}
bool StreamScan::IsOutdated() const {
    constexpr std::chrono::seconds Patience(10);
    return GetEnd() == MediaResult::Unreadable && Clock::now() - m_failed.load() > Patience;
}

int StreamScan::GetPercent() {
    const std::lock_guard lock(m_lock);
    return m_complete || m_fileSize <= 0
               ? m_complete * 100
               : static_cast<int>(std::clamp<std::int64_t>(m_position * 100 / m_fileSize, 0, 99));
}

bool StreamScan::Load() {
    const std::lock_guard lock(m_lock);
    const bool isLoaded = IndexStore::Load(m_name, [this](CArchive& archive) { Serialize(archive); });
    if (!isLoaded) {
        Clear();
    }
    return isLoaded;
}
bool StreamScan::Save() {
    const std::lock_guard lock(m_lock);
    return m_complete && GetEnd() == MediaResult::NothingThere &&
           IndexStore::Save(m_name, [this](CArchive& archive) { Serialize(archive); });
}
