#include "app/clipdialogs/Texts.h"
#include "platform/windows/Dialog.h"

namespace {

constexpr Resources::Text texts[] = {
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
    {u"STATIC", IDC_TIME_LABEL, u"Current Time:", WS_VISIBLE, 0, 0, 46, 9},
    {u"STATIC", IDC_TIME, u"", WS_VISIBLE, 0, 0, 50, 9},
};
constexpr DWORD resizable = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN;
constexpr Resources::Dialog dialogs[] = {{IDD_TRIMMER, u"Trim", resizable, 520, 380, controls},
                                         {IDD_SPLIT, u"Split", resizable, 520, 380, controls}};
const Resources::Add addDialogs(dialogs);

} // namespace
