// A film with numbers in its pictures and a tone for each second goes through the whole engine, and what comes out is
// compared with what was described.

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
                m_recording.numbers.push_back(NumberIn(*dynamic_cast<const CVideoFrame&>(*frame.Get()).GetBitmap()));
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

using FilmTest = NumberedFilm;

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
