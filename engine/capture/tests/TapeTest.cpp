#include "engine/capture/TapePrinter.h"
#include "engine/capture/TapeRecorder.h"

#include "engine/foundation/MediaUtilities.h"
#include "engine/servers/ShotDetector.h"
#include "platform/base/Wait.h"
#include "platform/media/PacketReader.h"
#include "platform/media/tests/TestMedia.h"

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
    TapeState GetState() override { return m_state; }
    CString GetTimeCode() override { return {}; }
    bool Receive(TapeReceiver receiver) override {
        m_receiver = receiver;
        return true;
    }
    void Play() const {
        for (const std::vector<BYTE>& frame : m_tape) {
            m_receiver(frame);
        }
    }
    bool Send(bool, TapeFeed feed) override {
        m_bus = std::jthread([this, feed](const std::stop_token& stop) {
            while (!stop.stop_requested()) {
                const std::size_t place = m_got.size();
                m_got.resize(place + m_piece);
                feed({&m_got[place], m_piece});
                if (m_got.size() % 144'000 == 0) {
                    Sleep(2);
                }
            }
        });
        return true;
    }
    void Close() override { m_bus = {}; }

    std::vector<BYTE> m_got;

private:
    const Frames m_tape;
    const std::size_t m_piece; // that it asks for
    TapeReceiver m_receiver;
    TapeState m_state = TapeState::Stopped;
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
    return tape;
}

TEST(CTapeRecorder, MakesAFileOfEachSceneByteForByte) {
    const Frames tape = MakeTape();
    ASSERT_EQ(tape.size(), 75u);
    auto made = std::make_unique<MadeUpCamcorder>(tape);
    const MadeUpCamcorder& deck = *made;
    CTapeRecorder recorder(TapeKind::Dv, std::move(made));
    int number = 0;
    recorder.Start([&](const CString& extension) {
        CString path;
        path.Format(u"scene%d.%s", ++number, extension);
        return path;
    });
    deck.Play();
    double aspect = 0;
    const auto picture = recorder.GetPicture(aspect);
    ASSERT_TRUE(picture);
    EXPECT_NEAR(aspect, 1.07, 0.05);
    EXPECT_EQ(picture->GetSize(), CSize(720, 576));
    recorder.Stop();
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
    auto made = std::make_unique<MadeUpCamcorder>(MakeTape());
    const MadeUpCamcorder& deck = *made;
    CTapeRecorder recorder(TapeKind::Dv, std::move(made));
    recorder.SetSplitByShot(false);
    recorder.Start([](const CString&) { return u"scenes.avi"; });
    deck.Play();
    recorder.Stop();
    std::vector<ShotChange> changes;
    ASSERT_EQ(CShotDetector::Instance().GetShots(u"scenes.avi", 0, changes, false), S_OK);
    EXPECT_EQ(ChooseShots(changes, 0.5, 10), std::vector<std::int64_t>{50});
    CShotDetector::Instance().ShutDown();
}

CString MakeStream() {
    return MakeMedia("tape.m2t", "-f lavfi -i color=red:s=1440x1080:r=25:d=3 -c:v mpeg2video -b:v 20M -aspect 16:9 "
                                 "-f mpegts");
}
std::string ReadFile(const CString& path) {
    std::ifstream file(path.ToUtf8(), std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
}

TEST(CTapeRecorder, KeepsAndShowsATransportStream) {
    const std::string bytes = ReadFile(MakeStream());
    Frames packets;
    for (std::size_t i = 0; i + 188 <= bytes.size(); i += 188) {
        packets.emplace_back(bytes.begin() + static_cast<std::ptrdiff_t>(i),
                             bytes.begin() + static_cast<std::ptrdiff_t>(i + 188));
    }
    auto made = std::make_unique<MadeUpCamcorder>(packets);
    const MadeUpCamcorder& deck = *made;
    CTapeRecorder recorder(TapeKind::Hdv, std::move(made));
    recorder.Start([](const CString& extension) { return u"kept." + extension; });
    deck.Play();
    double aspect = 0;
    std::shared_ptr<const DecodedPicture> picture;
    for (int i = 0; i < 3'000 && !picture; ++i) {
        Sleep(10);
        picture = recorder.GetPicture(aspect);
    }
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->GetSize(), CSize(1440, 1080));
    EXPECT_NEAR(aspect, 4.0 / 3, 0.01);
    recorder.Stop();
    EXPECT_EQ(ReadFile(u"kept.m2t"), bytes);
}

TEST(CTapePrinter, PutsAFileOnTheTapeByteForByte) {
    const Frames tape = MakeTape();
    auto made = std::make_unique<MadeUpCamcorder>(Frames());
    MadeUpCamcorder& deck = *made;
    CTapePrinter printer(TapeKind::Dv, std::move(made));
    const CString path = MakeMedia("tape.dv", "");
    ASSERT_TRUE(printer.Start(path, 1)) << printer.GetReason().ToUtf8();
    EXPECT_EQ(deck.GetState(), TapeState::Recording);
    for (int i = 0; i < 3'000 && printer.IsRunning(); ++i) {
        Sleep(10);
    }
    printer.Stop();
    EXPECT_EQ(deck.GetState(), TapeState::Stopped);
    const Frames film = ReadFrames(path);
    std::size_t place = 25 * film[0].size(); // while the tape started, it saw the first frame
    for (const std::vector<BYTE>& frame : film) {
        ASSERT_LE(place + frame.size(), deck.m_got.size());
        ASSERT_TRUE(std::equal(frame.begin(), frame.end(), deck.m_got.begin() + static_cast<std::ptrdiff_t>(place)));
        place += frame.size();
    }
    EXPECT_FALSE(printer.Start(u"missing.avi", 1));
    EXPECT_NE(printer.GetReason(), u"");
}

TEST(CTapePrinter, PutsATransportStreamOnTheTape) {
    constexpr std::size_t packet = 188;
    const std::string film = ReadFile(MakeStream());
    auto made = std::make_unique<MadeUpCamcorder>(Frames(), packet);
    const MadeUpCamcorder& deck = *made;
    CTapePrinter printer(TapeKind::Hdv, std::move(made));
    ASSERT_TRUE(printer.Start(MakeStream(), 1)) << printer.GetReason().ToUtf8();
    for (int i = 0; i < 3'000 && printer.IsRunning(); ++i) {
        Sleep(10);
    }
    printer.Stop();
    std::string got; // without the empty packets between
    for (std::size_t i = 0; i < deck.m_got.size(); i += packet) {
        if (deck.m_got[i + 1] != 0x1F || deck.m_got[i + 2] != 0xFF) {
            got.append(reinterpret_cast<const char*>(&deck.m_got[i]), packet);
        }
    }
    EXPECT_EQ(got, film);
}

} // namespace
} // namespace OrvanAV
