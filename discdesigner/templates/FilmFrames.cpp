#include "discdesigner/templates/FilmFrames.h"

#include "platform/common/DriveThread.h"
#include "platform/common/KnownFiles.h"
#include "platform/media/MediaFile.h"
#include "platform/media/StillImage.h"
#include "platform/media/VideoReader.h"
#include "platform/windows/WinApp.h"

#include <cmath>
#include <condition_variable>
#include <map>
#include <thread>

namespace {

const std::atomic<bool> neverStop = false;

// Set after three seconds: a file that hangs on a network must not hold up the window. It counts as a still picture
// then.
class Impatience {
public:
    Impatience()
        : m_clock([this](const std::stop_token& done) {
              std::mutex lock;
              std::unique_lock waiting(lock);
              std::condition_variable_any().wait_for(waiting, done, std::chrono::seconds(3), [] { return false; });
              m_isOver = !done.stop_requested();
          }) {}
    const std::atomic<bool>& Get() const { return m_isOver; }

private:
    std::atomic<bool> m_isOver = false;
    std::jthread m_clock;
};

// Nothing when it can't be read; `late`: not in this time.
MediaFileFacts ReadFacts(const CString& path, bool& late) {
    MediaFileFacts facts;
    CString reason;
    const Impatience stop;
    if (path.IsEmpty() || !ReadMediaFile(path, stop.Get(), facts, reason)) {
        late = stop.Get();
        return {};
    }
    return facts;
}

// The first stream with moving pictures, by number, and its facts; or null.
std::optional<std::pair<int, MediaStreamFacts>> FindFilm(const MediaFileFacts& facts) {
    for (int i = 0; i < static_cast<int>(facts.streams.size()); ++i) {
        const MediaStreamFacts& stream = facts.streams[static_cast<std::size_t>(i)];
        if (stream.isVideo && stream.frameRate != 0 && stream.duration > 0) {
            return std::pair(i, stream);
        }
    }
    return std::nullopt;
}

struct Content {
    bool isFilm = false, hasSound = false;
};

// Asked with every click, so what is known of a file stays, until it changes.
Content GetContent(const CString& path) {
    struct Answer {
        FILETIME written;
        Content content;
    };
    static std::mutex lock;
    static std::map<CString, Answer> answers;
    const auto [state, file] = KnownFiles::Ask(path);
    if (state != KnownFiles::There) {
        return {};
    }
    const std::lock_guard guard(lock);
    if (const auto known = answers.find(path); known != answers.end() && known->second.written == file.m_mtime) {
        return known->second.content;
    }
    bool isLate = false;
    const MediaFileFacts facts = ReadFacts(path, isLate);
    const Content content{FindFilm(facts).has_value(),
                          std::ranges::any_of(facts.streams, &MediaStreamFacts::sampleRate)};
    if (!isLate) {
        answers[path] = {file.m_mtime, content};
    }
    return content;
}

} // namespace

bool IsFilm(const CString& path) {
    return GetContent(path).isFilm;
}
bool HasSound(const CString& path) {
    return GetContent(path).hasSound;
}

struct FilmFrames::Film {
    CString path;
    std::unique_ptr<VideoReader> reader; // null when it can't be read
    double pixelAspect = 1;
    int quarterTurns = 0;

    bool Open(const CString& wanted);
    Kernel::CPtr<OrvanGDI::CLtBitmap> Read(double seconds, MediaResult& result) const;
};

bool FilmFrames::Film::Open(const CString& wanted) {
    if (wanted != path) {
        bool isLate = false;
        const auto film = FindFilm(ReadFacts(wanted, isLate));
        CString reason;
        path = wanted;
        reader = film ? VideoReader::Open(path, film->first, neverStop, reason) : nullptr;
        pixelAspect = film ? film->second.pixelAspect : 1;
        quarterTurns = film ? film->second.quarterTurns : 0;
    }
    return reader != nullptr;
}

Kernel::CPtr<OrvanGDI::CLtBitmap> FilmFrames::Film::Read(double seconds, MediaResult& result) const {
    PacketIndex& index = reader->GetIndex();
    const double duration = seconds > 0 ? index.GetDuration(neverStop) : 0; // waits for the end of the file
    const std::int64_t number = index.PictureAt(duration > 0 ? std::fmod(seconds, duration) : 0, neverStop);
    std::shared_ptr<const DecodedPicture> picture;
    result = number < 0 ? index.GetEnd() : reader->Read(number, picture);
    if (result != MediaResult::Done || !picture) {
        return nullptr;
    }
    CSize size = picture->GetSize();
    size.cx = std::max(static_cast<int>(std::lround(size.cx * pixelAspect)), 1);
    picture = picture->GetOneMoment();
    if (quarterTurns != 0) {
        picture = Turn(*picture, quarterTurns);
        size = quarterTurns == 2 ? size : CSize(size.cy, size.cx);
    }
    const Kernel::CPtr<OrvanGDI::CLtBitmap> frame = new OrvanGDI::CLtBitmap(size.cx, size.cy, 32);
    return picture && frame->GetBits() && picture->Write(frame->GetBits(), frame->GetBytesPerScanline(), 4, size)
               ? frame
               : nullptr;
}

FilmFrames::FilmFrames() : m_film(std::make_shared<Film>()) {}

Kernel::CPtr<OrvanGDI::CLtBitmap> FilmFrames::GetFrame(const CString& path, double seconds) {
    constexpr int AMoment = 900, Longest = 20'000; // milliseconds: a disc can wait for a drive that has been asleep
    const int patience = AfxGetApp() && AfxGetThread() == AfxGetApp() ? AMoment : Longest;
    struct Answer {
        Kernel::CPtr<OrvanGDI::CLtBitmap> frame;
        MediaResult result = MediaResult::Done;
    };
    const auto answer = std::make_shared<Answer>();
    const std::lock_guard lock(m_lock);
    const auto read = [=, film = m_film] {
        if (film->Open(path)) {
            answer->frame = film->Read(seconds, answer->result);
        }
    };
    if (!DoForDrive(read, [=](int waited) { return waited < patience || !KnownFiles::IsSilent(path); })) {
        m_film = std::make_shared<Film>(); // the other one is still at work
        m_hasReadErrors = true;
        return nullptr;
    }
    m_hasReadErrors = answer->result == MediaResult::Unreadable || answer->result == MediaResult::NoMemory;
    return answer->frame;
}
