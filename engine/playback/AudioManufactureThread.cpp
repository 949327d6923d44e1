#include "engine/playback/AudioManufactureThread.h"

#include "engine/playback/RenderEngine.h"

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

CAudioStreamInfo CAudioManufactureThread::GetFormat() const {
    const std::lock_guard lock(m_lock);
    return m_format;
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
    CPCMFormat format;
    {
        const std::lock_guard lock(m_lock);
        format = m_format.GetPCMFormat();
        sample.playback = samples = TakeUnits(SamplesAtOnce);
        sample.playback.SetToStandardRate(GetRate());
        if (!ClipToFilm(sample.playback, m_engine.GetPlaybackToTimelineTransform(sample.playback.GetLeft()))) {
            return true;
        }
    }
    const int count = static_cast<int>(sample.playback.Size().GetSamplesAtRate(format.GetSampleRate()));
    sample.frame = MakeSilence(count, format).Get();
    return count > 0;
}

Kernel::CPtr<CAudioFrame> CAudioManufactureThread::MakeSilence(int count, const CPCMFormat& format) {
    const Kernel::CPtr<CAudioBuffer> buffer(new CAudioBuffer);
    buffer->Create(static_cast<std::uint32_t>(count), format.GetChannelCount(), AudioSample_16i,
                   AudioLayout_Interleaved, true);
    const Kernel::CPtr<CAudioFrame> frame(new CAudioFrame);
    frame->SetBuffer(buffer);
    frame->SetValidRange({0, count});
    frame->SetSampleRate(format.GetSampleRate());
    return frame;
}

} // namespace OrvanAV
