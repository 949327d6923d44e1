#include "app/panes/Chooser.h"

#include "app/panes/CategoryPane.h"
#include "app/panes/PresetCells.h"
#include "platform/uikit/Fonts.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "ui/controls/PaneColours.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

using namespace OrvanUiGdi::TreeList;

namespace {

constexpr UINT GalleryId = 100;
constexpr UINT PresetsId = 101;
constexpr UINT SearchId = 102;

constexpr int LeastPartHeight = 120; // a row of pictures with names of two lines
constexpr int HalfSplitter = 3;
constexpr const char16_t* SplitterSetting = u"Category Dlg Splitter";

constexpr UINT PresetsHeading = 859;
constexpr Resources::Text Texts[] = {{PresetsHeading, u"Presets"}};
const Resources::Add addTexts(Texts);

// The one without a name. Where the user has got only presets with names, the first of those.
const Cell* FindDefaultPreset(const Folder& category) {
    const std::vector<Cell*> cells = category.GetAllCells();
    const auto found = std::ranges::find_if(cells, [](const Cell* cell) { return cell->GetLabel().IsEmpty(); });
    return found != cells.end() ? *found : cells.empty() ? nullptr : cells.front();
}

GalleryCell& AddCopy(GalleryWnd& gallery, const Cell& preset, const CString& label) {
    std::unique_ptr<Cell> copy = preset.Clone();
    auto& added = static_cast<GalleryCell&>(*copy);
    added.SetLabel(label);
    gallery.GetRootFolder().Add(std::move(copy));
    return added;
}

void SelectFirst(GalleryWnd& gallery) {
    gallery.UpdateLayout();
    if (const std::vector<Cell*>& cells = gallery.GetRootFolder().GetCells(); !cells.empty()) {
        gallery.SetSelection({cells.front()});
        gallery.EnsureVisible(*cells.front());
    }
}

} // namespace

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
    const auto code = reinterpret_cast<const NMHDR*>(lParam)->code;
    if (code == Notify_SelectionChanged) {
        GetParent()->SendMessage(WM_COMMAND, static_cast<WPARAM>(GetDlgCtrlID()));
    } else if (code == Notify_Activated && GetChosen()) {
        GetParent()->SendMessage(WM_COMMAND, IDOK);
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
ON_CONTROL(EN_CHANGE, SearchId, OnSearch)
END_MESSAGE_MAP()

int CTreeCategoryChooser::OnCreate(CREATESTRUCTW* create) {
    const bool isDone =
        CChooser::OnCreate(create) == 0 && m_search.Create(this, SearchId) && m_gallery.Create(this, GalleryId);
    return isDone ? 0 : -1;
}

void CTreeCategoryChooser::Layout(const CRect& client) {
    CRect place = client;
    place.DeflateRect(0, 3);
    const int list = place.top + GallerySearch::GetHeight() + 4;
    m_search.MoveWindow(CRect(place.left + 2, place.top, place.right - 2, list - 4));
    m_gallery.MoveWindow(CRect(place.left, list, place.right, place.bottom));
}

bool CTreeCategoryChooser::PreTranslateMessage(MSG* message) {
    return m_search.TranslateKey(message, m_gallery) || CChooser::PreTranslateMessage(message);
}

// --- CFlatCategoryChooser --------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CFlatCategoryChooser, CChooser)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_SETFOCUS, OnSetFocus)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_SETCURSOR, OnSetCursor)
END_MESSAGE_MAP()

CFlatCategoryChooser::CFlatCategoryChooser(CategoryPane& pane)
    : m_pane(pane), m_lowerHeight(GetAppAttributesMgr().GetInt(SplitterSetting)) {}

CFlatCategoryChooser::~CFlatCategoryChooser() {
    GetAppAttributesMgr().Set(SplitterSetting, m_lowerHeight);
}

int CFlatCategoryChooser::OnCreate(CREATESTRUCTW* create) {
    if (CChooser::OnCreate(create) != 0 || !m_categories.Create(this, GalleryId) ||
        !m_presets.Create(this, PresetsId)) {
        return -1;
    }
    for (const Folder* category : m_pane.GetGalleryWnd().GetRootFolder().GetFolders()) {
        if (const Cell* const preset = FindDefaultPreset(*category)) {
            // Many begin with one that changes nothing. The last shows best what they do.
            AddCopy(m_categories, *preset, category->GetLabel())
                .ShowAs(static_cast<const GalleryCell&>(*category->GetAllCells().back()));
        }
    }
    SelectFirst(m_categories);
    return 0;
}

const CParamsCell* CFlatCategoryChooser::GetChosen() const {
    return m_presets.GetSelectedPreset() ? m_presets.GetSelectedPreset() : m_categories.GetSelectedPreset();
}

bool CFlatCategoryChooser::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
    const auto& header = *reinterpret_cast<const NMHDR*>(lParam);
    if (header.idFrom == GalleryId && header.code == Notify_SelectionChanged) {
        ShowPresets();
    }
    return CChooser::OnNotify(wParam, lParam, result);
}

void CFlatCategoryChooser::ShowPresets() {
    m_presets.StopPreview();
    m_presets.Clear();
    const CParamsCell* const selected = m_categories.GetSelectedPreset();
    if (const Folder* const category =
            selected ? m_pane.FindCategoryFolder(selected->GetEnvelope().GetKindName()) : nullptr) {
        for (const Cell* preset : category->GetAllCells()) {
            AddCopy(m_presets, *preset, preset->GetText(0));
        }
    }
    SelectFirst(m_presets);
}

CRect CFlatCategoryChooser::GetSplitterRect() const {
    CRect client;
    GetClientRect(&client);
    const int y = client.bottom - std::max(LeastPartHeight, std::min(m_lowerHeight, client.Height() - LeastPartHeight));
    return {client.left, y - HalfSplitter, client.right, y + HalfSplitter};
}

void CFlatCategoryChooser::Layout(const CRect& client) {
    const CRect splitter = GetSplitterRect();
    const int heading = OCGuiFont::Instance().GetFontHeight();
    m_categories.MoveWindow(CRect(client.left, client.top, client.right, splitter.top));
    m_presets.MoveWindow(CRect(client.left, splitter.bottom + heading, client.right, client.bottom));
    Invalidate(false);
}

void CFlatCategoryChooser::OnPaint() {
    CPaintDC dc(this);
    const CRect splitter = GetSplitterRect();
    dc.FillSolidRect(&dc.m_ps.rcPaint, GetPaneBackgroundColour());
    dc.FillSolidRect(&splitter, GetPaneLineColour());
    OCGuiFont& font = OCGuiFont::Instance();
    CRect heading(splitter.left + 4, splitter.bottom, splitter.right, splitter.bottom + font.GetFontHeight());
    CFont* const before = dc.SelectObject(&font);
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(LoadResourceString(PresetsHeading), &heading, DT_SINGLELINE | DT_VCENTER);
    dc.SelectObject(before);
}

bool CFlatCategoryChooser::OnSetCursor(CWnd* window, UINT hit, UINT message) {
    CPoint point = GetCursorPos();
    ScreenToClient(&point);
    if (!GetSplitterRect().PtInRect(point)) {
        return CChooser::OnSetCursor(window, hit, message);
    }
    SetCursor(LoadCursorW(IDC_SIZENS));
    return true;
}

void CFlatCategoryChooser::OnLButtonDown(UINT, CPoint point) {
    if (GetSplitterRect().PtInRect(point)) {
        SetCapture();
    }
}

void CFlatCategoryChooser::OnMouseMove(UINT, CPoint point) {
    if (GetCapture() == this) {
        CRect client;
        GetClientRect(&client);
        m_lowerHeight = client.bottom - point.y;
        Layout(client);
    }
}

void CFlatCategoryChooser::OnLButtonUp(UINT, CPoint) {
    if (GetCapture() == this) {
        ReleaseCapture();
    }
}
