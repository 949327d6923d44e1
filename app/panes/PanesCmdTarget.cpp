#include "app/shell/BaseCmdTarget.h"
#include "app/shell/Ids.h"
#include "app/shell/MainFrame.h"
#include "app/shell/Shell.h"

#include <map>

// View > Panes.

namespace {

int PaneOf(UINT command) {
    static const std::map<UINT, int> panes = {{ID_PANE_HOW_TO, Pane_HowTo},
                                              {ID_PANE_PREVIEW, Pane_Preview},
                                              {ID_PANE_MEDIA, Pane_Media},
                                              {ID_PANE_GALLERIES, Pane_Galleries},
                                              {ID_PANE_PROPERTIES, Pane_Properties}};
    return panes.at(command);
}

class CPanesCmdTarget : public BaseCmdTarget {
    static PaneManager& GetPanes() { return GetMainFrame()->GetPaneManager(); }

    void OnPane(UINT command) { GetPanes().TogglePane(PaneOf(command)); }
    void OnUpdatePane(CCmdUI* item) {
        const int id = PaneOf(item->m_nID);
        item->Enable(GetPanes().FindPane(id) && !(id == Pane_Preview && GetPanes().IsFullScreenPreview()));
        item->SetCheck(GetPanes().IsPaneVisible(id));
    }
    void OnRestore() { GetPanes().RestoreDefaultLayout(); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CPanesCmdTarget, BaseCmdTarget)
ON_COMMAND_RANGE(ID_PANE_HOW_TO, ID_PANE_PROPERTIES, OnPane)
ON_UPDATE_COMMAND_UI_RANGE(ID_PANE_HOW_TO, ID_PANE_PROPERTIES, OnUpdatePane)
ON_COMMAND(ID_PANE_GALLERIES, OnPane)
ON_UPDATE_COMMAND_UI(ID_PANE_GALLERIES, OnUpdatePane)
ON_COMMAND(ID_PANES_RESTORE, OnRestore)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CPanesCmdTarget> add(BaseCmdTarget::View);

} // namespace
