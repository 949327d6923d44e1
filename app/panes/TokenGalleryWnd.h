#pragma once

// A gallery of presets (CParamsCell). One is dragged at a time; those with a name of their own can be renamed and
// deleted.

#include "app/panes/GalleryWnd.h"

#include <functional>

class CParamsCell;

class TokenGalleryWnd : public GalleryWnd {
public:
    explicit TokenGalleryWnd(bool readOnly);      // to choose from, in a dialog: nothing is dragged or changed
    const CParamsCell* GetSelectedPreset() const; // or null
    void CallWhenEdited(std::function<void()> onEdited) { m_onEdited = std::move(onEdited); }

protected:
    bool CanRename(const OrvanUiGdi::TreeList::Item& item) const override;
    std::unique_ptr<DragDropSession> CreateDragSession() override;
    void OnEdited() override;

    void OnContextMenu(CWnd* window, CPoint screen);
    void OnRename();
    void OnDelete();

    DECLARE_MESSAGE_MAP()

private:
    bool CanChangeSelection() const;

    const bool m_readOnly;
    std::function<void()> m_onEdited;
};
