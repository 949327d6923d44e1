#include "app/timeline/UIHeader.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/Selected.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/ValueCmds.h"
#include "app/timeline/Colours.h"
#include "app/timeline/Controller.h"
#include "app/timeline/Texts.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/tools/DragDropSession.h"
#include "app/timeline/tools/Texts.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/uikit/Util.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/ImageLists.h"
#include "ui/program/Program.h"

namespace TimelineUI {

namespace {

enum Command : int { Command_Minimise = 100, Command_Expand = 101, Command_Mute = 103 };
enum MenuCommand : UINT { Menu_Expanded = 32800, Menu_Rename = 32802, Menu_Minimised = 33099 };
constexpr UINT RenameId = 100;

void RowsChanged() {
    GetOpenDocument()->SendHint(Hint_RowsRefreshed);
}

bool IsRowSelected(const Controller& row) {
    const Selection* const selection = GetSelected();
    return selection && row.IsSelectedBy(*selection);
}

} // namespace

UIHeader::UIHeader(Controller& controller, bool showsState)
    : Header(controller), m_showsState(showsState), m_state(GetImageLists().GetStateDots()) {}
UIHeader::~UIHeader() = default;

bool UIHeader::Create(Box* parent) {
    Header::Create(parent);
    const auto &small = GetImageLists().GetSmallIcons(), &icons = GetImageLists().GetTimelineIcons();
    CreateButton(m_expand, IDS_EXPAND_BUTTON, Command_Expand, small, 0);
    CreateButton(m_minimise, IDS_MINIMISE_BUTTON, Command_Minimise, small, 2);
    CreateButton(m_mute, IDS_MUTE_BUTTON, Command_Mute, icons, GetController().GetImageIndex(false));
    m_state.Create(this);
    CreateExtraButtons();
    Refresh();
    return true;
}

void UIHeader::CreateButton(ButtonLayout& button, UINT textId, int command, const OrvanUiGdi::ImageList& images,
                            int image) {
    COLORREF light = 0, dark = 0;
    GetController().GetEdgeColours(light, dark);
    button.Create(this, textId, static_cast<UINT>(command), images, image);
    button.SetColours(light, dark);
}

void UIHeader::SetRect(const CRect& rect) {
    Header::SetRect(rect);
    const Controller& controller = GetController();
    const bool hasRow = controller.GetHeight() > 0 && !rect.IsRectEmpty();
    const auto &small = GetImageLists().GetSmallIcons(), &icons = GetImageLists().GetTimelineIcons();
    int left = 2;
    const auto place = [&](Layout& box, int width, bool shown) {
        box.SetRect(shown && hasRow ? CRect(left, 4, left + width, 6 + small.GetHeight()) : CRect());
        left += shown ? width : 0;
    };
    place(m_expand, small.GetWidth() + 2, controller.HasChildren());
    place(m_minimise, small.GetWidth() + 2, controller.HasButtons());
    place(m_state, GetImageLists().GetStateDots().GetWidth() + 1, m_showsState);
    const CRect mute(rect.Width() - icons.GetWidth() - 6, 2, rect.Width(), 8 + icons.GetHeight());
    m_mute.SetRect(hasRow && controller.GetMutable() ? mute : CRect());
    m_name = hasRow ? CRect(left + 2, mute.top, (controller.GetMutable() ? mute.left : mute.right) - 2, mute.bottom)
                    : CRect();
}

void UIHeader::Refresh() {
    m_expand.SetImage(GetController().IsCollapsed() ? 0 : 1);
    m_minimise.SetImage(GetController().IsMinimised() ? 3 : 2);
    m_state.SetImage(GetController().IsActive() ? 0 : 1);
    if (const Timeline::CMutable* const object = GetController().GetMutable()) {
        m_mute.SetImage(GetController().GetImageIndex(object->IsMuted()));
        m_mute.SetCheck(object->IsMuted());
    }
}

void UIHeader::OnHint(HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_BeforeChange: // by a key: what is dragged may go
        if (m_drag) {
            EndDrag(true);
        }
        break;
    case Hint_Selected:
    case Hint_AfterChange:
    case Hint_RowHeight:
    case Hint_RowsRefreshed:
    case Hint_RowsChanged:
        Refresh();
    }
    Header::OnHint(hint);
}

// --- Drawing ---------------------------------------------------------------------------------------------------------
void UIHeader::OnDraw(CDC& dc) {
    const int height = GetController().GetHeight();
    COLORREF top = 0, bottom = 0;
    GetController().GetColours(top, bottom);
    OUIUtil::DrawGradient(dc, {0, 0, GetRect().Width(), height}, top, bottom);
    dc.FillSolidRect(0, height, GetController().GetChildIndent(), GetRect().Height() - height, bottom);
    DrawName(dc);
    DrawEdges(dc);
    Header::OnDraw(dc);
}

void UIHeader::DrawName(CDC& dc) const {
    if (m_name.IsRectEmpty()) {
        return;
    }
    constexpr int Margin = 2;
    const bool selected = IsSelected(), marked = selected || IsSelectionOwner();
    CRect rect = m_name;
    rect.DeflateRect(0, Margin);
    if (marked) { // no further than the name, or it would look like a field to type in
        rect.right = std::min(rect.right, rect.left + dc.GetTextExtent(GetController().GetName()).cx + 2 * Margin);
        dc.FillSolidRect(&rect, selected ? GetSysColor(COLOR_HIGHLIGHT) : OwnerColour);
    }
    rect.DeflateRect(Margin, 0);
    dc.SetTextColor(GetSysColor(marked                       ? COLOR_HIGHLIGHTTEXT
                                : GetController().IsActive() ? COLOR_BTNTEXT
                                                             : COLOR_GRAYTEXT));
    dc.DrawText(GetController().GetName(), &rect, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

// Around its own row and the column beside the rows below it.
void UIHeader::DrawEdges(CDC& dc) const {
    const int row = GetController().GetHeight(), height = GetRect().Height();
    const int column = height > row ? GetController().GetChildIndent() : 0,
              width = row > 0 ? GetRect().Width() : column;
    COLORREF light = 0, dark = 0;
    GetController().GetEdgeColours(light, dark);
    if (m_resize || m_overEdge) {
        light = dark = GetSysColor(COLOR_HIGHLIGHT);
    }
    if (width > 0) {
        dc.FillSolidRect(0, 0, width, 1, light);
        dc.FillSolidRect(0, 0, 1, height, light);
        dc.FillSolidRect(0, height - 1, column, 1, dark);
        dc.FillSolidRect(column - 1, row, 1, height - row, dark);
        dc.FillSolidRect(column - 1, row - 1, width - column + 1, 1, dark);
        dc.FillSolidRect(width - 1, 0, 1, row, dark);
    }
}

// --- Selecting -------------------------------------------------------------------------------------------------------
bool UIHeader::IsSelected() const {
    return IsRowSelected(GetController());
}

void UIHeader::Select(UINT keys) {
    if (!(keys & MK_SHIFT) || !SelectRange()) {
        GetTimeline().SetRangeAnchor(&GetController());
        SelectAndNotify(GetController().CreateSelection(), static_cast<int>(keys));
    }
}

// Its siblings from the one that was clicked last, or else from the first that is selected.
bool UIHeader::SelectRange() {
    Controller& self = GetController();
    const std::vector<Controller*> rows = GetChildren(*self.GetParent());
    const Controller* const clicked = GetTimeline().GetRangeAnchor();
    const auto anchor = std::ranges::find_if(
        rows, [&](const Controller* row) { return clicked ? row == clicked : IsRowSelected(*row); });
    if (anchor == rows.end() || *anchor == &self) {
        return false;
    }
    std::vector<std::unique_ptr<Selection>> selections; // first, since selecting may close rows
    const auto [first, last] = std::minmax({anchor, std::ranges::find(rows, &self)});
    for (auto row = first; row <= last; ++row) {
        selections.push_back((*row)->CreateSelection());
    }
    SelectionHolder::Current()->Select(nullptr);
    for (std::unique_ptr<Selection>& selection : selections) {
        SelectionHolder::Current()->Select(std::move(selection), 0, true);
    }
    GetOpenDocument()->SendHint(Hint_Selected);
    return true;
}

void UIHeader::OnRButtonDown(UINT keys, CPoint point) {
    if (IsCaptured()) {
        return;
    }
    SetFocus();
    GetTimeline().SetRangeAnchor(&GetController());
    if (!IsSelected()) {
        Select(keys);
    }
    if (IsRetired()) {
        return;
    }
    const OUIMenuSession session(GetController().GetMenuName());
    CMenu* const menu = session.GetMenu();
    if (!menu) {
        return;
    }
    UpdateMenuItems(menu, AfxGetMainWnd());
    Controller& controller = GetController();
    const auto checked = [](bool is) { return is ? MF_CHECKED : MF_UNCHECKED; };
    menu->InsertMenu(0, MF_BYPOSITION | checked(controller.IsMinimised()), Menu_Minimised,
                     LoadResourceString(IDS_MINIMISED));
    menu->InsertMenu(1, MF_BYPOSITION | checked(!controller.IsCollapsed()) | (controller.HasChildren() ? 0 : MF_GRAYED),
                     Menu_Expanded, LoadResourceString(IDS_EXPANDED));
    menu->InsertMenu(2, MF_BYPOSITION | MF_SEPARATOR);
    menu->InsertMenu(3, MF_BYPOSITION | (controller.GetRenamable() ? 0 : MF_GRAYED), Menu_Rename,
                     LoadResourceString(IDS_RENAME));
    menu->InsertMenu(4, MF_BYPOSITION | MF_SEPARATOR);
    const CPoint screen = LocalToScreen(point);
    const int chosen = session.TrackPopupMenu(TPM_RIGHTBUTTON | TPM_RETURNCMD, screen.x, screen.y, AfxGetMainWnd());
    switch (IsRetired() ? 0 : chosen) {
    case 0:
        break;
    case Menu_Expanded:
        return OnCommand(Command_Expand);
    case Menu_Minimised:
        return OnCommand(Command_Minimise);
    case Menu_Rename:
        return StartRename();
    default:
        SendCommand(static_cast<UINT>(chosen));
    }
}

void UIHeader::OnCommand(int id) {
    switch (id) {
    case Command_Minimise:
        GetController().ToggleMinimised();
        return RowsChanged();
    case Command_Expand:
        GetController().ToggleCollapsed();
        return RowsChanged();
    case Command_Mute:
        ExecuteCmd(new MuteCmd(MutableSelection(*GetController().GetMutable())), GetOpenDocument());
        return;
    }
}

// --- Its name --------------------------------------------------------------------------------------------------------
void UIHeader::OnLButtonDblClk(UINT, CPoint point) {
    if (m_name.PtInRect(point)) {
        StartRename();
    }
}

void UIHeader::StartRename() {
    if (GetController().GetRenamable()) {
        CRect rect = m_name + LocalToAncestor({0, 0});
        rect.DeflateRect(0, 1);
        CRenameEditOwner::StartRename(GetController().GetName(), false, rect, &GetTimeline(), RenameId);
    }
}

void UIHeader::OnRenamed(const CString& name) {
    if (!IsRetired()) {
        ExecuteCmd(new RenameCmd(*GetController().GetRenamable(), name), GetOpenDocument());
    }
}

// --- Dragging: its lower edge, or the selected rows to another place -------------------------------------------------
void UIHeader::OnLButtonDown(UINT keys, CPoint point) {
    SetFocus();
    if (IsOnEdge(point)) {
        m_resize = Resize{point.y, GetController().GetHeight()};
        return SetCapture();
    }
    const bool wasSelected = IsSelected();
    if (!wasSelected) {
        Select(keys);
    }
    const bool isClick = WaitForDragStart(250) == WM_LBUTTONUP;
    if (IsRetired()) {
        return;
    }
    if (isClick && wasSelected) {
        Select(keys);
    } else if (!isClick && IsSelected()) {
        const Selection& selected = *GetSelected();
        const std::unique_ptr<Selection> sorted = SortSelection(selected);
        m_drag = std::make_unique<NormalDragDropSession>(
            std::make_unique<Timeline::CSelectionToken>(sorted ? *sorted : selected, 1));
        SetCapture();
    }
}

void UIHeader::OnMouseMove(UINT, CPoint point) {
    if (m_drag) {
        const Box* column = this;
        while (!dynamic_cast<const HeadersLayout*>(column)) {
            column = column->GetParent();
        }
        point = LocalToAncestor(point, column);
        GetTimeline().AutoScrollToPoint(column->GetLocalRect(), point, 0, 20, 0,
                                        static_cast<const HeadersLayout*>(column)->GetSection());
        m_drag->DragOver();
    } else if (m_resize) {
        GetController().SetLiveRowHeight(m_resize->startHeight + point.y - m_resize->pressY);
    } else {
        SetOverEdge(IsOnEdge(point));
    }
}

void UIHeader::OnMouseLeave() {
    SetOverEdge(false);
}

bool UIHeader::IsOnEdge(CPoint point) const {
    constexpr int Reach = 6; // all on this side: below begins the next header
    const int height = GetController().GetHeight();
    return height > 0 && point.y >= height - Reach && point.y < height;
}

void UIHeader::SetOverEdge(bool over) {
    if (std::exchange(m_overEdge, over) != over) {
        Invalidate();
    }
}

void UIHeader::EndDrag(bool cancelled) {
    ReleaseCapture();
    GetTimeline().EndAutoScroll();
    if (const std::unique_ptr<NormalDragDropSession> drag = std::move(m_drag)) {
        if (cancelled) {
            drag->Leave();
        } else {
            drag->Drop();
        }
    } else if (const std::optional<Resize> resize = std::exchange(m_resize, std::nullopt)) {
        GetController().CommitRowHeight(cancelled ? resize->startHeight : GetController().GetHeight());
        RowsChanged();
        GetOpenDocument()->SendHint(Hint_CaptureEnded);
    }
}

void UIHeader::OnLButtonUp(UINT, CPoint) {
    EndDrag(false);
}

void UIHeader::OnCaptureLost() {
    EndDrag(true);
}

bool UIHeader::OnKeyDown(UINT key, UINT repeated, UINT flags) {
    if (key == VK_ESCAPE && (m_drag || m_resize)) {
        EndDrag(true);
        return true;
    }
    return OnKeyUp(key, repeated, flags);
}

// Ctrl decides between moving and copying.
bool UIHeader::OnKeyUp(UINT, UINT, UINT) {
    if (m_drag) {
        m_drag->DragOver();
        GetTimeline().UpdateCursorAndHint();
    }
    return m_drag != nullptr;
}

HCURSOR UIHeader::GetCursorAndHint(CPoint, CString& hint) {
    if (m_drag) {
        return LoadCursorW(!m_drag->HasTarget() ? IDC_NO
                                                : UINT{IsKeyDown(VK_CONTROL) ? Cursor_CopyRows : Cursor_MoveRows});
    }
    hint = m_resize || m_overEdge ? LoadResourceString(IDS_RESIZE_HEADER) : CString();
    return LoadCursorW(m_resize || m_overEdge ? IDC_SIZENS : IDC_HAND);
}

} // namespace TimelineUI
