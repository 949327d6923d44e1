#include "engine/playback/VideoManufactureThread.h"

#include "engine/foundation/BitmapAllocator.h"
#include "engine/playback/RenderEngine.h"

namespace OrvanAV {

CVideoManufactureThread::CVideoManufactureThread(CRenderEngine& engine) : CManufactureThread(engine) {
    m_format.SetFrameRate(25);
}

void CVideoManufactureThread::SetVideoFormat(const CVideoStreamInfo& format) {
    const std::lock_guard lock(m_lock);
    m_format = format;
    m_output = CRect({}, format.GetDIBFormat().GetFrameSize());
    m_transform.SetToIdentity();
}

CVideoStreamInfo CVideoManufactureThread::GetVideoFormat() const {
    const std::lock_guard lock(m_lock);
    return m_format;
}

void CVideoManufactureThread::SetDeviceParams(const CRect& output, const O2DLtGeneral& transform) {
    const std::lock_guard lock(m_lock);
    m_output = output;
    m_transform = transform;
}

void CVideoManufactureThread::SetVideoRenderOptions(const CVideoRenderOptions& options) {
    const std::lock_guard lock(m_lock);
    m_options = options;
}

CVideoRenderOptions CVideoManufactureThread::GetVideoRenderOptions() const {
    const std::lock_guard lock(m_lock);
    return m_options;
}

void CVideoManufactureThread::SetQuality(const CAVQuality::Video& quality) {
    const std::lock_guard lock(m_lock);
    m_quality = quality;
}

CAVQuality::Video CVideoManufactureThread::GetQuality() const {
    const std::lock_guard lock(m_lock);
    return m_quality;
}

void CVideoManufactureThread::SetFormatScale(double scale) {
    const std::lock_guard lock(m_lock);
    m_formatScale = scale;
}

void CVideoManufactureThread::SetOptimise(bool optimise) {
    const std::lock_guard lock(m_lock);
    m_isOptimising = optimise;
}

bool CVideoManufactureThread::IsOptimising() const {
    const std::lock_guard lock(m_lock);
    return m_isOptimising;
}

void CVideoManufactureThread::SetAllowAlpha(bool allow) {
    const std::lock_guard lock(m_lock);
    m_allowAlpha = allow;
}

void CVideoManufactureThread::SetExportMode(bool isExport) {
    const std::lock_guard lock(m_lock);
    m_isExport = isExport;
}

double CVideoManufactureThread::GetManufactureRate() const {
    return 1;
}

double CVideoManufactureThread::GetRate() const {
    return m_format.GetFrameRate();
}

bool CVideoManufactureThread::DoSample(Sample& sample) {
    {
        const std::lock_guard lock(m_lock);
        sample.playback = TakeUnits(1);
        sample.playback.SetToStandardRate(GetRate());
        CTRange playback = sample.playback;
        if (!ClipToFilm(playback, m_engine.GetPlaybackToTimelineTransform(playback.GetLeft()))) {
            return true;
        }
    }
    sample.frame = MakeBlankFrame().Get();
    return sample.frame != nullptr;
}

Kernel::CPtr<CVideoFrame> CVideoManufactureThread::MakeBlankFrame() const {
    const CSize size = GetVideoFormat().GetDIBFormat().GetFrameSize();
    Kernel::CPtr<CBitmap> bitmap;
    if (!m_engine.GetBitmapAllocator()->CreateBitmapConstrained(bitmap, size.cx, size.cy, PixelFormat::Bgr24, true,
                                                                CBitmapAllocator::Any)) {
        return nullptr;
    }
    const Kernel::CPtr<CVideoFrame> frame(new CVideoFrame);
    const CRect all({}, size);
    frame->SetBitmap(bitmap);
    frame->SetValidRect(all);
    frame->SetLogicalRect(all);
    frame->SetHighResRect(all);
    return frame;
}

} // namespace OrvanAV
