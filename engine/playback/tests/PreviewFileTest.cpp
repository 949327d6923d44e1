// Parts of films are rendered beforehand. With them and without, the engine must make the same pictures, whatever has
// been done to the film since.

#include "engine/effects/filters/FilterParams.h"
#include "engine/exporting/tests/PrerenderedFilm.h"
#include "platform/base/File.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
#include "platform/common/tests/SilentDrive.h"
#include "platform/kernel/PtrMap.h"

#include <random>

namespace OrvanAV {
namespace {

constexpr int FilmLength = 100; // frames

CTPos ToPos(double seconds) {
    return CTPos(Seconds(seconds));
}

class PreviewFiles : public PrerenderedFilm {
protected:
    PreviewFiles() : PrerenderedFilm({256, 64}) {}

    using PrerenderedFilm::CountFound;
    int CountFound() { return CountFound(0, FilmLength); }
    int RenderAndCount(const CTRange& range) {
        Render(range);
        return CountFound();
    }

    const CString m_clip = MakeClip();
};

// Clips with and without effects, fades and overlays, anywhere, over each other, also between frames.
class RandomFilm {
public:
    RandomFilm(unsigned seed, const CString& file) : m_file(file) {
        std::mt19937 random(seed);
        const auto any = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
        for (int i = 0; i < 5; ++i) {
            m_clips.push_back(
                {(i * 20 + any(10) / (any(4) ? 1.0 : 2.0)) / 25, any(100) / 25.0, (10 + any(30)) / 25.0, any(5)});
        }
    }

    void ChangeOne(unsigned seed) {
        Clip& clip = m_clips[seed % m_clips.size()];
        switch (seed % 4) {
        case 0:
            clip.start += 3 / 25.0;
            break;
        case 1:
            clip.kind = (clip.kind + 1) % 5;
            break;
        case 2:
            clip.from += 1 / 25.0;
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
    const CTRange all = Frames(0, FilmLength);
    int found = 0;
    for (unsigned seed = 0; seed < 4; ++seed) {
        SCOPED_TRACE(seed);
        SetFields(seed % 2 ? Interlace_BottomFirst : Interlace_None);
        RandomFilm film(seed, m_clip);
        Rec::AV::Video::CRecTree first, second;
        SetFilm(film.Describe(first));
        found += RenderAndCount(Frames(10, 90));
        ExpectSame(Play(all, true), Play(all, false));
        film.ChangeOne(seed);
        SetFilm(film.Describe(second));
        ExpectSame(Play(all, true), Play(all, false));
    }
    EXPECT_GT(found, 4 * 60);
}

// A file has the fields of its film; what moves between them is made anew for exports with others.
TEST_F(PreviewFiles, GiveExportsTheFieldsTheyWant) {
    const CTRange part = Frames(20, 60);
    for (const InterlaceType own : {Interlace_None, Interlace_BottomFirst}) {
        SetFields(own);
        Rec::AV::Video::CRecTree film;
        for (const double start : {0.8, 1.2, 1.6, 2.0}) { // each time fast from the left to the right
            film.PushTimelineTransform(CTimeXForm(1, ToPos(start).GetSamples()));
            PlaceOverlay(film, m_clip, 0.4);
            PlaceOverlay(film, m_clip, 0.4);
            film.PopTimelineTransform();
        }
        SetFilm(film);
        EXPECT_GT(RenderAndCount(part), 30);
        std::vector<Picture> films;
        for (const InterlaceType exported : {Interlace_None, Interlace_TopFirst, Interlace_BottomFirst}) {
            SCOPED_TRACE(10 * own + exported);
            const std::vector<Picture> film = Export(part, false, exported);
            ExpectSame(Export(part, true, exported), film);
            films.push_back(film.at(5));
        }
        EXPECT_GT(GetWorstBlock(films[0], films[1]), 30) << "nothing moves between the fields";
    }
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
    EXPECT_EQ(RenderAndCount({ToPos(0.99), ToPos(1.5)}), 14) << "whole frames, and all of the range";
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
    ASSERT_EQ(RenderAndCount(Frames(0, 10)), 10);
    Files().MoveTo(u"/films/wedding.ksf");
    const PreviewFileRecord saved = StoredAndRead(Files().GetRecord());
    Files().OnSaved();
    EXPECT_EQ(FilesBelow(m_root), std::vector<std::string>{"wedding"});
    ASSERT_EQ(RenderAndCount(Frames(10, 20)), 20);

    Files().Open({}); // another film: what was not saved goes
    std::ofstream((m_root + u"/crashed.prv").ToUtf8());
    Files().DeleteLeftovers();
    EXPECT_EQ(FilesBelow(m_root), std::vector<std::string>{"wedding"});
    Files().Open(saved);
    SetFilm(film);
    EXPECT_EQ(CountFound(), 10);

    ASSERT_EQ(RenderAndCount(Frames(10, 20)), 20);
    for (const auto* const later : {&film, &empty}) {
        SetFilm(*later);
        Files().MoveTo(u"/backup/wedding.ksf");
        Files().OnSaved();
    }
    EXPECT_EQ(FilesBelow(m_root), std::vector<std::string>{"wedding"}) << "the first film still uses it";
    Files().MoveTo(u"/films/wedding.ksf");
    Files().Open(saved);
    SetFilm(empty);
    Files().OnSaved();
    EXPECT_TRUE(FilesBelow(m_root).empty());
}

TEST_F(PreviewFiles, ThatCouldNotBeMovedWaitForTheirFilm) {
    OCAppRegistry::Instance().Initialise(u"Orvan", u"PreviewFileTest", u"1.0");
    Rec::AV::Video::CRecTree film;
    PlaceOverlay(film, m_clip, 1);
    PlaceOverlay(film, m_clip, 1);
    SetFilm(film);
    ASSERT_EQ(RenderAndCount(Frames(0, 10)), 10);
    const PreviewFileRecord saved = StoredAndRead(Files().GetRecord());
    Files().OnSaved(); // the drive was silent when they should have moved
    for (const PreviewFileRecord& record : {PreviewFileRecord(), saved, PreviewFileRecord()}) {
        Files().Open(record);
        Files().DeleteLeftovers();
    }
    Files().Open(saved);
    SetFilm(film);
    EXPECT_EQ(CountFound(), 10);
    Files().MoveTo(u"/films/wedding.ksf");
    EXPECT_EQ(FilesBelow(m_root), std::vector<std::string>{"wedding"});
}

TEST_F(PreviewFiles, StayInUseAfterTheUserHasChosenAnotherFolder) {
    Rec::AV::Video::CRecTree film, empty;
    PlaceOverlay(film, m_clip, 1);
    PlaceOverlay(film, m_clip, 1);
    SetFilm(film);
    ASSERT_EQ(RenderAndCount(Frames(0, 10)), 10);
    Files().MoveTo(u"/films/wedding.ksf");
    Files().OnSaved();
    const CString other = m_root + u"/other";
    Files().SetRootFolders({other, m_root});
    ASSERT_EQ(RenderAndCount(Frames(10, 20)), 20);
    Files().MoveTo(u"/films/wedding.ksf");
    Files().OnSaved();
    EXPECT_EQ(FilesBelow(other).size(), 1u);
    SetFilm(empty);
    Files().OnSaved();
    EXPECT_TRUE(FilesBelow(m_root).empty()) << "what the film no longer uses goes from both";
}

TEST_F(PreviewFiles, AreFoundAgainWhenTheirDiskWasMissing) {
    Rec::AV::Video::CRecTree film;
    PlaceOverlay(film, m_clip, 1);
    PlaceOverlay(film, m_clip, 1);
    SetFilm(film);
    ASSERT_EQ(RenderAndCount(Frames(0, 10)), 10);
    Files().MoveTo(u"/films/wedding.ksf");
    Files().OnSaved();
    PreviewFileRecord saved = StoredAndRead(Files().GetRecord());
    const std::string root = m_root.ToUtf8(), unplugged = root + ".unplugged";
    std::filesystem::rename(root, unplugged);
    Files().Open(saved);
    SetFilm(film);
    EXPECT_EQ(CountFound(), 0);
    saved = StoredAndRead(Files().GetRecord()); // the film is saved meanwhile
    std::filesystem::rename(unplugged, root);
    Files().Open(saved);
    SetFilm(film);
    EXPECT_EQ(CountFound(), 10);
}

TEST_F(PreviewFiles, OnADriveThatIsGoneHoldNobodyUp) {
    const CString gone = m_root + u"/gone", other = m_root + u"/other";
    const SilentDrive drive(gone.ToUtf8());
    if (!drive.IsThere()) {
        GTEST_SKIP() << "needs the right to mount";
    }
    std::filesystem::create_directories(other.ToUtf8());
    std::ofstream((other + u"/crashed.prv").ToUtf8());
    Files().SetRootFolders({other, gone});
    do { // while the machine is busy any drive may seem silent for a moment
        Files().DeleteLeftovers();
    } while (!FilesBelow(other).empty());
}

TEST_F(PreviewFiles, OfAStrangersFilmDeleteNothing) {
    Rec::AV::Video::CRecTree film;
    PlaceOverlay(film, m_clip, 1);
    PlaceOverlay(film, m_clip, 1);
    SetFilm(film);
    ASSERT_EQ(RenderAndCount(Frames(0, 10)), 10);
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
    const CString film = MakeMedia("upright.mp4", NumberedPictures(50, "30000/1001") +
                                                      "-vf scale=1280:720:flags=neighbor -c:v libx264 -g 50");
    MarkAsUpright(film);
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
