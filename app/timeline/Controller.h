#pragma once

// The rows of the timeline. A tree of controllers mirrors the film: for every group, track and clip, and for each of
// their attributes that is open below them. A controller decides how high its row is and whether it is open, and owns
// two boxes: the header at the left and the strip beside it. Clips have a controller but no row of their own, they lie
// in the strip of their track.

#include "app/document/Hints.h"
#include "app/edits/Selections.h"
#include "platform/common/Tree.h"

namespace OUI {
class Box;
}

namespace TimelineUI {

class Control;
class Header;
class Strip;

class Controller : public OCTree<Controller> {
public:
    static constexpr int MinimisedHeight = 24, LargestHeight = 250;

    ~Controller() override = default; // does not touch its boxes: see RemoveChild

    virtual void Attach(Control& control) { m_control = &control; }
    Control& GetControl() const { return *m_control; }

    // --- What it stands for ---
    virtual CString GetName() const { return {}; }
    virtual Timeline::CRenamable* GetRenamable() const { return nullptr; }
    virtual Timeline::CMutable* GetMutable() const { return GetSoloable(); }
    virtual Timeline::CSoloable* GetSoloable() const { return nullptr; }
    virtual CString GetMenuName() const { return {}; } // of its context menu
    virtual std::unique_ptr<Selection> CreateSelection() const { return nullptr; }
    virtual bool IsSelectedBy(const Selection&) const { return false; }
    virtual void AcceptPaster(Timeline::CVisitor&) {}              // lets it visit what takes a drop on the header
    virtual int GetImageIndex(bool /*muted*/) const { return -1; } // of its mute button, among the timeline's icons
    virtual bool IsClipRow() const { return false; }               // the row is shaded where its clip is not

    // --- The row ---
    Header* GetHeader() const { return m_header; } // null without a row
    Strip* GetStrip() const { return m_strip; }
    virtual bool IsCollapsed() const = 0; // the rows below it are not shown
    virtual void SetCollapsed(bool collapsed) = 0;
    virtual bool IsMinimised() const = 0;
    virtual void SetMinimised(bool minimised) = 0;
    virtual int GetRowHeight() const = 0; // as the user has set it
    virtual void SetRowHeight(int height) = 0;
    virtual int GetDefaultRowHeight() const { return 48; }
    virtual bool HasChildren() const { return GetChild() != nullptr; } // that can be folded away
    int GetHeight() const;                                             // as it is shown
    int GetTotalHeight() const { return GetHeight() + GetChildrenHeight(); }
    virtual int GetChildrenHeight() const;
    int GetChildIndent() const { return m_hasRow ? 15 : 0; } // of the headers below it
    bool IsVisible() const;
    void SetHasRow(bool hasRow) { m_hasRow = hasRow; }
    void ToggleCollapsed() { SetCollapsed(!IsCollapsed()); }
    void ToggleMinimised() { SetMinimised(!IsMinimised()), UpdateMediaDisplay(); }
    // While the user drags the lower edge, and at the end. Rows lock into a few heights; the least one is minimised.
    void SetLiveRowHeight(int height);
    void CommitRowHeight(int height);

    // --- Its looks ---
    void GetColours(COLORREF& top, COLORREF& bottom) const; // of the header
    COLORREF GetColour() const;                             // of the strip
    void GetEdgeColours(COLORREF& light, COLORREF& dark) const;
    bool IsActive() const { return m_active; } // not muted, nor silenced by another's solo, nor below one that is
    virtual void UpdateActive(bool parentActive);
    virtual void RepaintHeader();

    // --- Changes ---
    virtual void OnUpdate(HintObject& hint); // to all below it, too
    virtual void Synchronise() {}            // brings the controllers below it in line with the film
    virtual void UpdateMediaDisplay();       // another part of the film is shown, or at another scale
    // Takes the controller over and makes its row, before another one or at the end.
    void InsertChild(std::unique_ptr<Controller> child, Controller* before = nullptr);
    void RemoveChild(Controller* child); // and deletes it, with everything below

protected:
    virtual std::unique_ptr<Header> CreateHeader() { return nullptr; }
    virtual std::unique_ptr<Strip> CreateStrip() { return nullptr; }
    virtual std::pair<double, double> GetColourOffsets() const { return {0, 0}; } // lighter at the top, at the bottom
    void MakeRow(OUI::Box& headerParent, OUI::Box& stripParent);
    void RetireRow();

private:
    friend class RootController;
    bool SnapRowHeight(int& height); // true: it is minimised now

    Control* m_control = nullptr;
    Header* m_header = nullptr; // owned by the box that they lie in
    Strip* m_strip = nullptr;
    int m_liveHeight = 0; // while it is dragged
    bool m_hasRow = true;
    bool m_active = false;
    bool m_activeShown = false;
};

// The two masters: the video section above, the sound below.
class RootController : public Controller {
public:
    bool IsCollapsed() const override { return false; }
    void SetCollapsed(bool) override {}
    bool IsMinimised() const override { return false; }
    void SetMinimised(bool) override {}
    int GetRowHeight() const override { return 0; }
    void SetRowHeight(int) override {}

    void Build(OUI::Box* const (&headers)[2], OUI::Box* const (&strips)[2]); // video, audio; for the open film
    void Clear();
    const Controller* GetSection(bool audio) const; // null without a film
    void SetShowMasters(bool show);                 // as rows of their own
};

} // namespace TimelineUI
