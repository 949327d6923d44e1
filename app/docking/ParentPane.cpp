#include "app/docking/ParentPane.h"

#include "platform/base/Resources.h"
#include "platform/uikit/Fonts.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/windows/Look.h"
#include "ui/controls/PaneColours.h"
#include "ui/program/ImageLists.h"

namespace {

constexpr UINT FirstButtonId = 100;
constexpr UINT LastButtonId = 104;
constexpr UINT BarId = 200;

constexpr Resources::Picture Pictures[] = {{Resources::Picture::Png, 1037, "app/docking/pane-icons.png"}};
const Resources::Add addPictures(Pictures);

} // namespace

BEGIN_MESSAGE_MAP(ParentPane, TopLevelPane)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_COMMAND_RANGE(FirstButtonId, LastButtonId, OnButton)
END_MESSAGE_MAP()

int ParentPane::OnCreate(CREATESTRUCTW* create) {
    if (TopLevelPane::OnCreate(create) != 0 || !m_bar.Create(this, BarId)) {
        return -1;
    }
    CreateChildPanes();
    m_bar.ResizeToContent(1);
    SelectChild(m_current);
    return 0;
}

void ParentPane::AddChildPane(std::unique_ptr<Pane> pane) {
    pane->CreatePaneWindow(this);
    auto button = std::make_unique<PngHotButton>();
    button->Create(0, FirstButtonId + GetCount(), GetImageLists().GetPaneIcons(), pane->GetIconIndex(), &m_bar);
    button->SetTooltips(pane->GetTitle());
    button->SetImageBorder(6, 3);
    m_bar.AddButton(button.get());
    m_children.push_back({std::move(pane), std::move(button)});
}

void ParentPane::SelectChild(int index) {
    if (index < 0 || index >= GetCount()) {
        return;
    }
    m_current = index;
    for (const Child& child : m_children) {
        const bool shown = &child == &m_children[index];
        child.pane->ShowWindow(shown ? SW_SHOW : SW_HIDE);
        child.button->SetCheck(shown);
    }
    Invalidate(false);
}

void ParentPane::OnButton(UINT id) {
    SelectChild(static_cast<int>(id - FirstButtonId));
}

bool ParentPane::ShowChildPane(int id) {
    for (int index = 0; index < GetCount(); ++index) {
        Pane& pane = *m_children[index].pane;
        auto* const parent = dynamic_cast<ParentPane*>(&pane);
        if (pane.GetPaneId() == id || (parent && parent->ShowChildPane(id))) {
            SelectChild(index);
            return true;
        }
    }
    return false;
}

void ParentPane::EnableChildPane(int id, bool enable) {
    for (const Child& child : m_children) {
        if (child.pane->GetPaneId() == id) {
            if (!enable && GetCurrentChildId() == id) {
                SelectChild(0);
            }
            child.button->Enable(enable);
        }
    }
}

void ParentPane::OnIdleUpdate() {
    for (const Child& child : m_children) {
        child.pane->OnIdleUpdate();
    }
}

CRect ParentPane::GetBarRect() const {
    return {CPoint(0, 2), m_bar.GetContentSize()};
}

void ParentPane::OnSize(UINT type, int width, int height) {
    TopLevelPane::OnSize(type, width, height);
    m_bar.MoveWindow(GetBarRect() & CRect(0, 0, width, height)); // or it would lie over the caption of a closed pane
    for (const Child& child : m_children) {
        child.pane->MoveWindow(CRect(0, GetBarRect().bottom + 3, width, height));
    }
}

// Beside the buttons stands the name of the one that is pressed.
void ParentPane::OnPaint() {
    CPaintDC paint(this);
    OUIMemoryDC dc(paint, paint.m_ps.rcPaint);
    CRect client;
    GetClientRect(&client);
    const CRect bar = GetBarRect();
    dc.FillSolidRect(&client, GetPaneBackgroundColour());
    dc.FillSolidRect(0, bar.bottom + 1, client.right, 1, GetSysColor(COLOR_BTNSHADOW));
    if (!m_children.empty()) {
        CRect name(bar.right + 8, bar.top, client.right, bar.bottom);
        dc.SelectObject(&OCBoldGuiFont::Instance());
        dc.SetBkMode(TRANSPARENT);
        dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
        dc.DrawText(m_children[m_current].pane->GetTitle(), &name, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
    }
}
