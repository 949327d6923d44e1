#include "discdesigner/shell/BurnUIStatusBar.h"

#include "discdesigner/shell/Ids.h"
#include "ui/program/Program.h"

namespace {

constexpr UINT BackPane = 15012, ForwardPane = 15013;
constexpr UINT Panes[] = {BackPane, ID_PAGE_INDICATOR, ForwardPane, 0};
constexpr int ButtonsWidth = 48, IndicatorWidth = 100, LeastHeight = 24;
constexpr UINT Commands[] = {ID_FIRST_PAGE, ID_PREVIOUS_PAGE, ID_NEXT_PAGE, ID_LAST_PAGE};

class ButtonUpdate final : public CCmdUI {
public:
    explicit ButtonUpdate(OUIHotButtonBase& button) : m_button(button) { m_nID = button.GetId(); }
    void Enable(bool on) override { m_button.Enable(on); }

private:
    OUIHotButtonBase& m_button;
};

} // namespace

bool BurnUIStatusBar::Create(CFrameWnd* frame) {
    if (!OUICustomStatusBar::Create(frame)) {
        return false;
    }
    SendMessage(SB_SETMINHEIGHT, LeastHeight);
    SetIndicators(Panes);
    SetPaneInfo(0, BackPane, 0, ButtonsWidth);
    SetPaneInfo(1, ID_PAGE_INDICATOR, 0, IndicatorWidth);
    SetPaneInfo(2, ForwardPane, 0, ButtonsWidth);
    m_back.Create(this, BackPane);
    m_forward.Create(this, ForwardPane);
    for (std::size_t i = 0; i < m_buttons.size(); ++i) {
        OUIHotButtonBar& bar = i < 2 ? m_back : m_forward;
        m_buttons[i].Create(Commands[i], Commands[i], Commands[i], &bar);
        m_buttons[i].SetImageBorder(2, 2);
        bar.AddButton(&m_buttons[i]);
        bar.ResizeToContent();
    }
    RegisterWndToPane(0, &m_back);
    RegisterWndToPane(2, &m_forward);
    return true;
}

void BurnUIStatusBar::ShowPlace(const CString& place) {
    SetPaneText(1, place);
}

bool BurnUIStatusBar::OnCommand(WPARAM wParam, LPARAM) {
    return GetFrame()->SendMessage(WM_COMMAND, wParam) != 0;
}

void BurnUIStatusBar::OnIdleUpdateCmdUI(bool) {
    for (PngHotButton& button : m_buttons) {
        ButtonUpdate(button).DoUpdate(GetFrame(), true);
    }
}
