#pragma once

// The status bar: panes side by side along the bottom of a frame. The one with the number 0 shows the bar's text.

#include "platform/uikit/ControlBar.h"

#include <span>
#include <vector>

inline constexpr UINT SBPS_STRETCH = 0x08000000;
inline constexpr UINT SB_SETMINHEIGHT = 0x0408; // wParam: the least height of the panes

class OUIStatusBar : public OUIControlBar {
    DECLARE_DYNAMIC(OUIStatusBar)
public:
    bool Create(CFrameWnd* frame, DWORD style = WS_CHILD | WS_VISIBLE, UINT id = AFX_IDW_STATUS_BAR);

    void SetIndicators(std::span<const UINT> ids);
    void SetPaneInfo(int index, UINT id, UINT style, int width);
    int GetPaneCount() const { return static_cast<int>(m_panes.size()); }
    int CommandToIndex(UINT id) const; // -1: none
    CString GetPaneText(int index) const { return m_panes.at(static_cast<std::size_t>(index)).text; }
    void SetPaneText(int index, const CString& text);
    CRect GetPaneRect(int index) const;

    CSize GetFixedSize() const override;
    void TakeSpace(CRect& free, bool move) override;

protected:
    virtual void DrawPane(CDC& dc, int index, CRect rect) const;
    void OnPaint();
    void OnSize(UINT type, int width, int height);
    LRESULT OnSetText(WPARAM, LPARAM text);
    LRESULT OnSetMinHeight(WPARAM height, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    struct Pane {
        UINT id = 0;
        UINT style = 0;
        int width = 0;
        CString text;
    };
    std::vector<Pane> m_panes;
    int m_height = 0;
};

// Keeps other windows over its panes, and can show how far a task has come.
class OUICustomStatusBar : public OUIStatusBar {
    DECLARE_DYNAMIC(OUICustomStatusBar)
public:
    void RegisterWndToPane(int index, CWnd* window); // null: none any more
    void ResizeAllRegWnd();                          // after panes or windows have changed

    // In the text pane, before its text.
    void StartProgress(const CString& text, int minimum, int maximum);
    void SetProgress(int position);
    void EndProgress();

protected:
    void DrawPane(CDC& dc, int index, CRect rect) const override;
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    struct Registered {
        int pane;
        CWnd* window;
    };
    std::vector<Registered> m_windows;
    bool m_progress = false;
    CString m_progressText;
    int m_minimum = 0;
    int m_maximum = 100;
    int m_position = 0;
};
