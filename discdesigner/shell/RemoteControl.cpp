#include "discdesigner/shell/RemoteControl.h"

#include "discdesigner/shell/Ids.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/Picture.h"

#include <cmath>

namespace {

// In its picture.
constexpr CPoint Middle{100, 120}; // of the ring
constexpr int Ring = 72, Centre = 28;
constexpr CRect MenuKey{-38, 104, 38, 132}; // from the middle

} // namespace

BEGIN_MESSAGE_MAP(RemoteControl, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONDBLCLK, OnLButtonDown)
ON_MESSAGE(WM_SETCURSOR, OnSetCursor)
END_MESSAGE_MAP()

bool RemoteControl::Create(CWnd* parent, UINT id) {
    return CWnd::Create(nullptr, u"", WS_CHILD, CRect(), parent, id);
}

CRect RemoteControl::GetPlace() const {
    const PixelView picture = LoadPicture(Resources::Picture::Png, IDB_REMOTE_CONTROL)->GetPixels();
    CRect client;
    GetClientRect(&client);
    const CSize size(picture.width, picture.height);
    return {client.CenterPoint() - CSize(size.cx / 2, size.cy / 2), size};
}

std::optional<RemoteKey> RemoteControl::HitTest(CPoint point) const {
    const CPoint from = point + -GetPlace().TopLeft() + -Middle;
    const double distance = std::hypot(from.x, from.y);
    if (distance <= Centre) {
        return RemoteKey::Enter;
    }
    if (distance <= Ring) {
        return std::abs(from.x) > std::abs(from.y) ? (from.x < 0 ? RemoteKey::Left : RemoteKey::Right)
                                                   : (from.y < 0 ? RemoteKey::Up : RemoteKey::Down);
    }
    return MenuKey.PtInRect(from) ? std::optional(RemoteKey::Menu) : std::nullopt;
}

void RemoteControl::OnLButtonDown(UINT, CPoint point) {
    if (const std::optional<RemoteKey> key = HitTest(point)) {
        onKey(*key);
    }
}

bool RemoteControl::OnSetCursor(CWnd*, UINT, UINT) {
    CPoint pointer = GetCursorPos();
    ScreenToClient(&pointer);
    SetCursor(LoadCursorW(HitTest(pointer) ? IDC_HAND : IDC_ARROW));
    return true;
}

void RemoteControl::OnPaint() {
    CPaintDC window(this);
    CRect client;
    GetClientRect(&client);
    OUIMemoryDC dc(window, client);
    dc.FillSolidRect(&client, GetSysColor(COLOR_BTNFACE));
    dc.DrawPixels(LoadPicture(Resources::Picture::Png, IDB_REMOTE_CONTROL)->GetPixels(), GetPlace());
}
