// The steps that begin with SHOW: each brings a part of the main window into sight and has a frame blink around it.

#include "app/docking/PaneManager.h"
#include "app/editors/PropertiesPane.h"
#include "app/howto/HowToSteps.h"
#include "app/howto/Texts.h"
#include "app/panes/MediaChooser.h"
#include "app/panes/MediaPane.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/StoryboardControl.h"
#include "platform/uikit/HighlightWnd.h"
#include "platform/uikit/ToolBar.h"
#include "platform/windows/MessageBox.h"
#include "ui/program/Ids.h"

namespace {

void ShowHighlight(const CRect& screenRect) {
    constexpr UINT Interval = 400;
    new OUIHighlightWnd(screenRect, Interval); // ends by itself
}
void ShowHighlight(const CWnd& window) {
    CRect rect;
    window.GetWindowRect(&rect);
    ShowHighlight(rect);
}
void ShowHighlight(const OUIToolBarButton* button) {
    if (button) {
        CRect rect = button->GetItemRect();
        button->GetToolBar()->ClientToScreen(&rect);
        ShowHighlight(rect);
    }
}

// --- Buttons ---------------------------------------------------------------------------------------------------------
template<UINT command>
void ShowStoryboardButton() {
    if (IsStoryboardMode()) {
        ShowHighlight(FindToolBarButton(command));
    } else {
        AfxMessageBox(IDS_SWITCH_TO_STORYBOARD);
    }
}

template<UINT command>
void ShowTaskButton() {
    FindToolBar(IDW_TASKS_BAR)->ShowControlBar(true);
    ShowHighlight(FindToolBarButton(command));
}

// A button that is only there while something suitable is selected.
template<UINT command, UINT objectText>
void ShowContextButton() {
    const OUIToolBarButton* const button = FindToolBarButton(command);
    if (button && !button->IsHidden()) {
        ShowHighlight(button);
    } else {
        HowToHint(objectText);
    }
}

template<CMediaChooser::Area area>
void ShowMediaArea() {
    GetPaneManager().ShowPane(Pane_Media);
    ShowHighlight(GetMediaPane()->GetChooser().GetAreaRect(area));
}

template<PaneId pane>
void ShowPaneAsItIs() {
    ShowHighlight(*GetPaneManager().FindPane(pane));
}

constexpr HowToStep Buttons[] = {
    {u"INSERT TEXT", ShowStoryboardButton<ID_INSERT_TEXT>},
    {u"SELECT ALL CLIPS", ShowStoryboardButton<ID_EDIT_SELECT_ALL>},
    {u"SELECT ALL TRANSITIONS", ShowStoryboardButton<ID_EDIT_SELECT_ALL>},
    {u"RECORD NARRATION", ShowStoryboardButton<ID_RECORD_NARRATION>},
    {u"MENU DESIGNER", ShowTaskButton<ID_MENU_DESIGNER>},
    {u"SHARE", ShowTaskButton<ID_EXPORT_MOVIE>},
    {u"MEDIA", ShowPaneAsItIs<Pane_Media>},
    {u"PROPERTIES", ShowPaneAsItIs<Pane_Properties>},
    {u"ADD MEDIA", ShowMediaArea<CMediaChooser::Area_AddMedia>},
    {u"LIBRARY", ShowMediaArea<CMediaChooser::Area_LibraryTab>},
    {u"PROJECT", ShowMediaArea<CMediaChooser::Area_ProjectTab>},
    {u"ROTATE", ShowContextButton<ID_ROTATE_MENU, IDS_HOWTO_VIDEO_CLIP>},
    {u"TRIM", ShowContextButton<ID_EDIT_TRIM, IDS_HOWTO_CLIP>},
    {u"PAN & ZOOM", ShowContextButton<ID_PAN_AND_ZOOM, IDS_HOWTO_VIDEO_CLIP>},
    {u"EFFECTS", ShowContextButton<ID_SHOW_EFFECTS, IDS_HOWTO_CLIP>},
    {u"FORMAT", ShowContextButton<ID_SHOW_FORMAT, IDS_HOWTO_TEXT_CLIP>},
    {u"TRANSITION", ShowContextButton<ID_TRANSITION_GALLERY, IDS_HOWTO_TRANSITION>},
    {u"ANIMATION", ShowContextButton<ID_ANIMATION_MENU, IDS_HOWTO_TEXT_CLIP>},
    {u"FIT", ShowContextButton<ID_FIT_MENU, IDS_HOWTO_VIDEO_CLIP>},
};

// --- Bars ------------------------------------------------------------------------------------------------------------
template<UINT bar>
void ShowToolBar() {
    ShowHighlight(*FindToolBar(bar));
}

void ShowContextBar() {
    ShowHighlight(*FindToolBar(IsStoryboardMode() ? IDW_STORYBOARD_CONTEXT : IDW_TIMELINE_CONTEXT));
}

constexpr HowToStep ToolBars[] = {
    {u"STANDARD", ShowToolBar<IDW_STANDARD_BAR>},
    {u"TASKS", ShowToolBar<IDW_TASKS_BAR>},
    {u"PLAYBACK", [] { ShowHighlight(GetPreviewPane()->GetToolsRect() | GetPreviewPane()->GetViewCommandsRect()); }},
    {u"PREVIEW", [] { ShowHighlight(GetPreviewPane()->GetToolsRect()); }},
    {u"CONTEXT CLIP", ShowContextBar},
    {u"CONTEXT TRANSITION", ShowContextBar},
};

// --- Panes -----------------------------------------------------------------------------------------------------------
template<PaneId pane>
void ShowPane() {
    GetPaneManager().ShowPane(pane);
    ShowPaneAsItIs<pane>();
}

template<PropertyPage page>
void ShowPropertyPage() {
    if (GetPropertiesPane()->GetMainTabs().ShowPage(page)) {
        ShowPane<Pane_Properties>();
    } else {
        HowToHint(IDS_HOWTO_CLIP);
    }
}

void ShowStoryboardControl() {
    if (IsStoryboardMode()) {
        ShowHighlight(*GetStoryboardControl());
    } else {
        AfxMessageBox(IDS_SWITCH_TO_STORYBOARD);
    }
}

constexpr HowToStep Panes[] = {
    {u"STORYBOARD", ShowStoryboardControl},
    {u"MEDIA", ShowPane<Pane_Media>},
    {u"GALLERIES", ShowPane<Pane_Galleries>},
    {u"PREVIEW", ShowPane<Pane_Preview>},
    {u"PROPERTIES", ShowPropertyPage<Page_Properties>},
    {u"EFFECTS", ShowPropertyPage<Page_Effects>},
    {u"FORMAT", ShowPropertyPage<Page_Format>},
    {u"ANIMATION", ShowPropertyPage<Page_Animation>},
};

} // namespace

constexpr std::span<const HowToStep> HowToShowButton = Buttons;
constexpr std::span<const HowToStep> HowToShowToolbar = ToolBars;
constexpr std::span<const HowToStep> HowToShowPane = Panes;

bool CanRunContextCommand(UINT command) {
    const OUIToolBarButton* const button = FindToolBarButton(command);
    return button && !button->IsHidden() && !button->IsDisabled();
}
