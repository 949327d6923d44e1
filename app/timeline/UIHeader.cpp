#include "app/timeline/UIHeader.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/ValueCmds.h"
#include "app/shell/ImageLists.h"
#include "app/shell/KestravaView.h"
#include "app/shell/Shell.h"
#include "app/timeline/Controller.h"
#include "app/timeline/TimelineControl.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/uikit/Util.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/WinApp.h"

namespace TimelineUI {

namespace {

enum Command : int { Command_Minimise = 100, Command_Expand = 101, Command_Mute = 103 };
enum MenuCommand : UINT { Menu_Expanded = 32800, Menu_Rename = 32802, Menu_Minimised = 33099 };
enum Text : UINT {
    Text_Mute = 245,
    Text_Minimise = 247,
    Text_Expand = 249,
    Text_Expanded = 352,
    Text_Minimised = 353,
    Text_Rename = 479,
    Text_Resize = 663
};
constexpr UINT renameId = 100;

void RowsChanged() {
    GetOpenDocument()->SendHint(Hint_RowsRefreshed);
}

} // namespace

bool UIHeader::Create(Box* parent) {
    Header::Create(parent);
    const auto &small = GetImageLists().GetSmallIcons(), &icons = GetImageLists().GetTimelineIcons();
    m_expand.Create(this, Text_Expand, Command_Expand, small, 0);
    m_minimise.Create(this, Text_Minimise, Command_Minimise, small, 2);
    m_state.Create(this, GetImageLists().GetStateDots(), 0);
    m_mute.Create(this, Text_Mute, Command_Mute, icons, GetController().GetImageIndex(false));
    COLORREF light = 0, dark = 0;
    GetController().GetEdgeColours(light, dark);
    for (ButtonLayout* const button : {&m_expand, &m_minimise, &m_mute}) {
        button->SetColours(light, dark);
    }
    Refresh();
    return true;
}

void UIHeader::SetRect(const CRect& rect) {
    Header::SetRect(rect);
    const int width = rect.Width();
    const bool hasRow = GetController().GetHeight() > 0 && width > 0;
    const int step = GetImageLists().GetSmallIcons().GetWidth() + 2;
    CRect slot(2, 2, 2 + step, 4 + GetImageLists().GetSmallIcons().GetHeight());
    const auto place = [&](Layout& box, int boxWidth, bool shown) {
        box.SetRect(shown && hasRow ? CRect(slot.left, slot.top, slot.left + boxWidth, slot.bottom) : CRect());
        slot.left += shown ? boxWidth : 0;
    };
    place(m_expand, step, GetController().HasChildren());
    place(m_minimise, step, true);
    place(m_state, GetImageLists().GetStateDots().GetWidth() + 1, true);
    const int muteWidth = GetImageLists().GetTimelineIcons().GetWidth() + 6;
    const CRect mute(width - muteWidth, 2, width, 8 + GetImageLists().GetTimelineIcons().GetHeight());
    m_mute.SetRect(hasRow && GetController().GetMutable() ? mute : CRect());
    m_name = {slot.left + 2, mute.top, mute.left - 2, mute.bottom};
}

void UIHeader::Refresh() {
    m_expand.SetImage(GetController().IsCollapsed() ? 0 : 1);
    m_minimise.SetImage(GetController().IsMinimised() ? 3 : 2);
    m_state.SetImage(GetController().IsActive() ? 0 : 1);
    if (const Timeline::CMutable* const object = GetController().GetMutable()) {
        m_mute.SetImage(GetController().GetImageIndex(object->IsMuted()));
    }
    Invalidate();
}

void UIHeader::OnHint(HintObject& hint) {
    if (hint.IsAboutSelection() || hint.GetID() == Hint_RowsRefreshed || hint.GetID() == Hint_RowsChanged) {
        Refresh();
    }
    Header::OnHint(hint);
}

void UIHeader::OnDraw(CDC& dc) {
    const int height = GetController().GetHeight(), indent = GetController().GetChildIndent();
    const int right = GetRect().Width() - 1, bottom = GetRect().Height() - 1;
    if (height == 0) {
        return Header::OnDraw(dc);
    }
    COLORREF top = 0, below = 0, light = 0, dark = 0;
    GetController().GetColours(top, below);
    GetController().GetEdgeColours(light, dark);
    OUIUtil::DrawGradient(dc, {0, 0, right + 1, height}, top, below);
    dc.FillSolidRect(0, height, indent, bottom + 1 - height, below);

    const bool selected = IsSelected();
    if (selected) {
        dc.FillSolidRect(&m_name, GetSysColor(COLOR_HIGHLIGHT));
    }
    CRect name = m_name;
    name.DeflateRect(2, 0);
    dc.SetTextColor(GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : COLOR_BTNTEXT));
    dc.DrawText(GetController().GetName(), &name, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);

    // Around its own row and the column beside the rows below it.
    if (m_resize || m_overEdge) {
        light = dark = GetSysColor(COLOR_HIGHLIGHT);
    }
    const auto line = [&](COLORREF colour, std::initializer_list<CPoint> points) {
        CPen pen(PS_SOLID, 1, colour);
        CPen* const old = dc.SelectObject(&pen);
        dc.MoveTo(*points.begin());
        for (const CPoint& point : points) {
            dc.LineTo(point);
        }
        dc.SelectObject(old);
    };
    line(light, {{right, 0}, {0, 0}, {0, bottom}});
    if (bottom > height) {
        line(dark, {{0, bottom}, {indent - 1, bottom}, {indent - 1, height - 1}, {right, height - 1}, {right, 0}});
    } else {
        line(dark, {{0, height - 1}, {right, height - 1}, {right, 0}});
    }
    Header::OnDraw(dc);
}

// --- Selecting -------------------------------------------------------------------------------------------------------
bool UIHeader::IsSelected() const {
    const Selection* const selection = GetKestravaView()->GetSelection();
    return selection && GetController().IsSelectedBy(*selection);
}

void UIHeader::Select(UINT keys) {
    GetKestravaView()->SelectAndNotify(GetController().CreateSelection(), static_cast<int>(keys));
}

void UIHeader::OnRButtonDown(UINT keys, CPoint point) {
    SetFocus();
    if (!IsSelected()) {
        Select(keys);
    }
    const OUIMenuSession session(GetController().GetMenuName());
    CMenu* const menu = session.GetMenu();
    if (!menu) {
        return;
    }
    Controller& controller = GetController();
    const auto checked = [](bool is) { return is ? MF_CHECKED : MF_UNCHECKED; };
    menu->InsertMenu(0, MF_BYPOSITION | checked(controller.IsMinimised()), Menu_Minimised,
                     LoadResourceString(Text_Minimised));
    menu->InsertMenu(1, MF_BYPOSITION | checked(!controller.IsCollapsed()) | (controller.HasChildren() ? 0 : MF_GRAYED),
                     Menu_Expanded, LoadResourceString(Text_Expanded));
    menu->InsertMenu(2, MF_BYPOSITION | MF_SEPARATOR);
    menu->InsertMenu(3, MF_BYPOSITION | (controller.GetRenamable() ? 0 : MF_GRAYED), Menu_Rename,
                     LoadResourceString(Text_Rename));
    menu->InsertMenu(4, MF_BYPOSITION | MF_SEPARATOR);
    const CPoint screen = LocalToScreen(point);
    switch (const int chosen =
                session.TrackPopupMenu(TPM_RIGHTBUTTON | TPM_RETURNCMD, screen.x, screen.y, AfxGetMainWnd())) {
    case 0:
        break;
    case Menu_Expanded:
        return OnCommand(Command_Expand);
    case Menu_Minimised:
        return OnCommand(Command_Minimise);
    case Menu_Rename:
        return StartRename();
    default:
        AfxGetMainWnd()->SendMessage(WM_COMMAND, static_cast<WPARAM>(chosen));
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
        CRenameEditOwner::StartRename(GetController().GetName(), false, rect, &GetTimeline(), renameId);
    }
}

void UIHeader::OnRenamed(const CString& name) {
    ExecuteCmd(new RenameCmd(*GetController().GetRenamable(), name), GetOpenDocument());
}

// --- Its height ------------------------------------------------------------------------------------------------------
void UIHeader::OnLButtonDown(UINT keys, CPoint point) {
    SetFocus();
    if (m_overEdge) {
        m_resize = Resize{point.y, GetController().GetHeight()};
        SetCapture();
    } else {
        Select(keys);
    }
}

void UIHeader::OnMouseMove(UINT, CPoint point) {
    if (m_resize) {
        GetController().SetLiveRowHeight(m_resize->startHeight + point.y - m_resize->pressY);
    } else {
        const int height = GetController().GetHeight();
        SetOverEdge(height > 0 && std::abs(point.y - height) < 3);
    }
}

void UIHeader::OnMouseLeave() {
    if (!m_resize) {
        SetOverEdge(false);
    }
}

void UIHeader::SetOverEdge(bool over) {
    if (std::exchange(m_overEdge, over) != over) {
        Invalidate();
    }
}

void UIHeader::EndResize(int height) {
    m_resize.reset();
    GetController().CommitRowHeight(height);
    RowsChanged();
}

void UIHeader::OnLButtonUp(UINT, CPoint) {
    if (m_resize) {
        ReleaseCapture();
        EndResize(GetController().GetHeight());
    }
}

void UIHeader::OnCaptureLost() {
    if (m_resize) {
        EndResize(m_resize->startHeight);
    }
}

bool UIHeader::OnKeyDown(UINT key, UINT, UINT) {
    if (key != VK_ESCAPE || !m_resize) {
        return false;
    }
    ReleaseCapture();
    EndResize(m_resize->startHeight);
    return true;
}

HCURSOR UIHeader::GetCursorAndHint(CPoint, CString& hint) {
    hint = m_resize || m_overEdge ? LoadResourceString(Text_Resize) : CString();
    return LoadCursorW(m_resize || m_overEdge ? IDC_SIZENS : IDC_HAND);
}

} // namespace TimelineUI
