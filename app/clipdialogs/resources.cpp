#include "app/clipdialogs/Texts.h"
#include "platform/windows/Dialog.h"

namespace {

constexpr Resources::Text Texts[] = {
    {Text_SceneSearchFailed, u"Scene detection failed"},
    {Text_PlayScene, u"\nPlay Scene"},
    {Text_Split, u"\nSplit"},
    {Text_DragCut, u"Drag to move the cut between two scenes"},
    {Text_ClickScene, u"Click a scene to select it or not, drag over several"},
    {Text_PlayTrimmed, u"\nPlay Trimmed"},
    {Text_DragInPoint, u"Drag to adjust In Point"},
    {Text_DragOutPoint, u"Drag to adjust Out Point"},
    {Text_SetInPoint, u"\nSet In Point"},
    {Text_SetOutPoint, u"\nSet Out Point"},
    {Text_GoToStart, u"\nGo to Start [Home]"},
    {Text_GoToEnd, u"\nGo to End [End]"},
    {Text_ZoomIn, u"\nZoom In"},
    {Text_ZoomOut, u"\nZoom Out"},
};
const Resources::Add addTexts(Texts);

constexpr Resources::Picture Pictures[] = {
    {Resources::Picture::Png, IDB_PLAY_TRIMMED, "app/clipdialogs/play-trimmed.png"}};
const Resources::Add addPictures(Pictures);

// The dialogs put them in their places.
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", IDOK, u"OK", WS_VISIBLE | WS_TABSTOP | BS_DEFPUSHBUTTON, 0, 0, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", WS_VISIBLE | WS_TABSTOP, 0, 0, 50, 14},
    {u"BUTTON", IDHELP, u"&Help", WS_VISIBLE | WS_TABSTOP, 0, 0, 50, 14},
    {u"STATIC", IDC_TIME_LABEL, u"Current Time:", WS_VISIBLE, 0, 0, 46, 9},
    {u"STATIC", IDC_TIME, u"", WS_VISIBLE, 0, 0, 50, 9},
};
constexpr DWORD Button = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl SceneControls[] = {
    {u"BUTTON", IDOK, u"Add Selection to Media Pane", Button | BS_DEFPUSHBUTTON, 0, 0, 110, 14},
    {u"BUTTON", IDCANCEL, u"Close", Button, 0, 0, 50, 14},
    {u"BUTTON", IDHELP, u"&Help", Button, 0, 0, 50, 14},
    {u"STATIC", IDC_TIME_LABEL, u"Current Time:", WS_VISIBLE, 0, 0, 46, 9},
    {u"STATIC", IDC_TIME, u"", WS_VISIBLE, 0, 0, 50, 9},
    // Beside the picture. The search has the place of the threshold.
    {u"BUTTON", Scene_SelectAll, u"Select All", Button, 7, 6, 50, 14},
    {u"BUTTON", Scene_SelectNone, u"Select None", Button, 61, 6, 50, 14},
    {u"BUTTON", Scene_DeleteSplit, u"Delete Split", Button, 7, 24, 50, 14},
    {u"BUTTON", Scene_Fewer, u"Show Less", Button, 7, 46, 50, 14},
    {u"BUTTON", Scene_More, u"Show More", Button, 61, 46, 50, 14},
    {u"STATIC", Scene_ThresholdLabel, u"Threshold", WS_VISIBLE | SS_CENTERIMAGE, 7, 64, 84, 9},
    {u"STATIC", Scene_ThresholdValue, u"", WS_VISIBLE | SS_CENTERIMAGE | SS_RIGHT, 91, 64, 20, 9},
    {u"msctls_trackbar32", Scene_Threshold, u"", Button | TBS_NOTICKS, 7, 75, 104, 14},
    {u"STATIC", Scene_SearchLabel, u"Detecting scenes...", WS_VISIBLE | SS_CENTERIMAGE, 7, 46, 104, 9},
    {u"msctls_progress32", Scene_Progress, u"", WS_VISIBLE, 7, 58, 104, 11},
    {u"BUTTON", Scene_CancelSearch, u"Cancel", Button, 7, 75, 50, 14},
};
constexpr DWORD Resizable = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN;
constexpr Resources::Dialog Dialogs[] = {{IDD_TRIMMER, u"Trim", Resizable, 520, 380, Controls},
                                         {IDD_SPLIT, u"Split", Resizable, 520, 380, Controls},
                                         {IDD_SCENES, u"Scenes", Resizable, 520, 380, SceneControls}};
const Resources::Add addDialogs(Dialogs);

} // namespace
