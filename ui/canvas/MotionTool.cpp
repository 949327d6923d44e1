#include "ui/canvas/MotionTool.h"

#include "platform/base/Resources.h"
#include "platform/windows/Input.h"

namespace {

constexpr UINT TransformText = 348;
constexpr Resources::Text Texts[] = {{TransformText, u"Transform"}};
const Resources::Add addTexts(Texts);

} // namespace

CMotionTool::CMotionTool(CMotionToolClient& client) : m_client(client) {
    m_quad.SetDistanceForRotate(30);
}

UINT CMotionTool::GetTooltipId() const {
    return TransformText;
}

void CMotionTool::SetQuad(const O2DDblQuad& outline, const O2DDblPoint& centre) {
    m_quad.SetPoints(outline, centre);
    InvalidateFeedback();
}

void CMotionTool::ClearQuad() {
    m_quad.Clear();
    InvalidateFeedback();
}

void CMotionTool::OnLButtonDown(UINT flags, CPoint point) {
    Tool::OnLButtonDown(flags, point);
    if (!m_owner->IsOverlaySuspended()) { // handles that are not seen cannot be taken
        m_quad.OnLButtonDown(ToWindow(), point, flags);
        OnSetCursor();
    }
}

void CMotionTool::OnMouseMove(UINT flags, CPoint point) {
    Tool::OnMouseMove(flags, point);
    m_quad.OnMouseMove(ToWindow(), point, flags);
    if (IsDragging()) {
        InvalidateFeedback();
    }
    OnSetCursor();
}

void CMotionTool::OnKeyChange() {
    m_quad.OnKeyChange(ToWindow(),
                       (GetKeyState(VK_SHIFT) < 0 ? MK_SHIFT : 0) | (GetKeyState(VK_CONTROL) < 0 ? MK_CONTROL : 0));
    if (IsDragging()) {
        InvalidateFeedback();
        OnSetCursor();
    }
}

void CMotionTool::OnLButtonUp(UINT flags, CPoint point) {
    if (!IsDragging()) {
        return;
    }
    m_quad.OnMouseMove(ToWindow(), point, flags);
    m_quad.OnLButtonUp();
    if (m_quad.HasMoved()) {
        m_client.ApplyCanvasTransform(m_quad.GetPlanarTransform(), m_quad.GetCentre());
    }
}

void CMotionTool::CancelDrag() {
    if (IsDragging()) {
        m_quad.OnDragCancel();
        InvalidateFeedback();
    }
}

void CMotionTool::DrawFeedback(CDC* dc) {
    CRect client;
    m_owner->GetWnd()->GetClientRect(&client);
    m_quad.SetWindowRect(client);
    m_quad.Draw(*dc, ToWindow());
}

bool CMotionTool::OnSetCursor() {
    SetCursor(m_owner->IsOverlaySuspended() ? LoadCursorW(IDC_ARROW) : m_quad.GetCursor(ToWindow()));
    return true;
}
