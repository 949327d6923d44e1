#pragma once

// The window around a tree of boxes: gives them the mouse, the keys and the wheel, shows their pointers, hints and
// tips, and paints them.

#include "platform/uikit/Box.h"
#include "platform/windows/Wnd.h"

namespace OUI {

class BoxWnd : public CWnd {
public:
    explicit BoxWnd(Box* root = nullptr) { SetRoot(root); }
    ~BoxWnd() override;

    bool Create(CWnd* parent, UINT id);
    void SetRoot(Box* root); // not owned; fills the window
    Box* GetRoot() const { return m_root; }

    void UpdateCursorAndHint(); // when they change although the mouse does not move
    void FakeMouseMove();       // when something else moves under the pointer
    void FakeMouseMove(CPoint point);
    bool OnWMCommand(UINT id) { return m_root && m_root->OnWMCommand(id); }

    bool PreTranslateMessage(MSG* message) override;

protected:
    void PaintBoxes(CDC& dc); // with the interface font, a transparent background and a grey pen

    // Derived classes call these from their own handlers.
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnSize(UINT type, int width, int height);
    void OnDestroy();
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnLButtonDblClk(UINT keys, CPoint point);
    void OnRButtonDown(UINT keys, CPoint point);
    void OnRButtonUp(UINT keys, CPoint point);
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    void OnCaptureChanged(CWnd* window);
    void OnSetFocus(CWnd* before);
    void OnKillFocus(CWnd* next);
    bool OnSetCursor(CWnd* window, UINT hit, UINT message);

    DECLARE_MESSAGE_MAP()

private:
    friend class Box;
    Box* Here(const std::weak_ptr<Box>& box) const; // if it still belongs to this window
    Box* At(CPoint point) const;
    Box* TargetOf(CPoint point) const; // the box that has captured the mouse, else the one at the point
    void SetHot(Box* box);
    void SetBoxCapture(Box* box);
    void SetBoxFocus(Box* box);
    void ShowCursorAndHint(CPoint point);
    void StopHover();
    static void OnHoverTimer(HWND window, UINT message, UINT_PTR id, DWORD time);

    Box* m_root = nullptr;
    std::weak_ptr<Box> m_capture;
    std::weak_ptr<Box> m_focus;
    std::weak_ptr<Box> m_hot; // under the pointer
};

} // namespace OUI
