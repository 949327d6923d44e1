#pragma once

// Pages that teach the program, and the pane that shows them beside the film. Their links do the steps for the user
// (Interpreter.h). The pages are the HTML files in pages/.

#include "app/docking/Pane.h"
#include "platform/uikit/HotButtonBar.h"
#include "platform/windows/HtmlView.h"
#include "ui/controls/PngHotButton.h"

// The pages, below a row of buttons.
class CHowToCtrl : public CWnd {
public:
    // The pages that the buttons Home and Tasks open. Without a page there is no button Tasks.
    explicit CHowToCtrl(const CString& home, const CString& tasks = {}) : m_home(home), m_tasks(tasks) {}
    bool Create(CWnd* parent, UINT id);

    CHtmlView& GetView() { return m_view; }

protected:
    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnHome() { Show(m_home); }
    void OnTasks() { Show(m_tasks); }
    void OnBack() { m_view.Back(); }
    void OnForward() { m_view.Forward(); }

    DECLARE_MESSAGE_MAP()

private:
    void Show(const CString& page);

    class View final : public CHtmlView {
        void OnLink(const CString& link) override;
    };

    const CString m_home;
    const CString m_tasks;
    OUIHotButtonBar m_bar;
    PngHotButton m_homeButton, m_backButton, m_forwardButton, m_tasksButton;
    View m_view;
};

class HowToPane : public TopLevelPane {
public:
    explicit HowToPane(CFrameWnd* frame);

    int GetIconIndex() const override { return 9; }
    void TakeFocus() override { m_pages.GetView().SetFocus(); }

protected:
    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT type, int width, int height);

    DECLARE_MESSAGE_MAP()

private:
    CHowToCtrl m_pages{u"welcome.htm", u"Tasks.htm"};
};
