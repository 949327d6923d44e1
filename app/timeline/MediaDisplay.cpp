#include "app/timeline/MediaDisplay.h"

#include "app/document/FileSource.h"
#include "app/document/Media.h"
#include "app/timeline/BaseTimelineControl.h"

namespace TimelineUI {

using namespace OrvanAV;

CTRange MediaDisplay::GetRange() const {
    return GetExtentRange(m_clip, m_extent);
}

double MediaDisplay::GetTicksPerPixel() const {
    return 1 / m_control.GetXForm().GetScale();
}

double MediaDisplay::TimeToX(CTPos position) const {
    const CTimeXForm& axis = m_control.GetXForm();
    return static_cast<double>(position.GetSamples()) * axis.GetScale() + static_cast<double>(axis.GetTranslate());
}

ServerClient MediaDisplay::GetClient() const {
    return {m_control.m_hWnd, reinterpret_cast<LPARAM>(static_cast<const Timeline::CTimeObject*>(&m_clip))};
}

CTRange GetExtentRange(const Timeline::CSource& clip, MediaDisplay::Extent extent) {
    CTRange range = clip.GetRange();
    if (extent == MediaDisplay::WholeFile) {
        dynamic_cast<const Timeline::CFileSource&>(clip).GetWholeMediaRange(range, true);
    }
    clip.GetTimelineXForm().ApplyTo(range, Round_Nearest);
    return range;
}

CTRange GetRoundAt(const CTRange& round, CTPos time) {
    const std::int64_t length = round.Size().GetSamples(), distance = (time - round.GetLeft()).GetSamples();
    return round + CTDur(distance - (distance % length + length) % length);
}

} // namespace TimelineUI
