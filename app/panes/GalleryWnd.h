#pragma once

// The base of the program's galleries: lists whose edits are undo steps of the open film.

#include "app/document/Hints.h"
#include "platform/uikit/TreeList.h"

class GalleryWnd : public OrvanUiGdi::TreeList::CtrlWithSelection {
public:
    virtual bool Create(CWnd* parent, UINT id);
    virtual void OnHint(HintObject&) {}
    COLORREF GetBackgroundColour() const override;

protected:
    void ExecuteEdit(OrvanUiGdi::TreeList::Edit* edit) override;
};
