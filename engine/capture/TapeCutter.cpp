#include "engine/capture/TapeCutter.h"

#include "engine/capture/CaptureLog.h"
#include "engine/foundation/DVPacks.h"
#include "engine/servers/ShotDetector.h"
#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/media/DVFrame.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace OrvanAV {

namespace {

constexpr std::int64_t Margin = 5 << 20; // for what the file says of itself at its end
constexpr std::int64_t LargestOnFat = std::int64_t{1} << 32;
constexpr int LeastContents = 100'000; // bytes: less than a picture
constexpr int UsualRate = 48'000;      // of sound

int GetSampleRate(std::span<const BYTE> frame, int otherwise) {
    CPCMFormat sound;
    double samples = 0;
    return DVGetAudioFormat(frame.data(), sound, samples) ? sound.GetSampleRate() : otherwise;
}

// Programs count the samples of a file: without those of this frame, all the sound after it would come too early. It
// has as many channels as in the other frame, if there is one.
std::vector<BYTE> AddSilence(std::span<const BYTE> frame, std::int64_t number, int sampleRate,
                             std::span<const BYTE> heard) {
    const bool isPal = frame.size() == GetDVFrameSize(true);
    const auto samplesBefore = [=](std::int64_t frames) { // of the other system, one has 1,601.6
        return isPal ? frames * sampleRate / 25 : frames * sampleRate * 1'001 / 30'000;
    };
    const auto samples = static_cast<int>(samplesBefore(number + 1) - samplesBefore(number));
    std::vector<BYTE> result(frame.begin(), frame.end());
    DVMute(result.data(), isPal);
    if (heard.size() == frame.size()) {
        DVCopyAAUX(result.data(), isPal, heard.data(), samples);
    } else {
        DVWriteAAUX(result.data(), isPal, CPCMFormat(sampleRate, 16, 2), samples);
    }
    return result;
}

} // namespace

CTapeCutter::CTapeCutter(TapeKind kind, NewPath newPath, Listener onFile, std::int64_t largestFile)
    : m_tapeKind(kind), m_newPath(std::move(newPath)), m_onFile(std::move(onFile)), m_largestFile(largestFile) {}

bool CTapeCutter::Write(std::span<const BYTE> data, bool isSplitByShot, bool isLate) {
    return m_tapeKind == TapeKind::Dv ? WriteFrame(data, isSplitByShot, isLate) : WritePackets(data);
}

bool CTapeCutter::Append(std::span<const BYTE> data) {
    if (!m_file) {
        m_path = m_newPath(m_tapeKind == TapeKind::Dv ? u"avi" : u"m2t");
        m_reason = Translated(u"There is no place for the recording. Does its folder still exist?");
        m_file = m_path.IsEmpty() ? nullptr : TapeFile::Open(m_tapeKind, m_path, data, m_reason);
        LogCaptureEvent(u"File %s: %s", m_path, m_file ? CString(u"begun") : m_reason);
        if (!m_file) {
            return false;
        }
        m_limit = m_largestFile > 0 ? m_largestFile : IsFatVolume(m_path) ? LargestOnFat : 0;
        m_scenes.clear();
        m_knowsScenes = true;
    }
    if (!m_file->Write(data)) {
        m_reason = m_file->GetReason();
        return false;
    }
    return true;
}

bool CTapeCutter::Finish() {
    bool isWhole = m_early.empty() || WriteEarly(UsualRate);
    if (!m_file) {
        return isWhole;
    }
    if (!m_file->Finish()) {
        m_reason = m_file->GetReason();
        isWhole = false;
    }
    LogCaptureEvent(u"File %s: %d MB, %s", m_path, m_file->GetSize() >> 20, isWhole ? CString(u"complete") : m_reason);
    m_file = nullptr;
    CFileStatus status;
    if (!isWhole && CFile::GetStatus(m_path, status) && status.m_size < LeastContents) { // the disk was full before
        DeleteFileW(m_path);
        return false;
    }
    if (m_tapeKind == TapeKind::Dv && m_knowsScenes) {
        CShotDetector::Instance().Remember(m_path, 0, m_scenes);
    }
    m_onFile(m_path);
    return isWhole;
}

bool CTapeCutter::HasRoomFor(std::size_t size, std::int64_t kept) const {
    return m_limit == 0 || m_file->GetSize() + static_cast<std::int64_t>(size) + kept <= m_limit;
}

// --- DV --------------------------------------------------------------------------------------------------------------
// Decks play a few frames before there is sound. Its rate is only known then, and a file has but one.
bool CTapeCutter::WriteEarly(int sampleRate) {
    m_kind.sampleRate = sampleRate;
    return std::ranges::all_of(std::exchange(m_early, {}),
                               [this](const std::vector<BYTE>& frame) { return WriteFrame(frame, false, false); });
}

bool CTapeCutter::WriteFrame(std::span<const BYTE> frame, bool isSplitByShot, bool isLate) {
    constexpr std::size_t MostEarly = 60;
    const bool hasSound = DVHasSound(frame.data(), frame.size() == GetDVFrameSize(true));
    if (!hasSound && !m_kind.sampleRate && m_early.size() < MostEarly) {
        m_early.emplace_back(frame.begin(), frame.end());
        return true;
    }
    if (GetSampleRate(frame, 0)) {
        m_heard.assign(frame.begin(), frame.end());
    }
    if (!m_early.empty() && !WriteEarly(GetSampleRate(frame, UsualRate))) {
        return false;
    }
    std::vector<BYTE> withSilence; // where a recording begins, and at its damaged places
    if (!hasSound) {
        withSilence = AddSilence(frame, m_file ? m_file->GetFrameCount() : 0, m_kind.sampleRate, m_heard);
        frame = withSilence;
    }
    const double score = Compare(frame, isLate);
    if (IsOfAnotherKind(frame) || (m_file && !HasRoomFor(frame.size(), Margin)) ||
        (isSplitByShot && score > NewFileScore && m_file && m_file->GetFrameCount() >= ShortestShot)) {
        if (!Finish()) {
            return false;
        }
    } else if (m_file && score > LeastShotScore) {
        m_scenes.push_back({m_file->GetFrameCount(), score});
    }
    return Append(frame);
}

// How different it is from the one before.
double CTapeCutter::Compare(std::span<const BYTE> frame, bool isLate) {
    constexpr int LongestSecond = 60; // frames: then it is no clock
    constexpr int LongestScratch = 20;
    const std::optional<int> second = DVGetRecordingSecond(frame.data());
    if (!second && m_second && m_unreadable++ < LongestScratch) {
        return 0; // an old tape has many, and no scene begins there
    }
    m_unreadable = 0;
    m_secondLength = std::exchange(m_second, second) == second ? m_secondLength + 1 : 0;
    if (const std::optional<double> jump = m_clock.Compare(second);
        jump && (*jump > 0 || m_secondLength < LongestSecond)) {
        return *jump;
    }
    m_knowsScenes &= !isLate;
    const std::shared_ptr<const DecodedPicture> picture = isLate ? nullptr : DecodeDVFrame(frame);
    return picture ? m_colours.Compare(*picture).value_or(0) : 0;
}

// Players believe a file's first frame. Damaged ones say nothing.
bool CTapeCutter::IsOfAnotherKind(std::span<const BYTE> frame) {
    Kind kind = m_kind;
    kind.frameSize = frame.size();
    if (DVHasVAUX(frame.data())) {
        kind.pixelAspect = DVGetPixelAspectRatio(frame.data());
    }
    kind.sampleRate = GetSampleRate(frame, kind.sampleRate);
    const Kind before = std::exchange(m_kind, kind);
    return kind.frameSize != before.frameSize || std::abs(kind.pixelAspect - before.pixelAspect) > 0.0001 ||
           (before.sampleRate && kind.sampleRate != before.sampleRate);
}

// --- HDV -------------------------------------------------------------------------------------------------------------
bool CTapeCutter::WritePackets(std::span<const BYTE> packets) {
    std::size_t written = 0;
    for (std::size_t i = 0; i < packets.size(); i += TransportTables::PacketSize) {
        const std::span<const BYTE> packet = packets.subspan(i, TransportTables::PacketSize);
        m_tables.Look(packet);
        const std::size_t waiting = i - written;
        if (m_file && !HasRoomFor(waiting, Margin) &&
            (TransportTables::BeginsKeyPicture(packet) || !HasRoomFor(waiting, TransportTables::PacketSize))) {
            if ((waiting && !Append(packets.subspan(written, waiting))) || !Finish() || !Append(m_tables.Get())) {
                return false;
            }
            written = i;
        }
    }
    return Append(packets.subspan(written));
}

} // namespace OrvanAV
