#include "engine/capture/CaptureShotDetector.h"

#include "engine/foundation/DVPacks.h"
#include "engine/servers/ShotDetector.h"
#include "platform/media/DVFrame.h"

namespace OrvanAV {

void CCaptureShotDetector::Queue(Frame frame) {
    constexpr std::size_t mostWaiting = 128 << 20; // bytes
    const std::lock_guard lock(m_lock);
    m_waitingMemory += frame.memory;
    if (m_waitingMemory > mostWaiting) {
        m_hasGivenUp = true;
        m_waiting.clear();
    }
    if (!m_hasGivenUp) {
        m_waiting.push_back(std::move(frame));
        m_hasFrame.notify_one();
    }
}

void CCaptureShotDetector::Run() {
    for (std::int64_t number = 0;; ++number) {
        Frame frame;
        {
            std::unique_lock lock(m_lock);
            m_hasFrame.wait(lock, [this] { return !m_waiting.empty() || m_isComplete; });
            if (m_waiting.empty()) {
                return;
            }
            frame = std::move(m_waiting.front());
            m_waiting.pop_front();
            m_waitingMemory -= frame.memory;
        }
        if (const std::optional<double> score = Score(frame); score && *score > leastShotScore) {
            m_changes.push_back({number, *score});
        }
    }
}

std::optional<double> CCaptureShotDetector::Score(const Frame& frame) {
    if (!frame.onTape) {
        return m_colours.Compare(*frame.picture);
    }
    if (const std::optional<double> jump = m_clock.Compare(DVGetRecordingSecond(frame.onTape->data()))) {
        return jump;
    }
    const std::shared_ptr<const DecodedPicture> picture = DecodeDVFrame(*frame.onTape);
    return picture ? m_colours.Compare(*picture) : std::nullopt;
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
