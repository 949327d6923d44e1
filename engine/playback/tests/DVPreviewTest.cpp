// The numbered film plays on a made-up camcorder, which asks for data as fast as a real one. On a busy machine it is
// late, but never asks for more at once to make up for it.

#include "engine/foundation/DVPacks.h"
#include "engine/playback/tests/NumberedFilm.h"
#include "platform/base/Wait.h"
#include "platform/devices/Camcorder.h"
#include "platform/media/DVFrame.h"
#include "platform/media/SoundReader.h"

using namespace OrvanAV;

namespace {

std::mutex tapeLock; // guards what follows
std::vector<BYTE> tape;

class MadeUpCamcorder : public Camcorder {
public:
    static std::unique_ptr<Camcorder> Make(TapeKind) { return std::make_unique<MadeUpCamcorder>(); }
    ~MadeUpCamcorder() override { MadeUpCamcorder::Close(); }

    void Do(Command) override {}
    TapeState GetState() override { return TapeState::Stopped; }
    CString GetTimeCode() override { return {}; }
    bool Receive(TapeReceiver) override { return false; }
    bool Send(bool isPal, TapeFeed feed) override {
        m_bus = std::jthread([=](const std::stop_token& stop) {
            std::vector<BYTE> frame(GetDVFrameSize(isPal));
            for (; !stop.stop_requested(); std::this_thread::sleep_for(std::chrono::milliseconds(isPal ? 39 : 33))) {
                for (std::size_t place = 0; place < frame.size(); place += 480) {
                    feed({&frame[place], 480});
                }
                const std::lock_guard lock(tapeLock);
                tape.insert(tape.end(), frame.begin(), frame.end());
            }
        });
        return true;
    }
    void Close() override { m_bus = {}; }

private:
    std::jthread m_bus;
};

int NumberOn(std::size_t frame, bool isPal = true) {
    const std::size_t frameSize = GetDVFrameSize(isPal);
    CBitmap bitmap;
    bitmap.CreateEx(720, isPal ? 576 : 480, PixelFormat::Bgr32, true, true);
    bitmap.SetPicture(DecodeDVFrame({&tape[frame * frameSize], frameSize}));
    return NumberIn(bitmap);
}

class FilmOnCamcorder : public NumberedFilm {
protected:
    FilmOnCamcorder() {
        tape.clear();
        SetCamcorderFinder(MadeUpCamcorder::Make);
    }
    ~FilmOnCamcorder() override { SetCamcorderFinder(nullptr); }

    void PlayOnCamcorder(const CPreviewOptions& options, bool isPal = true) {
        m_engine->SetPreviewOptions(options);
        ASSERT_EQ(m_engine->GetVideoPreviewMode(), options.displayMode);
        m_engine->AddObserver(OnNotify, reinterpret_cast<std::uintptr_t>(&m_ended));
        m_engine->Play();
        m_ended.wait(false);
        const auto showsLast = [=] {
            const std::lock_guard lock(tapeLock);
            return NumberOn(tape.size() / GetDVFrameSize(isPal) - 1, isPal) >= 148;
        };
        for (int i = 0; i < 500 && !showsLast(); ++i) { // it is still on its way
            Sleep(20);
        }
        m_engine->RemoveObserver(OnNotify, reinterpret_cast<std::uintptr_t>(&m_ended));
        m_engine->SetPreviewOptions({CPreviewOptions::Window});
    }
    static void OnNotify(CPlayable*, NotifyMsg message, std::int64_t, std::uintptr_t key) {
        if (message == NotifyMsg::EndOfStream) {
            auto& ended = *reinterpret_cast<std::atomic<bool>*>(key);
            ended = true;
            ended.notify_all();
        }
    }

    std::atomic<bool> m_ended = false;
};

} // namespace

// What is heard on the tape tells when each picture is due. On a busy machine there may be silence in between, and some
// pictures late, but no sound is lost or heard twice.
TEST_F(FilmOnCamcorder, ComesInItsTimeWithItsSound) {
    constexpr int Late = 200; // milliseconds
    PlayOnCamcorder({CPreviewOptions::WindowAndDVDevice, 1, Late});

    std::ofstream("live.dv", std::ios::binary)
        .write(reinterpret_cast<const char*>(tape.data()), static_cast<std::streamsize>(tape.size()));
    CString reason;
    const std::atomic<bool> goOn = false;
    const std::unique_ptr<SoundReader> reader = SoundReader::Open(u"live.dv", 1, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    constexpr int SamplesInFrame = 1'920;
    std::vector<std::int16_t> pairs(SamplesInFrame * 2), sound;
    int inTime = 0;
    for (std::size_t frame = 0; frame < tape.size() / GetDVFrameSize(true); ++frame) {
        const int place = (static_cast<int>(sound.size()) + SamplesInFrame / 2) / SamplesInFrame;
        reader->Read(static_cast<std::int64_t>(frame) * SamplesInFrame, SamplesInFrame, pairs.data());
        for (std::size_t i = 0; i < pairs.size(); i += 2) {
            if (pairs[i] != 0 || (!sound.empty() && sound.back() != 0)) { // a tone is never silent for two samples
                sound.push_back(pairs[i]);
            }
        }
        if (place > 0 && place < 125) {
            const int number = NumberOn(frame), seen = number < 75 ? number : number - 25;
            EXPECT_LE(seen, place + 1);
            inTime += std::abs(seen - place) <= 1;
        }
    }
    sound.resize(5 * SampleRate);
    ExpectSoundOfFilm(sound);
    EXPECT_GT(inTime, 125 / 5);
}

class FilmOnEachCamcorder : public FilmOnCamcorder, public testing::WithParamInterface<bool> {};

TEST_P(FilmOnEachCamcorder, ShowsItsPicturesWhileTheSoundIsHeardHere) {
    const bool isPal = GetParam();
    m_video.SetFrameRate(isPal ? 25 : 30'000 / 1'001.0);
    m_video.SetInterlacingType(isPal ? Interlace_TopFirst : Interlace_None);
    m_engine->SetFormats(&m_audio, &m_video);
    PlayOnCamcorder({CPreviewOptions::WindowAndDVDevice, 0, 0}, isPal);
    int previous = 0, different = 0;
    for (std::size_t i = 0; i < tape.size() / GetDVFrameSize(isPal); ++i) {
        const int number = NumberOn(i, isPal);
        EXPECT_GE(number, previous);
        different += number != previous;
        previous = number;
    }
    EXPECT_GT(different, 125 / 5); // a busy machine leaves some out
    EXPECT_GE(previous, 148);
}

INSTANTIATE_TEST_SUITE_P(Tape, FilmOnEachCamcorder, testing::Bool());
