#include "engine/capture/CDControl.h"

#include "engine/playback/FakeAudioDevice.h"
#include "platform/devices/tests/DiscImage.h"

#include <gtest/gtest.h>

namespace OrvanAV {
namespace {

class CDControlTest : public testing::Test, private CCDControlEvents {
protected:
    CDControlTest() {
        SetAudioDeviceFactory([] { return Kernel::CPtr<CAudioDevice>(new CFakeAudioDevice); });
        m_control.OpenDevice(CString::FromUtf8(MakeDiscImage(".").string()));
        WaitUntil([&] { return !m_control.IsLoading(); });
    }
    ~CDControlTest() override { SetAudioDeviceFactory(nullptr); }

    void OnDrivesChanged() override {}
    void OnMediaChanged() override {}
    void OnStopped() override { m_hasStopped = true; }
    void OnTrackCaptured(const CString& path) override { m_captured = path; }

    template<class Condition>
    void WaitUntil(const Condition& condition) {
        for (int i = 0; i < 6'000 && !condition(); ++i) {
            Sleep(10);
            DispatchWaitingMessages();
        }
        ASSERT_TRUE(condition());
    }

    CCDControl m_control{*this};
    bool m_hasStopped = false;
    std::optional<CString> m_captured;
};

TEST_F(CDControlTest, PlaysATrackToItsEnd) {
    ASSERT_EQ(m_control.GetTracks().size(), 3u);
    m_control.PlayTrack(0, Seconds(2));
    const DWORD start = GetTickCount();
    EXPECT_GE(m_control.GetPosition(), CTPos(Seconds(2)));
    WaitUntil([&] { return m_hasStopped; });
    EXPECT_GT(GetTickCount() - start, 600u); // the last second of the track
    EXPECT_EQ(m_control.GetState(), CCDControl::Stopped);
}

TEST_F(CDControlTest, GoesOnWhereItWasPaused) {
    m_control.PlayTrack(0, Seconds(1));
    WaitUntil([&] { return m_control.GetPosition() > CTPos(Seconds(1.2)); });
    m_control.Pause();
    const CTPos place = m_control.GetPosition();
    Sleep(300);
    EXPECT_LT(m_control.GetPosition(), place + CTDur(Seconds(0.15)));
    m_control.Resume();
    WaitUntil([&] { return m_hasStopped; });
}

TEST_F(CDControlTest, SavesTracksAsTheyAre) {
    ASSERT_TRUE(m_control.CaptureTrack(1, CExportOptions::Wav, u"song.wav")) << m_control.GetReason().ToUtf8();
    WaitUntil([&] { return m_captured.has_value(); });
    ASSERT_EQ(*m_captured, u"song.wav") << m_control.GetReason().ToUtf8();
    std::ifstream file("song.wav", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    const std::vector<std::int16_t> song = MakeSong(1);
    const std::size_t size = song.size() * sizeof song[0];
    ASSERT_GT(bytes.size(), size);
    EXPECT_EQ(std::memcmp(bytes.data() + bytes.size() - size, song.data(), size), 0);
}

TEST_F(CDControlTest, LeavesNoPartOfATrackThatCannotBeRead) {
    std::filesystem::resize_file("songs.bin", 2 * 44'100 * 4);
    ASSERT_TRUE(m_control.CaptureTrack(0, CExportOptions::Wav, u"half.wav"));
    WaitUntil([&] { return m_captured.has_value(); });
    EXPECT_EQ(*m_captured, u"");
    EXPECT_NE(m_control.GetReason(), u"");
    EXPECT_TRUE(m_control.IsDamaged());
    EXPECT_FALSE(std::filesystem::exists("half.wav"));
}

} // namespace
} // namespace OrvanAV
