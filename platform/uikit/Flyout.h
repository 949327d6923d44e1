#pragma once

// Small windows that come up beside a control and go when the user clicks elsewhere or presses Escape. One is open at a
// time.

#include "platform/uikit/Broadcast.h"
#include "platform/windows/Wnd.h"

#include <vector>

class OUIFlyout : public CWnd {
public:
    ~OUIFlyout() override;

    // At a point of the screen. An override sets the size, calls this one and makes its controls.
    virtual void Flyout(int x, int y, CWnd* owner);
    // The same, and returns when it has closed.
    void TrackFlyout(int x, int y, CWnd* owner);
    // A window that hides itself is closed. Its owner gets the command 1 then.
    void Close() { ShowWindow(SW_HIDE); }
    static bool CloseOpenOne(); // false: none is open

    bool PreTranslateMessage(MSG* message) override;

protected:
    void SetSize(const CSize& size) { m_size = size; }
    CSize GetSize() const { return m_size; }

    bool OnEraseBkgnd(CDC*) { return true; }
    void OnPaint(); // an empty panel with a frame of one pixel
    void OnShowWindow(bool show, UINT reason);
    void OnDestroy();
    void OnActivateApp(bool active, DWORD);

    DECLARE_MESSAGE_MAP()

private:
    static void OnMessageTaken(const MSG& message);
    bool Contains(HWND window) const;
    void Closed();

    CSize m_size;
    HWND m_openedFor = nullptr;
};

// A list from which the user picks a number of entries: those from the top down to the one that is clicked. Observers
// get the notification `Picked` with the list's command.
class OUIListFlyout : public OUIFlyout, public OUIBroadcast {
public:
    static constexpr int Picked = 0x401;

    void Init(UINT command, const CSize& size, const CString& title);
    void AddText(const CString& text) { m_entries.push_back(text); }
    int GetPickedCount() const { return m_picked; }

    void Flyout(int x, int y, CWnd* owner) override;
    bool PreTranslateMessage(MSG* message) override;

protected:
    void OnPaint();
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);

    DECLARE_MESSAGE_MAP()

private:
    int RowHeight() const;
    int VisibleRows() const;
    void Mark(int count); // and scrolls there
    void Pick();

    UINT m_command = 0;
    CString m_title;
    std::vector<CString> m_entries;
    int m_top = 0;    // the first entry that is shown
    int m_marked = 1; // how many would be picked
    int m_picked = 0;
};

// A slider that opens under the pointer. Its owner gets WM_HSCROLL, with SB_THUMBTRACK while it is dragged and
// SB_THUMBPOSITION at the end.
class OUISliderCtrlFlyout : public OUIFlyout {
public:
    explicit OUISliderCtrlFlyout(int length) : m_length(length) {}

    void SetLength(int length) { m_length = length; }
    void SetRange(int minimum, int maximum);
    CRect GetCreateDim() const;  // its window, at 0, 0
    void SetStart(int position); // before it opens
    void Flyout(int x, int y, CWnd* owner) override;
    int GetPos() const { return m_position; }
    void StartDrag(CPoint screen); // for a button that is already down
    bool PreTranslateMessage(MSG* message) override;

protected:
    void OnPaint();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);

    DECLARE_MESSAGE_MAP()

private:
    void MoveTo(int x);
    void SetPos(int position);
    void Tell(UINT code);

    int m_length;
    int m_minimum = 0;
    int m_maximum = 100;
    int m_position = 0;
    HWND m_listener = nullptr;
};
