#include "platform/windows/PropertySheet.h"

namespace {

constexpr UINT sheetTemplate = 12320;

constexpr DWORD button = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl controls[] = {
    {u"BUTTON", ID_WIZBACK, u"< &Back", button, 60, 10, 50, 14},
    {u"BUTTON", ID_WIZNEXT, u"&Next >", button | BS_DEFPUSHBUTTON, 112, 10, 50, 14},
    {u"BUTTON", ID_WIZFINISH, u"Finish", button | BS_DEFPUSHBUTTON, 112, 10, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", button, 169, 10, 50, 14},
};
constexpr Resources::Dialog dialogs[] = {{sheetTemplate, u"", WS_POPUP | WS_CAPTION | WS_SYSMENU, 226, 31, controls}};
const Resources::Add addDialogs(dialogs);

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
END_MESSAGE_MAP()

CPropertySheet::CPropertySheet(const CString& caption, CWnd* parent)
    : CDialog(sheetTemplate, parent), m_caption(caption) {}

bool CPropertySheet::OnInitDialog() {
    SetWindowText(m_caption);
    MakeRoom();
    CenterWindow();
    SetActivePage(m_active);
    return CDialog::OnInitDialog();
}

void CPropertySheet::MakeRoom() {
    CSize room;
    for (const CPropertyPage* const page : m_pages) {
        const Resources::Dialog* const dialog = Resources::FindDialog(page->GetTemplate());
        const CRect rect = FromDialogUnits({0, 0, dialog->width, dialog->height});
        room = {std::max(room.cx, rect.right), std::max(room.cy, rect.bottom)};
    }
    CRect client, window;
    GetClientRect(&client);
    GetWindowRect(&window);
    const int wider = std::max(room.cx - client.Width(), 0);
    for (const Resources::DialogControl& control : controls) {
        CWnd* const child = GetDlgItem(static_cast<int>(control.id));
        CRect rect;
        child->GetWindowRect(&rect);
        ScreenToClient(&rect);
        child->MoveWindow(rect + CPoint(wider, room.cy));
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
    page->SetWindowPos(&wndTop, 0, 0, 0, 0, SWP_NOSIZE);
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
