#include "app/panes/Chooser.h"

#include "app/panes/Pane.h"
#include "app/panes/PresetCells.h"
#include "platform/windows/DC.h"

BEGIN_MESSAGE_MAP(CChooser, CWnd)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_SIZE, OnSize)
END_MESSAGE_MAP()

bool CChooser::Create(CWnd* parent, UINT id) {
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_TABSTOP;
    return CWnd::Create(AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW), u"CChooser", style, CRect(), parent, id);
}

bool CChooser::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (reinterpret_cast<const NMHDR*>(lParam)->code == OrvanUiGdi::TreeList::Notify_SelectionChanged) {
        GetParent()->SendMessage(WM_COMMAND, static_cast<WPARAM>(GetDlgCtrlID()));
    }
    return CWnd::OnNotify(wParam, lParam, result);
}

void CChooser::OnPaint() {
    CPaintDC dc(this);
    dc.FillSolidRect(&dc.m_ps.rcPaint, GetPaneBackgroundColour());
}

void CChooser::OnSize(UINT, int width, int height) {
    Layout({0, 0, width, height});
}

// --- CTreeCategoryChooser --------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CTreeCategoryChooser, CChooser)
ON_MESSAGE(WM_CREATE, OnCreate)
END_MESSAGE_MAP()

int CTreeCategoryChooser::OnCreate(CREATESTRUCTW* create) {
    constexpr UINT galleryId = 100;
    return CChooser::OnCreate(create) == 0 && m_gallery.Create(this, galleryId) ? 0 : -1;
}

void CTreeCategoryChooser::Layout(const CRect& client) {
    CRect place = client;
    place.DeflateRect(0, 3);
    m_gallery.MoveWindow(place);
}

const Selection* CTreeCategoryChooser::GetChosen() const {
    const CParamsCell* const preset = m_gallery.GetSelectedPreset();
    return preset ? &preset->GetSelection() : nullptr;
}
