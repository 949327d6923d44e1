#pragma once

// The rows of the timeline. A tree of controllers mirrors the film: one for every group, track and clip, and for each
// of their attributes that is open below them. A controller decides how high its row is and whether it is open, and has
// two boxes: the header at the left and the strip beside it.

#include "app/document/Selection.h"
#include "app/timeline/Section.h"
#include "platform/base/String.h"
#include "platform/common/Tree.h"

#include <functional>
#include <span>

namespace OUI {
class Box;
}
namespace Timeline {
class CMutable;
class CRenamable;
class CSoloable;
} // namespace Timeline

namespace TimelineUI {

class Control;
class Header;
class Strip;
class Visitor;

// The rows that can be opened below an object, in the order in which they stand there. Stored with the film.
enum class AttributeType { Envelopes, Effects, Transitions, ClipRows, DrawObjects = 5 };

class Controller : public OCTree<Controller> {
public:
    static constexpr int MinimisedHeight = 24, LargestHeight = 250;

    ~Controller() override; // does not touch its boxes: see RemoveChild

    Control& GetControl() const { return *m_control; }
    virtual bool Accept(Visitor& visitor);

    // --- What it stands for ---
    virtual CString GetName() const { return {}; }
    virtual Timeline::CRenamable* GetRenamable() const { return nullptr; }
    virtual Timeline::CMutable* GetMutable() const;
    virtual Timeline::CSoloable* GetSoloable() const { return nullptr; }
    virtual CString GetMenuName() const { return {}; } // of its context menu
    virtual std::unique_ptr<Selection> CreateSelection() const { return nullptr; }
    virtual bool IsSelectedBy(const Selection&) const { return false; }
    virtual void AcceptPaster(Timeline::CVisitor&) {}              // lets it paste what was dropped on this header
    virtual int GetImageIndex(bool /*muted*/) const { return -1; } // of its mute button, among the timeline's icons
    virtual bool IsClipRow() const { return false; }               // the row is shaded where its clip is not
    bool IsActive() const; // not muted, nor silenced by another's solo, nor below one that is

    // --- The row ---
    Header* GetHeader() const { return m_header; } // null for a clip without attribute rows
    Strip* GetStrip() const { return m_strip; }
    virtual bool IsCollapsed() const = 0; // its children are not shown
    virtual void SetCollapsed(bool collapsed) = 0;
    virtual bool IsMinimised() const = 0;
    virtual void SetMinimised(bool minimised) = 0;
    virtual int GetRowHeight() const = 0; // as the user has set it
    virtual void SetRowHeight(int height) = 0;
    virtual int GetDefaultRowHeight() const { return 48; }
    virtual bool HasButtons() const { return true; }                   // can be minimised by a button
    virtual bool HasChildren() const { return GetChild() != nullptr; } // that can be folded away
    virtual void SetNoOwnRow(bool none) { m_hasOwnRow = !none; }       // only the rows below it are shown
    bool HasOwnRow() const { return m_hasOwnRow; }
    int GetHeight() const; // of its own row, as it is shown
    void ToggleCollapsed() { SetCollapsed(!IsCollapsed()); }
    void ToggleMinimised() { SetMinimised(!IsMinimised()); }
    // While the user drags the lower edge, and at the end. Rows lock into a few heights; the least one is minimised.
    void SetLiveRowHeight(int height);
    void CommitRowHeight(int height);

    // --- The rows around it ---
    virtual Controller* GetAttributeFolder() const { return nullptr; }    // holds its open attribute rows; is no child
    virtual const Controller* GetRowAbove() const { return GetParent(); } // for such a folder, its owner
    virtual int GetChildIndent() const { return m_hasOwnRow ? IndentStep : 0; } // of the headers below it
    int GetTotalHeight() const { return GetHeight() + GetChildrenHeight(); }
    int GetChildrenHeight() const;
    bool IsVisible() const;
    bool Holds(const Controller& other) const; // is the other one this controller, or anywhere below?
    void Reveal();                             // unfolds all above it
    // The rows directly below this one, with their places in its box. A row that is folded away has no height.
    void ForEachRowBelow(const std::function<void(Controller& row, int top, int bottom)>& use) const;

    // --- Its looks ---
    void GetColours(COLORREF& top, COLORREF& bottom) const; // of the header
    COLORREF GetColour() const;                             // of the strip
    void GetEdgeColours(COLORREF& light, COLORREF& dark) const;

    // --- Changes. The base passes them to all below it ---
    virtual void Synchronise();        // brings the controllers below it in line with the film
    virtual void UpdateMediaDisplay(); // another part of the film is shown, or at another scale
    // Takes the controller over and makes its rows, before another one or at the end.
    void InsertChild(std::unique_ptr<Controller> child, Controller* before = nullptr);
    void RemoveChild(Controller* child); // and deletes it, with everything below

protected:
    static constexpr int IndentStep = 15;
    // How much lighter than the window a row is, at its top and at its bottom.
    using ColourOffsets = std::pair<double, double>;
    static constexpr ColourOffsets GroupColours{-0.06, -0.06}, TrackColours{0.04, -0.04}, ClipColours{0.14, 0.06};

    explicit Controller(const void* subject = nullptr) : m_subject(subject) {}

    virtual void Attach(Control& control) { m_control = &control; }
    virtual bool NeedsRows() const { return true; } // from the start
    virtual std::unique_ptr<Header> CreateHeader();
    virtual std::unique_ptr<Strip> CreateStrip();
    virtual ColourOffsets GetColourOffsets() const { return {0, 0}; }
    virtual void OnInserted() { Synchronise(); }
    void AttachBelow(Controller& row); // makes the row's boxes inside this one's
    void CreateRows(OUI::Box& headers, OUI::Box& strips);
    void RetireRows();

    // One child for each of the objects, in their order. Controllers stay with their objects: a child whose subject is
    // missing goes, and create(object) makes one for an object that has none.
    template<class Object, class Create>
    void SynchroniseChildren(const std::vector<Object*>& objects, Create create) {
        const std::vector<const void*> subjects(objects.begin(), objects.end());
        MatchChildren(subjects, [&](std::size_t index) { return create(*objects[index]); });
    }

private:
    friend class RootController;
    void MatchChildren(std::span<const void* const> subjects,
                       const std::function<std::unique_ptr<Controller>(std::size_t)>& create);
    bool SnapRowHeight(int& height); // true: it is minimised now

    const void* const m_subject; // only compared: it may have left the film since the last hint
    Control* m_control = nullptr;
    Header* m_header = nullptr; // owned by the box that they lie in
    Strip* m_strip = nullptr;
    int m_liveHeight = 0; // while it is dragged
    bool m_hasOwnRow = true;
};

// The two masters: the video section above, the sound below.
class RootController : public Controller {
public:
    explicit RootController(Control& control) { Attach(control); }

    bool IsCollapsed() const override { return false; }
    void SetCollapsed(bool) override {}
    bool IsMinimised() const override { return false; }
    void SetMinimised(bool) override {}
    int GetRowHeight() const override { return 0; }
    void SetRowHeight(int) override {}

    void Build(); // for the open film
    void Clear();
    const Controller* GetSection(Section section) const; // null without a film
    void SetShowMasters(bool show);                      // as rows of their own
};

// The children of a node of the film, or of a group of effects.
template<class Node>
std::vector<Node*> GetChildren(OCTree<Node>& parent) {
    std::vector<Node*> children;
    for (Node* child = parent.GetChild(); child; child = child->GetRightSibling()) {
        children.push_back(child);
    }
    return children;
}

} // namespace TimelineUI
