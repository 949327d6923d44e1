// The numbered film is played in real time; what is heard and seen is recorded with the time of the sound device.

#include "engine/playback/FakeAudioDevice.h"
#include "engine/playback/tests/NumberedFilm.h"

#include <thread>

using namespace OrvanAV;

namespace {

class RecordingDevice : public CFakeAudioDevice {
public:
    static Kernel::CPtr<CAudioDevice> Create() { return new RecordingDevice; }

    bool Render(CAudioFrame* frame) override {
        {
            const std::lock_guard lock(m_lock);
            AppendLeftChannel(*frame, m_sound);
        }
        return CFakeAudioDevice::Render(frame);
    }
    void Flush() override {
        CFakeAudioDevice::Flush();
        const std::lock_guard lock(m_lock);
        m_sound.clear();
    }
    std::vector<std::int16_t> GetSound() {
        const std::lock_guard lock(m_lock);
        return m_sound;
    }

private:
    std::mutex m_lock;
    std::vector<std::int16_t> m_sound;
};

struct WithRecordingDevice {
    WithRecordingDevice() { SetAudioDeviceFactory(RecordingDevice::Create); }
    ~WithRecordingDevice() { SetAudioDeviceFactory(nullptr); }
};

class PlayedFilm : private WithRecordingDevice, public NumberedFilm {
protected:
    struct Shown {
        int number;
        double heard; // seconds of sound by then
    };

    void PlayToTheEnd() {
        m_engine->AddObserver(OnNotify, reinterpret_cast<std::uintptr_t>(this));
        m_engine->Play();
        m_ended.wait(false);
        m_ended = false;
        m_engine->RemoveObserver(OnNotify, reinterpret_cast<std::uintptr_t>(this));
    }
    // At some place it gets another speed and another length.
    void PlayToTheEnd(double place, double length, double rate = 1) {
        std::thread editor([=, this] {
            while (m_engine->GetTimelineTime() < CTPos(Seconds(place))) {
                Sleep(5);
            }
            if (rate != 1) {
                m_engine->SetPlayRate(rate);
                while (m_engine->GetPlayRate() != rate) {
                    Sleep(1);
                }
            }
            const CTRange range(CTPos(0), CTPos(Seconds(length)));
            m_engine->CloseAndSeek(nullptr, nullptr, 0, &range);
        });
        PlayToTheEnd();
        editor.join();
    }
    RecordingDevice& GetDevice() const { return static_cast<RecordingDevice&>(*m_engine->GetAudioDevice()); }

    std::vector<Shown> m_shown;

private:
    static void OnNotify(CPlayable*, NotifyMsg message, std::int64_t, std::uintptr_t key) {
        auto& test = *reinterpret_cast<PlayedFilm*>(key);
        if (message == NotifyMsg::FramePainted) {
            const std::uint64_t samples = test.GetDevice().IsOpen() ? test.GetDevice().GetRenderedSamples() : 0;
            test.m_shown.push_back({NumberIn(*test.m_engine->GetVideoPreviewFrame()->GetBitmap()),
                                    static_cast<double>(samples) / SampleRate});
        } else if (message == NotifyMsg::EndOfStream) {
            test.m_ended = true;
            test.m_ended.notify_all();
        }
    }

    std::atomic<bool> m_ended = false;
};

class BufferCounter : public CAudioRenderCallback {
public:
    void OnBufferPlayed() override { ++m_played; }
    void OnBufferReleased(CAudioFrame*) override {}

    std::atomic<int> m_played = 0;
};

} // namespace

TEST(FakeAudioDevice, PlaysWhenItIsResumedWhileItOpens) {
    const Kernel::CPtr<CAudioFrame> frame(new CAudioFrame);
    const Kernel::CPtr<CAudioBuffer> buffer(new CAudioBuffer);
    buffer->Create(8, 2, AudioSample_16i, AudioLayout_Interleaved, true);
    frame->SetBuffer(buffer);
    for (int round = 0; round < 100; ++round) {
        const Kernel::CPtr<CFakeAudioDevice> device(new CFakeAudioDevice);
        BufferCounter counter;
        device->SetRenderCallback(&counter);
        device->Pause();
        std::thread opener([&] { device->Open(CPCMFormat(SampleRate, 16, 2)); });
        std::this_thread::sleep_for(std::chrono::microseconds(round)); // somewhere in the middle of it
        device->Resume();
        opener.join();
        device->Render(frame);
        for (int i = 0; i < 5'000 && counter.m_played == 0; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_EQ(counter.m_played, 1) << round;
        device->Close();
    }
}

// Without its clip the film falls silent from one sample to the next.
TEST_F(PlayedFilm, AnEditWhileItPlaysIsNoClick) {
    const auto waitForSound = [this](double seconds) {
        const auto wanted = GetDevice().GetSound().size() + static_cast<std::size_t>(seconds * SampleRate);
        for (int i = 0; i < 1'000 && GetDevice().GetSound().size() < wanted; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    };
    m_engine->Play();
    ASSERT_TRUE(m_engine->WaitForState(PlayState::Play, Soon));
    waitForSound(0.5);
    m_engine->CloseAudioRender(m_engine->OpenAudioRender(), false);
    waitForSound(1.5);
    const std::vector<std::int16_t> sound = GetDevice().GetSound();
    ASSERT_FALSE(sound.empty());
    EXPECT_EQ(sound.back(), 0);
    int jump = 0;
    for (std::size_t i = 1; i < sound.size(); ++i) {
        jump = std::max(jump, std::abs(sound[i] - sound[i - 1]));
    }
    EXPECT_LT(jump, 1'500); // a tone of 400 Hz takes steps of 860
}

// Also when the film was too fast for the machine, and the picture of that moment was left out.
TEST_F(PlayedFilm, WhenItPausesThePictureIsThatOfItsPlace) {
    m_engine->Pause();
    for (int i = 0; i < 30; ++i) {
        m_engine->Seek(FrameStart(2 * i, 25));
        m_engine->Play();
        ASSERT_TRUE(m_engine->WaitForState(PlayState::Play, Soon));
        Sleep(static_cast<DWORD>(i * 7 % 50));
        m_engine->Pause();
        ASSERT_TRUE(m_engine->WaitForState(PlayState::Pause, Soon));
        const CTPos place = m_engine->GetTimelineTime();
        const CTDur slack(Seconds(0.0001)); // a thousandth of a picture before the next one, that one is shown
        const auto number = static_cast<int>(FrameAt(place + slack, 25));
        const auto shown = [this] {
            const Kernel::CPtr<CVideoFrame> frame = m_engine->GetVideoPreviewFrame();
            return frame ? NumberIn(*frame->GetBitmap()) : -1;
        };
        for (int waits = 0; waits < 200 && shown() != number; ++waits) {
            Sleep(10);
        }
        EXPECT_TRUE(shown() == number || shown() == FrameAt(place, 25)) << i << ": " << shown() << ", not " << number;
    }
}

TEST_F(PlayedFilm, GoesOnWhenItIsMadeLongerJustBeforeItsEnd) {
    m_engine->Seek(CTPos(Seconds(4.5)));
    PlayToTheEnd(4.8, 6);
    EXPECT_GT(m_engine->GetTimelineTime(), CTPos(Seconds(5.9)));
}

TEST_F(PlayedFilm, EndsWhenItBecomesShorter) {
    for (const double end : {1.0, 2.5, 2.8}) { // before it was begun, before the place that plays, just after that
        m_engine->Pause();
        m_engine->SetEndTime(CTPos(Seconds(5)));
        m_engine->Seek(CTPos(Seconds(2)));
        PlayToTheEnd(2.6, end);
        EXPECT_LT(m_engine->GetTimelineTime(), CTPos(Seconds(3.5))) << end;
    }
}

TEST_F(PlayedFilm, EndsWhenItBecomesShorterAndFasterAtOnce) {
    PlayToTheEnd(0.5, 2.5, 4);
    EXPECT_LT(m_engine->GetTimelineTime(), CTPos(Seconds(3)));
}

// A busy machine may leave out pictures or show some late; none may come early or twice, and most come in their time.
TEST_F(PlayedFilm, PicturesComeInOrderWithTheirSound) {
    PlayToTheEnd();

    int previous = -1, inTime = 0;
    for (const auto& [number, heard] : m_shown) {
        ASSERT_GT(number, previous);
        ASSERT_TRUE(number < 75 || (number >= 100 && number < 150)) << number;
        const double late = heard - (number < 75 ? number : number - 25) / 25.0;
        EXPECT_GT(late, -0.005) << number;
        inTime += late < 1 / 25.0;
        previous = number;
    }
    EXPECT_GT(inTime, 125 / 2);
    ExpectSoundOfFilm(GetDevice().GetSound());
}
