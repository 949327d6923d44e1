#pragma once

// A header with a name and buttons: fold, minimise, mute. It selects its row and drags it to another place; its lower
// edge can be dragged to make the row higher.

#include "app/timeline/Header.h"
#include "app/timeline/HeaderButton.h"
#include "platform/uikit/RenameEdit.h"

#include <optional>

class NormalDragDropSession;

namespace TimelineUI {

class UIHeader : public Header, private CRenameEditOwner {
public:
    UIHeader(Controller& controller, bool showsState); // a dot for whether its object can be seen or heard
    ~UIHeader() override;

    bool Create(Box* parent) override;
    void SetRect(const CRect& rect) override;
    void Refresh() override;
    void OnHint(HintObject& hint) override;
    void OnDraw(CDC& dc) override;

    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnMouseMove(UINT keys, CPoint point) override;
    void OnLButtonUp(UINT keys, CPoint point) override;
    void OnLButtonDblClk(UINT keys, CPoint point) override;
    void OnRButtonDown(UINT keys, CPoint point) override;
    void OnMouseLeave() override;
    void OnCaptureLost() override;
    bool OnKeyDown(UINT key, UINT repeated, UINT flags) override;
    bool OnKeyUp(UINT key, UINT repeated, UINT flags) override;
    void OnCommand(int id) override;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;
    bool CanHaveFocus() const override { return true; }

protected:
    virtual void CreateExtraButtons() {}
    virtual bool IsSelectionOwner() const { return false; } // what is selected belongs to its object
    void CreateButton(ButtonLayout& button, UINT textId, int command, const OrvanUiGdi::ImageList& images, int image);
    // Its controller has gone. To be asked after anything that lets the program go on: a menu, a wait, a hint.
    bool IsRetired() const { return !GetWnd(); }

    ButtonLayout m_mute;
    CRect m_name;

private:
    struct Resize {
        int pressY;
        int startHeight;
    };

    void DrawName(CDC& dc) const;
    void DrawEdges(CDC& dc) const;
    void OnRenamed(const CString& name) override;
    void StartRename();
    bool IsSelected() const;
    void Select(UINT keys);
    bool SelectRange(); // false: there is no row to begin with
    bool IsOnEdge(CPoint point) const;
    void SetOverEdge(bool over);
    void EndDrag(bool cancelled);

    const bool m_showsState;
    ButtonLayout m_expand;
    ButtonLayout m_minimise;
    ImageLayout m_state;
    std::unique_ptr<NormalDragDropSession> m_drag;
    std::optional<Resize> m_resize;
    bool m_overEdge = false;
};

} // namespace TimelineUI
