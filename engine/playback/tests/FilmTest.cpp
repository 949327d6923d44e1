// A film with numbers in its pictures and a tone for each second goes through the whole engine, and what comes out is
// compared with what was described.

#include "engine/audioeffects/EffectClasses.h"
#include "engine/exporting/ExportConfig.h"
#include "engine/playback/tests/NumberedFilm.h"

using namespace OrvanAV;

namespace {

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
            const DWORD signalled = WaitForMultipleObjects(3, events, Soon);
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
                m_recording.numbers.push_back(NumberIn(*dynamic_cast<const CVideoFrame&>(*frame.Get()).GetBitmap()));
                m_recording.times.push_back(range.GetLeft());
            } else {
                AppendLeftChannel(dynamic_cast<const CAudioFrame&>(*frame.Get()), m_recording.sound);
            }
        }
        return S_OK;
    }

private:
    Recording& m_recording;
};

// Some plug-ins go on echoing when they begin anew. This one gets louder with each buffer that it has ever made.
class LouderOp : public CAudioEffectStateOp {
    bool ProcessBuffer(const CAudioEffectStateEnvelope&, const CTRange&, bool, const CAudioBuffer&,
                       CAudioBuffer& output) override {
        m_level += 0.001F;
        std::fill_n(output.GetDataFloat(0, 0), output.GetSampleCount(), m_level);
        return true;
    }
    float m_level = 0;
};

class LouderParams : public CAudioEffectParams {
    LouderParams* Clone() const override { return new LouderParams(*this); }
    CAudioEffectEnvelopeWrapper* CreateEnvelopeWrapper() const override {
        return new Effects::Audio::CStateEnvelopeOf<LouderOp>;
    }
};

class FilmTest : public NumberedFilm {
protected:
    void Export(Recording& recording) {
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
    }
};

} // namespace

TEST_F(FilmTest, AnExportHasEveryPictureAndEverySample) {
    Recording recording;
    Export(recording);

    ASSERT_EQ(recording.numbers.size(), 125u);
    for (int i = 0; i < 125; ++i) {
        EXPECT_EQ(recording.numbers[i], i < 75 ? i : i + 25);
        EXPECT_EQ(recording.times[i], CTPos(Seconds(i / 25.0)));
    }
    ExpectSoundOfFilm(recording.sound);
}

TEST_F(FilmTest, NothingOfBeforeEchoesInAnExport) {
    const Kernel::CPtr<LouderParams> params(new LouderParams);
    const CAudioEffectEnvelope envelope(params);
    CAudioRenderUser* const sound = m_engine->OpenAudioRender();
    CAudioEffectUser* const effects = sound->CreateEffectsComposite();
    effects->AddEffect(&envelope, 1);
    sound->PushEffects(effects);
    Place(*sound, 0, MakeClip(), 1, 0, 5);
    sound->PopEffects();
    sound->ReleaseEffectsComposite(effects);
    m_engine->CloseAndSeek(sound, nullptr, 0, nullptr);
    m_engine->Play();
    while (m_engine->GetTimelineTime() < CTPos(Seconds(0.2))) {
        Sleep(10);
    }

    Recording first, second;
    Export(first);
    Export(second);
    EXPECT_LT(first.sound.at(0), first.sound.back());
    EXPECT_EQ(first.sound, second.sound);
}

// Neither rate of the file is a whole number of the other, and that of its sound is not the film's.
TEST_F(FilmTest, AClapInTheSixtiethMinuteIsHeardWhereItIsSeen) {
    // The clap is seen in frame 107,400, and heard from that frame's first moment on.
    constexpr double Clap = 107'400 * 1001 / 30'000.0;
    const CString file =
        MakeMedia("hour.mov", "-f lavfi -i \"color=black:s=16x16:r=30000/1001:d=3590,negate=enable='eq(n,107400)'\" "
                              "-f lavfi -i \"sine=1000:r=44100:d=0.03,volume=6,adelay=" +
                                  std::to_string(std::llround(Clap * 44'100)) +
                                  "S,apad=pad_dur=5\" -c:v mpeg4 -g 300 -threads 1 -c:a alac -max_prediction_order 4");
    m_video.SetFrameRate(29.97);
    const double start = std::floor(Clap) - 1;
    CVideoRenderUser* const pictures = m_engine->OpenVideoRender();
    CAudioRenderUser* const sound = m_engine->OpenAudioRender();
    Place(*pictures, 0, file, 0, start, 3);
    Place(*sound, 0, file, 1, start, 3);
    const CTRange film(CTPos(0), CTPos(Seconds(3)));
    m_engine->CloseAndSeek(sound, pictures, 0, &film);

    Recording recording;
    Export(recording);
    const auto bright = std::ranges::find_if(recording.numbers, [](int number) { return number != 0; });
    const auto loud = std::ranges::find_if(recording.sound, [](int sample) { return std::abs(sample) > 5'000; });
    ASSERT_TRUE(bright != recording.numbers.end() && loud != recording.sound.end());
    EXPECT_NEAR(static_cast<double>(bright - recording.numbers.begin()) / 29.97, Clap - start, 1 / 29.97);
    EXPECT_NEAR(static_cast<double>(loud - recording.sound.begin()) / SampleRate, Clap - start, 0.001);
}
