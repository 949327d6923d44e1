#include "platform/windows/PropertySheet.h"

#include "platform/base/Translation.h"
#include "platform/windows/Input.h"
#include "platform/windows/WinApp.h"

namespace {

constexpr UINT WizardTemplate = 12320;
constexpr UINT TabSheetTemplate = 12321;
constexpr UINT ID_TABS = 12322;

constexpr DWORD Button = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl WizardControls[] = {
    {u"BUTTON", IDHELP, u"&Help", Button, 6, 10, 50, 14},
    {u"BUTTON", ID_WIZBACK, u"< &Back", Button, 60, 10, 50, 14},
    {u"BUTTON", ID_WIZNEXT, u"&Next >", Button | BS_DEFPUSHBUTTON, 112, 10, 50, 14},
    {u"BUTTON", ID_WIZFINISH, u"Finish", Button | BS_DEFPUSHBUTTON, 112, 10, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Button, 169, 10, 50, 14},
};
constexpr Resources::DialogControl TabSheetControls[] = {
    {u"SysTabControl32", ID_TABS, u"", Button, 4, 4, 218, 14},
    {u"BUTTON", IDOK, u"OK", Button | BS_DEFPUSHBUTTON, 60, 24, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Button, 114, 24, 50, 14},
    {u"BUTTON", IDHELP, u"&Help", Button, 168, 24, 50, 14},
};
constexpr DWORD Frame = WS_POPUP | WS_CAPTION | WS_SYSMENU;
constexpr Resources::Dialog Dialogs[] = {{WizardTemplate, u"", Frame, 226, 31, WizardControls},
                                         {TabSheetTemplate, u"", Frame, 226, 45, TabSheetControls}};
const Resources::Add addDialogs(Dialogs);

} // namespace

// --- CPropertyPage -------------------------------------------------------------------------------------------------
IMPLEMENT_DYNAMIC(CPropertyPage, CDialog)

void CPropertyPage::OnCancel() {
    m_sheet->OnCancel();
}

// --- CPropertySheet ------------------------------------------------------------------------------------------------
IMPLEMENT_DYNAMIC(CPropertySheet, CDialog)

BEGIN_MESSAGE_MAP(CPropertySheet, CDialog)
ON_COMMAND(ID_WIZBACK, OnBack)
ON_COMMAND(ID_WIZNEXT, OnNext)
ON_COMMAND(ID_WIZFINISH, OnFinish)
ON_COMMAND(IDHELP, OnHelp)
END_MESSAGE_MAP()

CPropertySheet::CPropertySheet(const CString& caption, CWnd* parent)
    : CPropertySheet(WizardTemplate, caption, parent) {}

bool CPropertySheet::OnInitDialog() {
    SetWindowText(m_caption);
    MakeRoom();
    CenterWindow();
    SetActivePage(m_active);
    return CDialog::OnInitDialog();
}

void CPropertySheet::MakeRoom() {
    double stretch = 1;
    for (const CPropertyPage* const page : m_pages) {
        stretch = std::max(stretch, FindStretch(page->GetTemplate()));
    }
    CSize room;
    for (CPropertyPage* const page : m_pages) {
        const Resources::Dialog* const dialog = Resources::FindDialog(page->GetTemplate());
        CRect rect(0, 0, dialog->width, dialog->height);
        page->m_stretch = stretch; // they look alike
        page->MapDialogRect(&rect);
        room = {std::max(room.cx, rect.right), std::max(room.cy, rect.bottom)};
    }
    CRect client, window;
    GetClientRect(&client);
    GetWindowRect(&window);
    const int wider = std::max(room.cx - client.Width(), 0);
    for (CWnd* child = GetTopWindow(); child; child = child->GetNextWindow()) {
        CRect rect;
        child->GetWindowRect(&rect);
        ScreenToClient(&rect);
        if (child == &m_tabs) {
            rect.right += wider;
        } else {
            rect += CPoint(wider, room.cy);
        }
        child->MoveWindow(rect);
    }
    SetWindowPos(nullptr, 0, 0, window.Width() + wider, window.Height() + room.cy, SWP_NOMOVE | SWP_NOZORDER);
}

CPropertyPage* CPropertySheet::GetActivePage() const {
    return m_pages.empty() ? nullptr : m_pages[static_cast<std::size_t>(m_active)];
}

bool CPropertySheet::SetActivePage(int index) {
    if (index < 0 || index >= static_cast<int>(m_pages.size())) {
        return false;
    }
    if (!m_hWnd) {
        m_active = index;
        return true;
    }
    CPropertyPage* const last = GetActivePage();
    if (last->m_hWnd && last->IsWindowVisible() && !last->OnKillActive()) {
        return false;
    }
    m_active = index;
    CPropertyPage* const page = GetActivePage();
    page->m_sheet = this;
    if (!page->m_hWnd && !page->Create(page->GetTemplate(), this)) {
        return false;
    }
    if (last != page && last->m_hWnd) {
        last->ShowWindow(SW_HIDE);
    }
    page->SetWindowPos(&wndTop, 0, m_pagesTop, 0, 0, SWP_NOSIZE);
    page->ShowWindow(SW_SHOW);
    page->OnSetActive();
    GotoDlgCtrl(GetNextDlgTabItem(page, nullptr));
    return true;
}

void CPropertySheet::SetWizardButtons(DWORD buttons) {
    const bool finishes = buttons & (PSWIZB_FINISH | PSWIZB_DISABLEDFINISH);
    GetDlgItem(ID_WIZBACK)->EnableWindow(buttons & PSWIZB_BACK);
    GetDlgItem(ID_WIZNEXT)->EnableWindow(buttons & PSWIZB_NEXT);
    GetDlgItem(ID_WIZFINISH)->EnableWindow(buttons & PSWIZB_FINISH);
    GetDlgItem(ID_WIZNEXT)->ShowWindow(finishes ? SW_HIDE : SW_SHOW);
    GetDlgItem(ID_WIZFINISH)->ShowWindow(finishes ? SW_SHOW : SW_HIDE);
    SetDefID(finishes ? ID_WIZFINISH : ID_WIZNEXT);
}

void CPropertySheet::GoTo(int templateId, int step) {
    int index = m_active + step;
    if (templateId > 0) {
        const auto found = std::ranges::find(m_pages, static_cast<UINT>(templateId), &CPropertyPage::GetTemplate);
        index = found == m_pages.end() ? -1 : static_cast<int>(found - m_pages.begin());
    }
    if (templateId >= 0) {
        SetActivePage(index);
    }
}

void CPropertySheet::OnBack() {
    GoTo(GetActivePage()->OnWizardBack(), -1);
}

void CPropertySheet::OnNext() {
    GoTo(GetActivePage()->OnWizardNext(), 1);
}

void CPropertySheet::OnFinish() {
    if (GetActivePage()->OnKillActive() && GetActivePage()->OnWizardFinish()) {
        EndDialog(ID_WIZFINISH);
    }
}

void CPropertySheet::OnHelp() {
    AfxGetApp()->WinHelp(FirstDialogTopic + GetActivePage()->GetTemplate(), HELP_CONTEXT);
}

// --- CTabSheet -----------------------------------------------------------------------------------------------------
IMPLEMENT_DYNAMIC(CTabSheet, CPropertySheet)

BEGIN_MESSAGE_MAP(CTabSheet, CPropertySheet)
ON_COMMAND(ID_TABS, OnTab)
ON_COMMAND(IDHELP, OnHelp)
END_MESSAGE_MAP()

CTabSheet::CTabSheet(const CString& caption, int helpTopic, CWnd* parent)
    : CPropertySheet(TabSheetTemplate, caption, parent), m_helpTopic(helpTopic) {}

bool CTabSheet::OnInitDialog() {
    m_tabs.SubclassDlgItem(ID_TABS, this);
    for (const CPropertyPage* const page : m_pages) {
        m_tabs.AddItem(Translated(Resources::FindDialog(page->GetTemplate())->caption));
    }
    CRect tabs;
    m_tabs.GetWindowRect(&tabs);
    ScreenToClient(&tabs);
    m_pagesTop = tabs.bottom;
    m_tabs.SetCurSel(m_active);
    return CPropertySheet::OnInitDialog();
}

bool CTabSheet::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && message->wParam == VK_TAB && GetKeyState(VK_CONTROL) < 0) {
        const int count = static_cast<int>(m_pages.size());
        m_tabs.SetCurSel((m_active + (GetKeyState(VK_SHIFT) < 0 ? count - 1 : 1)) % count);
        OnTab();
        return true;
    }
    return CPropertySheet::PreTranslateMessage(message);
}

void CTabSheet::OnTab() {
    if (!SetActivePage(m_tabs.GetCurSel())) {
        m_tabs.SetCurSel(m_active); // something there is wrong
    }
}

void CTabSheet::OnOK() {
    if (GetActivePage()->OnKillActive()) {
        EndDialog(IDOK);
    }
}

void CTabSheet::OnHelp() {
    AfxGetApp()->WinHelp(static_cast<DWORD_PTR>(m_helpTopic), HELP_CONTEXT);
}
