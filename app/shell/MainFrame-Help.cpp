#include "app/docking/Pane.h"
#include "app/howto/HelpWindow.h"
#include "app/shell/KestravaApp.h"
#include "app/shell/MainFrame.h"
#include "platform/common/AppRegistry.h"
#include "platform/windows/Input.h"
#include "platform/windows/Menu.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/Shell.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <map>

// The main window's part of the Help menu.

namespace {

constexpr UINT HelpCursor = 1019;
constexpr Resources::Picture Pictures[] = {
    {Resources::Picture::Cursor, HelpCursor, "app/shell/context-help.png", 2, 2}};
const Resources::Add addPictures(Pictures);

const OCRegistry& MachineSettings() {
    return *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::Machine);
}

CString TutorialsPath() {
    CString path;
    MachineSettings().Get(u"Misc", u"TutorialsPath", path);
    return path;
}

// Of the pane or bar that the window is in; 0: there is none.
int FindHelpTopic(const CWnd* window) {
    static const std::map<int, int> topics = {{Pane_View, 92},
                                              {Pane_Preview, 76},
                                              {Pane_Properties, 73},
                                              {Pane_Media, 72},
                                              {Pane_HowTo, 134},
                                              {Pane_Galleries, 135},
                                              {IDW_STANDARD_BAR, 47},
                                              {IDW_TASKS_BAR, 49},
                                              {IDW_TIMELINE_BAR, 125},
                                              {IDW_STORYBOARD_BAR, 124},
                                              {IDW_TIMELINE_CONTEXT, 131},
                                              {IDW_TIMELINE_EDIT, 131},
                                              {IDW_STORYBOARD_EDIT, 131},
                                              {IDW_STORYBOARD_CONTEXT, 131},
                                              {AFX_IDW_STATUS_BAR, 90}};
    for (; window; window = window->GetParent()) {
        const auto* const pane = dynamic_cast<const TopLevelPane*>(window);
        if (pane || dynamic_cast<const OUIControlBar*>(window)) {
            const int id = pane ? pane->GetPaneId() : window->GetDlgCtrlID();
            const auto found = topics.find(id);
            return id == Pane_View && IsStoryboardMode() ? 137 : found == topics.end() ? 0 : found->second;
        }
    }
    return 0;
}

} // namespace

// --- Pages of the web ------------------------------------------------------------------------------------------------
// Between two lines: in place of the numbers that stand there, or nothing at all.
void CMainFrame::AddWebLinks() {
    constexpr UINT Most = ID_WEB_LINK_LAST - ID_WEB_LINK_FIRST + 1;
    const OCRegistry& machine = MachineSettings();
    for (const CString& name : machine.LocalGetKeyList(u"WebSites")) {
        WebLink link{name, {}, {}};
        machine.Get(u"WebSites\\" + name, u"HINT", link.hint);
        machine.Get(u"WebSites\\" + name, u"URL", link.url);
        if (m_webLinks.size() < Most) {
            m_webLinks.push_back(link);
        }
    }
    CMenu* const menu = ::GetMenu(m_hWnd);
    for (UINT i = 0; i < Most; ++i) {
        if (i < m_webLinks.size()) {
            menu->ModifyMenu(ID_WEB_LINK_FIRST + i, MF_BYCOMMAND, ID_WEB_LINK_FIRST + i, m_webLinks[i].name);
        } else {
            menu->DeleteMenu(ID_WEB_LINK_FIRST + i, MF_BYCOMMAND);
        }
    }
}

void CMainFrame::GetMessageString(UINT command, CString& prompt) const {
    const UINT link = command - ID_WEB_LINK_FIRST;
    if (link < m_webLinks.size()) {
        prompt = m_webLinks[link].hint;
    } else {
        OUIFrameWnd::GetMessageString(command, prompt);
    }
}

void CMainFrame::OnWebLink(UINT id) {
    const std::size_t link = id - ID_WEB_LINK_FIRST;
    if (link < m_webLinks.size() && !ShellOpen(m_webLinks[link].url)) {
        AfxMessageBox(IDS_WEBSITE_FAILED);
    }
}

void CMainFrame::OnTutorials() {
    ShowHelpWindow(TutorialsPath());
}
void CMainFrame::OnUpdateTutorials(CCmdUI* item) {
    item->Enable(!TutorialsPath().IsEmpty());
}

// --- Help on what is clicked next ------------------------------------------------------------------------------------
bool CMainFrame::HasHelp() const {
    return GetKestravaApp() && GetKestravaApp()->HasHelp();
}

void CMainFrame::OnHelp() {
    if (const int topic = FindHelpTopic(GetFocus())) {
        ShowHelp(topic);
    } else {
        SendMessage(WM_COMMAND, ID_HELP_TOPICS);
    }
}

void CMainFrame::OnContextHelp() {
    SetCapture();
    SetCursor(LoadCursorW(HelpCursor));
    m_isPickingHelp = true;
}
void CMainFrame::OnUpdateContextHelp(CCmdUI* item) {
    item->Enable(HasHelp());
}

void CMainFrame::OnCaptureChanged(CWnd* window) {
    m_isPickingHelp = false;
    OUIFrameWnd::OnCaptureChanged(window);
}

void CMainFrame::OnLButtonDown(UINT keys, CPoint point) {
    if (!m_isPickingHelp) {
        return OUIFrameWnd::OnLButtonDown(keys, point);
    }
    ReleaseCapture();
    ClientToScreen(&point);
    const CWnd* const picked = WindowFromPoint(point);
    if (const int topic = FindHelpTopic(picked)) {
        ShowHelp(topic);
    } else if (picked == this) {
        SendMessage(WM_COMMAND, ID_HELP_INTERFACE);
    }
}
