#include "app/howto/HowToPane.h"

#include "app/howto/Interpreter.h"
#include "app/howto/Texts.h"
#include "platform/base/Resources.h"
#include "platform/common/AppRegistry.h"
#include "platform/windows/DC.h"
#include "platform/windows/Shell.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/PaneColours.h"
#include "ui/program/Program.h"

namespace {

constexpr int BarHeight = 28; // with 3 around its buttons
constexpr int Margin = 3;

enum : UINT { ForwardId = 100, BackId, HomeId, TasksId, BarId = 200, ViewId = 9999 };

enum Picture : UINT { BackPicture = 124, ForwardPicture, HomePicture, TasksPicture = 42700 };
constexpr Resources::Picture Pictures[] = {
    {Resources::Picture::Png, BackPicture, "app/howto/back.png"},
    {Resources::Picture::Png, ForwardPicture, "app/howto/forward.png"},
    {Resources::Picture::Png, HomePicture, "app/howto/home.png"},
    {Resources::Picture::Png, TasksPicture, "app/howto/tasks.png"},
};
const Resources::Add addPictures(Pictures);

} // namespace

// --- CHowToCtrl ------------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CHowToCtrl, CWnd)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_COMMAND(HomeId, OnHome)
ON_COMMAND(BackId, OnBack)
ON_COMMAND(ForwardId, OnForward)
ON_COMMAND(TasksId, OnTasks)
END_MESSAGE_MAP()

bool CHowToCtrl::Create(CWnd* parent, UINT id) {
    return CWnd::Create(AfxRegisterWndClass(0), u"HowTo", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), parent, id);
}

int CHowToCtrl::OnCreate(CREATESTRUCTW* create) {
    if (CWnd::OnCreate(create) != 0 || !m_view.Create(WS_VISIBLE, CRect(), this, ViewId)) {
        return -1;
    }
    m_bar.Create(this, BarId);
    const auto add = [this](PngHotButton& button, UINT text, UINT id, UINT picture) {
        button.Create(text, id, picture, &m_bar);
        m_bar.AddButton(&button);
    };
    add(m_homeButton, IDS_HOWTO_HOME, HomeId, HomePicture);
    m_homeButton.SetText(LoadResourceString(IDS_HOWTO_HOME));
    add(m_backButton, IDS_HOWTO_BACK, BackId, BackPicture);
    add(m_forwardButton, IDS_HOWTO_FORWARD, ForwardId, ForwardPicture);
    if (!m_tasks.IsEmpty()) {
        add(m_tasksButton, IDS_HOWTO_TASKS, TasksId, TasksPicture);
        m_tasksButton.SetText(LoadResourceString(IDS_HOWTO_TASKS));
    }
    m_bar.ResizeToContent(2);
    OnHome();
    return 0;
}

void CHowToCtrl::OnSize(UINT type, int width, int height) {
    CWnd::OnSize(type, width, height);
    m_bar.MoveWindow(CRect(CPoint(Margin, Margin), m_bar.GetContentSize()));
    m_view.MoveWindow(0, BarHeight, width, std::max(height - BarHeight, 0));
}

void CHowToCtrl::OnPaint() {
    CPaintDC dc(this);
    dc.FillSolidRect(&dc.m_ps.rcPaint, GetPaneBackgroundColour());
}

void CHowToCtrl::Show(const CString& page) {
    CString folder;
    OCAppRegistry::Instance().GetRegistry(OCAppRegistry::Machine)->Get(u"Misc", u"HowToDir", folder);
    m_view.Show(folder + page);
}

void CHowToCtrl::View::OnLink(const CString& link) {
    constexpr std::u16string_view Step = u"do:";
    if (!link.View().starts_with(Step)) {
        ShellOpen(link);
    } else if (AfxGetMainWnd()->IsWindowEnabled()) { // not from the help, beside an open dialog
        RunHowToScript(link.Mid(static_cast<int>(Step.size())));
    }
}

// --- HowToPane -------------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(HowToPane, TopLevelPane)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
END_MESSAGE_MAP()

HowToPane::HowToPane(CFrameWnd* frame) : TopLevelPane(frame, Pane_HowTo, IDS_HOWTO_TITLE) {}

int HowToPane::OnCreate(CREATESTRUCTW* create) {
    constexpr UINT PagesId = 100;
    return TopLevelPane::OnCreate(create) == 0 && m_pages.Create(this, PagesId) ? 0 : -1;
}

void HowToPane::OnSize(UINT type, int width, int height) {
    TopLevelPane::OnSize(type, width, height);
    m_pages.MoveWindow(0, 0, width, height);
}
