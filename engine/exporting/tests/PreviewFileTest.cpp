// Parts of films are rendered beforehand. With them and without, the engine must make the same pictures, whatever has
// been done to the film since.

#include "engine/effects/filters/FilterParams.h"
#include "engine/exporting/FilmWriter.h"
#include "engine/exporting/PreviewFileManager.h"
#include "engine/playback/PreviewFileFinder.h"
#include "engine/playback/tests/NumberedFilm.h"
#include "platform/base/File.h"
#include "platform/common/FileName.h"
#include "platform/kernel/PtrMap.h"
#include "platform/media/VideoReader.h"

#include <future>
#include <random>

namespace OrvanAV {
namespace {

constexpr int filmLength = 100; // frames
constexpr double rate = 25;

CTRange Frames(int first, int end) {
    return {FrameStart(first, rate), FrameStart(end, rate)};
}

CTPos ToPos(double seconds) {
    return CTPos(Seconds(seconds));
}

class PreviewFiles : public testing::Test {
protected:
    PreviewFiles() {
        const std::filesystem::path root = std::filesystem::current_path() / "Preview Files";
        std::filesystem::remove_all(root);
        m_root = CString::FromUtf8(root.string());
        m_format.SetFrameRate(rate);
        m_format.GetDIBFormat().SetFrameSize({256, 64});
        m_engine->Init(true);
        SetFields(Interlace_None);
        CAVQuality quality;
        InitQuality(quality, 4); // as files are written
        quality.video.useProxies = false;
        m_engine->SetAVQuality(quality, false);
        Files().SetRootFolder(m_root);
    }
    ~PreviewFiles() override { m_engine->Exit(soon); }

    CPreviewFileManager& Files() { return *m_engine->GetPreviewFileManager(); }

    void SetFields(InterlaceType type) {
        m_format.SetInterlacingType(type);
        m_engine->SetFormats(nullptr, &m_format);
    }

    void SetFilm(const Rec::AV::Video::CRecTree& film) {
        m_film = film.GetRecList();
        Files().SetFilm(m_film);
    }

    // Answers how many frames of the film come from files then.
    int Render(const CTRange& range) {
        if (const std::optional<CPreviewFileManager::Job> job = Files().Plan(range)) {
            std::promise<HRESULT> result;
            CPreviewFileWriter writer([&](HRESULT done) { result.set_value(done); });
            EXPECT_TRUE(writer.Start(*job->film, job->format, job->range, job->file->GetPath()))
                << writer.GetReason().ToUtf8();
            EXPECT_EQ(result.get_future().get(), S_OK) << writer.GetReason().ToUtf8();
            Files().Add(job->file);
        }
        return CountFound();
    }

    std::vector<bool> FindFrames() {
        Files().Enable(true);
        PreviewFileFinder finder(*m_film, m_format);
        std::vector<bool> found;
        for (int frame = 0; frame < filmLength; ++frame) {
            found.push_back(finder.Find(frame, Files()) != nullptr);
        }
        return found;
    }
    int CountFound() {
        const std::vector<bool> found = FindFrames();
        return static_cast<int>(std::ranges::count(found, true));
    }

    using Picture = std::vector<BYTE>;
    std::vector<Picture> Play(bool useFiles) {
        Files().Enable(useFiles);
        CVideoRenderUser* const pictures = m_engine->OpenVideoRender();
        m_film->Replay(pictures);
        const CTRange all = Frames(0, filmLength);
        m_engine->CloseAndSeek(nullptr, pictures, 0, &all);
        m_engine->Pause();
        EXPECT_TRUE(m_engine->WaitForState(PlayState::Pause, soon));
        std::vector<Picture> played;
        CContextPtr<CMediaFrame> taken;
        for (CTRange range; m_engine->GetVideoWarehouse()->GetFrame(taken, &range, soon) && taken;) {
            const CBitmap& bitmap = *dynamic_cast<const CVideoFrame&>(*taken.Get()).GetBitmap();
            Picture& picture = played.emplace_back();
            for (int y = 0; y < bitmap.Height(); ++y) {
                for (int x = 0; x < bitmap.Width(); ++x) {
                    picture.insert(picture.end(), bitmap.GetBits(CPoint(x, y)), bitmap.GetBits(CPoint(x, y)) + 3);
                }
            }
            m_engine->GetVideoWarehouse()->ReturnFrame(taken);
        }
        m_engine->Stop();
        EXPECT_TRUE(m_engine->WaitForState(PlayState::Stop, soon));
        return played;
    }

    // Coding loses a little; another frame's number differs by 32.
    void ExpectFilmAsItIs() {
        const InterlaceType fields = m_format.GetInterlacingType();
        const std::vector<bool> found = FindFrames();
        const std::vector<Picture> with = Play(true), without = Play(false);
        SetFields(Interlace_None); // as they are in files
        const std::vector<Picture> whole = Play(false);
        SetFields(fields);
        ASSERT_EQ(with.size(), found.size());
        for (std::size_t frame = 0; frame < with.size(); ++frame) {
            const Picture &played = with[frame], &expected = (found[frame] ? whole : without).at(frame);
            ASSERT_EQ(played.size(), expected.size());
            double difference = 0;
            for (std::size_t i = 0; i < played.size(); ++i) {
                difference += std::abs(played[i] - expected[i]);
            }
            EXPECT_LT(difference / static_cast<double>(played.size()), 4) << "frame " << frame;
        }
    }

    const Kernel::CPtr<CRenderEngine> m_engine{new CRenderEngine(false, false)};
    const CString m_clip = MakeClip();
    CVideoStreamInfo m_format;
    CString m_root;
    Kernel::CPtr<Rec::CRecList> m_film;
};

// Clips with and without effects, fades and overlays, anywhere, over each other, also between frames.
class RandomFilm {
public:
    RandomFilm(unsigned seed, const CString& file) : m_file(file) {
        std::mt19937 random(seed);
        const auto any = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
        for (int i = 0; i < 5; ++i) {
            m_clips.push_back(
                {i * 20 / rate + any(10) / rate / (any(4) ? 1 : 2), any(100) / rate, (10 + any(30)) / rate, any(5)});
        }
    }

    void ChangeOne(unsigned seed) {
        Clip& clip = m_clips[seed % m_clips.size()];
        switch (seed % 4) {
        case 0:
            clip.start += 3 / rate;
            break;
        case 1:
            clip.kind = (clip.kind + 1) % 5;
            break;
        case 2:
            clip.from += 1 / rate;
            break;
        default:
            clip.length /= 2;
        }
    }

    Rec::AV::Video::CRecTree& Describe(Rec::AV::Video::CRecTree& film) const {
        for (const Clip& clip : m_clips) {
            film.PushTimelineTransform(CTimeXForm(1, ToPos(clip.start).GetSamples()));
            switch (clip.kind) {
            case 0:
                Place(film, 0, m_file, 0, clip.from, clip.length);
                break;
            case 1:
                PlaceWithEffects(film, m_file, clip.length, {new Effects::CGaussianBlurParams});
                break;
            case 2:
                PlaceWithEffects(film, m_file, clip.length, {new Effects::CMotionBlurParams}, 0.5);
                break;
            case 3:
                PlaceCrossFade(film, m_file, m_file, clip.length, clip.length / 3);
                break;
            default:
                PlaceOverlay(film, m_file, clip.length);
            }
            film.PopTimelineTransform();
        }
        return film;
    }

private:
    struct Clip {
        double start, from, length; // seconds
        int kind;
    };
    std::vector<Clip> m_clips;
    const CString m_file;
};

TEST_F(PreviewFiles, ShowFilmsAsTheyAre) {
    int found = 0;
    for (unsigned seed = 0; seed < 4; ++seed) {
        SCOPED_TRACE(seed);
        SetFields(seed % 2 ? Interlace_BottomFirst : Interlace_None);
        RandomFilm film(seed, m_clip);
        Rec::AV::Video::CRecTree first, second;
        SetFilm(film.Describe(first));
        found += Render(Frames(10, 90));
        ExpectFilmAsItIs();
        film.ChangeOne(seed);
        SetFilm(film.Describe(second));
        ExpectFilmAsItIs();
    }
    EXPECT_GT(found, 4 * 60);
}

TEST_F(PreviewFiles, AreMadeForWhatTakesLong) {
    Rec::AV::Video::CRecTree film, changed;
    Place(film, 0, m_clip, 0, 0, 1);
    film.PushTimelineTransform(CTimeXForm(1, ToPos(1).GetSamples()));
    PlaceOverlay(film, m_clip, 1);
    PlaceOverlay(film, m_clip, 1);
    film.PopTimelineTransform();
    SetFilm(film);
    EXPECT_FALSE(Files().Plan(Frames(0, 25))) << "it is one file as it lies there";
    EXPECT_EQ(Render({ToPos(0.99), ToPos(1.5)}), 14) << "whole frames, and all of the range";
    EXPECT_EQ(Files().GetPrerenderedRanges(), std::vector{Frames(24, 38)});
    EXPECT_FALSE(Files().Plan(Frames(30, 38)));
    EXPECT_TRUE(Files().Plan(Frames(30, 39)));

    PlaceOverlay(changed, m_clip, 1);
    SetFilm(changed);
    EXPECT_EQ(CountFound(), 0);
    EXPECT_TRUE(Files().GetPrerenderedRanges().empty());
}

std::vector<std::string> FilesBelow(const CString& folder) {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.ToUtf8())) {
        if (entry.is_regular_file()) {
            names.push_back(std::filesystem::relative(entry, folder.ToUtf8()).parent_path().string());
        }
    }
    std::ranges::sort(names);
    return names;
}

PreviewFileRecord StoredAndRead(PreviewFileRecord record) {
    CSharedFile file;
    {
        CArchive archive(&file, CArchive::store);
        const Persist::CPtrMapsSession session(archive);
        record.Serialize(archive);
    }
    file.SeekToBegin();
    CArchive archive(&file, CArchive::load);
    const Persist::CPtrMapsSession session(archive);
    PreviewFileRecord read;
    read.Serialize(archive);
    return read;
}

TEST_F(PreviewFiles, BelongToTheirFilm) {
    Rec::AV::Video::CRecTree film, empty;
    PlaceOverlay(film, m_clip, 1);
    PlaceOverlay(film, m_clip, 1);
    SetFilm(film);
    ASSERT_EQ(Render(Frames(0, 10)), 10);
    Files().MoveTo(u"/films/wedding.ksf");
    const PreviewFileRecord saved = StoredAndRead(Files().GetRecord());
    Files().OnSaved();
    EXPECT_EQ(FilesBelow(m_root), std::vector<std::string>{"wedding"});
    ASSERT_EQ(Render(Frames(10, 20)), 20);

    Files().Open({}); // another film: what was not saved goes
    std::ofstream((m_root + u"/crashed.prv").ToUtf8());
    Files().DeleteLeftovers();
    EXPECT_EQ(FilesBelow(m_root), std::vector<std::string>{"wedding"});
    Files().Open(saved);
    SetFilm(film);
    EXPECT_EQ(CountFound(), 10);

    SetFilm(empty);
    Files().MoveTo(u"/films/copy.ksf");
    Files().OnSaved();
    EXPECT_EQ(FilesBelow(m_root).size(), 1u) << "the first film still uses it";
    Files().MoveTo(u"/films/wedding.ksf");
    Files().Open(saved);
    SetFilm(empty);
    Files().OnSaved();
    EXPECT_TRUE(FilesBelow(m_root).empty());
}

TEST_F(PreviewFiles, OfAStrangersFilmDeleteNothing) {
    Rec::AV::Video::CRecTree film;
    PlaceOverlay(film, m_clip, 1);
    PlaceOverlay(film, m_clip, 1);
    SetFilm(film);
    ASSERT_EQ(Render(Frames(0, 10)), 10);
    PreviewFileRecord record = Files().GetRecord();
    const std::filesystem::path folder = std::filesystem::current_path() / "own";
    std::filesystem::create_directories(folder);
    std::filesystem::create_directory_symlink(folder, (m_root + u"/link").ToUtf8());
    for (const std::string& path : {(folder / "wedding.prv").string(), (m_root + u"/../own/wedding.prv").ToUtf8(),
                                    (m_root + u"/link/wedding.prv").ToUtf8(), (m_root + u"/notes.txt").ToUtf8()}) {
        std::ofstream(path) << "precious";
        record.files[0]->SetPath(CString::FromUtf8(path));
        record.subFolder = u"../own";
        Files().Open(StoredAndRead(record));
        SetFilm(film);
        EXPECT_FALSE(Files().HasFiles()) << path;
        Files().OnSaved();
        Files().Clear();
        EXPECT_TRUE(std::filesystem::exists(path)) << path;
    }
}

// A telephone held upright says that its pictures are to be turned; the proxy's are not turned themselves.
TEST(Proxies, ShowTheFramesOfTheirMediaAsTheyLie) {
    const CString film =
        MakeMedia("upright.mp4", NumberedPictures(50, "30000/1001") +
                                     "-vf scale=1280:720:flags=neighbor -c:v libx264 -g 50 plain.mp4 "
                                     "&& ffmpeg -v error -y -i plain.mp4 -c copy -metadata:s:v:0 rotate=90");
    const CString path = CString::FromUtf8(std::filesystem::absolute("upright_proxy.mov").string());
    std::promise<HRESULT> result;
    CProxyWriter writer([&](HRESULT done) { result.set_value(done); });
    ASSERT_TRUE(writer.Start(film, 0, path)) << writer.GetReason().ToUtf8();
    ASSERT_EQ(result.get_future().get(), S_OK);
    const std::atomic<bool> goOn = false;
    CString reason;
    const auto proxy = VideoReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(proxy) << reason.ToUtf8();
    for (int frame = 0; frame < 50; ++frame) {
        std::shared_ptr<const DecodedPicture> picture;
        ASSERT_EQ(proxy->Read(frame, picture), MediaResult::Done) << frame;
        ASSERT_EQ(picture->GetSize(), CSize(512, 288));
        CBitmap bitmap;
        bitmap.CreateEx(512, 288, PixelFormat::Bgr32, false, true);
        bitmap.SetPicture(picture);
        ASSERT_EQ(NumberIn(bitmap), frame);
    }
}

} // namespace
} // namespace OrvanAV
