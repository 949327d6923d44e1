#include "app/panes/MediaChooser.h"

#include "app/docking/Pane.h"
#include "app/document/KestravaDoc.h"
#include "app/document/MadeSources.h"
#include "app/panes/ActionPane.h"
#include "app/panes/Texts.h"
#include "platform/base/Translation.h"
#include "platform/windows/DC.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/PaneColours.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/ImageLists.h"
#include "ui/program/Program.h"

namespace {

enum : UINT {
    TabsId = 100,
    AddMediaId,
    ViewStyleId,
    FindCodecId,
    RotateLeftId,
    RotateRightId,
    TrimId,
    ScenesId,
    ProjectId,
    LibraryId,
    SearchId,
    MainBarId = 300,
    CodecBarId,
    StyleBarId,
};

constexpr const char16_t* ListSetting = u"Media As List";
constexpr int Gap = 2; // above and below the row of buttons
constexpr UINT_PTR ButtonsTimer = 1;

constexpr UINT StartPictures = 108;
constexpr Resources::Picture Pictures[] = {{Resources::Picture::Png, 334, "app/panes/media-buttons.png"},
                                           {Resources::Picture::Png, StartPictures, "app/panes/starts.png"}};
const Resources::Add addPictures(Pictures);
enum Image { ScenesImage, ViewStyleImage, FindCodecImage, RotateLeftImage, RotateRightImage, TrimImage, AddImage };

} // namespace

BEGIN_MESSAGE_MAP(CMediaChooser, CWnd)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_FILE_DESCRIBED, OnFileDescribed)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_COMMAND(TabsId, ApplyTab)
ON_CONTROL(EN_CHANGE, SearchId, OnSearch)
ON_COMMAND(AddMediaId, OnAddMedia)
ON_COMMAND(ViewStyleId, SwitchViewStyle)
ON_COMMAND(FindCodecId, OnFindCodec)
ON_COMMAND(RotateLeftId, OnRotateLeft)
ON_COMMAND(RotateRightId, OnRotateRight)
ON_COMMAND(TrimId, OnTrim)
ON_COMMAND(ScenesId, OnScenes)
END_MESSAGE_MAP()

bool CMediaChooser::Create(CWnd* parent, UINT id) {
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_TABSTOP;
    return CWnd::Create(AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW), u"MediaChooser", style, CRect(), parent, id);
}

int CMediaChooser::OnCreate(CREATESTRUCTW* create) {
    if (CWnd::OnCreate(create) != 0 || !m_search.Create(this, SearchId) || !m_project.Create(this, ProjectId) ||
        !m_library.Create(this, LibraryId) || !m_tabs.Create(this, TabsId)) {
        return -1;
    }
    m_tabs.AddItem(LoadResourceString(IDS_TAB_PROJECT));
    m_tabs.AddItem(LoadResourceString(IDS_TAB_LIBRARY));
    CreateButtons();
    ApplyViewStyle();
    ApplyTab();
    return 0;
}

void CMediaChooser::CreateButtons() {
    const struct {
        UINT id;
        OUIHotButtonBar& bar;
        UINT tips;
        Image image;
    } rows[] = {
        {AddMediaId, m_mainBar, IDS_ADD_MEDIA_TIP, AddImage},
        {RotateLeftId, m_mainBar, IDS_ROTATE_LEFT_TIP, RotateLeftImage},
        {RotateRightId, m_mainBar, IDS_ROTATE_RIGHT_TIP, RotateRightImage},
        {TrimId, m_mainBar, IDS_TRIM_TIP, TrimImage},
        {ScenesId, m_mainBar, IDS_SCENES_TIP, ScenesImage},
        {FindCodecId, m_codecBar, IDS_FIND_CODEC_TIP, FindCodecImage},
        {ViewStyleId, m_styleBar, IDS_VIEW_STYLE_TIP, ViewStyleImage},
    };
    for (const auto& row : rows) {
        PngHotButton& button = m_buttons[row.id];
        button.Create(row.tips, row.id, GetImageLists().GetMediaChooserIcons(), row.image, &row.bar);
        row.bar.AddButton(&button);
    }
    m_buttons[AddMediaId].SetText(LoadResourceString(IDS_ADD_MEDIA));
    for (const auto& [bar, id] :
         {std::pair(&m_mainBar, MainBarId), std::pair(&m_codecBar, CodecBarId), std::pair(&m_styleBar, StyleBarId)}) {
        bar->Create(this, id);
        bar->ResizeToContent(Gap);
    }
}

void CMediaChooser::OnSize(UINT type, int width, int height) {
    CWnd::OnSize(type, width, height);
    if (width == 0 || height == 0) {
        return;
    }
    const CSize style = m_styleBar.GetContentSize(), codec = m_codecBar.GetContentSize();
    const int buttons = KVTabCtrl::Height + Gap;
    const int search = buttons + m_mainBar.GetContentSize().cy + Gap;
    const int top = search + GallerySearch::GetHeight() + 2 * Gap;
    m_styleBar.MoveWindow(CRect(CPoint(width - style.cx, 0), style));
    m_tabs.MoveWindow(0, 0, width - style.cx - Gap, KVTabCtrl::Height);
    m_mainBar.MoveWindow(CRect(CPoint(0, buttons), m_mainBar.GetContentSize()));
    m_codecBar.MoveWindow(CRect(CPoint(width - codec.cx, buttons), codec));
    m_search.MoveWindow(CRect(Gap, search, width - Gap, top - 2 * Gap));
    m_project.MoveWindow(CRect(0, top, width, height));
    m_library.MoveWindow(CRect(0, top, width, height));
}

void CMediaChooser::OnPaint() {
    CPaintDC dc(this);
    dc.FillSolidRect(&dc.m_ps.rcPaint, GetPaneBackgroundColour());
}

void CMediaChooser::OnHint(HintObject& hint) {
    if (hint.GetID() == Hint_DocumentEmptied) {
        m_search.SetWindowText({});
    }
    m_project.OnHint(hint);
    m_library.OnHint(hint);
}

// --- Tabs ------------------------------------------------------------------------------------------------------------
void CMediaChooser::ShowTab(Tab tab) {
    m_tabs.SetCurrent(tab);
    ApplyTab();
}

void CMediaChooser::ApplyTab() {
    CMediaBinGallery& shown = GetVisibleBin();
    CMediaBinGallery& hidden = shown.IsLibrary() ? m_project : m_library;
    shown.ShowWindow(SW_SHOW);
    if (GetFocus() == &hidden) { // or Delete would go to the timeline
        shown.SetFocus();
    }
    hidden.ShowWindow(SW_HIDE);
    UpdateButtons();
}

void CMediaChooser::OnSearch() {
    m_search.ApplyTo(m_project);
    m_search.ApplyTo(m_library);
}

bool CMediaChooser::PreTranslateMessage(MSG* message) {
    return m_search.TranslateKey(message, GetVisibleBin()) || CWnd::PreTranslateMessage(message);
}

CRect CMediaChooser::GetAreaRect(Area area) const {
    const CWnd& window = area == Area_AddMedia ? static_cast<const CWnd&>(m_mainBar) : m_tabs;
    CRect rect = area == Area_AddMedia ? m_buttons.at(AddMediaId).GetRect()
                                       : m_tabs.GetItemRect(area == Area_LibraryTab ? Tab_Library : Tab_Project);
    window.ClientToScreen(&rect);
    return rect;
}

// --- Buttons ---------------------------------------------------------------------------------------------------------
bool CMediaChooser::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (reinterpret_cast<const NMHDR*>(lParam)->code == OrvanUiGdi::TreeList::Notify_SelectionChanged) {
        UpdateButtons();
    }
    return CWnd::OnNotify(wParam, lParam, result);
}

// Once for many: they look at all cells.
LRESULT CMediaChooser::OnFileDescribed(WPARAM, LPARAM) {
    if (!std::exchange(m_areButtonsDue, true)) {
        SetTimer(ButtonsTimer, 200);
    }
    return 0;
}
void CMediaChooser::OnTimer(UINT_PTR id) {
    KillTimer(id);
    m_areButtonsDue = false;
    UpdateButtons();
}

CFileCell* CMediaChooser::GetCellWithoutCodec() {
    const std::vector<CFileCell*> files = GetVisibleBin().GetSelectedFileCells();
    return files.size() == 1 && files.front()->NeedsCodec() ? files.front() : nullptr;
}

void CMediaChooser::UpdateButtons() {
    const bool canRotate = GetVisibleBin().CanRotate();
    m_buttons[RotateLeftId].Enable(canRotate);
    m_buttons[RotateRightId].Enable(canRotate);
    m_buttons[TrimId].Enable(GetVisibleBin().CanTrim());
    m_buttons[ScenesId].Enable(GetVisibleBin().CanFindScenes());
    m_buttons[FindCodecId].Enable(GetCellWithoutCodec() != nullptr);
}

// Where media can come from, and pictures that are made here. What nobody can do yet is grey.
void CMediaChooser::OnAddMedia() {
    const struct {
        UINT command, label;
        const char16_t* hint;
    } starts[] = {
        {ID_MEDIA_IMPORT, IDS_START_IMPORT, ListText(u"Videos, photos and music from this computer")},
        {ID_GET_MEDIA, IDS_START_DOWNLOAD, ListText(u"From a memory card, a camera or a phone")},
        {ID_CAPTURE, IDS_START_CAPTURE, ListText(u"Record a camera, a microphone or a tape")},
        {ID_RIP_CD, IDS_START_RIP_CD, ListText(u"Songs from an audio CD")},
        {ID_MEDIA_NEW_TITLE, FindMadeSource(ID_MEDIA_NEW_TITLE).nameId, ListText(u"A title, with words of your own")},
        {ID_MEDIA_NEW_BACKGROUND, FindMadeSource(ID_MEDIA_NEW_BACKGROUND).nameId,
         ListText(u"A plain colour that fills the picture")},
        {ID_MEDIA_NEW_QUICK_SHAPE, FindMadeSource(ID_MEDIA_NEW_QUICK_SHAPE).nameId,
         ListText(u"A shape, such as a star or an arrow")}};
    const auto handles = [](CCmdTarget& target, UINT command) {
        HandlerInfo handler;
        return target.OnCmdMsg(command, CN_COMMAND, nullptr, &handler);
    };
    std::vector<ActionPane::Action> actions;
    for (const auto& [command, label, hint] : starts) {
        actions.push_back({static_cast<int>(command), static_cast<int>(actions.size()), label, hint,
                           handles(GetVisibleBin(), command) || handles(*AfxGetMainWnd(), command)});
    }
    CRect bar;
    m_mainBar.GetWindowRect(&bar);
    m_mainBar.SendMessage(WM_MOUSELEAVE); // it hears nothing of the pointer while the pane is open
    const int chosen =
        ActionPane(ListText(u"What would you like to add?"), std::move(actions), StartPictures, std::ssize(starts))
            .Choose({bar.left, bar.bottom}, this);
    if (chosen < 0) {
        return;
    }
    if (const auto command = static_cast<UINT>(chosen); handles(GetVisibleBin(), command)) {
        GetVisibleBin().SetFocus();
        GetVisibleBin().SendMessage(WM_COMMAND, command);
    } else {
        SendCommand(command);
    }
}

void CMediaChooser::SwitchViewStyle() {
    GetAppAttributesMgr().Set(ListSetting, m_project.IsGridStyle());
    ApplyViewStyle();
}

void CMediaChooser::ApplyViewStyle() {
    const bool list = GetAppAttributesMgr().GetBool(ListSetting);
    m_project.SetGridStyle(!list);
    m_library.SetGridStyle(!list);
}

void CMediaChooser::OnFindCodec() {
    if (const CFileCell* const cell = GetCellWithoutCodec()) {
        if (!GetOpenDocument()->TryCustomFilters(cell->GetPath())) { // if it helps, all cells look again
            AfxMessageBox(IDS_NO_CODEC_FOUND, MB_ICONINFORMATION);
        }
    }
}
