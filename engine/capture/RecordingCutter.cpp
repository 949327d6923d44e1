#include "engine/capture/RecordingCutter.h"

#include "engine/servers/ShotFile.h"
#include "platform/base/File.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV {

namespace {

constexpr REFERENCE_TIME Second = 10'000'000;
constexpr std::int64_t OnItsWay = 64 << 20; // bytes that have not reached the file yet, at the most

// While an exporter stands still, so much is kept.
constexpr std::size_t PictureMemory = 128 << 20;
constexpr int SoundBuffers = 60'000; // ten minutes

CTRange RangeOf(const CMediaSample& sample) {
    CTPos start, stop;
    start.Set100Nanoseconds(sample.start);
    stop.Set100Nanoseconds(sample.stop);
    return {start, stop};
}

bool HasRoom(const CWarehouse& warehouse) {
    return WaitForSingleObject(warehouse.GetSpaceEvent(), 0) == WAIT_OBJECT_0;
}

std::int64_t CountSamples(REFERENCE_TIME time, int rate) {
    return std::llround(static_cast<double>(time) * rate / Second);
}

REFERENCE_TIME OurTime() {
    using Steps = std::chrono::duration<REFERENCE_TIME, std::ratio<1, Second>>;
    return std::chrono::duration_cast<Steps>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

} // namespace

// --- The owner -------------------------------------------------------------------------------------------------------
void RecordingCutter::AddFile(REFERENCE_TIME start) {
    File& file = m_files.emplace_back(File{{new CDXWarehouse, new CDXWarehouse}, start});
    const std::size_t pictures = PictureMemory / std::max<std::size_t>(m_pictureBytes, 1);
    file.warehouses[Pictures]->SetCapacity(static_cast<int>(std::clamp<std::size_t>(pictures, 8, 100)));
    file.warehouses[Sound]->SetCapacity(SoundBuffers);
    for (const auto& warehouse : file.warehouses) {
        warehouse->Pause();
    }
    if (m_isThere[Pictures]) {
        file.shots = std::make_shared<CCaptureShotDetector>();
    }
}

RecordingCutter::Warehouses RecordingCutter::OpenFile(const CString& path, std::int64_t sizeLimit) {
    const std::lock_guard lock(m_lock);
    if (!m_files.empty() && m_files.back().start == Never) { // opened in vain
        m_files.pop_back();
        --m_openCount;
    }
    if (m_openCount == m_files.size()) {
        AddFile(Never);
    }
    File& file = m_files[m_openCount++];
    file.path = path;
    file.sizeLimit = sizeLimit;
    return file.warehouses;
}

std::shared_ptr<CCaptureShotDetector> RecordingCutter::GetShotDetector() const {
    const std::lock_guard lock(m_lock);
    return m_files[m_openCount - 1].shots;
}

bool RecordingCutter::IsRunning() const {
    const std::lock_guard lock(m_lock);
    const auto runs = [this](Stream stream) {
        return !m_isThere[stream] || (m_firstArrival[stream] && OurTime() > m_firstArrival[stream] + Second / 2);
    };
    return runs(Pictures) && runs(Sound);
}

bool RecordingCutter::IsSilent(Stream stream) const {
    const std::lock_guard lock(m_lock);
    return m_firstArrival[stream] && OurTime() > m_lastArrival[stream] + 3 * Second;
}

REFERENCE_TIME RecordingCutter::GetTime() const {
    const std::lock_guard lock(m_lock);
    return OurTime() + m_lead;
}

bool RecordingCutter::HasNextFile() const {
    const std::lock_guard lock(m_lock);
    return m_openCount < m_files.size();
}

void RecordingCutter::DropNextFiles() {
    const std::lock_guard lock(m_lock);
    m_files.resize(m_openCount);
    for (std::size_t& current : m_current) {
        current = std::min(current, m_openCount);
    }
}

int RecordingCutter::GetLostCount() const {
    const std::lock_guard lock(m_lock);
    return m_lost;
}

// Pictures come at even distances, and one of them shall begin just there.
REFERENCE_TIME RecordingCutter::AlignToPictures(REFERENCE_TIME time) const {
    const REFERENCE_TIME length = m_pictureLength;
    return length > 0 && time > m_picture ? m_picture + (time - m_picture + length - 1) / length * length : time;
}

void RecordingCutter::Begin(REFERENCE_TIME at) {
    const std::lock_guard lock(m_lock);
    m_files.back().start = AlignToPictures(at);
    m_lost = 0;
}

void RecordingCutter::End(REFERENCE_TIME at) {
    constexpr REFERENCE_TIME Shortest = Second / 5; // no file is empty
    const std::lock_guard lock(m_lock);
    at = AlignToPictures(at);
    if (m_files.size() > m_openCount && m_files.back().start >= at) { // the one before it has become full just now
        m_files.pop_back();
    }
    File& file = m_files.back();
    file.end = std::min(file.end, std::max(at, file.start + Shortest));
}

void RecordingCutter::WaitForEnd() {
    constexpr std::chrono::seconds LongestWait(1);
    std::unique_lock lock(m_lock);
    m_streamEnded.wait_for(lock, LongestWait, [this] { return HasEnded(Pictures) && HasEnded(Sound); });
    StoreSoundUntil(Never);
    for (const Stream stream : {Pictures, Sound}) {
        while (!HasEnded(stream)) {
            EndStream(stream);
        }
    }
}

// --- The threads of the devices --------------------------------------------------------------------------------------
// Samples come evenly, so they tell the time: some arrive late, none early, and the greatest lead is the true one. It
// is forgotten slowly, since two clocks drift apart.
void RecordingCutter::KeepTime(Stream stream, REFERENCE_TIME end) {
    const REFERENCE_TIME now = OurTime(), lead = end - now;
    if (stream == Sound || !m_isThere[Sound]) {
        m_lead = m_firstArrival[stream] ? std::max(lead, m_lead - (now - m_arrival) / 1'000) : lead;
        m_arrival = now;
    }
    m_lastArrival[stream] = now;
    if (!m_firstArrival[stream]) {
        m_firstArrival[stream] = now;
    }
}

void RecordingCutter::Add(Stream stream, const CMediaSample& sample, const CMediaType& type) {
    const bool isNewShot =
        stream == Pictures && m_isSplitByShot && m_colours.Compare(*sample.picture).value_or(0) > NewFileScore;
    const std::lock_guard lock(m_lock);
    KeepTime(stream, sample.stop);
    if (stream == Pictures) {
        m_picture = sample.start;
        m_pictureLength = sample.stop - sample.start;
        m_pictureBytes = sample.picture->GetMemory();
    }
    if (stream == Pictures || !m_isThere[Pictures]) {
        CutIfFull(sample.start);
    }
    if (isNewShot) {
        CutAtShot(sample.start);
    }
    if (stream == Pictures) {
        Store(stream, sample, type);
    } else {
        m_waitingSound.emplace_back(sample, type);
    }
    // The next picture may begin another file, and the sound with it. But nothing waits long for a camera that is dead.
    constexpr REFERENCE_TIME LongestWait = 2 * Second;
    const bool waits = m_isSplitByShot && !HasEnded(Pictures) && !m_waitingSound.empty();
    StoreSoundUntil(waits ? std::max(m_picture, m_waitingSound.back().first.stop - LongestWait) : Never);
}

void RecordingCutter::StoreSoundUntil(REFERENCE_TIME time) {
    while (!m_waitingSound.empty() && m_waitingSound.front().first.stop <= time) {
        const auto& [sample, type] = m_waitingSound.front();
        m_soundEnd = sample.stop;
        Store(Sound, sample, type);
        m_waitingSound.pop_front();
    }
}

void RecordingCutter::Store(Stream stream, const CMediaSample& sample, const CMediaType& type) {
    // A picture belongs where its middle lies. Sound can be cut anywhere.
    const REFERENCE_TIME first = stream == Pictures ? (sample.start + sample.stop) / 2 : sample.start;
    const REFERENCE_TIME last = stream == Pictures ? first : sample.stop;
    while (m_current[stream] < m_files.size() && m_files[m_current[stream]].start < Never) {
        File& file = m_files[m_current[stream]];
        if (last >= file.start && first < file.end) {
            if (stream == Pictures) {
                StorePicture(file, sample);
            } else {
                StoreSound(file, sample, type);
            }
        }
        if (last < file.end) {
            return;
        }
        EndStream(stream);
    }
}

// The next file begins a little later, so that no stream has already gone beyond that.
void RecordingCutter::CutIfFull(REFERENCE_TIME now) {
    if (m_files.empty() || m_files.size() != m_openCount) {
        return;
    }
    File& file = m_files.back();
    CFileStatus status;
    if (file.sizeLimit > 0 && file.start <= now && file.end == Never && CFile::GetStatus(file.path, status) &&
        static_cast<std::int64_t>(status.m_size) + OnItsWay > file.sizeLimit) {
        file.end = AlignToPictures(now + Second / 2);
        AddFile(file.end);
    }
}

// While files are written more slowly than they are filled, some get several shots: those that wait take memory.
void RecordingCutter::CutAtShot(REFERENCE_TIME start) {
    constexpr std::size_t MostWaiting = 3;
    if (!m_files.empty() && m_files.back().end == Never && start >= m_soundEnd &&
        m_files.size() < m_openCount + MostWaiting && m_files.back().start <= start - ShortestShot * m_pictureLength) {
        m_files.back().end = start;
        AddFile(start);
    }
}

// Files count their pictures, so each must have its place: when the sound's clock is faster or slower than the
// camera's, one is repeated or left out every few minutes.
void RecordingCutter::StorePicture(File& file, const CMediaSample& sample) {
    const REFERENCE_TIME length = std::max<REFERENCE_TIME>(sample.stop - sample.start, 1);
    const REFERENCE_TIME tolerance = length * 3 / 4;
    const auto getDelay = [&] { return sample.start - file.start - file.pictureCount * length; };
    while (file.lastPicture && getDelay() > tolerance) {
        AppendPicture(file, file.lastPicture, length);
    }
    if (getDelay() >= -tolerance) {
        AppendPicture(file, sample.picture, length);
    }
}

void RecordingCutter::AppendPicture(File& file, std::shared_ptr<const DecodedPicture> picture, REFERENCE_TIME length) {
    CDXWarehouse& warehouse = *file.warehouses[Pictures];
    if (file.lastPicture && picture != file.lastPicture && !HasRoom(warehouse)) {
        picture = file.lastPicture; // the same again takes no memory
        ++m_lost;
    }
    file.lastPicture = picture;
    file.shots->Add(picture);
    const REFERENCE_TIME start = file.pictureCount++ * length;
    const CMediaSample sample{.picture = std::move(picture), .start = start, .stop = start + length};
    warehouse.StoreFrame(new CDXMediaFrame(sample), RangeOf(sample), 0);
}

void RecordingCutter::StoreSound(File& file, const CMediaSample& sample, const CMediaType& type) {
    const auto frameBytes = static_cast<std::size_t>(type.channelCount * type.bitsPerSample / 8);
    const auto count = static_cast<std::int64_t>(sample.bytes.size() / frameBytes);
    const std::int64_t start = CountSamples(file.start, type.sampleRate); // where the file before it ends
    const std::int64_t wanted =
        file.end < Never ? CountSamples(file.end, type.sampleRate) - start : std::numeric_limits<std::int64_t>::max();

    // Samples that are missing before this sound; below 0: too many. Times are a little uneven.
    std::int64_t gap = CountSamples(sample.start, type.sampleRate) - start - file.soundLength;
    if (file.soundLength > 0 && std::abs(gap) <= type.sampleRate / 100) {
        gap = 0;
    }
    const std::int64_t skipped = std::clamp<std::int64_t>(-gap, 0, count);
    const std::int64_t silence = std::clamp<std::int64_t>(gap, 0, wanted - file.soundLength);
    const std::int64_t taken = std::clamp<std::int64_t>(wanted - file.soundLength - silence, 0, count - skipped);
    if (silence + taken == 0) {
        return;
    }
    CMediaSample part{.bytes = std::vector<BYTE>(static_cast<std::size_t>(silence) * frameBytes)};
    const auto from = sample.bytes.begin() + skipped * static_cast<std::int64_t>(frameBytes);
    part.bytes.insert(part.bytes.end(), from, from + taken * static_cast<std::int64_t>(frameBytes));
    part.start = file.soundLength * Second / type.sampleRate;
    file.soundLength += silence + taken;
    part.stop = file.soundLength * Second / type.sampleRate;
    file.warehouses[Sound]->StoreFrame(new CDXMediaFrame(part), RangeOf(part), 0);
}

void RecordingCutter::EndStream(Stream stream) {
    File& file = m_files[m_current[stream]++];
    file.warehouses[stream]->PutEndMarker(0);
    if (stream == Pictures) {
        file.lastPicture = nullptr;
    }
    m_streamEnded.notify_all();
}

} // namespace OrvanAV
