#pragma once

// Controls with which a colour is chosen.

#include "platform/windows/Wnd.h"

#include <optional>

// Is dragged to any pixel of the screen, or clicked before the pixel is. Its parent gets EN_SETFOCUS when it is taken,
// EN_CHANGE on the way, EN_KILLFOCUS when it is back, and then a plain command if it has another colour.
class CEyedropperCtrl : public CWnd {
public:
    static CSize GetPreferredSize();
    bool Create(const CRect& rect, CWnd* parent, UINT id);
    COLORREF GetColour() const { return m_colour; }
    bool PreTranslateMessage(MSG* message) override;

private:
    void OnPaint();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnCaptureChanged(CWnd* window);
    DECLARE_MESSAGE_MAP()

    void Notify(WORD code) const;

    COLORREF m_colour = 0;
    HWND m_focusBefore = nullptr;
    bool m_picking = false;
    bool m_picked = false; // since the button went down
    bool m_ends = false;   // when the button comes up, whatever has been picked
};

// Shows a colour, with an eyedropper beside it; a click asks for another. Its parent gets CN_COLOUR_CHANGED, and
// hears when the eyedropper is taken and back.
class CColourRect : public CWnd {
public:
    bool Create(DWORD style, const CRect& rect, CWnd* parent, UINT id);
    COLORREF GetColour() const { return m_colour; }
    void SetColour(COLORREF colour);

protected:
    virtual std::optional<COLORREF> PickColour(); // with the dialog for any colour

private:
    void OnPaint();
    void OnSize(UINT type, int width, int height);
    void OnEnable(bool enabled);
    void OnLButtonDown(UINT, CPoint) { AskForColour(); }
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnFocus(CWnd*) { Invalidate(false); }
    void OnEyedropperTaken();
    void OnEyedropperBack();
    void OnHovered();
    void OnPicked();
    DECLARE_MESSAGE_MAP()

    void AskForColour();

    CEyedropperCtrl m_eyedropper;
    COLORREF m_colour = 0;
};
