#include "engine/capture/TapeRecorder.h"

#include "engine/capture/CaptureShotDetector.h"
#include "engine/foundation/DVPacks.h"
#include "platform/media/DVFrame.h"

#include <cmath>

namespace OrvanAV {

CTapeRecorder::CTapeRecorder(TapeKind kind, std::unique_ptr<Camcorder> deck) : m_kind(kind), m_deck(std::move(deck)) {
    if (kind == TapeKind::Hdv) {
        m_preview.emplace();
    }
    m_deck->Receive([this](std::span<const BYTE> data) { OnData(data); });
}

CTapeRecorder::~CTapeRecorder() {
    m_deck->Close();
    Stop();
}

// On the port's thread. Packets are small, so many of them go on together.
void CTapeRecorder::OnData(std::span<const BYTE> data) {
    constexpr std::size_t enoughPackets = 64 << 10;
    if (m_preview) {
        m_preview->Feed(data);
    }
    const std::lock_guard lock(m_lock);
    m_collected.insert(m_collected.end(), data.begin(), data.end());
    if (m_kind == TapeKind::Dv || m_collected.size() >= enoughPackets) {
        PassOn();
    }
}

// The lock is held.
void CTapeRecorder::PassOn() {
    if (m_collected.empty()) {
        return;
    }
    m_newest = std::make_shared<std::vector<BYTE>>(std::exchange(m_collected, {}));
    if (m_isRecording) {
        m_waiting.push_back(m_newest);
        m_hasData.notify_one();
    }
}

std::shared_ptr<const DecodedPicture> CTapeRecorder::GetPicture(double& pixelAspect) {
    if (m_preview) {
        return m_preview->TakePicture(pixelAspect);
    }
    Data frame;
    {
        const std::lock_guard lock(m_lock);
        frame = std::exchange(m_newest, nullptr);
    }
    if (!frame) {
        return nullptr;
    }
    pixelAspect = DVGetPixelAspectRatio(frame->data());
    return DecodeDVFrame(*frame);
}

// --- Files -----------------------------------------------------------------------------------------------------------
void CTapeRecorder::Start(NewPath newPath) {
    Stop();
    {
        const std::lock_guard lock(m_lock);
        m_isRecording = true;
        m_collected.clear();
        m_reason.Empty();
    }
    m_writer = std::thread([this, newPath = std::move(newPath)] { WriteFiles(newPath); });
}

void CTapeRecorder::Stop() {
    {
        const std::lock_guard lock(m_lock);
        PassOn();
        m_isRecording = false;
        m_hasData.notify_one();
    }
    if (m_writer.joinable()) {
        m_writer.join();
    }
}

CTapeRecorder::Data CTapeRecorder::TakeNext() {
    std::unique_lock lock(m_lock);
    m_hasData.wait(lock, [this] { return !m_waiting.empty() || !m_isRecording; });
    if (m_waiting.empty()) {
        return nullptr;
    }
    const Data data = m_waiting.front();
    m_waiting.pop_front();
    return data;
}

void CTapeRecorder::WriteFiles(const NewPath& newPath) {
    constexpr std::int64_t shortest = 10; // frames of a scene
    std::unique_ptr<TapeFile> file;
    std::optional<CCaptureShotDetector> shots; // of DV
    CString path, reason;
    const auto finish = [&] {
        if (file && !file->Finish()) {
            Fail(file->GetReason());
        }
        if (std::exchange(file, nullptr)) {
            if (shots) {
                shots->Save(path, 0);
            }
            const std::lock_guard lock(m_lock);
            m_files.push_back(path);
        }
    };
    while (const Data data = TakeNext()) {
        if (m_kind == TapeKind::Dv && BeginsScene(*data) && file && file->GetFrameCount() >= shortest) {
            finish();
        }
        if (!file) {
            path = newPath(m_kind == TapeKind::Dv ? u"avi" : u"m2t");
            file = path.IsEmpty() ? nullptr : TapeFile::Open(m_kind, path, *data, reason);
            if (m_kind == TapeKind::Dv) {
                shots.emplace();
            }
        }
        if (!file || !file->Write(*data)) {
            Fail(file ? file->GetReason() : reason);
            break;
        }
        if (shots) {
            shots->Add(data);
        }
    }
    finish();
}

// Another kind of recording always gets a file of its own.
bool CTapeRecorder::BeginsScene(const std::vector<BYTE>& frame) {
    const bool hasJumped = m_clock.Compare(DVGetRecordingSecond(frame.data())).value_or(0) > 0;
    const double aspect = DVGetPixelAspectRatio(frame.data());
    const bool isOfAnotherKind = frame.size() != m_frameSize || std::abs(aspect - m_pixelAspect) > 0.0001;
    m_frameSize = frame.size();
    m_pixelAspect = aspect;
    return isOfAnotherKind || (hasJumped && m_isSplitByShot);
}

void CTapeRecorder::Fail(const CString& reason) {
    const std::lock_guard lock(m_lock);
    m_reason = reason;
    m_isRecording = false;
    m_waiting.clear();
}

bool CTapeRecorder::IsRecording() const {
    const std::lock_guard lock(m_lock);
    return m_isRecording;
}

std::vector<CString> CTapeRecorder::TakeFiles() {
    const std::lock_guard lock(m_lock);
    return std::exchange(m_files, {});
}

CString CTapeRecorder::GetReason() const {
    const std::lock_guard lock(m_lock);
    return m_reason;
}

} // namespace OrvanAV
