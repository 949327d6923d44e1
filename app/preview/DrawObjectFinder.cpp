#include "app/preview/DrawObjectFinder.h"

#include "app/preview/VideoObjectGeometry.h"

using namespace OrvanAV;
using namespace Timeline;

CDrawObjectFinder::CDrawObjectFinder(const O2DDblPoint& point, CTPos position, DrawObjectSelection& result,
                                     const CDrawSource* currentTitle, const O2DDblPoint& titlePoint,
                                     const CDrawObject* selected)
    : m_point(point), m_titlePoint(titlePoint), m_position(position), m_result(result), m_currentTitle(currentTitle) {
    if (selected && Hits(*selected)) {
        m_start = selected;
    }
}

bool CDrawObjectFinder::Hits(const CDrawObject& object) const {
    VideoObjectGeometry geometry = VideoObjectGeometry::At(object, m_position);
    const bool isCurrent = object.GetDrawSource() == m_currentTitle;
    if (!isCurrent) {
        geometry.SetFrameOffset(m_titleOffset);
    }
    return geometry.IsShown() && geometry.GetOutline().PtInQuad(isCurrent ? m_titlePoint : m_point);
}

static bool IsAt(const VideoObjectGeometry& clip, const O2DDblPoint& point) {
    return clip.IsShown() && clip.GetOutline().PtInQuad(point);
}

Visit_Result CDrawObjectFinder::VisitVideoSource(CVideoSource* clip) {
    const VideoObjectGeometry geometry = VideoObjectGeometry::At(*clip, m_position);
    if (!m_hidingTrack && IsAt(geometry, m_point) && geometry.IsOpaque()) {
        m_hidingTrack = clip->GetParent();
    }
    return Visit_SkipChildren;
}

Visit_Result CDrawObjectFinder::VisitDrawSource(CDrawSource* title) {
    const VideoObjectGeometry geometry = VideoObjectGeometry::At(*title, m_position);
    const bool isHidden = m_hidingTrack && title->GetParent() != m_hidingTrack && title != m_currentTitle;
    if (isHidden || !geometry.IsShown()) {
        return Visit_SkipChildren;
    }
    m_titleOffset = geometry.GetFrameOffset();
    return Visit_Continue;
}

Visit_Result CDrawObjectFinder::VisitDrawObject(CDrawObject* object) {
    if (m_start) {
        if (m_result.IsEmpty() && Hits(*object)) { // in case none comes below
            m_result.Add(object);
        }
        if (object == m_start) {
            m_start = nullptr;
        }
        return Visit_Continue;
    }
    if (!Hits(*object)) {
        return Visit_Continue;
    }
    m_result.Clear();
    m_result.Add(object);
    return Visit_Stop;
}

std::vector<CVideoSource*> FindClipsAt(CTimeObject& master, const O2DDblPoint& point, CTPos position) {
    struct Finder : CVisitor {
        Finder(const O2DDblPoint& point, CTPos position) : point(point), position(position) {}
        Visit_Result VisitDrawSource(CDrawSource*) override { return Visit_SkipChildren; }
        Visit_Result VisitVideoSource(CVideoSource* clip) override {
            const VideoObjectGeometry geometry = VideoObjectGeometry::At(*clip, position);
            if (IsAt(geometry, point)) {
                // On a track, the clip that begins last lies on top.
                const auto below = std::ranges::find_if(clips, [=](const CVideoSource* other) {
                    return other->GetParent() == clip->GetParent() &&
                           other->GetRangeInParent().GetLeft() <= clip->GetRangeInParent().GetLeft();
                });
                clips.insert(below, clip);
            }
            return Visit_SkipChildren;
        }
        const O2DDblPoint point;
        const CTPos position;
        std::vector<CVideoSource*> clips;
    } finder(point, position);
    finder.Traverse(&master);
    std::vector<CVideoSource*>& clips = finder.clips;
    const auto opaque = std::ranges::find_if(
        clips, [=](const CVideoSource* clip) { return VideoObjectGeometry::At(*clip, position).IsOpaque(); });
    if (opaque != clips.end()) {
        clips.erase(std::next(opaque), clips.end());
    }
    return clips;
}
