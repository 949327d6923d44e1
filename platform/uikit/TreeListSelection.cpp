#include "platform/uikit/TreeList.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"

#include <algorithm>
#include <ranges>

namespace OrvanUiGdi::TreeList {

// --- Edits -----------------------------------------------------------------------------------------------------------
namespace {

struct Place {
    Folder* folder = nullptr; // none: out of the list
    int index = -1;
};

// Items come, go or move. While they are out of the list, the edit owns them.
class PlaceEdit final : public Edit {
public:
    explicit PlaceEdit(CtrlWithSelection& ctrl) : m_ctrl(ctrl) {}
    void AddNew(std::unique_ptr<Item> item, Place place) {
        Item* const added = item.get();
        m_entries.push_back({added, std::move(item), place});
    }
    void AddShown(Item& item, Place place) { m_entries.push_back({&item, nullptr, place}); }

    void Do() override { Exchange(); }
    void Undo() override { Exchange(); }

private:
    struct Entry {
        Item* item;
        std::unique_ptr<Item> out;
        Place other; // where it goes next
    };

    // All are taken out, the last one first, and then put in: each finds its neighbours as they were.
    void Exchange() {
        std::vector<Place> before(m_entries.size());
        for (std::size_t i = m_entries.size(); i-- > 0;) {
            Entry& entry = m_entries[i];
            if (!entry.out) {
                Folder& folder = *entry.item->GetParentFolder();
                before[i] = {&folder, folder.IndexOf(*entry.item)};
                entry.item->SetSelected(false);
                entry.out = folder.Remove(*entry.item);
            }
        }
        std::vector<Item*> shown;
        for (std::size_t i = 0; i < m_entries.size(); ++i) {
            Entry& entry = m_entries[i];
            const Place to = std::exchange(entry.other, before[i]);
            if (to.folder) {
                to.folder->Add(std::move(entry.out), to.index);
                to.folder->SetCollapsed(false);
                shown.push_back(entry.item);
            }
        }
        m_ctrl.UpdateLayout();
        m_ctrl.SetSelection(shown);
        if (!shown.empty()) {
            m_ctrl.EnsureVisible(*shown.front());
        }
    }

    CtrlWithSelection& m_ctrl;
    std::vector<Entry> m_entries;
};

class LabelEdit final : public Edit {
public:
    LabelEdit(Item& item, const CString& label) : m_item(item), m_label(label) {}
    void Do() override {
        const CString before = m_item.GetLabel();
        m_item.SetLabel(m_label);
        m_label = before;
        m_item.Invalidate();
    }
    void Undo() override { Do(); }

private:
    Item& m_item;
    CString m_label; // the other one
};

template<class T>
int Find(const std::vector<T*>& items, const Item* wanted) {
    const auto found = std::ranges::find(items, wanted);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

} // namespace

void CtrlWithSelection::ExecuteEdit(Edit* edit) {
    const Kernel::CPtr<Edit> held(edit);
    edit->Do();
}

void CtrlWithSelection::AddToFolder(std::vector<std::unique_ptr<Item>> items, Folder& folder) {
    if (!items.empty()) {
        const Kernel::CPtr<PlaceEdit> edit(new PlaceEdit(*this));
        for (std::unique_ptr<Item>& item : items) {
            edit->AddNew(std::move(item), {&folder, -1});
        }
        ExecuteEdit(edit);
    }
}

void CtrlWithSelection::RemoveSelected() {
    const Kernel::CPtr<PlaceEdit> edit(new PlaceEdit(*this));
    const std::vector<Folder*> folders = GetSelectedFolders();
    for (Folder* folder : folders) {
        edit->AddShown(*folder, {});
    }
    const std::vector<Cell*> cells = GetSelectedCells();
    for (Cell* cell : cells) { // those in a folder go with it
        if (std::ranges::none_of(folders, [&](const Folder* folder) { return cell->IsInside(*folder); })) {
            edit->AddShown(*cell, {});
        }
    }
    if (!folders.empty() || !cells.empty()) {
        ExecuteEdit(edit);
    }
}

// The cells land beside the one under the pointer, folders behind the others.
void CtrlWithSelection::MoveSelectionTo(Folder& folder, CPoint point) {
    const Kernel::CPtr<PlaceEdit> edit(new PlaceEdit(*this));
    for (Folder* moved : GetSelectedFolders()) {
        edit->AddShown(*moved, {&folder, -1});
    }
    const std::vector<Cell*> cells = GetSelectedCells();
    const std::vector<Cell*>& row = folder.GetCells();
    auto before = row.end();
    if (auto* const hit = dynamic_cast<Cell*>(HitTestItems(point))) {
        const CPoint inside = hit->AncestorToLocal(point);
        const CRect area = hit->GetLocalRect();
        const bool behind = IsGridStyle() ? inside.x > area.right / 2 : inside.y > area.bottom / 2;
        before = std::ranges::find(row, hit) + behind;
    }
    auto index = static_cast<int>(std::count_if(row.begin(), before, [](const Cell* c) { return !c->IsSelected(); }));
    for (Cell* cell : cells) {
        edit->AddShown(*cell, {&folder, index++});
    }
    ExecuteEdit(edit);
}

void CtrlWithSelection::StartRename(Item& item) {
    if (CanRename(item)) {
        EnsureVisible(item);
        m_renamed = &item;
        const bool centred = IsGridStyle() && dynamic_cast<Cell*>(&item);
        CRenameEditOwner::StartRename(item.GetLabel(), centred, item.GetLabelRect() + item.GetAncestorOffset(), this,
                                      0xE801);
    }
}

void CtrlWithSelection::OnRenamed(const CString& text) {
    const int cell = Find(GetRootFolder().GetAllCells(), m_renamed);
    const int folder = Find(GetRootFolder().GetAllFolders(), m_renamed);
    if (!text.IsEmpty() && (cell >= 0 || folder >= 0) && m_renamed->GetLabel() != text) {
        ExecuteEdit(new LabelEdit(const_cast<Item&>(*m_renamed), text));
    }
}

// --- Selection -------------------------------------------------------------------------------------------------------
std::vector<Cell*> CtrlWithSelection::GetSelectedCells() const {
    std::vector<Cell*> cells = GetRootFolder().GetAllCells();
    std::erase_if(cells, [](const Cell* cell) { return !cell->IsSelected(); });
    return cells;
}

std::vector<Folder*> CtrlWithSelection::GetSelectedFolders() const {
    std::vector<Folder*> selected;
    for (Folder* folder : GetRootFolder().GetAllFolders()) { // those further out come first
        if (folder->IsSelected() &&
            std::ranges::none_of(selected, [&](const Folder* other) { return folder->IsInside(*other); })) {
            selected.push_back(folder);
        }
    }
    return selected;
}

Item* CtrlWithSelection::GetFirstSelectedItem() const {
    const std::vector<Folder*> folders = GetSelectedFolders();
    const std::vector<Cell*> cells = GetSelectedCells();
    return !folders.empty() ? static_cast<Item*>(folders.front()) : !cells.empty() ? cells.front() : nullptr;
}

Folder& CtrlWithSelection::GetCurrentFolder() const {
    Item* const item = GetFirstSelectedItem();
    auto* const folder = dynamic_cast<Folder*>(item);
    return folder ? *folder : item ? *item->GetParentFolder() : GetRootFolder();
}

void CtrlWithSelection::SetSelection(const std::vector<Item*>& items) {
    for (Folder* folder : GetRootFolder().GetAllFolders()) {
        folder->SetSelected(false);
    }
    for (Cell* cell : GetRootFolder().GetAllCells()) {
        cell->SetSelected(false);
    }
    for (Item* item : items) {
        item->SetSelected(true);
    }
    m_anchor = m_current = items.empty() ? nullptr : items.front();
    OnSelectionChanged();
}

void CtrlWithSelection::SelectAllCells() {
    const std::vector<Cell*> cells = GetRootFolder().GetAllCells(true);
    SetSelection({cells.begin(), cells.end()});
}

void CtrlWithSelection::SelectRange(const Item* from, Item* to) {
    const std::vector<Cell*> cells = GetRootFolder().GetAllCells(true);
    const int first = Find(cells, from), last = Find(cells, to);
    if (first < 0 || last < 0) {
        return SetSelection({to});
    }
    SetSelection({cells.begin() + std::min(first, last), cells.begin() + std::max(first, last) + 1});
    m_anchor = from;
    m_current = to;
}

void CtrlWithSelection::Notify(Notification code) {
    NMHDR header{m_hWnd, static_cast<UINT_PTR>(GetDlgCtrlID()), code};
    if (const CWnd* parent = GetParent()) {
        parent->SendMessage(WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
    }
}

void CtrlWithSelection::OnSelectionChanged() {
    Notify(Notify_SelectionChanged);
}
void CtrlWithSelection::OnActivated() {
    Notify(Notify_Activated);
}

// --- Mouse -----------------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CtrlWithSelection, Ctrl)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONDBLCLK, OnLButtonDblClk)
ON_MESSAGE(WM_RBUTTONDOWN, OnRButtonDown)
ON_MESSAGE(WM_RBUTTONUP, OnRButtonUp)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_CAPTURECHANGED, OnCaptureChanged)
END_MESSAGE_MAP()

void CtrlWithSelection::OnLButtonDown(UINT keys, CPoint point) {
    Ctrl::OnLButtonDown(keys, point);
    SetFocus();
    Item* const item = HitTestItems(point);
    if (auto* const folder = dynamic_cast<Folder*>(item);
        folder && folder->AncestorToLocal(point).x < folder->GetLabelRect().left) {
        folder->SetCollapsed(!folder->IsCollapsed());
        return UpdateLayout();
    }
    m_pressed = point;
    m_selectOnRelease = item && item->IsSelected() && !(keys & (MK_SHIFT | MK_CONTROL));
    if (!m_selectOnRelease) {
        Press(item, keys);
    }
    SetCapture();
    m_drag = Drag::Pressed;
}

void CtrlWithSelection::Press(Item* item, UINT keys) {
    if (CanSelectMultiple() && item && keys & MK_SHIFT) {
        SelectRange(m_anchor, item);
    } else if (CanSelectMultiple() && item && keys & MK_CONTROL) {
        item->SetSelected(!item->IsSelected());
        m_anchor = m_current = item;
        OnSelectionChanged();
    } else if (item) {
        SetSelection({item});
    } else if (!(keys & (MK_SHIFT | MK_CONTROL))) {
        SetSelection({});
    }
}

void CtrlWithSelection::OnLButtonDblClk(UINT keys, CPoint point) {
    Ctrl::OnLButtonDblClk(keys, point);
    if (auto* const folder = dynamic_cast<Folder*>(HitTestItems(point))) {
        folder->SetCollapsed(!folder->IsCollapsed());
        UpdateLayout();
    } else {
        OnActivated();
    }
}

void CtrlWithSelection::OnRButtonDown(UINT, CPoint point) {
    SetFocus();
    Item* const item = HitTestItems(point);
    if (!item || !item->IsSelected()) {
        Press(item, 0);
    }
}

void CtrlWithSelection::OnMouseMove(UINT keys, CPoint point) {
    const CSize moved = point - m_pressed;
    if (m_drag == Drag::Pressed &&
        (std::abs(moved.cx) >= GetSystemMetrics(SM_CXDRAG) || std::abs(moved.cy) >= GetSystemMetrics(SM_CYDRAG))) {
        BeginDrag();
    }
    switch (m_drag) {
    case Drag::None:
        return Ctrl::OnMouseMove(keys, point);
    case Drag::Pressed:
        return;
    case Drag::Band:
        m_band = CRect(std::min(point.x, m_pressed.x), std::min(point.y, m_pressed.y), std::max(point.x, m_pressed.x),
                       std::max(point.y, m_pressed.y));
        SelectInBand();
        return Invalidate(false);
    case Drag::Items:
        break;
    }
    CPoint screen = point;
    ClientToScreen(&screen);
    OnDragMove(screen);
    const Folder* const folder = CanReorder() ? HitTestFolders(point) : nullptr;
    const bool intoItself = folder && std::ranges::any_of(GetSelectedFolders(), [&](const Folder* moving) {
                                return moving == folder || folder->IsInside(*moving);
                            });
    SetDropFolder(folder && folder->CanDropItems() && !intoItself ? folder : nullptr);
    if (GetDropFolder()) {
        SetCursor(LoadCursorW(IDC_ARROW));
    }
}

void CtrlWithSelection::BeginDrag() {
    const Item* const item = HitTestItems(m_pressed);
    if (item && item->IsSelected()) {
        m_drag = CanDrag() || CanReorder() ? Drag::Items : Drag::None;
        m_selectOnRelease = false;
        if (CanDrag()) {
            OnDragBegin();
        }
    } else {
        m_drag = CanSelectMultiple() ? Drag::Band : Drag::None;
    }
}

void CtrlWithSelection::SelectInBand() {
    std::vector<Item*> met;
    for (Cell* cell : GetRootFolder().GetAllCells(true)) {
        if (!(cell->GetRectAsAncestor() & m_band).IsRectEmpty()) {
            met.push_back(cell);
        }
    }
    SetSelection(met);
}

void CtrlWithSelection::OnLButtonUp(UINT keys, CPoint point) {
    Ctrl::OnLButtonUp(keys, point);
    const Drag drag = std::exchange(m_drag, Drag::None);
    auto* const folder = const_cast<Folder*>(GetDropFolder());
    if (drag == Drag::None) {
        return;
    }
    ::ReleaseCapture();
    if (drag == Drag::Pressed && m_selectOnRelease) {
        Press(HitTestItems(point), keys);
    } else if (drag == Drag::Items) {
        const Item* const hit = HitTestItems(point);
        if (folder && !(hit && hit->IsSelected())) { // a short slip moves nothing
            MoveSelectionTo(*folder, point);
        }
        ClientToScreen(&point);
        OnDragEnd(point);
    }
}

void CtrlWithSelection::OnCaptureChanged(CWnd* window) {
    Ctrl::OnCaptureChanged(window);
    if (window != this) {
        const Drag drag = std::exchange(m_drag, Drag::None);
        m_band = {};
        SetDropFolder(nullptr);
        Invalidate(false);
        if (drag == Drag::Items) {
            OnDragCancel();
        }
    }
}

void CtrlWithSelection::OnPaintOver(CDC& dc) {
    if (!m_band.IsRectEmpty()) {
        dc.DrawFocusRect(&m_band);
    }
}

// --- Keys ------------------------------------------------------------------------------------------------------------
bool CtrlWithSelection::PreTranslateMessage(MSG* message) {
    // Before the frame takes them for commands of the film.
    return (message->hwnd == m_hWnd && message->message == WM_KEYDOWN && OnKey(static_cast<UINT>(message->wParam))) ||
           Ctrl::PreTranslateMessage(message);
}

bool CtrlWithSelection::OnKey(UINT key) {
    if (key == VK_ESCAPE && m_drag != Drag::None) {
        ::ReleaseCapture();
        return true;
    }
    if (GetKeyState(VK_CONTROL) < 0 || GetKeyState(VK_MENU) < 0) {
        return false;
    }
    const std::vector<Cell*> cells = GetRootFolder().GetAllCells(true);
    const int current = Find(cells, m_current);
    const CRect list = GetListRect();
    const int columns = IsGridStyle() ? std::max(1, list.Width() / GetBoxSize().cx) : 1;
    const int page = std::max(1, list.Height() / GetBoxSize().cy) * columns;
    switch (key) {
    case VK_RETURN:
        return OnActivated(), true;
    case VK_LEFT:
        return MoveTo(current - 1);
    case VK_RIGHT:
        return MoveTo(current + 1);
    case VK_UP:
        return MoveTo(current - columns);
    case VK_DOWN:
        return MoveTo(current < 0 ? 0 : current + columns);
    case VK_PRIOR:
        return MoveTo(std::max(0, current - page));
    case VK_NEXT:
        return MoveTo(std::min(current + page, static_cast<int>(cells.size()) - 1));
    case VK_HOME:
        return MoveTo(0);
    case VK_END:
        return MoveTo(static_cast<int>(cells.size()) - 1);
    default:
        return false;
    }
}

bool CtrlWithSelection::MoveTo(int index) {
    const std::vector<Cell*> cells = GetRootFolder().GetAllCells(true);
    if (index >= 0 && index < static_cast<int>(cells.size())) {
        Cell* const cell = cells[static_cast<std::size_t>(index)];
        if (CanSelectMultiple() && GetKeyState(VK_SHIFT) < 0) {
            SelectRange(m_anchor, cell);
        } else {
            SetSelection({cell});
        }
        EnsureVisible(*cell);
    }
    return true;
}

} // namespace OrvanUiGdi::TreeList
