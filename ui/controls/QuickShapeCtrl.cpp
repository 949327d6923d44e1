#include "ui/controls/QuickShapeCtrl.h"

#include "engine/foundation/PictureUtilities.h"
#include "platform/base/Resources.h"
#include "platform/drawing/RenderContext.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "ui/program/Program.h"

using namespace OrvanGDI;

namespace {

constexpr UINT Text_DoubleClickToReset = 535;
constexpr Resources::Text Texts[] = {{Text_DoubleClickToReset, u" (double-click to reset)"}};
const Resources::Add addTexts(Texts);

constexpr int TrackInset = 5, ShapeInset = 10, HandleSize = 9;

} // namespace

BEGIN_MESSAGE_MAP(CQuickShapeCtrl, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_LBUTTONDBLCLK, OnLButtonDblClk)
END_MESSAGE_MAP()

bool CQuickShapeCtrl::Create(CWnd* parent, UINT id) {
    return CWnd::Create(AfxRegisterWndClass(CS_DBLCLKS), u"", WS_CHILD | WS_VISIBLE, CRect(), parent, id);
}

void CQuickShapeCtrl::SetShape(const O2DQuickShape* shape, double scaleX, double scaleY, double frameShape) {
    m_shape = shape ? std::optional(*shape) : std::nullopt;
    m_scaleX = scaleX;
    m_scaleY = scaleY;
    m_frameShape = frameShape;
    m_current = -1;
    if (m_hWnd) {
        Invalidate(false);
    }
}

// --- Places ----------------------------------------------------------------------------------------------------------
std::pair<CPoint, CPoint> CQuickShapeCtrl::GetTrack(int parameter) const {
    CRect along;
    GetClientRect(&along);
    CRect across = along;
    along.DeflateRect(ShapeInset, ShapeInset);
    across.DeflateRect(TrackInset, TrackInset);
    const O2DQuickShapeParam::Edge edge = m_shape->GetParameter(parameter).GetEdge();
    if (edge == O2DQuickShapeParam::Left || edge == O2DQuickShapeParam::Right) {
        const int x = edge == O2DQuickShapeParam::Left ? across.left : across.right;
        return {{x, along.top}, {x, along.bottom}};
    }
    const int y = edge == O2DQuickShapeParam::Top ? across.top : across.bottom;
    return {{along.left, y}, {along.right, y}};
}

CRect CQuickShapeCtrl::GetHandle(int parameter) const {
    const O2DQuickShapeParam& value = m_shape->GetParameter(parameter);
    const double part = static_cast<double>(value.GetValue() - value.GetMin()) / (value.GetMax() - value.GetMin());
    const auto [from, to] = GetTrack(parameter);
    const CPoint middle(O2DDblPoint(from) + (O2DDblPoint(to) - from) * part);
    return {middle - CSize(HandleSize / 2, HandleSize / 2), CSize(HandleSize, HandleSize)};
}

O2DPolyCurve CQuickShapeCtrl::GetOutline() const {
    CRect room;
    GetClientRect(&room);
    room.DeflateRect(ShapeInset, ShapeInset);
    O2DDblRect frame;
    if (!m_shape || room.IsRectEmpty() || !OrvanAV::GetMovieRect(m_frameShape, O2DDblRect(room), frame)) {
        return {};
    }
    const O2DLtTranslate toMiddle(frame.CenterPoint());
    O2DPolyCurve outline = m_shape->GetOutline(frame);
    outline.Transform(toMiddle.GetInverse() + O2DLtScale(m_scaleX, m_scaleY) + toMiddle);
    return outline;
}

void CQuickShapeCtrl::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    CScreenRC picture;
    picture.SetRect(client);
    picture.Update([this](CRenderContext& context) {
        const CGDIBrush white(CFillSolid(RGB(255, 255, 255)));
        const CBrushSession session(context, white);
        for (int i = 0; i < GetHandleCount(); ++i) {
            const auto [from, to] = GetTrack(i);
            context.Rectangle(CRect(from, to + CSize(1, 1)));
            context.Rectangle(GetHandle(i));
        }
        context.DrawOutline(GetOutline());
    });
    picture.UpdateDC(dc);
}

// --- The user --------------------------------------------------------------------------------------------------------
void CQuickShapeCtrl::Hover(const CPoint& point) {
    const int before = std::exchange(m_current, -1);
    for (int i = 0; i < GetHandleCount() && m_current < 0; ++i) {
        m_current = GetHandle(i).PtInRect(point) ? i : -1;
    }
    if (m_current >= 0 || before >= 0) {
        ShowHint();
    }
}

void CQuickShapeCtrl::ShowHint() const {
    CString hint;
    if (m_current >= 0) {
        hint = m_shape->GetParameter(m_current).GetName();
        hint += GetCapture() == this ? CString() : LoadResourceString(Text_DoubleClickToReset);
    }
    ShowStatusMessage(hint, 0);
    SetCursor(LoadCursorW(m_current >= 0 ? IDC_CROSS : IDC_ARROW));
}

void CQuickShapeCtrl::SetValue(int value) {
    O2DQuickShapeParam parameter = m_shape->GetParameter(m_current);
    parameter.SetValue(value);
    m_shape->SetParameter(m_current, parameter);
    Invalidate(false);
}

void CQuickShapeCtrl::Notify() const {
    GetParent()->SendMessage(WM_COMMAND, MakeLong(GetDlgCtrlID(), 0), reinterpret_cast<LPARAM>(m_hWnd));
}

void CQuickShapeCtrl::OnLButtonDown(UINT, CPoint point) {
    Hover(point);
    if (m_current >= 0) {
        m_before = m_shape->GetParameter(m_current).GetValue();
        SetCapture();
        ShowHint();
    }
}

void CQuickShapeCtrl::OnMouseMove(UINT, CPoint point) {
    if (GetCapture() != this || m_current < 0) {
        TrackMouseLeave();
        return Hover(point);
    }
    const auto [from, to] = GetTrack(m_current);
    const bool across = from.y == to.y;
    const double length = std::max(across ? to.x - from.x : to.y - from.y, 1);
    const double part = (across ? point.x - from.x : point.y - from.y) / length;
    const O2DQuickShapeParam& parameter = m_shape->GetParameter(m_current);
    SetValue(RoundToInt(parameter.GetMin() + part * (parameter.GetMax() - parameter.GetMin())));
    ShowHint();
}

void CQuickShapeCtrl::OnMouseLeave() {
    if (GetCapture() != this) {
        Hover({-1, -1});
    }
}

// The first click of a double click changes nothing, and is no undo step.
void CQuickShapeCtrl::OnLButtonUp(UINT, CPoint point) {
    if (GetCapture() == this) {
        ReleaseCapture();
        const bool changed = m_current >= 0 && m_shape->GetParameter(m_current).GetValue() != m_before;
        Hover(point);
        if (changed) {
            Notify();
        }
    }
}

void CQuickShapeCtrl::OnLButtonDblClk(UINT, CPoint point) {
    Hover(point);
    if (m_current >= 0) {
        const O2DQuickShape& usual = *O2DQuickShapesLibrary::Instance().GetQuickShape(m_shape->GetType());
        SetValue(usual.GetParameter(m_current).GetValue());
        Notify();
    }
}
