#pragma once

// What tool bars and the status bar have in common: a size of their own, and a frame that makes room for them.

#include "platform/windows/FrameWnd.h"

// The sides of a frame.
inline constexpr DWORD CBRS_ALIGN_LEFT = 0x1000;
inline constexpr DWORD CBRS_ALIGN_TOP = 0x2000;
inline constexpr DWORD CBRS_ALIGN_RIGHT = 0x4000;
inline constexpr DWORD CBRS_ALIGN_BOTTOM = 0x8000;
inline constexpr DWORD CBRS_ALIGN_ANY = 0xF000;

class OUIControlBar : public CWnd {
    DECLARE_DYNAMIC(OUIControlBar)
public:
    virtual CSize GetFixedSize() const = 0;
    void ShowControlBar(bool show);            // and lays the frame out again
    bool IsShown() const { return m_isShown; } // as the user wants it
    // Brings the bar's buttons up to date.
    virtual void OnIdleUpdateCmdUI(bool /*disableWithoutHandler*/) {}

protected:
    // Where its commands go, also while the bar is in another window.
    CFrameWnd* GetFrame() const { return m_frame; }
    void SetFrame(CFrameWnd* frame) { m_frame = frame; }
    void FrameLayout(); // after its size has changed

    LRESULT OnIdleUpdate(WPARAM disable, LPARAM);
    bool OnEraseBkgnd(CDC*) { return true; }
    DECLARE_MESSAGE_MAP()

private:
    CFrameWnd* m_frame = nullptr;
    bool m_isShown = true;
};
