#include "engine/playback/PreviewFileFinder.h"

#include "engine/exporting/PreviewFileManager.h"

namespace OrvanAV {

PreviewFileFinder::PreviewFileFinder(const Rec::CRecList& film, const CVideoStreamInfo& format)
    : m_framesToTicks(GetScaleToStandard(format.GetFrameRate()), 0), m_film(format) {
    film.Replay(&m_film);
    m_film.CollectKeyTimes(m_boundaries);
}

Kernel::CPtr<Rec::CRecList> PreviewFileFinder::Find(std::int64_t frame, const CPreviewFileManager& files) const {
    CTRange range(frame, frame + 1);
    m_framesToTicks.ApplyTo(range, Round_Nearest);

    std::vector<CPreviewFileManager::Segment> segments;
    for (auto end = m_boundaries.upper_bound(range.GetLeft()); end != m_boundaries.end(); ++end) {
        if (end == m_boundaries.begin()) {
            continue;
        }
        const CTRange segment(*std::prev(end), *end);
        if (segment.GetLeft() >= range.GetRight()) {
            break;
        }
        if (HashItem item; m_film.GetSegmentHash(segment, item)) {
            CTRange part = segment & range;
            CTimeXForm(1, -item.origin.GetSamples()).ApplyTo(part, Round_Nearest);
            segments.push_back({item.hash, part});
        }
    }
    CString path;
    std::int64_t inFile = 0;
    if (segments.empty() || !files.LookUp(range, segments, path, inFile)) {
        return nullptr;
    }
    Rec::AV::Video::CRecTree substitute;
    substitute.PushTimelineTransform(CTimeXForm(1, frame - inFile) + m_framesToTicks);
    substitute.Compose(path, 0, 0, std::numeric_limits<std::int32_t>::max(), false, nullptr, 0, true);
    substitute.PopTimelineTransform();
    return substitute.GetRecList();
}

} // namespace OrvanAV
