#include "engine/capture/TapePrinter.h"
#include "engine/capture/TapeRecorder.h"

#include "engine/foundation/DVPacks.h"
#include "engine/foundation/MediaUtilities.h"
#include "engine/servers/ShotDetector.h"
#include "platform/base/Wait.h"
#include "platform/media/MediaFile.h"
#include "platform/media/PacketReader.h"
#include "platform/media/SoundReader.h"
#include "platform/media/tests/BadReads.h"
#include "platform/media/tests/TestMedia.h"

#include <csignal>
#include <sys/resource.h>

namespace OrvanAV {
namespace {

using Frames = std::vector<std::vector<BYTE>>;

// Plays the frames that it is given, much faster than a real one, and keeps those that it gets.
class MadeUpCamcorder : public Camcorder {
public:
    explicit MadeUpCamcorder(Frames tape, std::size_t piece = 480) : m_tape(std::move(tape)), m_piece(piece) {}
    ~MadeUpCamcorder() override { MadeUpCamcorder::Close(); }

    void Do(Command command) override {
        m_state = command == Command::Record ? TapeState::Recording : TapeState::Stopped;
    }
    TapeState GetState() override { return m_isTaciturn ? TapeState::Stopped : m_state.load(); }
    CString GetTimeCode() override { // only where nothing else tells
        CString text;
        text.Format(u"%d", m_frameCount.load());
        return m_isTaciturn ? text : CString();
    }
    bool Receive(TapeReceiver receiver) override {
        m_receiver = receiver;
        return true;
    }
    void Play(int lostPictures = 0) const {
        for (const std::vector<BYTE>& frame : m_tape) {
            m_receiver(frame, std::exchange(lostPictures, 0));
        }
    }
    bool Send(bool, TapeFeed feed) override {
        m_bus = std::jthread([this, feed](const std::stop_token& stop) {
            while (!stop.stop_requested()) {
                const std::size_t place = m_got.size();
                m_got.resize(place + m_piece);
                feed({&m_got[place], m_piece});
                if (m_got.size() % 144'000 == 0) {
                    ++m_frameCount;
                    Sleep(2);
                }
            }
        });
        return true;
    }
    void Close() override { m_bus = {}; }

    std::vector<BYTE> m_got;
    std::atomic<TapeState> m_state = TapeState::Stopped;
    bool m_isTaciturn = false; // it never says that it records

private:
    std::atomic<int> m_frameCount = 0;
    const Frames m_tape;
    const std::size_t m_piece; // that it asks for
    TapeReceiver m_receiver;
    std::jthread m_bus;
};

Frames ReadFrames(const CString& path) {
    CString reason;
    const std::atomic<bool> goOn = false;
    const std::unique_ptr<PacketReader> file = PacketReader::Open(path, 0, goOn, reason);
    EXPECT_TRUE(file) << reason.ToUtf8();
    Frames frames;
    for (std::span<const BYTE> frame; file && !(frame = file->Read()).empty();) {
        frames.emplace_back(frame.begin(), frame.end());
    }
    return frames;
}

Frames MakeTape() {
    Frames tape = ReadFrames(MakeMedia("tape.dv", "-f lavfi -i testsrc2=s=720x576:r=25:d=3 -f lavfi -i "
                                                  "sine=r=48000:d=3 -target pal-dv"));
    for (std::size_t i = 0; i < tape.size(); ++i) { // the camera's clock: it was stopped after two seconds
        const BYTE seconds = static_cast<BYTE>(i / 25 + (i >= 50 ? 7 : 0));
        const BYTE time[] = {0x63, 0, seconds, 0x15, 0x10};
        std::ranges::copy(time, tape[i].begin() + 463);
    }
    tape[30][463] = 0xFF; // a scratch
    return tape;
}

// Files of one recording: "scene1.avi", "scene2.avi", ...
CTapeCutter::NewPath Number(const CString& name) {
    return [name, number = std::make_shared<int>(0)](const CString& extension) {
        CString path;
        path.Format(u"%s%d.%s", name, ++*number, extension);
        return path;
    };
}

std::shared_ptr<const DecodedPicture> WaitForPicture(CTapeRecorder& recorder, double& aspect) {
    std::shared_ptr<const DecodedPicture> picture;
    for (int i = 0; i < 3'000 && !picture; ++i) {
        Sleep(10);
        picture = recorder.GetPicture(aspect);
    }
    return picture;
}

TEST(CTapeRecorder, MakesAFileOfEachSceneByteForByte) {
    const Frames tape = MakeTape();
    ASSERT_EQ(tape.size(), 75u);
    MadeUpCamcorder deck(tape);
    CTapeRecorder recorder(TapeKind::Dv, deck);
    recorder.Start(Number(u"scene"));
    deck.Play(2);
    double aspect = 0;
    const auto picture = WaitForPicture(recorder, aspect);
    ASSERT_TRUE(picture);
    EXPECT_NEAR(aspect, 1.07, 0.05);
    EXPECT_EQ(picture->GetSize(), CSize(720, 576));
    EXPECT_GT(recorder.GetLevels().GetLevel(0, 0), -40);
    recorder.Stop();
    EXPECT_EQ(recorder.GetLostPictures(), 2);
    const std::vector<CString> files = recorder.TakeFiles();
    ASSERT_EQ(files, (std::vector<CString>{u"scene1.avi", u"scene2.avi"})) << recorder.GetReason().ToUtf8();
    Frames recorded = ReadFrames(files[0]);
    EXPECT_EQ(recorded.size(), 50u);
    for (std::vector<BYTE>& frame : ReadFrames(files[1])) {
        recorded.push_back(std::move(frame));
    }
    EXPECT_EQ(recorded, tape);
    EXPECT_TRUE(IsFileDVType1(files[0]));
}

TEST(CTapeRecorder, KnowsTheScenesOfOneFile) {
    CShotDetector::Instance().Initialise(CString::FromUtf8((std::filesystem::current_path() / "shots").string()));
    MadeUpCamcorder deck(MakeTape());
    CTapeRecorder recorder(TapeKind::Dv, deck);
    recorder.SetSplitByShot(false);
    recorder.Start([](const CString&) { return u"scenes.avi"; });
    deck.Play();
    recorder.Stop();
    std::vector<ShotChange> changes;
    ASSERT_EQ(CShotDetector::Instance().GetShots(u"scenes.avi", 0, changes, false), S_OK);
    EXPECT_EQ(ChooseShots(changes, 0.5, 10), std::vector<std::int64_t>{50});
    CShotDetector::Instance().ShutDown();
}

// Three seconds.
Frames MakeScene(const std::string& colour, const std::string& sampleRate) {
    return ReadFrames(MakeMedia(colour + "-" + sampleRate + ".dv",
                                "-f lavfi -i color=" + colour + ":s=720x576:r=25:d=3 -f lavfi -i sine=r=" + sampleRate +
                                    ":d=3 -target pal-dv -ar " + sampleRate));
}

// A copy has no clock, or one that stands still. Sound of another kind needs a file of its own, too.
TEST(CTapeRecorder, CutsCopiesByTheirColoursAndWhereTheSoundChanges) {
    Frames tape;
    for (const auto& [colour, rate] : {std::pair("red", "48000"), {"blue", "48000"}, {"blue", "32000"}}) {
        const Frames scene = MakeScene(colour, rate);
        tape.insert(tape.end(), scene.begin(), scene.end());
    }
    MadeUpCamcorder deck(tape);
    CTapeRecorder recorder(TapeKind::Dv, deck);
    recorder.Start(Number(u"copy"));
    deck.Play();
    recorder.Stop();
    const std::vector<CString> files = recorder.TakeFiles();
    ASSERT_EQ(files.size(), 3u);
    for (const CString& file : files) {
        EXPECT_EQ(ReadFrames(file).size(), 75u) << file.ToUtf8();
    }
}

// The second at which something is heard; -1: it cannot be read.
double FindSound(const CString& path, int stream, int sampleRate) {
    CString reason;
    const std::atomic<bool> goOn = false;
    const std::unique_ptr<SoundReader> sound = SoundReader::Open(path, stream, goOn, reason);
    if (!sound) {
        return -1;
    }
    const int length = 3 * sampleRate;
    std::vector<std::int16_t> pairs(static_cast<std::size_t>(2 * length));
    sound->Read(0, length, pairs.data());
    std::size_t first = 0;
    while (first < pairs.size() && std::abs(pairs[first]) <= 100) {
        ++first;
    }
    return static_cast<double>(first) / 2 / sampleRate;
}

TEST(CTapeRecorder, KeepsSoundInItsPlaceAfterFramesWithoutAny) {
    Frames tape = MakeTape();
    for (std::size_t i = 0; i < 30; ++i) {
        for (std::size_t sequence = 0; sequence < 12; ++sequence) {
            tape[i][sequence * 12'000 + (sequence % 2 ? 483 : 4323)] = 0xFF; // what is said of it
        }
    }
    MadeUpCamcorder deck(tape);
    CTapeRecorder recorder(TapeKind::Dv, deck);
    recorder.SetSplitByShot(false);
    recorder.Start([](const CString&) { return u"late.avi"; });
    deck.Play();
    recorder.Stop();
    EXPECT_NEAR(FindSound(u"late.avi", 1, 48'000), 1.2, 0.01);
    for (int i = 0; i < 300 && recorder.GetLevels().GetLevel(0, 0) < -40; ++i) {
        deck.Play();
        Sleep(100);
    }
    EXPECT_GT(recorder.GetLevels().GetLevel(0, 0), -40); // it is heard, too
}

// Tapes at 32,000 samples a second begin to play without sound, too. They may have four channels of 12 bits: the
// camera's sound, and what was spoken later.
TEST(CTapeRecorder, KeepsTheFirstFramesWithThoseThatHaveSound) {
    Frames tape = ReadFrames(MakeMedia("silence.dv", "-f lavfi -i color=blue:s=720x576:r=25:d=0.4 -target pal-dv"));
    const Frames scene = MakeScene("blue", "32000");
    tape.insert(tape.end(), scene.begin(), scene.begin() + 20);
    for (std::size_t i = 10; i < tape.size(); ++i) {
        for (std::size_t sequence = 0; sequence < 12; ++sequence) {
            BYTE* const pack = &tape[i][sequence * 12'000 + (sequence % 2 ? 483 : 4323)];
            pack[2] = sequence < 6 ? 0x30 : 0x31;
            pack[4] |= 1;
        }
    }
    MadeUpCamcorder deck(tape);
    CTapeRecorder recorder(TapeKind::Dv, deck);
    recorder.Start(Number(u"early"));
    deck.Play();
    recorder.Stop();
    EXPECT_EQ(recorder.TakeFiles(), std::vector<CString>{u"early1.avi"});
    EXPECT_EQ(ReadFrames(u"early1.avi").size(), tape.size());
    EXPECT_NEAR(FindSound(u"early1.avi", 1, 32'000), 0.4, 0.01);
    EXPECT_NEAR(FindSound(u"early1.avi", 2, 32'000), 0.4, 0.01);
}

TEST(CTapeRecorder, GoesOnInAnotherFileBeforeTheDiskRefuses) {
    constexpr std::int64_t Largest = (5 << 20) + 40 * 144'000; // the last 5 MB are for the index
    const Frames tape = MakeTape();
    MadeUpCamcorder deck(tape);
    CTapeRecorder recorder(TapeKind::Dv, deck);
    recorder.SetSplitByShot(false);
    recorder.Start(Number(u"part"), Largest);
    deck.Play();
    recorder.Stop();
    Frames recorded;
    for (const CString& file : recorder.TakeFiles()) {
        EXPECT_LT(std::filesystem::file_size(file.ToUtf8()), static_cast<std::uintmax_t>(Largest));
        for (std::vector<BYTE>& frame : ReadFrames(file)) {
            recorded.push_back(std::move(frame));
        }
    }
    EXPECT_EQ(recorded, tape);
    EXPECT_GT(std::filesystem::file_size("part2.avi"), 30u * 144'000);
}

TEST(CTapeRecorder, LeavesNoEmptyFileOnAFullDisk) {
    const Frames tape = MakeTape();
    MadeUpCamcorder deck(tape);
    CTapeRecorder recorder(TapeKind::Dv, deck);
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit full{.rlim_cur = 2'000, .rlim_max = limit.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    recorder.Start(Number(u"full"));
    deck.Play();
    recorder.Stop();
    setrlimit(RLIMIT_FSIZE, &limit);
    EXPECT_NE(recorder.GetReason(), u"");
    EXPECT_TRUE(recorder.TakeFiles().empty());
    EXPECT_FALSE(std::filesystem::exists("full1.avi"));
}

TEST(CTapeRecorder, EndsWithTheTapeOrTheCamcorder) {
    for (const TapeState state : {TapeState::Stopped, TapeState::Unknown}) {
        MadeUpCamcorder deck(MakeTape());
        CTapeRecorder recorder(TapeKind::Dv, deck);
        recorder.Start(Number(u"ended"));
        deck.Play();
        recorder.Watch(state); // only now
        EXPECT_TRUE(recorder.IsRecording());
        Sleep(3'100);
        recorder.Watch(TapeState::Playing); // a hole in the recording
        EXPECT_TRUE(recorder.IsRecording());
        recorder.Watch(state);
        EXPECT_FALSE(recorder.IsRecording());
        EXPECT_EQ(recorder.GetReason().IsEmpty(), state == TapeState::Stopped);
        recorder.Stop();
        EXPECT_EQ(recorder.TakeFiles().size(), 2u);
    }
}

// Some decks go on with the last picture. Others never run, but let through what a cassette player delivers.
TEST(CTapeRecorder, EndsWithATapeWhoseLastPictureStays) {
    MadeUpCamcorder deck(MakeTape());
    CTapeRecorder tape(TapeKind::Dv, deck);
    tape.Start(Number(u"still"));
    tape.Watch(TapeState::Playing);
    MadeUpCamcorder otherDeck(MakeTape());
    CTapeRecorder passage(TapeKind::Dv, otherDeck);
    passage.Start(Number(u"passage"));
    for (int i = 0; i < 7; ++i) {
        Sleep(500);
        deck.Play();
        otherDeck.Play();
        tape.Watch(TapeState::Stopped);
        passage.Watch(TapeState::Stopped);
    }
    EXPECT_FALSE(tape.IsRecording());
    EXPECT_EQ(tape.GetReason(), u"");
    EXPECT_TRUE(passage.IsRecording());
}

TEST(CTapeRecorder, KeepsTheTimeOfFramesWithoutSound) {
    Frames tape = ReadFrames(MakeMedia("silent.dv", "-f lavfi -i color=s=720x480:r=30000/1001:d=0.5 -target ntsc-dv"));
    ASSERT_GE(tape.size(), 10u);
    tape.resize(10);
    MadeUpCamcorder deck(tape);
    CTapeRecorder recorder(TapeKind::Dv, deck);
    recorder.Start(Number(u"silent"));
    deck.Play();
    recorder.Stop();
    int samples = 0;
    for (const std::vector<BYTE>& frame : ReadFrames(u"silent1.avi")) {
        samples += 1'580 + (frame[4'324] & 0x3F);
    }
    EXPECT_EQ(samples, 16'016);
}

CString MakeStream() {
    return MakeMedia("hdv-tape.m2t", "-f lavfi -i color=red:s=1440x1080:r=25:d=3 -c:v mpeg2video -b:v 20M -minrate 20M "
                                     "-maxrate 20M -bufsize 8M -aspect 16:9 -f mpegts -muxrate 25M");
}
std::string ReadFile(const CString& path) {
    std::ifstream file(path.ToUtf8(), std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
}
Frames ReadPackets(const std::string& bytes) {
    Frames packets;
    for (std::size_t i = 0; i + 188 <= bytes.size(); i += 188) {
        packets.emplace_back(bytes.begin() + static_cast<std::ptrdiff_t>(i),
                             bytes.begin() + static_cast<std::ptrdiff_t>(i + 188));
    }
    return packets;
}

TEST(CTapeRecorder, KeepsAndShowsATransportStream) {
    const std::string bytes = ReadFile(MakeStream());
    MadeUpCamcorder deck(ReadPackets(bytes));
    CTapeRecorder recorder(TapeKind::Hdv, deck);
    recorder.Start([](const CString& extension) { return u"kept." + extension; });
    deck.Play();
    double aspect = 0;
    const auto picture = WaitForPicture(recorder, aspect);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->GetSize(), CSize(1440, 1080));
    EXPECT_NEAR(aspect, 4.0 / 3, 0.01);
    recorder.Stop();
    EXPECT_EQ(ReadFile(u"kept.m2t"), bytes);
}

TEST(CTapeRecorder, BeginsEachFileOfAStreamWithAPictureThatCanBeSeen) {
    constexpr std::int64_t Largest = (5 << 20) + 3'000'000;
    const std::string bytes = ReadFile(MakeStream());
    ASSERT_GT(bytes.size(), 8'000'000u);
    MadeUpCamcorder deck(ReadPackets(bytes));
    CTapeRecorder recorder(TapeKind::Hdv, deck);
    recorder.Start(Number(u"stream"), Largest);
    deck.Play();
    recorder.Stop();
    const std::vector<CString> files = recorder.TakeFiles();
    ASSERT_GE(files.size(), 2u);
    std::string recorded = ReadFile(files[0]);
    for (std::size_t i = 1; i < files.size(); ++i) {
        const std::string file = ReadFile(files[i]);
        EXPECT_LT(std::ssize(file), Largest);
        recorded += file.substr(2 * 188); // what is in the stream stands before its pictures
        EXPECT_TRUE(TransportTables::BeginsKeyPicture(ReadPackets(file)[2]));
        MediaFileFacts facts;
        CString reason;
        ASSERT_TRUE(ReadMediaFile(files[i], false, facts, reason)) << reason.ToUtf8();
        EXPECT_EQ(facts.streams.size(), 1u);
    }
    EXPECT_EQ(recorded, bytes);
}

// As the dialog does, but more often.
void WaitForEnd(CTapePrinter& printer, MadeUpCamcorder& deck) {
    for (int i = 0; i < 3'000 && printer.IsRunning(); ++i) {
        Sleep(10);
        printer.Watch(deck.GetState());
    }
}

TEST(CTapePrinter, PutsAFileOnTheTapeByteForByte) {
    MakeTape();
    MadeUpCamcorder deck({});
    CTapePrinter printer(TapeKind::Dv, deck);
    const CString path = MakeMedia("tape.dv", "");
    ASSERT_TRUE(printer.Start(path, 1)) << printer.GetReason().ToUtf8();
    EXPECT_EQ(deck.GetState(), TapeState::Recording);
    WaitForEnd(printer, deck);
    EXPECT_EQ(printer.GetPart(), 1);
    EXPECT_EQ(deck.GetState(), TapeState::Stopped);
    Frames film = ReadFrames(path);
    const std::size_t size = film[0].size();
    std::vector<BYTE> first = film[0], last = film.back();
    DVMute(first.data(), true); // or it would buzz
    DVMute(last.data(), true);
    std::size_t place = 0; // while the tape started, it saw the first frame
    while (std::equal(first.begin(), first.end(), deck.m_got.begin() + static_cast<std::ptrdiff_t>(place))) {
        place += size;
    }
    EXPECT_GE(place, 25 * size);
    film.insert(film.end(), 40, last); // for what was still on its way: two seconds, or nearly
    for (const std::vector<BYTE>& frame : film) {
        ASSERT_LE(place + size, deck.m_got.size());
        ASSERT_TRUE(std::equal(frame.begin(), frame.end(), deck.m_got.begin() + static_cast<std::ptrdiff_t>(place)));
        place += size;
    }
    EXPECT_FALSE(printer.Start(u"missing.avi", 1));
    EXPECT_NE(printer.GetReason(), u"");
}

TEST(CTapePrinter, PutsATransportStreamOnTheTape) {
    constexpr std::size_t Packet = 188;
    const auto isEmpty = [](const BYTE* data) { return data[1] == 0x1F && data[2] == 0xFF; };
    MadeUpCamcorder deck({}, Packet);
    CTapePrinter printer(TapeKind::Hdv, deck);
    ASSERT_TRUE(printer.Start(MakeStream(), 1)) << printer.GetReason().ToUtf8();
    WaitForEnd(printer, deck);
    std::string got, film; // without the empty packets between
    std::size_t emptyBefore = 0;
    for (std::size_t i = 0; i < deck.m_got.size(); i += Packet) {
        if (!isEmpty(&deck.m_got[i])) {
            got.append(reinterpret_cast<const char*>(&deck.m_got[i]), Packet);
        }
        emptyBefore += got.empty();
    }
    for (const std::vector<BYTE>& one : ReadPackets(ReadFile(MakeStream()))) {
        film.append(isEmpty(one.data()) ? "" : std::string(one.begin(), one.end()));
    }
    EXPECT_EQ(got, film);
    EXPECT_GE(emptyBefore, 16'000u); // a second
}

TEST(CTapePrinter, SaysSoWhenTheFileCannotBeReadToItsEnd) {
    std::string film = ReadFile(MakeStream());
    film[film.size() / 2 / 188 * 188] = 0;
    std::ofstream("damaged.m2t", std::ios::binary) << film;
    MadeUpCamcorder deck({}, 188);
    CTapePrinter printer(TapeKind::Hdv, deck);
    ASSERT_TRUE(printer.Start(u"damaged.m2t", 0));
    WaitForEnd(printer, deck);
    EXPECT_NEAR(printer.GetPart(), 0.5, 0.01);
    EXPECT_NE(printer.GetReason(), u"");
}

TEST(CTapePrinter, SaysSoWhenTheDriveFailsJustBeforeTheEnd) {
    MakeTape();
    for (const auto& [kind, path] :
         {std::pair(TapeKind::Dv, MakeMedia("tape.dv", "")), {TapeKind::Hdv, MakeStream()}}) {
        const std::uintmax_t size = std::filesystem::file_size(ToNative(path));
        const BadReads bad(path, size - 1'000, size);
        MadeUpCamcorder deck({}, kind == TapeKind::Dv ? 480 : 188);
        CTapePrinter printer(kind, deck);
        ASSERT_TRUE(printer.Start(path, 0));
        WaitForEnd(printer, deck);
        EXPECT_LT(printer.GetPart(), 1);
        EXPECT_NE(printer.GetReason(), u"");
    }
}

TEST(CTapePrinter, TrustsARunningTapeThatDoesNotSayThatItRecords) {
    MakeTape();
    MadeUpCamcorder deck({});
    deck.m_isTaciturn = true;
    CTapePrinter printer(TapeKind::Dv, deck);
    ASSERT_TRUE(printer.Start(MakeMedia("tape.dv", ""), 1));
    WaitForEnd(printer, deck);
    EXPECT_EQ(printer.GetPart(), 1) << printer.GetReason().ToUtf8();
}

TEST(CTapePrinter, SaysSoWhenTheTapeStopsEarly) {
    MakeTape();
    MadeUpCamcorder deck({});
    CTapePrinter printer(TapeKind::Dv, deck);
    ASSERT_TRUE(printer.Start(MakeMedia("tape.dv", ""), 30));
    printer.Watch(deck.GetState());
    deck.m_state = TapeState::Unknown;
    WaitForEnd(printer, deck);
    EXPECT_LT(printer.GetPart(), 1);
    EXPECT_NE(printer.GetReason(), u"");
}

} // namespace
} // namespace OrvanAV
