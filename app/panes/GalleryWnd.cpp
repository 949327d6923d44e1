#include "app/panes/GalleryWnd.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/FilmCmds.h"
#include "app/panes/Texts.h"
#include "app/shell/Ids.h"
#include "app/shell/Shell.h"
#include "platform/windows/Look.h"

using OrvanUiGdi::TreeList::Edit;

namespace {

class ListAction final : public GalleryAction {
public:
    explicit ListAction(Edit* edit) : m_edit(edit) {}
    void Do() override { m_edit->Do(); }
    void Undo() override { m_edit->Undo(); }

private:
    const Kernel::CPtr<Edit> m_edit;
};

} // namespace

bool GalleryWnd::Create(CWnd* parent, UINT id) {
    InsertColumn(0, LoadResourceString(IDS_COLUMN_NAME), 150);
    return CtrlWithSelection::Create(parent, id);
}

COLORREF GalleryWnd::GetBackgroundColour() const {
    return GetSysColor(COLOR_3DFACE);
}

void GalleryWnd::ExecuteEdit(Edit* edit) {
    ExecuteCmd(new CGalleryCmd(new ListAction(edit)), GetOpenDocument());
}
