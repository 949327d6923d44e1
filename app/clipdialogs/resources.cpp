#include "app/clipdialogs/Texts.h"
#include "platform/windows/Dialog.h"

namespace {

constexpr Resources::Text texts[] = {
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
const Resources::Add addTexts(texts);

constexpr Resources::Picture pictures[] = {
    {Resources::Picture::Png, IDB_PLAY_TRIMMED, "app/clipdialogs/play-trimmed.png"}};
const Resources::Add addPictures(pictures);

// The dialogs put them in their places.
constexpr Resources::DialogControl controls[] = {
    {u"BUTTON", IDOK, u"OK", WS_VISIBLE | WS_TABSTOP | BS_DEFPUSHBUTTON, 0, 0, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", WS_VISIBLE | WS_TABSTOP, 0, 0, 50, 14},
    {u"BUTTON", IDHELP, u"&Help", WS_VISIBLE | WS_TABSTOP, 0, 0, 50, 14},
    {u"STATIC", IDC_TIME_LABEL, u"Current Time:", WS_VISIBLE, 0, 0, 46, 9},
    {u"STATIC", IDC_TIME, u"", WS_VISIBLE, 0, 0, 50, 9},
};
constexpr DWORD button = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl sceneControls[] = {
    {u"BUTTON", IDOK, u"Add Selection to Media Pane", button | BS_DEFPUSHBUTTON, 0, 0, 110, 14},
    {u"BUTTON", IDCANCEL, u"Close", button, 0, 0, 50, 14},
    {u"BUTTON", IDHELP, u"&Help", button, 0, 0, 50, 14},
    {u"STATIC", IDC_TIME_LABEL, u"Current Time:", WS_VISIBLE, 0, 0, 46, 9},
    {u"STATIC", IDC_TIME, u"", WS_VISIBLE, 0, 0, 50, 9},
    {u"BUTTON", Scene_SelectAll, u"Select All", button, 0, 0, 50, 14},
    {u"BUTTON", Scene_SelectNone, u"Select None", button, 0, 0, 50, 14},
    {u"BUTTON", Scene_DeleteSplit, u"Delete Split", button, 0, 0, 50, 14},
    {u"STATIC", Scene_ThresholdLabel, u"Threshold", WS_VISIBLE | SS_CENTERIMAGE, 0, 0, 36, 9},
    {u"msctls_trackbar32", Scene_Threshold, u"", button | TBS_NOTICKS, 0, 0, 80, 14},
    {u"STATIC", Scene_ThresholdValue, u"", WS_VISIBLE | SS_CENTERIMAGE, 0, 0, 18, 9},
    {u"BUTTON", Scene_Fewer, u"Show Less", button, 0, 0, 50, 14},
    {u"BUTTON", Scene_More, u"Show More", button, 0, 0, 50, 14},
    {u"STATIC", Scene_SearchLabel, u"Detecting scenes...", WS_VISIBLE | SS_CENTERIMAGE, 0, 0, 70, 9},
    {u"msctls_progress32", Scene_Progress, u"", WS_VISIBLE, 0, 0, 200, 11},
    {u"BUTTON", Scene_CancelSearch, u"Cancel", button, 0, 0, 50, 14},
};
constexpr DWORD resizable = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN;
constexpr Resources::Dialog dialogs[] = {{IDD_TRIMMER, u"Trim", resizable, 520, 380, controls},
                                         {IDD_SPLIT, u"Split", resizable, 520, 380, controls},
                                         {IDD_SCENES, u"Scenes", resizable, 520, 380, sceneControls}};
const Resources::Add addDialogs(dialogs);

} // namespace
