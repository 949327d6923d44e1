#pragma once

// Buttons without a window of their own: flat, until the pointer is over them. They live in a bar, in a window or in a
// box, whose owner gives them the mouse, in the coordinates of their rectangle.

#include "platform/windows/Wnd.h"

#include <optional>
#include <utility>

class OUIHotButtonBase;

class OUIHotButtonNotify {
public:
    static constexpr int Clicked = 0;
    virtual void OnHotButton(OUIHotButtonBase& button, int code) = 0;

protected:
    ~OUIHotButtonNotify() = default;
};

class OUIHotButtonBase {
public:
    enum Style : UINT { Toggle = 0x01 }; // a click changes whether it is checked

    explicit OUIHotButtonBase(UINT style = 0) : m_style(style) {}
    virtual ~OUIHotButtonBase() = default;

    virtual UINT GetId() const = 0;
    virtual void Invalidate() = 0; // repaint it, wherever it lives
    virtual void OnClick() = 0;

    void SetTooltips(const CString& text) { m_tips = text; } // "prompt\ntip"
    CString GetStatusHint() const;
    CString GetTooltip() const;
    virtual void SetText(const CString& text); // beside the image; empty at first
    virtual CString GetText() const { return m_text; }

    void SetCheck(int check); // 0, 1, or 2: in between
    int GetCheck() const { return m_check; }
    bool IsChecked() const { return m_check == 1; }
    void Enable(bool enable);
    virtual bool IsEnabled() const { return m_enabled; }
    void SetHidden(bool hidden) { m_hidden = hidden; }
    bool IsHidden() const { return m_hidden; }

    // Shows that the pointer is over it by an edge of these colours only.
    void SetColours(COLORREF light, COLORREF dark);
    void SetImageSize(const CSize& size) { m_imageSize = size; }
    void SetImageBorder(int cx, int cy) { m_border = {cx, cy}; } // 0, 0: no edge either
    CSize GetBestSize() const;
    virtual void SetRect(const CRect& rect) { m_rect = rect; }
    const CRect& GetRect() const { return m_rect; }

    // True when the button acted.
    bool OnLButtonDown(UINT keys, CPoint point);
    bool OnMouseMove(UINT keys, CPoint point);
    bool OnLButtonUp(UINT keys, CPoint point);
    void OnMouseLeave();

    virtual void Draw(CDC& dc);
    virtual void DrawBackground(CDC&) {}
    virtual void DrawImage(CDC&, int /*x*/, int /*y*/) {} // at its top left corner
    virtual void DrawTextW(CDC& dc, CRect rect);

protected:
    bool IsHot() const { return m_hot; } // the pointer is over it
    int GetImageOpacity() const;         // that shows the state

private:
    void SetState(bool pressed, bool hot);

    const UINT m_style;
    CString m_tips;
    CString m_text;
    CRect m_rect;
    CSize m_imageSize;
    CSize m_border{3, 3};
    std::optional<std::pair<COLORREF, COLORREF>> m_edge; // light, dark
    int m_check = 0;
    bool m_enabled = true;
    bool m_hidden = false;
    bool m_pressed = false;
    bool m_hot = false;
};

// One that lives in a window, to which a click sends its id as a command.
class OUIFakeHotButton : public OUIHotButtonBase {
public:
    using OUIHotButtonBase::OUIHotButtonBase;

    bool Create(const CString& tips, const CRect& rect, CWnd* parent, UINT id);
    void SetNotify(OUIHotButtonNotify* notify) { m_notify = notify; } // hears of clicks as well

    UINT GetId() const override { return m_id; }
    void Invalidate() override;
    void OnClick() override;

protected:
    CWnd* m_parent = nullptr;
    UINT m_id = 0;

private:
    OUIHotButtonNotify* m_notify = nullptr;
};
