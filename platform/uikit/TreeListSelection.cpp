#include "platform/uikit/TreeList.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"

#include <algorithm>
#include <ranges>

namespace OrvanUiGdi::TreeList {

// --- Edits -----------------------------------------------------------------------------------------------------------
namespace {

constexpr UINT_PTR ScrollTimer = 0xE802; // while something is dragged at an edge of the list
constexpr UINT ScrollInterval = 40;
constexpr int ScrollEdge = 12;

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
                for (Folder* open = to.folder; open; open = open->GetParentFolder()) {
                    open->SetCollapsed(false);
                }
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

class OrderEdit final : public Edit {
public:
    using Orders = std::vector<std::pair<Folder*, std::vector<Cell*>>>;

    OrderEdit(Ctrl& ctrl, Orders orders) : m_ctrl(ctrl), m_others(std::move(orders)) {}
    void Do() override {
        for (auto& [folder, cells] : m_others) {
            folder->ExchangeOrder(cells);
        }
        m_ctrl.UpdateLayout();
    }
    void Undo() override { Do(); }

private:
    Ctrl& m_ctrl;
    Orders m_others;
};

template<class T>
int Find(const std::vector<T*>& items, const Item* wanted) {
    const auto found = std::ranges::find(items, wanted);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

CRect GetRowInWindow(const Item& item) {
    return item.GetRowRect() + item.GetAncestorOffset();
}

// In the first row that lies at least so far below (or above) an item, or else in the last one there: the item that is
// nearest to its left edge.
Item* FindInOtherRow(const std::vector<Item*>& items, int from, int distance) {
    const CRect start = GetRowInWindow(*items[from]);
    const int step = distance < 0 ? -1 : 1;
    Item* best = items[from];
    CRect bestPlace = start;
    for (int i = from + step; i >= 0 && i < std::ssize(items); i += step) {
        const CRect place = GetRowInWindow(*items[i]);
        const bool newRow = place.top != bestPlace.top;
        if (newRow && std::abs(bestPlace.top - start.top) >= std::abs(distance)) {
            break;
        }
        if (newRow || std::abs(place.left - start.left) < std::abs(bestPlace.left - start.left)) {
            best = items[i];
            bestPlace = place;
        }
    }
    return best;
}

} // namespace

void CtrlWithSelection::ExecuteEdit(Edit* edit) {
    const Kernel::CPtr<Edit> held(edit);
    edit->Do();
}

void CtrlWithSelection::AddToFolder(Items items, Folder& folder) {
    if (!items.empty()) {
        const Kernel::CPtr<PlaceEdit> edit(new PlaceEdit(*this));
        for (std::unique_ptr<Item>& item : items) {
            edit->AddNew(std::move(item), {&folder, -1});
        }
        ExecuteEdit(edit);
    }
}

void CtrlWithSelection::RemoveSelected() {
    if (const std::vector<Item*> items = GetSelectedItems(); !items.empty()) {
        const Kernel::CPtr<PlaceEdit> edit(new PlaceEdit(*this));
        for (Item* item : items) {
            edit->AddShown(*item, {});
        }
        ExecuteEdit(edit);
    }
}

// The cells land before the one that has this place now, folders behind the others.
void CtrlWithSelection::MoveSelectionTo(Folder& folder, int index) {
    const std::vector<Cell*>& row = folder.GetCells();
    const auto before = index < 0 ? row.end() : row.begin() + index;
    auto place = static_cast<int>(std::count_if(row.begin(), before, [](const Cell* c) { return !c->IsSelected(); }));
    const Kernel::CPtr<PlaceEdit> edit(new PlaceEdit(*this));
    for (Item* item : GetSelectedItems()) {
        edit->AddShown(*item, {&folder, dynamic_cast<Cell*>(item) ? place++ : -1});
    }
    ExecuteEdit(edit);
}

void CtrlWithSelection::SortBy(int column) {
    std::vector<Item*> items = GetRootFolder().GetAllItems();
    items.push_back(&GetRootFolder());
    OrderEdit::Orders orders;
    bool isSorted = true;
    for (Item* item : items) {
        auto* const folder = dynamic_cast<Folder*>(item);
        if (folder && folder->GetCells().size() > 1 && folder->CanDropItems()) {
            orders.emplace_back(folder, folder->GetSorted(column));
            isSorted &= orders.back().second == folder->GetCells();
        }
    }
    if (isSorted) {
        std::ranges::for_each(orders, [](auto& order) { std::ranges::reverse(order.second); });
    }
    if (!orders.empty()) {
        ExecuteEdit(new OrderEdit(*this, std::move(orders)));
    }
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
    if (!text.IsEmpty() && Find(GetRootFolder().GetAllItems(), m_renamed) >= 0 && m_renamed->GetLabel() != text) {
        ExecuteEdit(new LabelEdit(const_cast<Item&>(*m_renamed), text));
    }
}

// --- Selection -------------------------------------------------------------------------------------------------------
std::vector<Cell*> CtrlWithSelection::GetSelectedCells() const {
    std::vector<Cell*> cells = GetRootFolder().GetAllCells();
    std::erase_if(cells, [](const Cell* cell) { return !cell->IsSelected(); });
    return cells;
}

std::vector<Item*> CtrlWithSelection::GetSelectedItems() const {
    std::vector<Item*> selected;
    const Folder* whole = nullptr; // what is in a folder follows it at once
    for (Item* item : GetRootFolder().GetAllItems()) {
        if (item->IsSelected() && !(whole && item->IsInside(*whole))) {
            selected.push_back(item);
            whole = dynamic_cast<Folder*>(item);
        }
    }
    return selected;
}

Item* CtrlWithSelection::GetFirstSelectedItem() const {
    const std::vector<Item*> selected = GetSelectedItems();
    return selected.empty() ? nullptr : selected.front();
}

Folder& CtrlWithSelection::GetCurrentFolder() const {
    Item* const item = GetFirstSelectedItem();
    auto* const folder = dynamic_cast<Folder*>(item);
    return folder ? *folder : item ? *item->GetParentFolder() : GetRootFolder();
}

void CtrlWithSelection::SetSelection(const std::vector<Item*>& items) {
    for (Item* item : GetRootFolder().GetAllItems()) {
        item->SetSelected(false);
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
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

void CtrlWithSelection::OnLButtonDown(UINT keys, CPoint point) {
    Ctrl::OnLButtonDown(keys, point);
    SetFocus();
    if (const int column = HitTestHeader(point); column >= 0) {
        return OnHeaderClicked(column);
    }
    Item* const item = HitTestItems(point);
    if (auto* const folder = dynamic_cast<Folder*>(item);
        folder && folder->AncestorToLocal(point).x < folder->GetLabelRect().left) {
        folder->SetCollapsed(!folder->IsCollapsed());
        return UpdateLayout();
    }
    m_pressed = point;
    m_pressedPosition = GetScrollPosition();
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
    if (const int column = HitTestHeader(point); column >= 0) {
        OnHeaderClicked(column);
    } else if (auto* const folder = dynamic_cast<Folder*>(HitTestItems(point))) {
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
    m_pointer = point;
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
        return SelectInBand(point);
    case Drag::Items:
        break;
    }
    CPoint screen = point;
    ClientToScreen(&screen);
    OnDragMove(screen);
    TrackDropPlace(point);
}

void CtrlWithSelection::BeginDrag() {
    const Item* const item = HitTestItems(m_pressed);
    if (item && item->IsSelected() && (CanDrag() || CanReorder())) {
        m_drag = Drag::Items;
        m_selectOnRelease = false;
        if (CanDrag()) {
            OnDragBegin();
        }
    } else if (CanSelectMultiple()) {
        m_drag = Drag::Band;
    } else {
        return ::ReleaseCapture();
    }
    SetTimer(ScrollTimer, ScrollInterval);
}

void CtrlWithSelection::OnTimer(UINT_PTR id) {
    if (id != ScrollTimer) {
        return Ctrl::OnTimer(id);
    }
    const CPoint point = m_pointer;
    CRect still = GetListRect();
    if (m_drag == Drag::Band || (GetDropFolder() && still.PtInRect(point))) {
        still.DeflateRect(0, ScrollEdge);
        if (const int beyond = point.y - std::min(std::max(point.y, still.top), still.bottom)) {
            ScrollTo(GetScrollPosition() + beyond);
            OnMouseMove(MK_LBUTTON, point);
        }
    }
}

void CtrlWithSelection::SelectInBand(CPoint point) {
    m_band = CRect(m_pressed + CPoint(0, m_pressedPosition - GetScrollPosition()), point);
    m_band.NormalizeRect();
    std::vector<Item*> met;
    for (Cell* cell : GetRootFolder().GetAllCells(true)) {
        if (!(cell->GetRectAsAncestor() & m_band).IsRectEmpty()) {
            met.push_back(cell);
        }
    }
    SetSelection(met);
    Invalidate(false);
}

// Where the selection would go in the list. Over itself it goes nowhere: a short slip moves nothing.
void CtrlWithSelection::TrackDropPlace(CPoint point) {
    const Item* const hit = HitTestItems(point);
    const Folder* folder = CanReorder() && !(hit && hit->IsSelected()) ? HitTestFolders(point) : nullptr;
    const auto refuses = [&](const Item* moving) {
        const auto* const movingFolder = dynamic_cast<const Folder*>(moving);
        return !moving->CanMove() || moving == folder || (movingFolder && folder->IsInside(*movingFolder));
    };
    if (folder && (!folder->CanDropItems() || std::ranges::any_of(GetSelectedItems(), refuses))) {
        folder = nullptr;
    }
    SetDropFolder(folder);

    CRect mark;
    m_dropIndex = -1;
    if (folder && dynamic_cast<const Cell*>(hit)) {
        mark = hit->GetRectAsAncestor();
        const bool behind = IsGridStyle() ? point.x > mark.CenterPoint().x : point.y > mark.CenterPoint().y;
        m_dropIndex = folder->IndexOf(*hit) + behind;
        auto [near, far] = IsGridStyle() ? std::tie(mark.left, mark.right) : std::tie(mark.top, mark.bottom);
        near = (behind ? far : near) - 1;
        far = near + 2;
    }
    if (mark != m_dropMark) {
        m_dropMark = mark;
        Invalidate(false);
    }
    if (folder) {
        SetCursor(LoadCursorW(IDC_ARROW));
    }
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
        if (folder) {
            MoveSelectionTo(*folder, m_dropIndex);
        }
        ClientToScreen(&point);
        OnDragEnd(point);
    }
}

void CtrlWithSelection::OnCaptureChanged(CWnd* window) {
    Ctrl::OnCaptureChanged(window);
    if (window != this) {
        const Drag drag = std::exchange(m_drag, Drag::None);
        KillTimer(ScrollTimer);
        m_band = m_dropMark = {};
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
    dc.FillSolidRect(&m_dropMark, GetSysColor(COLOR_HIGHLIGHT));
}

// --- Keys ------------------------------------------------------------------------------------------------------------
bool CtrlWithSelection::PreTranslateMessage(MSG* message) {
    // Before the frame takes them for commands of the film.
    return (message->hwnd == m_hWnd && message->message == WM_KEYDOWN && OnKey(static_cast<UINT>(message->wParam))) ||
           Ctrl::PreTranslateMessage(message);
}

bool CtrlWithSelection::OnKey(UINT key) {
    if (m_drag != Drag::None) { // nothing may change under a drag
        if (key == VK_ESCAPE) {
            ::ReleaseCapture();
        }
        return true;
    }
    if (GetKeyState(VK_CONTROL) < 0 || GetKeyState(VK_MENU) < 0) {
        return false;
    }
    const std::vector<Item*> items = GetRootFolder().GetAllItems(true);
    const int current = Find(items, m_current);
    auto* const folder = current < 0 ? nullptr : dynamic_cast<Folder*>(items[current]);
    if (folder && (key == VK_RETURN || (folder->IsCollapsed() ? key == VK_RIGHT : key == VK_LEFT))) {
        folder->SetCollapsed(!folder->IsCollapsed());
        return UpdateLayout(), true;
    }
    if (key == VK_RETURN) {
        return OnEntered(), true;
    }
    if (key < VK_PRIOR || key > VK_DOWN || items.empty()) { // those that move
        return false;
    }
    const int last = static_cast<int>(items.size()) - 1;
    if (key == VK_END) {
        MoveTo(items[last]);
    } else if (key == VK_HOME || current < 0) {
        MoveTo(items[0]);
    } else if (key == VK_LEFT || key == VK_RIGHT) {
        MoveTo(items[std::clamp(current + (key == VK_LEFT ? -1 : 1), 0, last)]);
    } else {
        const int distance = key == VK_UP || key == VK_DOWN ? 1 : std::max(1, GetListRect().Height());
        MoveTo(FindInOtherRow(items, current, key == VK_UP || key == VK_PRIOR ? -distance : distance));
    }
    return true;
}

void CtrlWithSelection::MoveTo(Item* item) {
    if (CanSelectMultiple() && GetKeyState(VK_SHIFT) < 0) {
        SelectRange(m_anchor, item);
    } else {
        SetSelection({item});
    }
    EnsureVisible(*item);
}

} // namespace OrvanUiGdi::TreeList
