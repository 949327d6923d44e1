#pragma once

// A gallery: a window with folders and cells, shown as pictures side by side or as a list with columns. The program's
// galleries derive from CtrlWithSelection and say what can be renamed, reordered and dragged out of it.

#include "platform/kernel/RefCount.h"
#include "platform/uikit/BoxWnd.h"
#include "platform/uikit/RenameEdit.h"
#include "platform/uikit/TreeListItems.h"
#include "platform/windows/Controls.h"

namespace OrvanUiGdi::TreeList {

// What the parent hears with WM_NOTIFY.
enum Notification { Notify_Activated = 0, Notify_SelectionChanged = 1 };

class Ctrl : public OUI::BoxWnd {
public:
    Ctrl();
    ~Ctrl() override;

    bool Create(CWnd* parent, UINT id);
    void SetAccelerators(UINT table); // keys that are commands while the list has the focus
    bool PreTranslateMessage(MSG* message) override;

    void AttachRootFolder(std::unique_ptr<Folder> root); // has no row: its folders and cells come first
    Folder& GetRootFolder() const { return *m_rootFolder; }
    void Clear(); // all but the root folder

    void InsertColumn(int index, const CString& title, int width = 80);
    int GetColumnCount() const { return static_cast<int>(m_columns.size()); }
    CRect GetColumnRect(int column) const; // only left and right count. The first one takes what is left over
    void SetGridStyle(bool grid);          // pictures side by side, or a list
    bool IsGridStyle() const { return m_grid; }
    void SetCellSize(const CSize& size); // of the pictures
    CSize GetIconSize() const;
    CSize GetBoxSize() const; // of a cell with its name in one line; in a list only the height counts
    void SetWrapsNames(bool wraps) { m_wrapsNames = wraps; } // below pictures, into more lines
    bool WrapsNames() const { return m_wrapsNames && m_grid; }

    void UpdateLayout(); // after something was added, removed or renamed
    void EnsureVisible(const Item& item);
    Item* HitTestItems(CPoint client) const;
    int HitTestHeader(CPoint client) const;      // the column whose title is there, or -1
    Folder* HitTestFolders(CPoint client) const; // that what is dropped there goes into; null: outside
    void SetDropFolder(const Folder* folder);    // shown as the place for what is dragged
    const Folder* GetDropFolder() const { return m_dropFolder; }

    virtual COLORREF GetBackgroundColour() const;
    virtual void OnPaintBackground(CDC& dc, const CRect& rect); // below the header
    virtual void OnVisibleSetChanged() {}                       // scrolled, or laid out again

protected:
    CRect GetListRect() const { return m_view.GetRect(); } // without header and scroll bar
    virtual void OnPaintOver(CDC&) {}                      // in the window's coordinates
    int GetScrollPosition() const { return m_position; }
    void ScrollTo(int position);

    void OnPaint();
    void OnSize(UINT type, int width, int height);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    void OnFocusChanged(CWnd* other);

    DECLARE_MESSAGE_MAP()

private:
    struct Column {
        CString title;
        int width;
    };

    int GetColumnsWidth() const; // as they were inserted; none when the list shows pictures side by side
    void ScrollColumnsTo(int left);
    void DrawHeader(CDC& dc) const;

    OUI::Box m_root; // the window
    OUI::Box m_view; // the part of it that scrolls
    Folder* m_rootFolder = nullptr;
    CScrollBar m_scrollBar, m_columnBar; // down, and to columns that have no room
    int m_position = 0;                  // of the first pixel that can be seen
    int m_height = 0;                    // of all
    int m_left = 0;                      // what of the columns is scrolled away
    std::vector<Column> m_columns;
    bool m_grid = true;
    CSize m_cellSize{60, 50};
    bool m_wrapsNames = false;
    const Folder* m_dropFolder = nullptr;
    HACCEL m_accelerators = nullptr;
};

// A change of the list that can be taken back.
class Edit : public Kernel::CRefCount {
public:
    virtual void Do() = 0;
    virtual void Undo() = 0;
};

class CtrlWithSelection : public Ctrl, private CRenameEditOwner {
public:
    Folder& GetCurrentFolder() const; // the selected one, or that of the first selected cell
    std::vector<Cell*> GetSelectedCells() const;
    std::vector<Item*> GetSelectedItems() const; // folders and cells, without what lies in selected folders
    Item* GetFirstSelectedItem() const;          // or null
    void SetSelection(const std::vector<Item*>& items);
    void SelectAllCells();

    // --- What the user does. Each of these is one edit ---
    void AddToFolder(Items items, Folder& folder); // and selects them
    void RemoveSelected();
    void StartRename(Item& item);
    void SortBy(int column); // the cells of each folder; those that are in order are turned round

    bool PreTranslateMessage(MSG* message) override;

protected:
    virtual bool CanRename(const Item&) const { return false; }
    virtual bool CanSelectMultiple() const { return false; }
    virtual bool CanReorder() const { return false; }
    virtual void ExecuteEdit(Edit* edit); // does it; may keep it, to take it back later
    virtual void OnSelectionChanged();
    virtual void OnHeaderClicked(int /*column*/) {}
    virtual void OnActivated();                 // by a double click; perhaps with nothing selected
    virtual void OnEntered() { OnActivated(); } // by Return

    // Dragging cells out of the list. Places are on the screen.
    virtual bool CanDrag() const { return false; }
    virtual void OnDragBegin() {}
    virtual void OnDragMove(CPoint) {}
    virtual void OnDragEnd(CPoint) {}
    virtual void OnDragCancel() {} // Escape, or something took the mouse
    bool IsDragging() const { return m_drag == Drag::Items; }

    void OnPaintOver(CDC& dc) override;
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonDblClk(UINT keys, CPoint point);
    void OnRButtonDown(UINT keys, CPoint point);
    void OnRButtonUp(UINT, CPoint) { Default(); } // asks for the context menu
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnCaptureChanged(CWnd* window);
    void OnTimer(UINT_PTR id);

    DECLARE_MESSAGE_MAP()

private:
    enum class Drag { None, Pressed, Items, Band };

    void Notify(Notification code);
    void Press(Item* item, UINT keys);
    void SelectRange(const Item* from, Item* to);
    bool OnKey(UINT key);
    void MoveTo(Item* item);
    void BeginDrag();
    void SelectInBand(CPoint point);
    void TrackDropPlace(CPoint point);
    void MoveSelectionTo(Folder& folder, int index);
    void OnRenamed(const CString& text) override;

    // Only compared with what is in the list: they may be gone.
    const Item* m_anchor = nullptr;  // where a range of cells begins
    const Item* m_current = nullptr; // from where the keys move on
    const Item* m_renamed = nullptr;

    Drag m_drag = Drag::None;
    bool m_selectOnRelease = false; // a press on one of several selected cells may begin a drag of all
    CPoint m_pressed;               // and how far the list was scrolled then
    int m_pressedPosition = 0;
    CPoint m_pointer; // as it moved last
    CRect m_band;
    int m_dropIndex = -1; // among the cells of the drop folder; -1: at the end
    CRect m_dropMark;     // shows that place
};

} // namespace OrvanUiGdi::TreeList
