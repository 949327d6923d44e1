#pragma once

#include "engine/playback/ManufactureThread.h"
#include "engine/playback/PipelineThreadPool.h"

namespace OrvanAV {

class PreviewFileFinder;

// Makes the pictures of a film. While it plays, frames are left out when they would come too late.
class CVideoManufactureThread : public CManufactureThread {
public:
    explicit CVideoManufactureThread(CRenderEngine& engine);
    ~CVideoManufactureThread() override;

    // --- Any thread; from the next frame on ---
    void SetVideoFormat(const CVideoStreamInfo& format); // all of the frame is made again, in full size
    CVideoStreamInfo GetVideoFormat() const;
    // The part that is looked at, and its size; false when that is as before.
    bool SetDeviceParams(const CRect& output, const O2DLtGeneral& transform);
    void SetVideoRenderOptions(const CVideoRenderOptions& options);
    CVideoRenderOptions GetVideoRenderOptions() const;
    void SetQuality(const CAVQuality::Video& quality);
    CAVQuality::Video GetQuality() const;
    void SetFormatScale(double scale); // of an exported film against its own size
    void SetOptimise(bool optimise);
    bool IsOptimising() const;
    void SetAllowAlpha(bool allow);
    double GetManufactureRate() const; // the part of the last frames that was made

    // --- While it is stopped ---
    void SetExportMode(bool isExport);                                         // no frame is left out
    void SetEncoderFormat(const PictureFormat& format) { m_encoder = format; } // frames come ready for it

    void Go() override;

protected:
    bool DoSample(Sample& sample) override;
    void OnRestart() override;
    double GetRate() const override { return m_format.GetFrameRate(); }
    void PauseToPlay() override;
    void PlayToPause() override;

private:
    enum Next { Next_Begun, Next_End, Next_Obsolete };
    Next BeginFrame(); // has the next frame made
    bool RestAfterSeek();
    Kernel::CPtr<Rec::CRecList> GetDescription(std::int64_t frame, const CVideoPipeline::FrameSettings& settings);
    int SkipLateFrames();
    void CloseEndedClips(std::vector<MediaSource> used);
    Kernel::CPtr<CVideoFrame> MakeBlankFrame() const; // null when there is no memory

    std::unique_ptr<PipelineThreadPool> m_pool;  // while the thread runs, and of it
    std::unique_ptr<PreviewFileFinder> m_finder; // the thread's, too; since it was first needed for this film
    std::vector<MediaSource> m_lastUsed;         // and this; in an export, by the frame that was done last
    enum { IsSought, IsFirstMade, GoesOn } m_afterSeek = IsSought; // and this
    CEvent m_plays{false, true};                                   // or is about to

    CVideoStreamInfo m_format;
    CRect m_output;
    O2DLtGeneral m_transform;
    CVideoRenderOptions m_options;
    CAVQuality::Video m_quality;
    double m_formatScale = 1;
    bool m_isOptimising = true;
    bool m_allowAlpha = false;
    bool m_isExport = false;
    PictureFormat m_encoder;
    std::array<int, 25> m_skipped{}; // before each of the last frames
    std::size_t m_nextSkipped = 0;
};

} // namespace OrvanAV
