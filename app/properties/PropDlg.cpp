#include "app/properties/PropDlg.h"

#include "app/document/Hints.h"
#include "app/document/KestravaCmd.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/properties/Texts.h"
#include "ui/controls/PaneColours.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"
#include "ui/rows/PropSection.h"

IMPLEMENT_DYNAMIC(PropDlg, CDialog)

BEGIN_MESSAGE_MAP(PropDlg, CDialog)
ON_MESSAGE(WM_CTLCOLORDLG, OnCtlColor)
ON_MESSAGE(WM_CTLCOLORBTN, OnCtlColor)
ON_MESSAGE(WM_CTLCOLORSTATIC, OnCtlColor)
ON_MESSAGE(WM_SECTION_TOGGLED, OnSectionToggled)
ON_COMMAND(IDC_PROP_HELP, OnHelp)
ON_COMMAND(IDC_ADD_TO_LIBRARY, OnAddToLibrary)
END_MESSAGE_MAP()

namespace {

constexpr UINT EmptyDialog = 202;
constexpr Resources::Dialog Dialogs[] = {{EmptyDialog, u"", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, 188, 98, {}}};
const Resources::Add addDialogs(Dialogs);

constexpr int Margin = 5;
constexpr int FirstControlId = 1001;
constexpr int HelpImage = 0, AddToLibraryImage = 1;

std::vector<std::unique_ptr<PropDlg>> retired;

} // namespace

PropDlg::PropDlg()
    : m_addToLibrary(PropText::AddToLibraryTips, AddToLibraryImage), m_heading(0, true, SizeLimits::Unlimited),
      m_help(PropText::HelpTips, HelpImage) {
    m_name.SetSizes({40, RowHeight}, {SizeLimits::Unlimited, RowHeight});
    m_headerRow.AddItem(m_heading);
    m_headerRow.AddItem(m_name, IDC_PROP_NAME);
    m_headerRow.AddItem(m_help, IDC_PROP_HELP);
    m_buttonRow.AddItem(m_addToLibrary, IDC_ADD_TO_LIBRARY);
    AddItems(m_headerRow, m_buttonRow);
    m_help.EnableControls(false);
}

// --- Its life --------------------------------------------------------------------------------------------------------
bool PropDlg::Create(CWnd* parent) {
    const bool created = CDialog::Create(EmptyDialog, parent);
    m_updating = false;
    return created;
}

bool PropDlg::OnInitDialog() {
    BeforeInitDialog();
    CDialog::OnInitDialog();
    if (ShowsName()) {
        m_heading.FitToText();
    } else {
        m_name.SetHidden(true);
    }
    int nextId = FirstControlId;
    m_root.CreateItem(nextId, this);
    InitControls();
    Refresh();
    return false; // the keyboard stays where it is
}

void PropDlg::Retire(std::unique_ptr<PropDlg> dialog) {
    if (dialog && dialog->m_hWnd) {
        dialog->m_retired = true;
        dialog->OnRetire();
        if (GetFocus() == dialog.get() || dialog->IsChild(GetFocus())) {
            FocusTimeline();
        }
        dialog->ShowWindow(SW_HIDE);
        retired.push_back(std::move(dialog));
    }
}

void PropDlg::DeleteRetired() {
    while (!retired.empty()) { // one may retire another
        for (const auto& dialog : std::exchange(retired, {})) {
            dialog->DestroyWindow();
        }
    }
}

// Also a dialog inside one that is.
bool PropDlg::IsRetired() const {
    const auto* const outer = m_hWnd ? dynamic_cast<const PropDlg*>(GetParent()) : nullptr;
    return m_retired || (outer && outer->IsRetired());
}

bool PropDlg::CanMergeWith(const PropDlg& other) const {
    return typeid(*this) == typeid(other);
}

// --- From the film to the controls -----------------------------------------------------------------------------------
void PropDlg::OnUpdate(HintObject& hint) {
    const int id = hint.GetID();
    if (id == Hint_AfterChange || id == Hint_DisplayMode || id == Hint_FormatChanged || id == Hint_AfterMarkerChange) {
        Refresh();
    }
}

void PropDlg::Refresh() {
    if (!m_hWnd || IsRetired()) {
        return;
    }
    const SizeLimits before = GetSizeLimits();
    const bool wasUpdating = std::exchange(m_updating, true);
    m_editChanged = m_comboChanged = false;
    UpdateButtons();
    UpdateControls();
    m_updating = wasUpdating;
    if (!wasUpdating && before.min != GetSizeLimits().min) {
        RecalcPropertiesLayout();
    }
}

void PropDlg::UpdateButtons() {
    bool toMediaPane = false;
    m_addToLibrary.SetHidden(!CanAddToLibrary(toMediaPane));
    m_addToLibrary.SetText(toMediaPane ? PropText::AddToMediaPane : PropText::AddToGallery);
}

void PropDlg::ShowName(const CString& name, bool editable) {
    m_name.ShowText(name);
    m_name.EnableControls(editable);
}

void PropDlg::HideName() {
    m_name.SetHidden(true);
    m_heading.FitToText(false);
}

void PropDlg::SetHelpId(int topic) {
    m_helpId = topic;
    m_help.EnableControls(topic >= 0 && HasHelp());
}

SizeLimits PropDlg::GetSizeLimits() const {
    const SizeLimits inner = m_root.GetSizeLimits();
    const CSize margins(2 * Margin, 2 * Margin);
    return {inner.min + margins, inner.max + margins};
}

void PropDlg::ArrangeControls() {
    CRect client;
    GetClientRect(&client);
    client.DeflateRect(Margin, Margin);
    m_root.SetRect(client);
}

LRESULT PropDlg::OnSectionToggled(WPARAM, LPARAM section) {
    RecalcPropertiesLayout();
    const auto& toggled = *reinterpret_cast<const CPropSection*>(section);
    ScrollPropertiesTo(toggled.GetLastShown());
    ScrollPropertiesTo(toggled.GetHeader());
    return 0;
}

HBRUSH PropDlg::OnCtlColor(CDC* dc, CWnd*, UINT type) {
    return PaneCtlColor(dc, type);
}

// --- From the controls to the film -----------------------------------------------------------------------------------
bool PropDlg::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) {
    if (IsRetired() || (code >= CN_COMMAND && !extra && !info && !IsUsersChange(id, code))) {
        return true;
    }
    return RouteCommand(id, code, extra, info);
}

bool PropDlg::RouteCommand(UINT id, int code, void* extra, HandlerInfo* info) {
    return CDialog::OnCmdMsg(id, code, extra, info);
}

// Leaving an edit whose text was changed commits it: then the code becomes another.
bool PropDlg::IsUsersChange(UINT id, int& code) {
    if (m_updating) {
        return false;
    }
    const CWnd* const control = GetDlgItem(static_cast<int>(id));
    if (dynamic_cast<const CEdit*>(control)) {
        m_editChanged |= code == EN_CHANGE;
        if (code == EN_KILLFOCUS) {
            code = CN_VALUE_CHANGED;
            return m_editChanged;
        }
    } else if (dynamic_cast<const CComboBox*>(control)) {
        m_comboChanged |= code == CBN_SELCHANGE || code == CBN_EDITCHANGE;
        return code != CN_COMBO_CHOSEN || m_comboChanged;
    }
    return true;
}

bool PropDlg::ExecuteCmd(CKestravaCmd* command) {
    const bool done = ::ExecuteCmd(command, GetOpenDocument());
    if (!done) {
        SayImpossible();
    }
    Refresh();
    return done;
}

// Keys that the main window has too: it would play instead of typing a space, and paste clips instead of text. After a
// click on a check box, or a new number, the space bar still plays; it only ticks a box that was reached with Tab.
bool PropDlg::BelongsToControl(const MSG& key) const {
    CWnd* const control = FromHandle(key.hwnd);
    if (!(control->SendMessage(WM_GETDLGCODE) & DLGC_HASSETSEL)) {
        return key.wParam == VK_SPACE && m_usesKeyboard;
    }
    if (const auto* const field = dynamic_cast<const CNotifyEdit*>(control);
        field && key.wParam == VK_SPACE && field->ShowsNumber()) {
        return false;
    }
    const bool clipboard = (key.wParam == 'X' || key.wParam == 'C' || key.wParam == 'V') && !IsKeyDown(VK_SHIFT);
    return clipboard || key.wParam == VK_SPACE || key.wParam == VK_INSERT || key.wParam == VK_DELETE;
}

bool PropDlg::PreTranslateMessage(MSG* message) {
    if (message->message == WM_LBUTTONDOWN || (message->message == WM_KEYDOWN && message->wParam == VK_TAB)) {
        m_usesKeyboard = message->message == WM_KEYDOWN;
    }
    if (message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE) {
        FocusTimeline();
        return true;
    }
    if (message->message == WM_KEYDOWN && message->wParam == VK_F1 && m_helpId >= 0) {
        OnHelp();
        return true;
    }
    if (message->message == WM_KEYDOWN && BelongsToControl(*message)) {
        TranslateMessage(message);
        DispatchMessage(message);
        return true;
    }
    return CDialog::PreTranslateMessage(message);
}

void PropDlg::OnHelp() {
    if (m_helpId >= 0) {
        ShowHelp(m_helpId);
    }
}

void PropDlg::OnAddToLibrary() {
    SetFocus(); // commits what is being typed
    AddToLibrary();
}

// ---------------------------------------------------------------------------------------------------------------------
// Its window begins where that of the other does, so that the fields of both stand in one column.
CRect CPropDlgDlgCtrl::SetRect(const CRect& offered) {
    CDlgCtrl::SetRect({0, offered.top, offered.right, offered.bottom});
    if (m_dialog && m_dialog->m_hWnd) {
        m_dialog->m_root.SetRect({offered.left, 0, offered.right, offered.Height()});
    }
    return offered;
}
