#pragma once

// A header with a name and buttons: fold, minimise, mute. Its lower edge can be dragged to make the row higher.

#include "app/timeline/Header.h"
#include "app/timeline/HeaderButton.h"
#include "platform/uikit/RenameEdit.h"

#include <optional>

namespace TimelineUI {

class UIHeader : public Header, private CRenameEditOwner {
public:
    using Header::Header;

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
    void OnCommand(int id) override;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;
    bool CanHaveFocus() const override { return true; }

private:
    struct Resize {
        int pressY;
        int startHeight;
    };

    void OnRenamed(const CString& name) override;
    void StartRename();
    bool IsSelected() const;
    void Select(UINT keys);
    void SetOverEdge(bool over);
    void EndResize(int height);

    ButtonLayout m_expand;
    ButtonLayout m_minimise;
    ButtonLayout m_mute;
    ImageLayout m_state; // whether the object can be seen or heard
    CRect m_name;
    std::optional<Resize> m_resize;
    bool m_overEdge = false;
};

} // namespace TimelineUI
