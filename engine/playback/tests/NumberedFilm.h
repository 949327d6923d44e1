#pragma once

// A film whose pictures show their numbers, with a tone for each second, in an engine of its own. What comes out at the
// other end can be told picture by picture.

#include "engine/foundation/Bitmap.h"
#include "engine/playback/RenderEngine.h"
#include "engine/video/tests/Scene.h"
#include "platform/media/tests/TestMedia.h"

namespace OrvanAV {

constexpr DWORD Soon = 20'000;
constexpr int SampleRate = 48'000;

// Eight seconds. Each second has its own tone, of 400 Hz and 100 more for each second before.
inline CString MakeClip() {
    return MakeMedia("clip.mp4", NumberedPictures(200, "25") +
                                     "-f lavfi -i \"aevalsrc=0.5*sin(2*PI*t*(400+100*floor(t))):s=48000:d=8\" -ac 2 "
                                     "-c:v libx264 -g 50 -bf 3 -crf 10 -c:a pcm_s16le -f mov");
}

inline int NumberIn(const CBitmap& bitmap) {
    int number = 0;
    for (int bit = 0; bit < 8; ++bit) {
        number |= (*bitmap.GetBits(CPoint((2 * bit + 1) * bitmap.Width() / 16, bitmap.Height() / 2)) > 128) << bit;
    }
    return number;
}

// How often it swings in a second, from its first samples.
inline double ToneIn(const std::vector<std::int16_t>& sound, std::size_t first, std::size_t count) {
    int rises = 0;
    for (std::size_t i = first + 1; i < std::min(first + count, sound.size()); ++i) {
        rises += sound[i - 1] < 0 && sound[i] >= 0;
    }
    return rises * static_cast<double>(SampleRate) / static_cast<double>(count);
}

inline void AppendLeftChannel(const CAudioFrame& frame, std::vector<std::int16_t>& sound) {
    for (int i = frame.GetValidRange().GetLeft(); i < frame.GetValidRange().GetRight(); ++i) {
        sound.push_back(*frame.GetBuffer()->GetData16i(0, static_cast<std::uint32_t>(i)));
    }
}

class NumberedFilm : public testing::Test {
protected:
    NumberedFilm() {
        m_video.SetFrameRate(25);
        m_video.GetDIBFormat().SetFrameSize({256, 64});
        m_engine->Init(true);
        m_engine->SetFormats(&m_audio, &m_video);
        // Three seconds from the start of the clip, then two from its fifth.
        const CString clip = MakeClip();
        CVideoRenderUser* const pictures = m_engine->OpenVideoRender();
        CAudioRenderUser* const sound = m_engine->OpenAudioRender();
        Place(*pictures, 0, clip, 0, 0, 3);
        Place(*pictures, 3, clip, 0, 4, 2);
        Place(*sound, 0, clip, 1, 0, 3);
        Place(*sound, 3, clip, 1, 4, 2);
        const CTRange film(CTPos(0), CTPos(Seconds(5)));
        m_engine->CloseAndSeek(sound, pictures, 0, &film);
    }
    ~NumberedFilm() override { m_engine->Exit(Soon); }

    static void ExpectSoundOfFilm(const std::vector<std::int16_t>& sound) {
        ASSERT_EQ(sound.size(), 5u * SampleRate);
        constexpr double tones[] = {400, 500, 600, 800, 900};
        for (std::size_t second = 0; second < std::size(tones); ++second) {
            EXPECT_NEAR(ToneIn(sound, second * SampleRate, SampleRate), tones[second], 2) << second;
        }
    }

    const Kernel::CPtr<CRenderEngine> m_engine{new CRenderEngine};
    CVideoStreamInfo m_video;
    CAudioStreamInfo m_audio{CPCMFormat(SampleRate, 16, 2)};
};

} // namespace OrvanAV
