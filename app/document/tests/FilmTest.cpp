#include "app/document/Animation.h"
#include "app/document/DrawObjects.h"
#include "app/document/Effects.h"
#include "app/document/Transition.h"
#include "app/document/VideoObjects.h"
#include "app/document/tests/ExampleFilm.h"
#include "engine/description/Recorders.h"
#include "engine/effects/TextParams.h"
#include "engine/text/TextAttributes.h"
#include "platform/base/Path.h"
#include "platform/common/CompressionFile.h"
#include "platform/common/FileName.h"

#include <chrono>
#include <csignal>
#include <gtest/gtest.h>
#include <random>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>

using namespace OrvanAV;
using namespace Timeline;

namespace {

std::vector<BYTE> ContentOf(const CString& path) {
    OCCompressionFile file;
    file.OpenOrThrow(path, CFile::modeRead);
    std::vector<BYTE> bytes(file.GetLength());
    file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
    return bytes;
}

std::string Joined(const Report& report) {
    std::string all;
    for (const CString& text : report.GetTexts()) {
        all += text.ToUtf8();
    }
    return all;
}

class FilmFiles : public testing::Test {
protected:
    void Write(Film& film, const CString& file) { ASSERT_TRUE(WriteFilm(film, file, report)) << Joined(report); }
    std::unique_ptr<Film> Read(const CString& file) {
        std::unique_ptr<Film> film = ReadFilm(file, report);
        EXPECT_TRUE(film) << Joined(report);
        return film;
    }

    const CString path = GetTempPathW() + u"example.ksf", again = GetTempPathW() + u"again.ksf";
    Report report;
};

void CheckExample(const Film& film) {
    EXPECT_EQ(film.settingsTemplate, u"HD 25");
    EXPECT_EQ(film.markers.GetAll().size(), 4u);
    const auto& clip = dynamic_cast<CVideoFileSource&>(*film.timeline->GetVideoMaster()->GetChild()->GetChild());
    EXPECT_EQ(clip.GetFileName(), u"/films/sea.mp4");
    EXPECT_EQ(clip.GetMarkers().at(0)->GetName(), u"Waves");
    EXPECT_EQ(clip.GetEffectGroup()->GetChildCount(), 2);
    EXPECT_EQ(clip.GetInTransition()->GetDuration(), CTDur(Seconds(1)));
    EXPECT_EQ(film.basket->folders.at(0)->items.size(), 1u);
    EXPECT_EQ(film.timeline->GetLinkIDs().FirstFreeFrom(0), 1);
}

void CheckTitle(const Film& film) {
    const CTimeObject& title = *film.timeline->GetVideoMaster()->GetChild()->Rightmost()->GetChild()->GetChild();
    const auto& words = dynamic_cast<const CTextObject&>(*title.GetChild()->Rightmost()->GetLeftSibling());
    EXPECT_EQ(words.GetName(), u"The End of a long day by the s...");
    EXPECT_TRUE(words.AcceptsAnimation(*words.GetAnimation(true)));
    const Story::Fragment& text = words.GetTextParams(0)->GetColumn()->GetStory()->GetContent();
    EXPECT_EQ(text.alignments, (std::vector<int>{Story::Centre, Story::Left}));
    EXPECT_EQ(text.GetAtts(0).GetForeColorValue(), RGB(255, 200, 0));
    EXPECT_EQ(GetTextPen(text.GetAtts(0), {}).GetWidth(), 2000);
    EXPECT_TRUE(GetTextEffects(text.GetAtts(6)) && !GetTextEffects(text.GetAtts(7)));
}

TEST_F(FilmFiles, HoldAllOfAFilm) {
    Write(*CreateExampleFilm(), path);
    const std::unique_ptr<Film> film = Read(path);
    ASSERT_TRUE(film);
    CheckExample(*film);
    CheckTitle(*film);
    Write(*film, again);
    EXPECT_EQ(ContentOf(again), ContentOf(path));
}

// One for each version that was ever released.
TEST_F(FilmFiles, OfAllVersionsAreRead) {
    for (const char16_t* name : {u"/film-20.ksf"}) {
        if (const std::unique_ptr<Film> film = Read(CString::FromUtf8(TEST_DATA) + name)) {
            CheckExample(*film);
        }
    }
    if (const std::unique_ptr<Film> film = Read(CString::FromUtf8(TEST_DATA) + u"/film-20-with-text.ksf")) {
        CheckTitle(*film);
    }
}

// --- Nothing is lost -------------------------------------------------------------------------------------------------
void WritePlain(const CString& path, const std::vector<BYTE>& bytes) {
    CFile file(path, CFile::modeCreate | CFile::modeWrite);
    file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
}

TEST_F(FilmFiles, SayWhatIsWrongWithThem) {
    struct Case {
        const char* name;
        std::vector<DWORD> words;
        const char* message; // null: a new film
    };
    constexpr DWORD Signature = 0x0046534B;
    const char *const newer = "newer version of Kestrava", *const foreign = "not a valid Kestrava project";
    const Case cases[] = {
        {"newer", {Signature, 21}, newer},
        {"no project", {0x04034B50, 20}, foreign},
        {"too new for its form", {15}, foreign},
        {"zeros", {0}, foreign},
        {"cut off", {Signature, 20}, "ends too early"},
        {"empty", {}, "ends too early"},
        {"of the first program that saved any", {Signature, 1, 0x00008000, 0x00000000}, nullptr},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        const auto* const bytes = reinterpret_cast<const BYTE*>(test.words.data());
        WritePlain(path, {bytes, bytes + test.words.size() * sizeof(DWORD)});
        Report found;
        const std::unique_ptr<Film> film = ReadFilm(path, found);
        EXPECT_EQ(film == nullptr, test.message != nullptr);
        EXPECT_NE(Joined(found).find(test.message ? test.message : ""), std::string::npos) << Joined(found);
    }
}

TEST_F(FilmFiles, WithNumbersThatCannotBeAreMended) {
    const std::unique_ptr<Film> damaged = CreateFilm();
    CVideoStreamInfo huge;
    huge.GetDIBFormat().SetFrameSize({1 << 30, 576});
    damaged->timeline->GetVideoMaster()->SetStreamInfo(huge);
    damaged->markers.GetAll().front()->SetKind(static_cast<CMarker::Kind>(99));
    Write(*damaged, path);
    const std::unique_ptr<Film> film = Read(path);
    EXPECT_LE(film->timeline->GetVideoMaster()->GetStreamInfo()->GetDIBFormat().GetWidth(), 4096);
    EXPECT_EQ(film->markers.GetAll().front()->GetKind(), CMarker::KindMarker);
}

TEST_F(FilmFiles, StayWhenANewOneDoesNotFitOnTheDisk) {
    Write(*CreateExampleFilm(), path);
    const std::vector<BYTE> old = ContentOf(path);
    const std::unique_ptr<Film> larger = CreateLargeFilm(500);

    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const auto handler = signal(SIGXFSZ, SIG_IGN);
    const rlimit full{2000, limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const bool written = WriteFilm(*larger, path, report);
    setrlimit(RLIMIT_FSIZE, &limit);
    signal(SIGXFSZ, handler);

    EXPECT_FALSE(written);
    EXPECT_EQ(report.GetTexts().size(), 1u);
    EXPECT_EQ(ContentOf(path), old);
    EXPECT_FALSE(WriteFilm(*larger, u"/no/such/folder/film.ksf", report));
}

// More of them by hand: KILLS=500 bin/app-document-tests --gtest_filter=*KilledWhile*
int Times(const char* variable, int usual) {
    const char* const value = std::getenv(variable);
    return value ? std::atoi(value) : usual;
}

TEST_F(FilmFiles, DISABLED_AreSavedUntilTheEnd) {
    const std::unique_ptr<Film> films[] = {CreateExampleFilm(), CreateLargeFilm(500)};
    for (int i = 0;; ++i) {
        WriteFilm(*films[i % 2], path, report);
    }
}

TEST_F(FilmFiles, AreWholeWhenTheProgramIsKilledWhileItSaves) {
    Write(*CreateExampleFilm(), path);
    std::mt19937 random(std::random_device{}());
    for (int kill = Times("KILLS", 5); kill > 0; --kill) {
        std::string arguments[] = {"/proc/self/exe", "--gtest_filter=*AreSavedUntilTheEnd",
                                   "--gtest_also_run_disabled_tests", "--gtest_brief=1"};
        char* const argv[] = {arguments[0].data(), arguments[1].data(), arguments[2].data(), arguments[3].data(),
                              nullptr};
        pid_t child = 0;
        ASSERT_EQ(posix_spawn(&child, "/proc/self/exe", nullptr, nullptr, argv, environ), 0);
        std::this_thread::sleep_for(std::chrono::microseconds(60'000 + random() % 60'000));
        ::kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        ASSERT_TRUE(Read(path));
    }
}

// Whatever happened to a file: a film that can be used, or a message. DAMAGES=5000 for more.
TEST_F(FilmFiles, NeverBringTheProgramDown) {
    Write(*CreateExampleFilm(), path);
    const std::vector<BYTE> whole = ContentOf(path);
    std::mt19937 random(static_cast<unsigned>(Times("SEED", 1)));
    int opened = 0;
    const int copies = Times("DAMAGES", 100);
    for (int copy = 0; copy < copies; ++copy) {
        std::vector<BYTE> damaged = whole;
        for (int changes = 1 + random() % 3; changes > 0; --changes) {
            const std::size_t place = random() % damaged.size();
            switch (random() % 8) {
            case 0:
                damaged.resize(place + 1);
                break;
            case 1: // a part of it again
                damaged.insert(damaged.begin() + place, whole.begin() + random() % whole.size(), whole.end());
                break;
            case 2: // a part is missing
                damaged.erase(damaged.begin() + place,
                              damaged.begin() + std::min(place + random() % 100, damaged.size()));
                damaged.push_back(0);
                break;
            default:
                damaged[place] = static_cast<BYTE>(random() % 2 ? random() % 16 : random());
            }
        }
        WritePlain(again, damaged);
        Report found;
        if (const std::unique_ptr<Film> film = ReadFilm(again, found)) {
            ++opened;
            const FilmScope scope(film.get());
            Rec::AV::Video::CRecTree pictures;
            film->timeline->GetVideoMaster()->RenderVideo(&pictures);
            Rec::AV::Audio::CRecTree sounds;
            film->timeline->GetAudioMaster()->RenderAudio(&sounds);
            EXPECT_TRUE(WriteFilm(*film, path, found)) << copy << Joined(found);
        } else {
            EXPECT_EQ(found.GetTexts().size(), 1u) << copy;
        }
    }
    EXPECT_GT(opened, copies / 20);
    EXPECT_LT(opened, copies);
}

} // namespace
