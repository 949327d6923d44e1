#include "engine/capture/CaptureShotDetector.h"

#include "engine/servers/ShotDetector.h"

namespace OrvanAV {

void CCaptureShotDetector::Add(std::shared_ptr<const DecodedPicture> picture) {
    constexpr std::size_t MostWaiting = 128 << 20; // bytes
    const std::lock_guard lock(m_lock);
    m_waitingMemory += picture->GetMemory();
    if (m_waitingMemory > MostWaiting) {
        m_hasGivenUp = true;
        m_waiting.clear();
    }
    if (!m_hasGivenUp) {
        m_waiting.push_back(std::move(picture));
        m_hasFrame.notify_one();
    }
}

void CCaptureShotDetector::Run() {
    CShotDetect colours;
    for (std::int64_t number = 0;; ++number) {
        std::shared_ptr<const DecodedPicture> picture;
        {
            std::unique_lock lock(m_lock);
            m_hasFrame.wait(lock, [this] { return !m_waiting.empty() || m_isComplete; });
            if (m_waiting.empty()) {
                return;
            }
            picture = std::move(m_waiting.front());
            m_waiting.pop_front();
            m_waitingMemory -= picture->GetMemory();
        }
        if (const std::optional<double> score = colours.Compare(*picture); score && *score > LeastShotScore) {
            m_changes.push_back({number, *score});
        }
    }
}

void CCaptureShotDetector::Finish() {
    {
        const std::lock_guard lock(m_lock);
        m_isComplete = true;
        m_hasFrame.notify_one();
    }
    if (m_thread.joinable()) {
        m_thread.join();
    }
}

void CCaptureShotDetector::Save(const CString& path, int stream) {
    Finish();
    if (!m_hasGivenUp) {
        CShotDetector::Instance().Remember(path, stream, m_changes);
    }
}

} // namespace OrvanAV
