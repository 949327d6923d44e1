#include "app/editors/PropertiesPane.h"

#include "app/document/DrawObjects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/Selection.h"
#include "app/editors/DlgCreators.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/properties/PropDlg.h"
#include "app/properties/Texts.h"
#include "platform/windows/DC.h"
#include "ui/controls/PaneColours.h"
#include "ui/program/Program.h"

BEGIN_MESSAGE_MAP(PropertiesPane, TopLevelPane)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_DESTROY, OnDestroy)
END_MESSAGE_MAP()

namespace {

constexpr UINT ContainerId = 100;
constexpr int Gap = 3; // between the two tab windows, with the line in it

// What the pages of a tab window hand out for the floating frame.
PropertyPages CreateExtraPages(const CPropertyTabWnd& tabs) {
    PropertyPages extra;
    for (int index = 0; index < PageCount; ++index) {
        for (const PropertyPage wanted : {Page_PlugIn, Page_Crop}) {
            PropDlg* const page = tabs.GetPage(static_cast<PropertyPage>(index));
            if (std::unique_ptr<PropDlg> dialog = page ? page->CreateTabDialog(wanted) : nullptr) {
                extra = {}; // the frame has no tabs: the last one is shown
                extra[wanted] = std::move(dialog);
            }
        }
    }
    return extra;
}

// The least and the greatest height; 0 without a page.
std::pair<int, int> GetHeights(const CPropertyTabWnd& tabs) {
    const PropDlg* const page = tabs.GetCurrentPage(); // also null while the pages are being replaced
    const SizeLimits limits = page ? page->GetSizeLimits() : SizeLimits();
    return {limits.min.cy + tabs.TabStripHeight(), limits.max.cy + tabs.TabStripHeight()};
}

// What a background or a shape looks like.
bool IsMadePicture(const Selection& keys) {
    const auto* const source = dynamic_cast<const Timeline::CProcSource*>(keys.GetOwner());
    return source && keys.GetEnvelope() == &source->GetParamsEnvelope();
}

// The dialogs also hold objects that are not selected themselves: the sound of a clip, the texts of a title.
bool ChangesRelatedObjects(const HintObject& hint) {
    return hint.GetID() == Hint_AfterLinking || (hint.GetID() == Hint_AfterChange && hint.CameOrWent() &&
                                                 hint.GetSelection() && hint.GetSelection()->HoldsTimeObjects());
}

} // namespace

PropertiesPane::PropertiesPane(CFrameWnd* frame) : TopLevelPane(frame, Pane_Properties, PropText::PaneTitle) {}

int PropertiesPane::OnCreate(CREATESTRUCTW* create) {
    const CString plain = AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW);
    m_scroller.SetChild(&m_container);
    const bool created = TopLevelPane::OnCreate(create) == 0 && m_scroller.Create(this) &&
                         m_container.Create(plain, u"ContainerWnd", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, {},
                                            &m_scroller, ContainerId) &&
                         m_main.Create(&m_container) && m_sub.Create(&m_container) && m_extra.Create(GetFrame());
    return created ? 0 : -1;
}

void PropertiesPane::OnDestroy() {
    if (m_extra.m_hWnd) {
        m_extra.SetPages({}, false);
        m_extra.SetPages({}, true);
        m_extra.DestroyWindow();
    }
    m_main.SetPages({});
    m_sub.SetPages({});
    PropDlg::DeleteRetired();
    TopLevelPane::OnDestroy();
}

void PropertiesPane::TakeFocus() {
    PropDlg* const page = m_main.GetCurrentPage();
    CWnd* const first = page ? GetNextDlgTabItem(page, nullptr) : nullptr;
    if (first) {
        page->GotoDlgCtrl(first);
    } else {
        SetFocus();
    }
}

// --- What is shown ---------------------------------------------------------------------------------------------------
void PropertiesPane::OnHint(HintObject& hint) {
    if (!m_hWnd) {
        return;
    }
    switch (hint.GetID()) {
    case Hint_SelectionChanged:
        return ShowSelection(hint.GetSelection());
    case Hint_AfterKeyChange:
        return ShowKey(hint.GetSelection());
    case Hint_DocumentEmptied:
        m_unusedStep.reset();
        ShowKey(nullptr);
        ShowSelection(nullptr);
        return ShowExtraPropFrame(false);
    }
    if (const Selection* const selected = GetSelected();
        selected && selected->HoldsTimeObjects() && ChangesRelatedObjects(hint)) {
        ShowSelection(selected);
    }
    m_main.OnUpdate(hint);
    m_sub.OnUpdate(hint);
    m_extra.OnUpdate(hint);
}

void PropertiesPane::ShowSelection(const Selection* selection) {
    if (!m_main.SetPages(selection ? CreateMainPages(*selection) : PropertyPages())) {
        m_scroller.ScrollToStart();
    }
    UpdateExtraPropPages();
    RecalcLayout();

    std::vector<UINT> commands;
    if (const PropDlg* const page = m_main.GetPage(Page_Properties)) {
        page->GetContextCommands(commands);
    }
    ShowContextCommands(commands);
}

void PropertiesPane::ShowKey(const Selection* keys) {
    PropertyPages pages;
    pages[Page_Key] = keys ? CreateKeyPage(*keys) : nullptr;
    m_keyOnTop = pages[Page_Key] && IsMadePicture(*keys);
    if (!m_sub.SetPages(std::move(pages))) {
        m_scroller.ScrollToStart();
    }
    m_extra.SetPages(CreateExtraPages(m_sub), true);
    RecalcLayout();
}

void PropertiesPane::UpdateExtraPropPages() {
    const PropertyPage before = m_extra.GetCurrent();
    m_extra.SetPages(CreateExtraPages(m_main), false);
    if (m_extra.GetCurrent() != before) { // it was opened for something else
        ShowExtraPropFrame(false);
    }
}

void PropertiesPane::ShowExtraPropFrame(bool show) {
    m_extra.ShowWindow(show && HasExtraDialogs() ? SW_SHOWNORMAL : SW_HIDE);
}

static std::pair<std::uint64_t, int> GetNewestStep() {
    const CKestravaCmdStack& steps = GetOpenDocument()->GetCmdStack();
    return {steps.GetState(), steps.UndoSize()};
}

void PropertiesPane::ForgetStepIfUnused() {
    m_unusedStep = GetNewestStep();
}

void PropertiesPane::ForgetUnusedStep() {
    CKestravaDoc& document = *GetOpenDocument();
    if (m_unusedStep == GetNewestStep() && document.GetCmdStack().RedoSize() == 0 && document.IsModified()) {
        document.GetCmdStack().UndoAndForget();
        document.UpdateModified();
    }
    m_unusedStep.reset();
}

void PropertiesPane::OnIdleUpdate() {
    PropDlg::DeleteRetired();
    if (m_unusedStep && !m_extra.IsWindowVisible()) {
        ForgetUnusedStep();
    }
    for (const CPropertyTabWnd* tabs : {&m_main, &m_sub}) {
        if (PropDlg* const page = tabs->GetCurrentPage()) {
            page->OnIdleUpdate();
        }
    }
    const CWnd* const focus = GetFocus();
    if (focus && std::exchange(m_lastFocus, focus->m_hWnd) != focus->m_hWnd) {
        EnsureVisible(*focus);
    }
}

void PropertiesPane::EnsureVisible(const CWnd& control) {
    if (m_container.IsChild(&control)) {
        m_scroller.EnsureVisible(control);
    }
}

// --- Layout ----------------------------------------------------------------------------------------------------------
void PropertiesPane::OnSize(UINT type, int width, int height) {
    TopLevelPane::OnSize(type, width, height);
    m_scroller.MoveWindow(0, 0, width, height);
    RecalcLayout();
}

// The lower tab window reaches the bottom. Of the spare height, the upper one gets half, if it can use that.
void PropertiesPane::RecalcLayout() {
    if (!m_sub.m_hWnd) {
        return;
    }
    CRect view;
    m_scroller.GetClientRect(&view);
    const auto [upper, lower] = m_keyOnTop ? std::tie(m_sub, m_main) : std::tie(m_main, m_sub);
    const auto [least, most] = GetHeights(upper);
    const int lowerLeast = GetHeights(lower).first;
    const int gap = least && lowerLeast ? Gap : 0;
    const int height = std::max(view.Height(), least + gap + lowerLeast);
    const int spare = height - (least + gap + lowerLeast);
    const int upperHeight = !lowerLeast ? height : std::max(least, std::min(least + spare / 2, most));

    const int width = m_scroller.SetChildHeight(height);
    upper.MoveWindow(0, 0, width, upperHeight);
    lower.MoveWindow(0, upperHeight + gap, width, height - upperHeight - gap);
    m_main.Layout();
    m_sub.Layout();
    m_extra.Layout();
    m_container.Show(gap ? upperHeight + 2 : 0, !least && !lowerLeast);
}

// --- Asked by the dialogs --------------------------------------------------------------------------------------------
void RecalcPropertiesLayout() {
    if (PropertiesPane* const pane = GetPropertiesPane()) {
        pane->RecalcLayout();
    }
}
void ScrollPropertiesTo(const CWnd& control) {
    GetPropertiesPane()->EnsureVisible(control);
}
void HideExtraPropFrame() {
    GetPropertiesPane()->ShowExtraPropFrame(false);
}
void UpdateExtraPropCaption() {
    GetPropertiesPane()->GetExtraPropFrame().UpdateCaption();
}

// --- ContainerWnd ----------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(PropertiesPane::ContainerWnd, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
END_MESSAGE_MAP()

void PropertiesPane::ContainerWnd::Show(int separator, bool empty) {
    m_separator = separator;
    m_empty = empty;
    Invalidate(false);
}

void PropertiesPane::ContainerWnd::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(&client, GetPaneBackgroundColour());
    if (m_separator) {
        dc.FillSolidRect(5, m_separator, client.right - 10, 1, GetSysColor(COLOR_BTNSHADOW));
    }
    if (m_empty && !GetSelected()) {
        client.DeflateRect(20, client.Height() / 2 - 20, 20, 0);
        dc.SelectStockObject(DEFAULT_GUI_FONT);
        dc.SetBkMode(TRANSPARENT);
        dc.SetTextColor(GetPaneHintColour());
        dc.DrawText(LoadResourceString(PropText::NothingSelected), &client, DT_CENTER | DT_WORDBREAK);
    }
}
