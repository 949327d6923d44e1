#include "platform/uikit/Box.h"

#include "platform/uikit/BoxWnd.h"
#include "platform/windows/DC.h"

namespace OUI {

Box::~Box() {
    ReleaseCapture();
    DeleteChildren(); // they still find their window
    if (m_window) {
        m_window->m_root = nullptr;
    }
}

bool Box::Create(Box* parent) {
    parent->AddChild(this);
    return true;
}

BoxWnd* Box::GetWnd() const {
    return Top()->m_window;
}

CPoint Box::GetParentOffset() const {
    return GetParent() ? m_rect.TopLeft() + GetParent()->m_childOffset : m_rect.TopLeft();
}

CPoint Box::GetAncestorOffset(const Box* ancestor) const {
    CPoint offset;
    for (const Box* box = this; box && box != ancestor; box = box->GetParent()) {
        offset = offset + box->GetParentOffset();
    }
    return offset;
}

CPoint Box::LocalToAncestor(CPoint point, const Box* ancestor) const {
    return point + GetAncestorOffset(ancestor);
}
CPoint Box::AncestorToLocal(CPoint point, const Box* ancestor) const {
    return point + -GetAncestorOffset(ancestor);
}
CPoint Box::LocalToDescendant(CPoint point, const Box& descendant) const {
    return descendant.AncestorToLocal(point, this);
}
CPoint Box::LocalToScreen(CPoint point) const {
    point = LocalToAncestor(point);
    if (const BoxWnd* window = GetWnd()) {
        window->ClientToScreen(&point);
    }
    return point;
}
CRect Box::GetRectAsAncestor(const Box* ancestor) const {
    return GetLocalRect() + GetAncestorOffset(ancestor);
}

CRect Box::GetVisibleRect() const {
    CRect visible = GetRectAsAncestor();
    for (const Box* box = GetParent(); box; box = box->GetParent()) {
        visible = visible & box->GetRectAsAncestor();
    }
    return visible;
}

void Box::InvalidateRect(const CRect& rect) const {
    if (BoxWnd* window = GetWnd(); window && window->m_hWnd) {
        const CRect visible = (rect + GetAncestorOffset()) & GetVisibleRect();
        if (!visible.IsRectEmpty()) {
            window->InvalidateRect(&visible, false);
        }
    }
}

CDC* Box::GetDC() const {
    const BoxWnd* window = GetWnd();
    if (!window || !window->m_hWnd) {
        return nullptr;
    }
    auto* dc = new CClientDC(window);
    dc->IntersectClipRect(GetVisibleRect());
    dc->SetViewportOrg(dc->GetViewportOrg() + GetAncestorOffset());
    return dc;
}
void Box::ReleaseDC(CDC* dc) const {
    delete dc;
}

void Box::SetCapture() {
    if (BoxWnd* window = GetWnd()) {
        window->SetBoxCapture(this);
    }
}
void Box::ReleaseCapture() {
    if (IsCaptured()) {
        GetWnd()->SetBoxCapture(nullptr);
    }
}
bool Box::IsCaptured() const {
    const BoxWnd* window = GetWnd();
    return window && window->m_capture.lock().get() == this;
}

void Box::SetFocus() {
    Box* box = this;
    while (box && !box->CanHaveFocus()) {
        box = box->GetParent();
    }
    if (BoxWnd* window = GetWnd()) {
        window->SetBoxFocus(box);
    }
}
bool Box::HasFocus() const {
    const BoxWnd* window = GetWnd();
    return window && window->m_focus.lock().get() == this && CWnd::GetFocus() == window;
}

void Box::Draw(CDC& dc) {
    const CRect place = GetLocalRect() + GetParentOffset();
    if (place.IsRectEmpty() || !dc.RectVisible(&place)) {
        return;
    }
    const CClipRectRgn clip(dc);
    const CPoint origin = dc.GetViewportOrg();
    dc.SetViewportOrg(origin + GetParentOffset());
    dc.IntersectClipRect(GetLocalRect());
    OnDraw(dc);
    dc.SetViewportOrg(origin);
    dc.SelectClipRgn(&clip);
}

void Box::OnCommand(int id) {
    if (GetParent()) {
        GetParent()->OnCommand(id);
    }
}

bool Box::OnWMCommand(UINT id) {
    for (Box* child = GetChild(); child; child = child->GetRightSibling()) {
        if (child->OnWMCommand(id)) {
            return true;
        }
    }
    return false;
}

HCURSOR Box::GetCursorAndHint(CPoint, CString& hint) {
    hint.Empty();
    return nullptr;
}

Box* Box::HitTest(CPoint point) {
    for (Box* child = GetChild() ? GetChild()->Rightmost() : nullptr; child; child = child->GetLeftSibling()) {
        const CPoint inside = point + -child->GetParentOffset();
        if (child->GetLocalRect().PtInRect(inside)) {
            if (Box* hit = child->HitTest(inside)) {
                return hit;
            }
        }
    }
    return this;
}

void Box::OnDraw(CDC& dc) {
    for (Box* child = GetChild(); child; child = child->GetRightSibling()) {
        child->Draw(dc);
    }
}

std::weak_ptr<Box> Box::GetWeak() {
    if (!m_alive) {
        m_alive.reset(this, [](Box*) {});
    }
    return m_alive;
}

} // namespace OUI
