#include "engine/servers/ShotDetector.h"

#include "engine/foundation/DVPacks.h"
#include "engine/servers/ShotDetect.h"
#include "engine/servers/WaveformServer.h"
#include "platform/common/FileName.h"
#include "platform/common/WorkerThread.h"
#include "platform/media/PacketReader.h"
#include "platform/media/VideoReader.h"

namespace OrvanAV {

namespace {

constexpr double RateOfUnsteadyFilms = 25;

} // namespace

// --- One film --------------------------------------------------------------------------------------------------------
class CShotDetector::Search : public OCWorkerThread {
public:
    Search(CShotDetector& detector, const CString& path, int stream, const CString& result)
        : m_detector(detector), m_path(path), m_stream(stream), m_result(result) {
        SetThreadPriority(THREAD_PRIORITY_BELOW_NORMAL);
        Start();
    }
    ~Search() override {
        Abort();
        WaitUntilFinished();
    }

    bool IsFor(const CString& path, int stream) const { return m_path == path && m_stream == stream; }
    bool HasEnded() const { return m_hasEnded; }

    void OnAbort() override { m_stop = true; }
    void Go() override {
        const HRESULT result = !Find()                             ? (m_stop ? E_ABORT : E_FAIL)
                               : SaveShotFile(m_result, m_changes) ? S_OK
                                                                   : E_FAIL;
        m_hasEnded = true;
        Tell([&](CShotDetectorObserver& observer) { observer.OnShotsReady(m_path, m_stream, result); });
    }

private:
    template<class What>
    void Tell(const What& what) {
        const std::lock_guard lock(m_detector.m_observerLock);
        for (CShotDetectorObserver* const observer : m_detector.m_observers) {
            what(*observer);
        }
    }

    bool Find();
    std::optional<double> Score(std::int64_t frame);
    std::int64_t GetPicture(std::int64_t frame) const {
        PacketIndex& index = m_pictures->GetIndex();
        return m_rate > 0 ? index.PictureOfFrame(frame, m_stop)
                          : index.PictureAt(static_cast<double>(frame) / RateOfUnsteadyFilms, m_stop);
    }

    CShotDetector& m_detector;
    const CString m_path;
    const int m_stream;
    const CString m_result;
    std::atomic<bool> m_stop = false;
    std::atomic<bool> m_hasEnded = false;

    std::unique_ptr<VideoReader> m_pictures;
    std::unique_ptr<PacketReader> m_tape; // of DV
    double m_rate = 0;
    std::int64_t m_lastPicture = -1;
    bool m_isUnreadable = false; // a part, on its drive: another time there may be scenes in it
    CShotDetect m_colours;
    RecordingClock m_clock;
    std::vector<ShotChange> m_changes;
};

bool CShotDetector::Search::Find() {
    CString reason;
    m_pictures = VideoReader::Open(m_path, m_stream, m_stop, reason, 2);
    if (!m_pictures) {
        return false;
    }
    m_tape = PacketReader::Open(m_path, m_stream, m_stop, reason);
    if (m_tape && !m_tape->IsDV()) {
        m_tape = nullptr;
    }
    PacketIndex& index = m_pictures->GetIndex();
    m_rate = index.GetFrameRate(m_stop);
    const std::int64_t count = m_rate > 0 ? index.CountFrames(m_stop)
                                          : static_cast<std::int64_t>(index.GetDuration(m_stop) * RateOfUnsteadyFilms);
    int percent = -1;
    for (std::int64_t frame = 0; frame < count && !m_stop && !m_isUnreadable; ++frame) {
        if (const std::optional<double> score = Score(frame); score && *score > LeastShotScore) {
            m_changes.push_back({frame, *score});
        }
        if (const int now = static_cast<int>(frame * 100 / count); std::exchange(percent, now) != now) {
            Tell([&](CShotDetectorObserver& observer) { observer.OnShotProgress(m_path, m_stream, now); });
        }
    }
    return count > 0 && !m_stop && !m_isUnreadable && index.GetEnd() == MediaResult::NothingThere;
}

// A damaged picture is left out: a tape must not lose its scenes for one.
std::optional<double> CShotDetector::Search::Score(std::int64_t frame) {
    if (m_tape) {
        const std::span<const BYTE> onTape = m_tape->Read();
        const bool isWhole = onTape.size() == GetDVFrameSize(false) || onTape.size() == GetDVFrameSize(true);
        if (const auto jump = m_clock.Compare(isWhole ? DVGetRecordingSecond(onTape.data()) : std::nullopt)) {
            return jump;
        }
    }
    const std::int64_t picture = GetPicture(frame);
    std::shared_ptr<const DecodedPicture> decoded;
    const MediaResult read = picture == m_lastPicture ? MediaResult::NothingThere : m_pictures->Read(picture, decoded);
    m_isUnreadable = m_isUnreadable || read == MediaResult::Unreadable;
    if (read != MediaResult::Done) {
        return std::nullopt;
    }
    m_lastPicture = picture;
    return m_colours.Compare(*decoded);
}

// --- All of them -----------------------------------------------------------------------------------------------------
CShotDetector& CShotDetector::Instance() {
    static auto* const detector = new CShotDetector; // never destroyed: see ShutDown
    return *detector;
}

void CShotDetector::Initialise(const CString& folder) {
    const std::lock_guard lock(m_lock);
    m_folder = OCFileName::CreateFolder(folder) ? folder : CString();
}

void CShotDetector::ShutDown() {
    std::list<std::unique_ptr<Search>> ended;
    const std::lock_guard lock(m_lock);
    m_folder.Empty();
    ended.swap(m_searches);
}

void CShotDetector::Register(CShotDetectorObserver* observer) {
    const std::lock_guard lock(m_observerLock);
    m_observers.insert(observer);
}

void CShotDetector::Unregister(CShotDetectorObserver* observer) {
    const std::lock_guard lock(m_observerLock);
    m_observers.erase(observer);
}

// A film that has changed since gets another one.
CString CShotDetector::GetFileName(const CString& path, int stream) const {
    const std::optional<std::uint32_t> hash = CWaveformServer::GetHash(path);
    CString name;
    if (hash && !m_folder.IsEmpty()) {
        name.Format(u"%08x-%d.sht", *hash, stream);
        name = OCFileName::Join(m_folder, name);
    }
    return name;
}

HRESULT CShotDetector::GetShots(const CString& path, int stream, std::vector<ShotChange>& changes, bool detect) {
    const std::lock_guard lock(m_lock);
    std::erase_if(m_searches, [](const auto& search) { return search->HasEnded(); });
    if (std::ranges::any_of(m_searches, [&](const auto& search) { return search->IsFor(path, stream); })) {
        return E_PENDING;
    }
    const CString file = GetFileName(path, stream);
    if (file.IsEmpty()) {
        return E_FAIL;
    }
    if (detect) {
        m_searches.push_back(std::make_unique<Search>(*this, path, stream, file));
        return E_PENDING;
    }
    std::optional<std::vector<ShotChange>> known = LoadShotFile(file);
    changes = known ? std::move(*known) : std::vector<ShotChange>();
    return known ? S_OK : E_FAIL;
}

void CShotDetector::Remember(const CString& path, int stream, const std::vector<ShotChange>& changes) {
    const std::lock_guard lock(m_lock);
    if (const CString file = GetFileName(path, stream); !file.IsEmpty()) {
        SaveShotFile(file, changes);
    }
}

void CShotDetector::Cancel(const CString& path, int stream) {
    const std::lock_guard lock(m_lock);
    for (const auto& search : m_searches) {
        if (search->IsFor(path, stream)) {
            search->Abort();
        }
    }
}

} // namespace OrvanAV
