#include "platform/base/Messages.h"
#include "platform/base/WindowMessages.h"
#include "platform/devices/CaptureSource.h"
#include "platform/devices/InputLevel.h"
#include "platform/media/tests/SoundServer.h"

#include <atomic>
#include <cmath>
#include <gtest/gtest.h>
#include <mutex>

namespace {

// Two microphones that hear a tone, and a green camera.
class CaptureTest : public testing::Test, protected CaptureListener {
protected:
    static void SetUpTestSuite() {
        const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
        setenv("GST_PLUGIN_PATH", (program.parent_path() / "test-devices").c_str(), 1);
        setenv("GST_REGISTRY", "registry.bin", 1);
        static const SoundServer server(SoundServer::Microphones);
    }

    void OnPicture(const CMediaSample& sample, const CMediaType& type) override {
        const std::lock_guard guard(m_lock);
        m_pictures.push_back(sample);
        m_pictureType = type;
    }
    void OnSound(const CMediaSample& sample, const CMediaType&) override {
        const std::lock_guard guard(m_lock);
        m_sound.push_back(sample);
    }
    void OnDeviceFailed(const CString& reason, const CString&) override { ADD_FAILURE() << reason.ToUtf8(); }

    template<class Condition>
    bool WaitUntil(const Condition& condition) {
        for (int i = 0; i < 6'000; ++i) {
            {
                const std::lock_guard guard(m_lock);
                if (condition()) {
                    return true;
                }
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return false;
    }

    int GetGreenness() const {
        BYTE pixel[4];
        m_pictures.back().picture->Write(pixel, 4, 4, {1, 1});
        return pixel[1] - pixel[2];
    }

    std::mutex m_lock;
    std::vector<CMediaSample> m_pictures, m_sound;
    CMediaType m_pictureType;
};

TEST_F(CaptureTest, CameraAndMicrophoneRunByOneClock) {
    const std::vector<CaptureDevice> cameras = GetCaptureDevices(CaptureKind::Camera);
    const std::vector<CaptureDevice> microphones = GetCaptureDevices(CaptureKind::Microphone);
    ASSERT_EQ(cameras.size(), 1u);
    ASSERT_EQ(microphones.size(), 4u); // and what the two loudspeakers play, at the end
    EXPECT_EQ(microphones[0].name + u" (2)", microphones[1].name);
    EXPECT_FALSE(microphones[1].isLoudspeaker);
    EXPECT_TRUE(microphones[2].isLoudspeaker);
    EXPECT_EQ(cameras[0].formats, (std::vector<CameraFormat>{{{1280, 720}, 10}, {{640, 480}, 30}, {{640, 480}, 15}}));

    CaptureSource source(*this);
    ASSERT_EQ(source.Open({.camera = cameras[0].name, .picture = {{640, 480}, 30}, .microphone = microphones[0].name}),
              u"");
    // A busy computer delivers late, and the clock has to learn how late. But then a second of pictures lasts one, and
    // lies within the time of the sound.
    constexpr int PerSecond = 10'000'000, FrameRate = 30;
    const auto isInTime = [&](std::int64_t begin, std::int64_t end) {
        return std::abs(end - begin - PerSecond) < PerSecond / 100 && begin >= m_sound.front().start &&
               end <= m_sound.back().stop;
    };
    EXPECT_TRUE(WaitUntil([&] {
        bool isAny = false;
        for (std::size_t i = FrameRate; !m_sound.empty() && i < m_pictures.size(); ++i) {
            isAny |= isInTime(m_pictures[i - FrameRate].start, m_pictures[i].start);
        }
        return isAny && GetGreenness() > 150;
    }));
    source.Close();
    EXPECT_EQ(m_pictureType.size, CSize(640, 480));
    EXPECT_EQ(m_pictureType.frameRate, FrameRate);
    for (std::size_t i = 1; i < m_sound.size(); ++i) {
        const double seconds = static_cast<double>(m_sound[i].bytes.size()) / 4 / 48'000;
        ASSERT_NEAR((m_sound[i].stop - m_sound[i].start) / double{PerSecond}, seconds, 1e-6);
        ASSERT_GE(m_sound[i].start, m_sound[i - 1].stop - 1); // rounded down
    }
}

TEST_F(CaptureTest, DescribesWhatDevicesDeliver) {
    const CString camera = GetCaptureDevices(CaptureKind::Camera).front().name;
    const CString microphone = GetCaptureDevices(CaptureKind::Microphone).front().name;
    EXPECT_EQ(DescribeDelivery(CaptureKind::Camera, camera),
              (std::vector<CString>{u"Video YUY2 640x480, 16bit", u"Video YUY2 1280x720, 16bit"}));
    EXPECT_EQ(DescribeDelivery(CaptureKind::Microphone, microphone),
              (std::vector<CString>{u"Audio PCM 44100Hz, 16 bit, 2 channels"}));
}

TEST_F(CaptureTest, LevelCanBeSet) {
    const CString microphone = GetCaptureDevices(CaptureKind::Microphone).front().name;
    ASSERT_TRUE(SetInputLevel(microphone, 0.3));
    EXPECT_NEAR(GetInputLevel(microphone).value_or(-1), 0.3, 0.01);
    SoundServer::Run("for source in $(pactl list short sources | cut -f2); do pactl set-source-mute $source 1; done");
    EXPECT_EQ(GetInputLevel(microphone), 0);
    ASSERT_TRUE(SetInputLevel(microphone, 0.3));
    EXPECT_NEAR(GetInputLevel(microphone).value_or(-1), 0.3, 0.01);
    EXPECT_FALSE(GetInputLevel(u"another one"));
}

TEST_F(CaptureTest, TellsWhenOneComesOrGoes) {
    struct : WindowProcedure {
        LRESULT WindowMessage(HWND, UINT message, WPARAM, LPARAM) override {
            return isTold |= message == WM_DEVICECHANGE;
        }
        bool isTold = false;
    } listener;
    const HWND window = AddWindow(listener);
    NotifyOfCaptureDevices(window);
    SoundServer::Run("pactl unload-module $(pactl list short modules | grep source_name=two | cut -f1)");
    EXPECT_TRUE(WaitUntil([&] {
        DispatchWaitingMessages();
        return listener.isTold;
    }));
    EXPECT_EQ(GetCaptureDevices(CaptureKind::Microphone).size(), 3u);
    NotifyOfCaptureDevices(nullptr);
    RemoveWindow(window);

    CaptureSource source(*this);
    EXPECT_NE(source.Open({.microphone = u"One that has gone"}), u"");
    EXPECT_FALSE(source.IsOpen());
}

} // namespace
