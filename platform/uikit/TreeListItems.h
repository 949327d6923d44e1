#pragma once

// What a TreeList::Ctrl shows: cells, each with a picture and a name, in folders that may lie in each other. A folder
// owns what is in it.

#include "platform/uikit/Box.h"

#include <vector>

namespace OrvanUiGdi::TreeList {

class Ctrl;
class Folder;

class Item : public OUI::Box {
public:
    virtual CString GetLabel() const = 0;
    virtual void SetLabel(const CString&) {}

    Folder* GetParentFolder() const { return m_folder; } // null: the root, or one that was taken out
    bool IsInside(const Folder& folder) const;           // at any depth
    bool IsSelected() const { return m_selected; }
    void SetSelected(bool selected);
    virtual CRect GetLabelRect() const = 0;                     // where it is renamed
    virtual CRect GetRowRect() const { return GetLocalRect(); } // without what is in it
    virtual bool CanMove() const; // to another place in the list: not out of a folder that takes nothing
    bool IsFilteredOut() const { return m_filteredOut; } // see Folder::Filter

protected:
    Ctrl& GetCtrl() const;      // only while it is shown
    virtual void OnRemoved() {} // from the list; it may come back

private:
    friend class Folder;
    Folder* m_folder = nullptr;
    bool m_selected = false;
    bool m_filteredOut = false;
};

using Items = std::vector<std::unique_ptr<Item>>;
void SortByLabel(Items& items);         // "2" before "10"
CString ForSearch(const CString& text); // the same for names that only differ in case, or in how accents are written

class Cell : public Item {
public:
    virtual std::unique_ptr<Cell> Clone() const = 0;
    virtual void DrawIcon(CDC& dc, const CRect& rect) = 0;
    virtual CString GetText(int column) const { return column == 0 ? GetLabel() : CString(); }

    CRect GetIconRect() const;
    CRect GetLabelRect() const override;
    void OnDraw(CDC& dc) override;

private:
    friend class Folder;
    int CountNameLines(const Ctrl& ctrl, int width) const; // in a cell of this width
};

class Folder : public Item {
public:
    explicit Folder(bool collapsed = false) : m_collapsed(collapsed) {}

    CString GetLabel() const override { return m_label; }
    void SetLabel(const CString& label) override { m_label = label; }
    bool IsCollapsed() const { return m_collapsed && !m_found; }
    void SetCollapsed(bool collapsed) {
        m_collapsed = collapsed;
        m_found = false;
    }
    virtual bool CanDropItems() const { return true; }
    bool CanMove() const override { return CanDropItems() && Item::CanMove(); }

    const std::vector<Folder*>& GetFolders() const { return m_folders; }
    const std::vector<Cell*>& GetCells() const { return m_cells; }
    std::vector<Item*> GetItems() const; // both
    bool IsEmpty() const { return m_folders.empty() && m_cells.empty(); }
    // Also what is in the folders inside, in the order of the list.
    std::vector<Cell*> GetAllCells(bool onlyShown = false) const;
    std::vector<Item*> GetAllItems(bool onlyShown = false) const;

    // At this place among its like; -1: at the end. The list shows them after UpdateLayout.
    void Add(std::unique_ptr<Item> item, int index = -1);
    void AddItems(Items items);
    std::unique_ptr<Item> Remove(Item& item);
    Items TakeItems();
    std::vector<Cell*> GetSorted(int column) const; // the cells directly in here, in the order of their texts
    void ExchangeOrder(std::vector<Cell*>& cells) { m_cells.swap(cells); } // the same cells
    int IndexOf(const Item& item) const;                                   // among its like; -1: not directly in here
    void Clear();

    // Shows only what has all the words in its name, or together with the names of its folders; without words, all.
    // Folders with something to show are open meanwhile. False when there is nothing.
    bool Filter(const std::vector<CString>& words, const CString& above = {});

    // Places all that is in it below `top`, and answers its own lower edge.
    int Layout(const Ctrl& ctrl, int left, int top, int right);
    CRect GetRowRect() const override;
    CRect GetLabelRect() const override;
    void OnDraw(CDC& dc) override;

private:
    int GetCellWidth(const Ctrl& ctrl) const; // the least that it needs
    void OnRemoved() override;

    CString m_label;
    bool m_collapsed;
    bool m_found = false;           // something in it is what the user searches for
    std::vector<Folder*> m_folders; // shown above the cells
    std::vector<Cell*> m_cells;
};

} // namespace OrvanUiGdi::TreeList
