#pragma once

#include "engine/audio/AudioRenderTree.h"
#include "engine/playback/AudioPipeline.h"
#include "engine/playback/ManufactureThread.h"

namespace OrvanAV {

// Makes the sound of a film.
class CAudioManufactureThread : public CManufactureThread {
public:
    explicit CAudioManufactureThread(CRenderEngine& engine);
    ~CAudioManufactureThread() override { EndThread(); }

    // --- Any thread; from the next stretch on ---
    void SetFormat(const CAudioStreamInfo& format);
    void SetQuality(const CAVQuality::Audio& quality);
    CAVQuality::Audio GetQuality() const;
    void SetMetering(bool metering) { m_isMetering = metering; } // for those who show how loud it is
    void SetMute(bool mute) { m_isMute = mute; }

protected:
    bool DoSample(Sample& sample) override;
    void OnRestart() override;
    double GetRate() const override;

private:
    void LeadOver(CAudioBuffer& sound, bool hasFilmChanged);
    Kernel::CPtr<CAudioFrame> Manufacture(const CTRange& samples, CAudioPipeline::Settings settings);
    static Kernel::CPtr<CAudioFrame> MakeSilence(int count, const CPCMFormat& format);

    CAudioStreamInfo m_format;
    CAVQuality::Audio m_quality;
    std::atomic<bool> m_isMetering = true;
    std::atomic<bool> m_isMute = false;
    LevelsAtEnd m_levels;                            // of the last stretch
    std::vector<std::optional<SHORT>> m_lastSamples; // of each channel; none: what comes next is from another place
};

} // namespace OrvanAV
