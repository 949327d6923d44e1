#pragma once

// Property dialogs have no templates. Each builds a tree of layout items, which are its members: containers that put
// their children in a row or a column, and controls (DlgCtrl.h) that have one window each. The dialog makes all windows
// with CreateItem on the root, and gives the root its client area with SetRect whenever something has changed.

#include "platform/base/Rect.h"

#include <vector>

class CWnd;

struct SizeLimits {
    static constexpr int Unlimited = 10000;

    CSize min, max;

    CSize Clamp(CSize size) const; // the minimum wins
};

class CArrangeItems {
public:
    CArrangeItems() = default;
    CArrangeItems(const CArrangeItems&) = delete;
    CArrangeItems& operator=(const CArrangeItems&) = delete;
    virtual ~CArrangeItems() = default;

    // Makes the windows. Each takes `nextId` and counts it on; an item with a fixed id counts from that one instead.
    bool CreateItem(int& nextId, CWnd* parent);
    void SetFixedId(int id) { m_fixedId = id; } // 0: none
    virtual bool HasCtrlId(UINT id) const = 0;

    SizeLimits GetSizeLimits() const { return m_hidden ? SizeLimits() : Measure(); }
    virtual CRect SetRect(const CRect& offered) = 0; // answers what it has used

    // For what does not apply just now: it takes no room. True when that has changed, and the dialog must be laid out.
    bool SetHidden(bool hidden);
    bool IsHidden() const { return m_hidden; }
    void ShowItem(bool show); // for containers: whether what the item stands in is seen

    virtual void EnableControls(bool enable) = 0; // all its windows, also before they are made

protected:
    bool IsShown() const { return m_shown && !m_hidden; }

    virtual bool CreateWindows(int& nextId, CWnd* parent) = 0;
    virtual SizeLimits Measure() const = 0;
    virtual void ShowWindows() = 0; // or hide them, as IsShown says

private:
    int m_fixedId = 0;
    bool m_hidden = false;
    bool m_shown = true;
};

// Owns none of its children.
class CContainer : public CArrangeItems {
public:
    virtual void AddItem(CArrangeItems& item, int id = 0); // at the end; 0: it has no fixed id
    template<class... Items>
    void AddItems(Items&... items) {
        (AddItem(items), ...);
    }
    virtual bool IsEmpty() const { return m_items.empty(); }

    bool HasCtrlId(UINT id) const override;
    void EnableControls(bool enable) override;

protected:
    struct Child {
        CArrangeItems* item;
        SizeLimits limits;
    };
    std::vector<Child> MeasureChildren() const; // without those that take no room
    std::vector<Child> ChildrenToPlace();       // the same; the windows of the others are hidden

    bool CreateWindows(int& nextId, CWnd* parent) override;
    void ShowWindows() override;

private:
    std::vector<CArrangeItems*> m_items;
};

class C1DContainer : public CContainer {
public:
    // Where a column puts a child that is narrower than itself. A row at the End runs from right to left.
    enum Mode { Start, Centre, End };
    static constexpr int UsualGap = 3;

protected:
    using Axis = decltype(&SIZE::cx);

    C1DContainer(Mode mode, int gap) : m_mode(mode), m_gap(gap) {}
    SizeLimits Sum(const std::vector<Child>& children, Axis along, Axis across) const;

    const Mode m_mode;
    const int m_gap;
};

// Children share the spare width in proportion to how far each can stretch, and are centred in the height.
class CHorzContainer : public C1DContainer {
public:
    explicit CHorzContainer(Mode mode = Start, int gap = UsualGap) : C1DContainer(mode, gap) {}
    CRect SetRect(const CRect& offered) override;

protected:
    SizeLimits Measure() const override;
};

// The first child that can use the spare height gets it.
class CVertContainer : public C1DContainer {
public:
    explicit CVertContainer(Mode mode = Start, int gap = UsualGap) : C1DContainer(mode, gap) {}
    void SetIndent(int indent) { m_indent = indent; }
    CRect SetRect(const CRect& offered) override;

protected:
    SizeLimits Measure() const override;

private:
    int m_indent = 0;
};
