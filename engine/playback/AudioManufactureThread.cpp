#include "engine/playback/AudioManufactureThread.h"

#include "engine/audioeffects/AudioEffect.h"
#include "engine/playback/RenderEngine.h"

#include <cmath>

namespace OrvanAV {

namespace {

constexpr int SamplesAtOnce = 8192;

} // namespace

CAudioManufactureThread::CAudioManufactureThread(CRenderEngine& engine) : CManufactureThread(engine) {
    SetThreadPriority(THREAD_PRIORITY_ABOVE_NORMAL);
}

void CAudioManufactureThread::SetFormat(const CAudioStreamInfo& format) {
    const std::lock_guard lock(m_lock);
    m_format = format;
}

void CAudioManufactureThread::SetQuality(const CAVQuality::Audio& quality) {
    const std::lock_guard lock(m_lock);
    m_quality = quality;
}

CAVQuality::Audio CAudioManufactureThread::GetQuality() const {
    const std::lock_guard lock(m_lock);
    return m_quality;
}

double CAudioManufactureThread::GetRate() const {
    return m_format.GetPCMFormat().GetSampleRate();
}

bool CAudioManufactureThread::DoSample(Sample& sample) {
    CTRange samples;
    CAudioPipeline::Settings settings;
    {
        const std::lock_guard lock(m_lock);
        if (IsObsolete()) {
            return false;
        }
        samples = TakeUnits(SamplesAtOnce);
        const double rate = GetRate();
        sample.playback = samples;
        sample.playback.SetToStandardRate(rate);
        const CTimeXForm toTimeline = m_engine.GetPlaybackToTimelineTransform(sample.playback.GetLeft());
        const CTPos end = sample.playback.GetRight();
        if (!ClipToFilm(sample.playback, toTimeline)) {
            return true;
        }
        if (sample.playback.GetRight() != end) {
            samples.SetRight(sample.playback.GetRight().GetSamplesAtRate(rate));
        }
        settings.format = m_format.GetPCMFormat();
        settings.quality = m_quality;
        settings.toTimeline = CTimeXForm(GetScaleToStandard(rate), 0) + toTimeline;
    }
    settings.isMetering = m_isMetering;
    Kernel::CPtr<CAudioFrame> frame = Manufacture(samples, settings);
    if (!frame) {
        frame = MakeSilence(static_cast<int>(samples.Size().GetSamples()), settings.format);
    }
    sample.frame = frame.Get();
    return true;
}

// Null where nothing is to be heard, and where something went wrong.
Kernel::CPtr<CAudioFrame> CAudioManufactureThread::Manufacture(const CTRange& samples,
                                                               CAudioPipeline::Settings settings) {
    constexpr double fastest = 5; // times the normal speed: beyond, nothing can be made out
    constexpr DWORD patience = 10'000;
    settings.files = &GetFiles();
    settings.levelsBefore = &m_levels;
    settings.hasFilmChanged = HasPlayTreeChanged();
    if (m_isMute ||
        std::abs(settings.toTimeline.GetScale() * GetScaleFromStandard(settings.format.GetSampleRate())) > fastest) {
        return nullptr;
    }
    const Kernel::CPtr<CAudioPipeline> pipeline(new CAudioPipeline(m_engine));
    pipeline->BuildGraph(samples, *GetPlayTree(), settings);
    pipeline->Build(true, false);
    if (TakeDump()) {
        CString name;
        name.Format(u"Time %04d", static_cast<int>(samples.GetLeft().GetSamples()));
        pipeline->DescribeDot(name);
    }
    CEvent progress;
    pipeline->Start(progress, true, 2, 0);
    CmdResult result = pipeline->Pull();
    while (result == CmdNotReady && WaitForProgress(progress, patience)) {
        result = pipeline->Pull();
    }
    const Kernel::CPtr<CAudioFrame> frame = result == CmdDone ? pipeline->GetResult() : nullptr;
    pipeline->Stop(); // answers that come later must not set the event
    // An effect goes on where it was, also when the film is described anew, or each edit would be heard as a click.
    m_engine.GetAudioEffectCache()->DropUnused();
    return frame;
}

Kernel::CPtr<CAudioFrame> CAudioManufactureThread::MakeSilence(int count, const CPCMFormat& format) {
    const Kernel::CPtr<CAudioBuffer> buffer(new CAudioBuffer);
    buffer->Create(static_cast<std::uint32_t>(count), format.GetChannelCount(),
                   static_cast<AudioSampleDataType>(format.GetBitsPerSample()), AudioLayout_Interleaved, true);
    const Kernel::CPtr<CAudioFrame> frame(new CAudioFrame);
    frame->SetBuffer(buffer);
    frame->SetValidRange({0, count});
    frame->SetSampleRate(format.GetSampleRate());
    return frame;
}

} // namespace OrvanAV
