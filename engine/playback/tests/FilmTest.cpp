// A film with numbers in its pictures and a tone for each second goes through the whole engine, and what comes out is
// compared with what was described.

#include "engine/description/RenderUsers.h"
#include "engine/exporting/ExportConfig.h"
#include "engine/playback/RenderEngine.h"
#include "platform/media/tests/TestMedia.h"

using namespace OrvanAV;

namespace {

constexpr DWORD soon = 20'000;
constexpr int sampleRate = 48'000;

// Eight seconds. Each second has its own tone, of 400 Hz and 100 more for each second before.
CString MakeClip() {
    return MakeMedia("clip.mp4", NumberedPictures(200, "25") +
                                     "-f lavfi -i \"aevalsrc=0.5*sin(2*PI*t*(400+100*floor(t))):s=48000:d=8\" -ac 2 "
                                     "-c:v libx264 -g 50 -bf 3 -crf 10 -c:a pcm_s16le -f mov");
}

int NumberIn(const CVideoFrame& frame) {
    const CBitmap& bitmap = *frame.GetBitmap();
    int number = 0;
    for (int bit = 0; bit < 8; ++bit) {
        number |= (*bitmap.GetBits(CPoint((2 * bit + 1) * bitmap.Width() / 16, bitmap.Height() / 2)) > 128) << bit;
    }
    return number;
}

// How often it swings in a second, from its first samples.
double ToneIn(const std::vector<std::int16_t>& sound, std::size_t first, std::size_t count) {
    int rises = 0;
    for (std::size_t i = first + 1; i < std::min(first + count, sound.size()); ++i) {
        rises += sound[i - 1] < 0 && sound[i] >= 0;
    }
    return rises * static_cast<double>(sampleRate) / static_cast<double>(count);
}

// What the film was made into.
struct Recording {
    std::vector<int> numbers;        // of the pictures
    std::vector<CTPos> times;        // and when they play
    std::vector<std::int16_t> sound; // its left channel
    std::atomic<HRESULT> result = E_PENDING;
};

class RecordingExporter : public CExporter {
public:
    RecordingExporter(Recording& recording, const CVideoStreamInfo& video, const CAudioStreamInfo& audio)
        : m_recording(recording) {
        m_videoFormat = video;
        m_audioFormat = audio;
    }
    ~RecordingExporter() override { EndThread(); }
    bool HasVideo() const override { return true; }
    bool HasAudio() const override { return true; }

protected:
    HRESULT Export() override {
        bool hasVideo = true, hasAudio = true;
        while (hasVideo || hasAudio) {
            const HANDLE events[] = {GetExitEvent(), hasVideo ? m_videoSource->GetFrameEvent() : GetExitEvent(),
                                     hasAudio ? m_audioSource->GetFrameEvent() : GetExitEvent()};
            const DWORD signalled = WaitForMultipleObjects(3, events, soon);
            if (signalled != WAIT_OBJECT_0 + 1 && signalled != WAIT_OBJECT_0 + 2) {
                return E_ABORT;
            }
            const bool isVideo = signalled == WAIT_OBJECT_0 + 1;
            CWarehouse& source = isVideo ? *m_videoSource : *m_audioSource;
            CContextPtr<CMediaFrame> frame;
            CTRange range;
            if (!source.TakeFrame(frame, &range)) {
                continue;
            }
            source.ReturnFrame(frame);
            if (!frame) {
                (isVideo ? hasVideo : hasAudio) = false;
            } else if (isVideo) {
                m_recording.numbers.push_back(NumberIn(dynamic_cast<const CVideoFrame&>(*frame.Get())));
                m_recording.times.push_back(range.GetLeft());
            } else {
                const auto& sound = dynamic_cast<const CAudioFrame&>(*frame.Get());
                for (int i = sound.GetValidRange().GetLeft(); i < sound.GetValidRange().GetRight(); ++i) {
                    m_recording.sound.push_back(*sound.GetBuffer()->GetData16i(0, static_cast<std::uint32_t>(i)));
                }
            }
        }
        return S_OK;
    }

private:
    Recording& m_recording;
};

template<class User>
void Place(User& user, double start, const CString& file, int stream, double sourceStart, double duration) {
    user.PushTimelineTransform(CTimeXForm(1, CDouble128(CTPos(start).GetSamples())));
    user.PushClipRange(CTRange(CTPos(0), CTPos(duration)));
    user.Compose(file, stream, CTPos(sourceStart), CTPos(sourceStart + duration), false, nullptr, 0, false);
    user.PopClipRange();
    user.PopTimelineTransform();
}

class FilmTest : public testing::Test {
protected:
    FilmTest() {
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
        const CTRange film(CTPos(0), CTPos(5.0));
        m_engine->CloseAndSeek(sound, pictures, 0, &film);
    }
    ~FilmTest() override { m_engine->Exit(soon); }

    const Kernel::CPtr<CRenderEngine> m_engine{new CRenderEngine};
    CVideoStreamInfo m_video;
    CAudioStreamInfo m_audio{CPCMFormat(sampleRate, 16, 2)};
};

} // namespace

TEST_F(FilmTest, AnExportHasEveryPictureAndEverySample) {
    Recording recording;
    const auto onDone = [](CPlayable*, NotifyMsg message, std::int64_t value, std::uintptr_t key) {
        if (message == NotifyMsg::JobFinished) {
            auto& result = reinterpret_cast<Recording*>(key)->result;
            result = static_cast<HRESULT>(value);
            result.notify_all();
        }
    };
    m_engine->AddObserver(onDone, reinterpret_cast<std::uintptr_t>(&recording));
    m_engine->EnterExportMode();
    ASSERT_TRUE(m_engine->IsExportMode());
    const Kernel::CPtr<CExportConfig> config(new CExportConfig(new RecordingExporter(recording, m_video, m_audio)));
    ASSERT_TRUE(m_engine->ConfigureExport(config, nullptr));
    m_engine->Seek(0);
    m_engine->Play();
    recording.result.wait(E_PENDING);
    EXPECT_EQ(recording.result, S_OK);
    m_engine->LeaveExportMode();
    m_engine->RemoveObserver(onDone, reinterpret_cast<std::uintptr_t>(&recording));

    ASSERT_EQ(recording.numbers.size(), 125u);
    for (int i = 0; i < 125; ++i) {
        EXPECT_EQ(recording.numbers[i], i < 75 ? i : i + 25);
        EXPECT_EQ(recording.times[i], CTPos(i / 25.0));
    }
    ASSERT_EQ(recording.sound.size(), 5u * sampleRate);
    constexpr double tones[] = {400, 500, 600, 800, 900};
    for (std::size_t second = 0; second < std::size(tones); ++second) {
        EXPECT_NEAR(ToneIn(recording.sound, second * sampleRate, sampleRate), tones[second], 2) << second;
    }
}
