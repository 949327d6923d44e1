#pragma once

// Tool bars: rows of buttons for commands. A button finds its state, text and tip by its command.

#include "platform/uikit/ControlBar.h"

#include <memory>
#include <span>
#include <vector>

class OUIBitmapManager;
class OUIToolBar;

class OUIToolBarButton : public CObject {
    DECLARE_DYNCREATE(OUIToolBarButton)
public:
    enum Style : DWORD {
        Separator = 0x1,
        DropDown = 0x100, // an arrow beside the picture
        Text = 0x400,     // its caption beside the picture
        Button = 0x800,
        Pressed = 0x20000, // shown as checked
        Hidden = 0x80000,
        Disabled = 0x100000
    };

    void Init(DWORD style, OUIToolBar* bar, UINT command, const CString& caption = {});
    UINT GetCommand() const { return m_command; }
    void SetCommand(UINT command);
    OUIToolBar* GetToolBar() const { return m_bar; }

    bool IsHidden() const { return m_style & Hidden; }
    bool IsDisabled() const { return m_style & Disabled; }
    bool IsSeparator() const { return m_style & Separator; }
    bool ShowsText() const { return m_style & Text; }
    void SetStyleBit(Style bit, bool on); // repaints; after hiding or showing the bar has to be measured again

    const CRect& GetItemRect() const { return m_rect; } // in the bar
    CSize GetSize() const;
    void Draw(CDC& dc, bool hot, bool down) const;
    virtual void DrawImage(CDC& dc, int x, int y) const; // of the bar's bitmap size
    // The notification that a press at this point sends with the command: 0, or 1 for an arrow that is a part of its
    // own.
    virtual int GetPart(CPoint) const { return 0; }

protected:
    static constexpr int ArrowWidth = 11;

private:
    friend class OUIToolBar;

    DWORD m_style = Button;
    UINT m_command = 0;
    CString m_caption;
    OUIToolBar* m_bar = nullptr;
    CRect m_rect;
};

// The arrow opens something else, such as a list of steps to undo.
class OUITwoPartButton : public OUIToolBarButton {
    DECLARE_DYNCREATE(OUITwoPartButton)
public:
    static constexpr int Arrow = 1; // the notification of that part
    int GetPart(CPoint point) const override { return point.x >= GetItemRect().right - ArrowWidth ? Arrow : 0; }
};

// Buttons that are more than a picture.
struct OUIBtnMapEntry {
    const CRuntimeClass* buttonClass; // null: a plain one
    UINT command;
    DWORD style;
    UINT caption = 0; // the number of its text; 0: the command's tip
};

class OUIToolBar : public OUIControlBar {
    DECLARE_DYNAMIC(OUIToolBar)
public:
    // In the frame until it is docked or given to another window.
    bool Create(CFrameWnd* frame, UINT id, const OUIBitmapManager* pictures);
    UINT GetId() const { return m_id; } // also when its window is gone
    const OUIBitmapManager& GetBitmapManager() const { return *m_pictures; }

    void AddButton(int index, std::unique_ptr<OUIToolBarButton> button); // -1: at the end
    int GetButtonCount() const { return static_cast<int>(m_buttons.size()); }
    OUIToolBarButton* GetButton(int index) const { return m_buttons[static_cast<std::size_t>(index)].get(); }
    OUIToolBarButton* FindButton(UINT command) const; // or null
    UINT HitTest(CPoint point) const;                 // the command there, or 0
    void Measure();                                   // after buttons were added, removed, shown or hidden

    CSize GetFixedSize() const override { return m_size; }
    void SetDocked(bool docked, bool vertical); // docked ones have a handle to drag them by
    void OnIdleUpdateCmdUI(bool disableWithoutHandler) override;

protected:
    void OnPaint();
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnCaptureChanged(CWnd* window);

    DECLARE_MESSAGE_MAP()

private:
    OUIToolBarButton* At(CPoint point) const;
    void SetHot(OUIToolBarButton* button);
    void ShowOutline(const CRect& screen); // empty: none

    UINT m_id = 0;
    const OUIBitmapManager* m_pictures = nullptr;
    std::vector<std::unique_ptr<OUIToolBarButton>> m_buttons;
    OUIToolBarButton* m_hot = nullptr;
    OUIToolBarButton* m_down = nullptr;
    int m_downPart = 0;
    bool m_docked = false;
    bool m_vertical = false;
    bool m_dragging = false;
    CPoint m_grip;   // where the handle was taken
    CRect m_outline; // where it would float
    CSize m_size;
};
