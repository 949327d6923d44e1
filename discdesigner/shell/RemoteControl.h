#pragma once

#include "discdesigner/design/MenuPlayer.h"
#include "platform/windows/Wnd.h"

#include <functional>
#include <optional>

// The remote control of a disc player, to try the menu with: a ring with four arrows around "OK", and a button that
// goes back to the menu.
class RemoteControl : public CWnd {
public:
    bool Create(CWnd* parent, UINT id);
    std::function<void(RemoteKey)> onKey;

protected:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnSize(UINT, int, int) { Invalidate(false); }
    void OnLButtonDown(UINT, CPoint point);
    bool OnSetCursor(CWnd*, UINT, UINT);
    DECLARE_MESSAGE_MAP()

private:
    CRect GetPlace() const; // of its picture
    std::optional<RemoteKey> HitTest(CPoint point) const;
};
