#include "app/timeline/MediaDisplay.h"

#include "app/document/Media.h"
#include "app/timeline/PosterFrames.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/WaveformDisplay.h"

namespace TimelineUI {

using namespace OrvanAV;

double MediaDisplay::GetTicksPerPixel() const {
    return 1 / m_control.GetXForm().GetScale();
}

double MediaDisplay::TimeToX(CTPos position) const {
    return static_cast<double>((position - m_control.XToTime(0)).GetSamples()) / GetTicksPerPixel();
}

ServerClient MediaDisplay::GetClient() const {
    return {m_control.m_hWnd, reinterpret_cast<LPARAM>(static_cast<const Timeline::CTimeObject*>(&m_clip))};
}

std::unique_ptr<MediaDisplay> CreateMediaDisplay(Control& control, const Timeline::CSource& clip) {
    if (clip.GetMediaObject()->IsVideo()) {
        return std::make_unique<PosterFrames>(control, clip);
    }
    return std::make_unique<WaveformDisplay>(control, clip);
}

} // namespace TimelineUI
