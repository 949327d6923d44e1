#include "app/preview/ObjectTools.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/preview/DrawObjectFinder.h"
#include "app/preview/VideoObjectGeometry.h"
#include "platform/base/Resources.h"

using namespace Timeline;

namespace {

constexpr UINT SelectText = 796;
constexpr Resources::Text Texts[] = {{SelectText, u"Select"}};
const Resources::Add addTexts(Texts);

CVideoMaster& GetMaster() {
    return *GetOpenDocument()->GetTimeline()->GetVideoMaster();
}

CDrawObject* FindText(const CToolOwner& window, const O2DDblPoint& point, const CDrawSource* title = nullptr,
                      const CDrawObject* selected = nullptr) {
    DrawObjectSelection found;
    CDrawObjectFinder(window.GetDeviceToProject(false).ApplyTo(point), GetOpenDocument()->GetCaret(), found, title,
                      window.GetDeviceToProject(true).ApplyTo(point), selected)
        .Traverse(&GetMaster());
    return found.GetSingle();
}

std::vector<CVideoSource*> FindClips(const CToolOwner& window, const O2DDblPoint& point) {
    return FindClipsAt(GetMaster(), window.GetDeviceToProject(false).ApplyTo(point), GetOpenDocument()->GetCaret());
}

void Select(CDrawObject& text) {
    SelectAndNotify(std::make_unique<DrawObjectSelection>(text));
}
void Select(CSource& clip) {
    SelectAndNotify(std::make_unique<SourceSelection>(clip));
}

double GetArea(const CVideoSource& clip) {
    const O2DDblQuad outline = VideoObjectGeometry::AtCaret(clip).GetOutline();
    return Distance(outline.GetVertex(0), outline.GetVertex(1)) * Distance(outline.GetVertex(1), outline.GetVertex(2));
}

} // namespace

// --- Selecting -------------------------------------------------------------------------------------------------------
UINT CSelectDrawObjectTool::GetTooltipId() const {
    return SelectText;
}

void CSelectDrawObjectTool::OnLButtonDown(UINT flags, CPoint point) {
    Tool::OnLButtonDown(flags, point);
    if (m_owner->IsOverlaySuspended()) { // the picture is not that of the caret
        return;
    }
    if (CDrawObject* const text = FindText(*m_owner, point, m_title)) {
        Select(*text);
    } else if (const std::vector<CVideoSource*> clips = FindClips(*m_owner, point); !clips.empty()) {
        Select(*clips.front());
    }
}

// --- With handles ----------------------------------------------------------------------------------------------------
void CObjectTool::OnLButtonDown(UINT flags, CPoint point) {
    if (m_owner->IsOverlaySuspended() || m_presses++ > 0) {
        return;
    }
    CMotionTool::OnLButtonDown(flags, point);
    if (GetQuad().IsHoldingBody() && IsCoveredAt(point)) {
        CMotionTool::CancelDrag();
    }
    if (!IsDragging()) {
        SelectAt(point);
    }
}

void CObjectTool::OnLButtonUp(UINT flags, CPoint point) {
    const bool wasHeld = std::exchange(m_presses, 0) == 2 && IsDragging();
    CMotionTool::OnLButtonUp(flags, point);
    if (wasHeld && !GetQuad().HasMoved() && !OnClickInPlace(flags, point)) {
        SelectAt(point);
    }
}

void CObjectTool::CancelDrag() {
    m_presses = 0;
    CMotionTool::CancelDrag();
}

void CDrawObjectTool::SelectAt(CPoint point) {
    CDrawSource* const title = m_object.GetDrawSource();
    CDrawObject* const text = FindText(*m_owner, point, title, &m_object);
    if (text && text != &m_object) {
        Select(*text);
    } else if (!text && title) {
        Select(*title);
    }
}

// A small picture over a large one can be taken at once; what lies under a larger one can still be moved.
bool CClipTool::IsCoveredAt(CPoint point) const {
    const std::vector<CVideoSource*> clips = FindClips(*m_owner, point);
    return FindText(*m_owner, point) || (!clips.empty() && GetArea(*clips.front()) < 0.99 * GetArea(m_clip));
}

void CClipTool::SelectAt(CPoint point) {
    if (CDrawObject* const text = FindText(*m_owner, point)) {
        return Select(*text);
    }
    const std::vector<CVideoSource*> clips = FindClips(*m_owner, point);
    auto next = IsCoveredAt(point) ? clips.end() : std::ranges::find(clips, &m_clip);
    if (next == clips.end() || ++next == clips.end()) {
        next = clips.begin();
    }
    if (next != clips.end() && *next != &m_clip) {
        Select(**next);
    }
}
