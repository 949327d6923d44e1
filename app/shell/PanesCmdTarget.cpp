#include "app/docking/PaneManager.h"
#include "app/editors/PropertiesPane.h"
#include "app/program/MainWindow.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

#include <map>

// View > Panes, and the commands that bring a page of the properties forward.

namespace {

int PaneOf(UINT command) {
    static const std::map<UINT, int> panes = {{ID_PANE_HOW_TO, Pane_HowTo},
                                              {ID_PANE_PREVIEW, Pane_Preview},
                                              {ID_PANE_MEDIA, Pane_Media},
                                              {ID_PANE_GALLERIES, Pane_Galleries},
                                              {ID_PANE_PROPERTIES, Pane_Properties}};
    return panes.at(command);
}

PropertyPage PageOf(UINT command) {
    return command == ID_SHOW_ANIMATIONS ? Page_Animation : command == ID_SHOW_EFFECTS ? Page_Effects : Page_Properties;
}

class CPanesCmdTarget : public BaseCmdTarget {
    void OnPane(UINT command) { GetPaneManager().TogglePane(PaneOf(command)); }
    void OnUpdatePane(CCmdUI* item) {
        const int id = PaneOf(item->m_nID);
        item->Enable(GetPaneManager().FindPane(id) && !(id == Pane_Preview && GetPaneManager().IsFullScreenPreview()));
        item->SetCheck(GetPaneManager().IsPaneVisible(id));
    }
    static CPropertyTabWnd& GetTabs() { return GetPropertiesPane()->GetMainTabs(); }
    void OnPage(UINT command) {
        GetTabs().ShowPage(PageOf(command));
        GetPaneManager().ShowPane(Pane_Properties);
    }
    void OnUpdatePage(CCmdUI* item) { item->Enable(GetTabs().GetPage(PageOf(item->m_nID)) != nullptr); }
    void OnRestore() { GetPaneManager().RestoreDefaultLayout(); }
    void OnNextPane(UINT command) { GetPaneManager().FocusNextPane(command == ID_NEXT_PANE ? 1 : -1); }
    void OnNextTab(UINT command) {
        if (TopLevelPane* const pane = GetPaneManager().GetFocusedPane()) {
            pane->ShowNextTab(command == ID_NEXT_PANE_TAB ? 1 : -1);
            pane->TakeFocus();
        }
    }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CPanesCmdTarget, BaseCmdTarget)
ON_COMMAND_RANGE(ID_PANE_HOW_TO, ID_PANE_PROPERTIES, OnPane)
ON_UPDATE_COMMAND_UI_RANGE(ID_PANE_HOW_TO, ID_PANE_PROPERTIES, OnUpdatePane)
ON_COMMAND(ID_PANE_GALLERIES, OnPane)
ON_UPDATE_COMMAND_UI(ID_PANE_GALLERIES, OnUpdatePane)
ON_COMMAND(ID_PANES_RESTORE, OnRestore)
ON_COMMAND_RANGE(ID_NEXT_PANE, ID_PREVIOUS_PANE, OnNextPane)
ON_COMMAND_RANGE(ID_NEXT_PANE_TAB, ID_PREVIOUS_PANE_TAB, OnNextTab)
ON_COMMAND(ID_PROPERTIES, OnPage)
ON_COMMAND(ID_SHOW_PROPERTIES, OnPage)
ON_COMMAND_AND_UPDATE(ID_SHOW_ANIMATIONS, Page)
ON_COMMAND_AND_UPDATE(ID_SHOW_EFFECTS, Page)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CPanesCmdTarget> add(BaseCmdTarget::View);

} // namespace
