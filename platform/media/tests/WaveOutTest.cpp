#include "platform/media/WaveOut.h"

#include "platform/media/tests/SoundServer.h"

#include <atomic>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>
#include <vector>

namespace {

using namespace std::chrono_literals;

// The only device writes what it plays into heard.raw.
class WaveOutTest : public testing::Test {
protected:
    WaveOutTest() {
        SoundServer::Run("parec -d t.monitor --format=s16le --rate=48000 --channels=2 --raw >heard.raw & echo $! "
                         ">sound/recorder");
    }
    ~WaveOutTest() override { SoundServer::Run("kill $(cat sound/recorder)"); }

    SoundServer m_server{{"module-null-sink sink_name=t rate=48000"}};
};

std::atomic<int> buffersDone = 0;

TEST_F(WaveOutTest, PlaysInOrderAndCountsWhatIsHeard) {
    ASSERT_EQ(waveOutGetNumDevs(), 1u);
    WAVEFORMATEX format;
    format.nChannels = 2;
    format.nSamplesPerSec = 48'000;
    format.wBitsPerSample = 16;
    HWAVEOUT device = nullptr;
    ASSERT_EQ(waveOutOpen(
                  &device, WAVE_MAPPER, format, [](HWAVEOUT, UINT, DWORD_PTR, WAVEHDR*) { ++buffersDone; }, 0),
              MMSYSERR_NOERROR);

    // Half a second in ten buffers; the samples count upwards, so that a lost or repeated one shows.
    constexpr int Length = 2'400, Count = 10;
    std::vector<std::int16_t> samples(Length * Count * 2);
    for (std::size_t i = 0; i < samples.size(); ++i) {
        samples[i] = static_cast<std::int16_t>(i / 2 + 1);
    }
    std::vector<WAVEHDR> buffers(Count);
    waveOutPause(device);
    for (int i = 0; i < Count; ++i) {
        buffers[i] = {samples.data() + i * Length * 2, Length * 4, 0};
        waveOutWrite(device, &buffers[i]);
    }
    std::this_thread::sleep_for(100ms);
    EXPECT_EQ(waveOutGetPosition(device), 0u);
    waveOutRestart(device);

    DWORD last = 0;
    for (int i = 0; i < 4000 && last < Length * Count; ++i) { // a busy machine takes longer
        std::this_thread::sleep_for(5ms);
        const DWORD position = waveOutGetPosition(device);
        EXPECT_GE(position, last);
        last = position;
        if (i == 40) {
            waveOutPause(device);
            std::this_thread::sleep_for(100ms);
            const DWORD standing = waveOutGetPosition(device);
            std::this_thread::sleep_for(50ms);
            EXPECT_EQ(waveOutGetPosition(device), standing);
            waveOutRestart(device);
        }
    }
    EXPECT_EQ(last, static_cast<DWORD>(Length * Count));
    EXPECT_EQ(buffersDone, Count);
    waveOutReset(device);
    EXPECT_EQ(waveOutGetPosition(device), 0u);
    EXPECT_EQ(waveOutClose(device), MMSYSERR_NOERROR);

    std::this_thread::sleep_for(300ms);
    // On a busy machine the recorder may miss some, but nothing is played twice or out of order.
    std::ifstream heard("heard.raw", std::ios::binary);
    std::int16_t frame[2];
    int previous = 0, missed = 0;
    while (heard.read(reinterpret_cast<char*>(frame), sizeof frame)) {
        if (frame[0] != 0) {
            ASSERT_GT(frame[0], previous);
            ASSERT_EQ(frame[1], frame[0]);
            missed += frame[0] - previous - 1;
            previous = frame[0];
        }
    }
    EXPECT_EQ(previous, Length * Count);
    EXPECT_LT(missed, Length * Count / 2);
}

TEST_F(WaveOutTest, GoesOnWhenTheSoundSystemIsStartedAnew) {
    WAVEFORMATEX format;
    format.nChannels = 2;
    format.nSamplesPerSec = 44'100;
    format.wBitsPerSample = 16;
    HWAVEOUT device = nullptr;
    ASSERT_EQ(waveOutOpen(
                  &device, WAVE_MAPPER, format, [](HWAVEOUT, UINT, DWORD_PTR, WAVEHDR*) {}, 0),
              MMSYSERR_NOERROR);
    std::vector<std::int16_t> samples(44'100 * 2 * 60);
    WAVEHDR buffer{samples.data(), static_cast<DWORD>(samples.size() * 2), 0};
    waveOutWrite(device, &buffer);
    const auto expectMovement = [&] {
        const DWORD start = waveOutGetPosition(device);
        for (int i = 0; i < 1000 && waveOutGetPosition(device) < start + 4'410; ++i) {
            std::this_thread::sleep_for(10ms);
        }
        EXPECT_GE(waveOutGetPosition(device), start + 4'410);
    };
    expectMovement();
    m_server.Stop();
    std::this_thread::sleep_for(100ms);
    expectMovement();
    EXPECT_EQ(waveOutGetNumDevs(), 0u);
    waveOutNotifyOfDevices(nullptr); // as a program does that ends now
    m_server.Start();
    for (int i = 0; i < 100 && waveOutGetNumDevs() == 0; ++i) {
        std::this_thread::sleep_for(100ms);
    }
    EXPECT_EQ(waveOutGetNumDevs(), 1u);
    expectMovement();
    waveOutReset(device);
    EXPECT_EQ(waveOutClose(device), MMSYSERR_NOERROR);
}

} // namespace
