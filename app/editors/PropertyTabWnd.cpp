#include "app/editors/PropertyTabWnd.h"

#include "app/docking/Pane.h"
#include "app/document/Hints.h"
#include "app/properties/PropDlg.h"
#include "app/properties/Texts.h"
#include "platform/uikit/Monitors.h"
#include "platform/uikit/MouseWheel.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

namespace {

constexpr UINT TabStripId = 100, TabWndId = 1000;
constexpr UINT TabLabels[PageCount] = {PropText::FormatTab, PropText::PropertiesTab, PropText::AnimationTab,
                                       PropText::EffectsTab};

} // namespace

// --- CPropertyTabWnd -------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CPropertyTabWnd, CWnd)
ON_MESSAGE(WM_SIZE, OnSize)
ON_COMMAND(TabStripId, OnTab)
END_MESSAGE_MAP()

CPropertyTabWnd::CPropertyTabWnd() = default;
CPropertyTabWnd::~CPropertyTabWnd() = default;

bool CPropertyTabWnd::Create(CWnd* parent) {
    return CWnd::Create(nullptr, u"PropertyTabWnd", WS_CHILD | WS_CLIPCHILDREN, CRect(), parent, TabWndId) &&
           m_tabs.Create(this, TabStripId);
}

std::vector<PropertyPage> CPropertyTabWnd::GetFilled() const {
    std::vector<PropertyPage> filled;
    for (int page = 0; page < PageCount; ++page) {
        if (m_pages[page]) {
            filled.push_back(static_cast<PropertyPage>(page));
        }
    }
    return filled;
}

bool CPropertyTabWnd::SetPages(PropertyPages pages) {
    const PropDlg* const shown = GetCurrentPage();
    // First all let go of the old objects: making or filling one page may reach the others.
    for (int page = 0; page < PageCount; ++page) {
        if (m_pages[page] && !(pages[page] && m_pages[page]->CanMergeWith(*pages[page]))) {
            PropDlg::Retire(std::move(m_pages[page]));
        }
    }
    for (int page = 0; page < PageCount; ++page) {
        if (m_pages[page]) {
            m_pages[page]->MergeFrom(*pages[page]);
            m_pages[page]->Refresh();
        } else if (pages[page] && pages[page]->Create(this)) {
            m_pages[page] = std::move(pages[page]);
        }
    }

    const std::vector<PropertyPage> filled = GetFilled();
    m_tabs.RemoveAll();
    for (const PropertyPage page : filled) {
        m_tabs.AddItem(LoadResourceString(TabLabels[page]));
    }
    SetCurrent(HasPages() ? m_current : filled.empty() ? Page_None : filled.front());
    ShowWindow(HasPages() ? SW_SHOWNA : SW_HIDE);
    return shown == GetCurrentPage();
}

void CPropertyTabWnd::SetCurrent(PropertyPage page) {
    const std::vector<PropertyPage> filled = GetFilled();
    m_current = page;
    m_tabs.SetCurrent(static_cast<int>(std::ranges::find(filled, page) - filled.begin()));
    Layout();
}

bool CPropertyTabWnd::ShowPage(PropertyPage page) {
    if (GetPage(page) && page != m_current) {
        PropDlg* const before = GetCurrentPage();
        SetCurrent(page);
        RecalcPropertiesLayout();
        before->OnActivate(false);
        GetPage(page)->OnActivate(true);
    }
    return GetPage(page) != nullptr;
}

void CPropertyTabWnd::ShowNextPage(int step) {
    if (const int count = std::ssize(GetFilled()); count > 0) {
        ShowPage(GetFilled()[static_cast<std::size_t>((m_tabs.GetCurrent() + step + count) % count)]);
    }
}

void CPropertyTabWnd::OnTab() {
    ShowPage(GetFilled().at(m_tabs.GetCurrent()));
}

void CPropertyTabWnd::OnUpdate(HintObject& hint) {
    for (const auto& page : m_pages) {
        if (page) {
            page->OnUpdate(hint);
        }
    }
}

int CPropertyTabWnd::TabStripHeight() const {
    return GetFilled().size() > 1 ? KVTabCtrl::Height : 0;
}

bool CPropertyTabWnd::GetMinSize(CSize& size) const {
    return std::ranges::all_of(GetFilled(), [&](PropertyPage page) {
        CSize own;
        const bool known = GetPage(page)->GetMinSize(own);
        size = {std::max(size.cx, own.cx), std::max(size.cy, own.cy)};
        return known;
    });
}

void CPropertyTabWnd::Layout() {
    if (!m_tabs.m_hWnd) {
        return;
    }
    CRect client;
    GetClientRect(&client);
    client.top = TabStripHeight();
    m_tabs.MoveWindow(0, 0, client.right, client.top);
    for (const PropertyPage page : GetFilled()) {
        if (page == m_current) {
            GetPage(page)->MoveWindow(client);
            GetPage(page)->ArrangeControls();
        }
        GetPage(page)->ShowWindow(page == m_current ? SW_SHOWNA : SW_HIDE);
    }
}

// --- CExtraPropFrame -------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CExtraPropFrame, CMiniFrameWnd)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_CLOSE, OnClose)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
END_MESSAGE_MAP()

bool CExtraPropFrame::Create(CWnd* owner) {
    constexpr DWORD Style = WS_POPUP | WS_CLIPCHILDREN | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME;
    return CMiniFrameWnd::Create(nullptr, u"", Style, CRect(300, 400, 600, 800), owner, 0) && m_main.Create(this) &&
           m_sub.Create(this);
}

void CExtraPropFrame::SetPages(PropertyPages pages, bool ofKey) {
    (ofKey ? m_sub : m_main).SetPages(std::move(pages));
    UpdateCaption();
    Layout();
}

void CExtraPropFrame::UpdateCaption() {
    const PropDlg* const page = (m_main.HasPages() ? m_main : m_sub).GetCurrentPage();
    SetWindowText(page ? page->GetTitle() : CString());

    const CString key = page && page->GetSizeKey() ? page->GetSizeKey() : u"";
    if (key != m_sizeKey) {
        SaveSize();
        m_sizeKey = key;
        if (const CSize size = key.IsEmpty() ? CSize() : GetPairSetting(key); size.cx > 0 && size.cy > 0) {
            Resize(size);
        }
    }
}

void CExtraPropFrame::SaveSize() {
    if (CRect window; !m_sizeKey.IsEmpty()) {
        GetWindowRect(&window);
        SetPairSetting(m_sizeKey, window.Size());
    }
}

// All of it stays on its screen.
void CExtraPropFrame::Resize(CSize size) {
    CRect window;
    GetWindowRect(&window);
    const CSize screen = OUIGetMonitor(window).work.Size();
    MoveWindow(
        OUIMoveIntoMonitor({window.TopLeft(), CSize(std::min(size.cx, screen.cx), std::min(size.cy, screen.cy))}));
}

void CExtraPropFrame::OnUpdate(HintObject& hint) {
    m_main.OnUpdate(hint);
    m_sub.OnUpdate(hint);
    if (hint.GetID() != Hint_Selected) {
        return;
    }
    if (CSize least; !HasPages()) {
        ShowWindow(SW_HIDE);
    } else if (m_main.GetMinSize(least) && m_sub.GetMinSize(least) && least.cx > 0 && least.cy > 0) {
        CRect window({}, least);
        AdjustWindowRectEx(&window, GetStyle(), false, GetExStyle());
        Resize(window.Size());
    }
}

void CExtraPropFrame::Layout() {
    CRect client;
    GetClientRect(&client);
    for (CPropertyTabWnd* tabs : {&m_main, &m_sub}) {
        if (tabs->m_hWnd) {
            tabs->MoveWindow(client);
            tabs->Layout();
        }
    }
}

// The keys of the main window work here too.
bool CExtraPropFrame::PreTranslateMessage(MSG* message) {
    return GetParent()->PreTranslateMessage(message);
}

bool CExtraPropFrame::OnMouseWheel(UINT keys, SHORT delta, CPoint screen) {
    return OUIMouseWheel::Instance().HandleMessage(keys, delta, screen.x, screen.y);
}
