// The dialogs are made of the same few groups of controls, one below the other.

#include "discdesigner/burning/BurnDialogIds.h"
#include "platform/windows/Dialog.h"

#include <array>

namespace {

using Resources::DialogControl;

template<std::size_t N>
struct Group {
    int height;
    std::array<DialogControl, N> controls; // from its top
};

constexpr int width = 300, margin = 8;
constexpr DWORD text = WS_VISIBLE | SS_NOPREFIX, label = WS_VISIBLE, tab = WS_VISIBLE | WS_TABSTOP;

constexpr Group<4> drive{18,
                         {{{u"STATIC", 0, u"&Drive:", label, 8, 2, 44, 10},
                           {u"COMBOBOX", Burn_Drives, u"", tab | CBS_DROPDOWNLIST, 54, 0, 156, 80},
                           {u"STATIC", 0, u"&Speed:", label, 220, 2, 26, 10},
                           {u"COMBOBOX", Burn_Speeds, u"", tab | CBS_DROPDOWNLIST, 248, 0, 44, 80}}}};
constexpr Group<2> disc{
    14, {{{u"STATIC", 0, u"Disc:", label, 8, 0, 44, 10}, {u"STATIC", Burn_Disc, u"", text, 54, 0, 238, 10}}}};
constexpr Group<4> path{38,
                        {{{u"BUTTON", Burn_PathGroup, u"Folder", label | BS_GROUPBOX, 8, 0, 284, 32},
                          {u"STATIC", 0, u"Pa&th:", label, 16, 14, 36, 10},
                          {u"EDIT", Burn_Path, u"", tab | WS_BORDER | ES_AUTOHSCROLL, 54, 12, 208, 13},
                          {u"BUTTON", Burn_Browse, u"...", tab, 266, 12, 20, 13}}}};
constexpr Group<2> discLabel{18,
                             {{{u"STATIC", 0, u"Disc &Label:", label, 8, 2, 44, 10},
                               {u"EDIT", Burn_Label, u"", tab | WS_BORDER | ES_AUTOHSCROLL, 54, 0, 156, 13}}}};
constexpr Group<2> bitrate{
    14, {{{u"STATIC", 0, u"Bit Rate:", label, 8, 0, 44, 10}, {u"STATIC", Burn_Bitrate, u"", text, 54, 0, 156, 10}}}};
constexpr Group<6> stagesInARow{38,
                                {{{u"STATIC", Burn_ExportStage, u"1. Export", label | SS_CENTER, 8, 6, 94, 10},
                                  {u"STATIC", Burn_RenderStage, u"2. Render", label | SS_CENTER, 103, 6, 94, 10},
                                  {u"STATIC", Burn_WriteStage, u"3. Write", label | SS_CENTER, 198, 6, 94, 10},
                                  {u"STATIC", Burn_ExportTick, u"", SS_BITMAP | SS_CENTERIMAGE, 45, 18, 20, 12},
                                  {u"STATIC", Burn_RenderTick, u"", SS_BITMAP | SS_CENTERIMAGE, 140, 18, 20, 12},
                                  {u"STATIC", Burn_WriteTick, u"", SS_BITMAP | SS_CENTERIMAGE, 235, 18, 20, 12}}}};
constexpr Group<6> stagesInAColumn{50,
                                   {{{u"STATIC", Burn_ExportStage, u"1. Export", label, 54, 4, 60, 10},
                                     {u"STATIC", Burn_RenderStage, u"2. Render", label, 54, 18, 60, 10},
                                     {u"STATIC", Burn_WriteStage, u"3. Write", label, 54, 32, 60, 10},
                                     {u"STATIC", Burn_ExportTick, u"", SS_BITMAP | SS_CENTERIMAGE, 30, 3, 20, 12},
                                     {u"STATIC", Burn_RenderTick, u"", SS_BITMAP | SS_CENTERIMAGE, 30, 17, 20, 12},
                                     {u"STATIC", Burn_WriteTick, u"", SS_BITMAP | SS_CENTERIMAGE, 30, 31, 20, 12}}}};
constexpr Group<5> action{
    70,
    {{{u"STATIC", 0, u"Action:", label, 8, 2, 44, 10},
      {u"EDIT", Burn_Action, u"", WS_VISIBLE | WS_BORDER | ES_MULTILINE | ES_READONLY | WS_VSCROLL, 54, 0, 238, 30},
      {u"STATIC", 0, u"Time Left:", label, 8, 37, 44, 10},
      {u"STATIC", Burn_TimeLeft, u"", text, 54, 37, 156, 10},
      {u"msctls_progress32", Burn_Progress, u"", WS_VISIBLE, 8, 51, 284, 12}}}};
constexpr Group<3> buttons{14,
                           {{{u"BUTTON", Burn_Begin, u"&Write", tab | BS_DEFPUSHBUTTON, 134, 0, 50, 14},
                             {u"BUTTON", Burn_Pause, u"&Pause", tab, 188, 0, 50, 14},
                             {u"BUTTON", IDCANCEL, u"&Close", tab, 242, 0, 50, 14}}}};
constexpr Group<1> help{0, {{{u"BUTTON", IDHELP, u"&Help", tab, 8, 0, 50, 14}}}};
constexpr Group<1> openFolder{0, {{{u"BUTTON", Burn_OpenFolder, u"&Open Folder", WS_TABSTOP, 124, 0, 60, 14}}}};

template<std::size_t... N>
constexpr auto Stack(const Group<N>&... groups) {
    Group<(N + ...)> all{margin, {}};
    std::size_t count = 0;
    const auto add = [&](const auto& group) {
        for (DialogControl control : group.controls) {
            control.y += all.height;
            all.controls[count++] = control;
        }
        all.height += group.height;
    };
    (add(groups), ...);
    all.height += margin;
    return all;
}

constexpr auto writeDisc = Stack(drive, disc, discLabel, bitrate, stagesInARow, action, help, buttons);
constexpr auto writeFromImage = Stack(drive, disc, bitrate, stagesInARow, action, help, buttons);
constexpr auto writeImage = Stack(path, discLabel, bitrate, stagesInARow, action, help, openFolder, buttons);
constexpr auto writeChosenImage = Stack(discLabel, stagesInAColumn, action, openFolder, buttons);
constexpr auto writeChosenDisc = Stack(drive, disc, discLabel, stagesInAColumn, action, help, buttons);

constexpr DWORD popup = WS_POPUP | WS_CAPTION | WS_SYSMENU;
constexpr Resources::Dialog dialogs[] = {
    {Dialog_WriteDisc, u"Write Disc", popup, width, writeDisc.height, writeDisc.controls},
    {Dialog_WriteFromImage, u"Write Disc", popup, width, writeFromImage.height, writeFromImage.controls},
    {Dialog_WriteImage, u"Write Disc Image", popup, width, writeImage.height, writeImage.controls},
    {Dialog_WriteChosenImage, u"Write Disc Image", popup, width, writeChosenImage.height, writeChosenImage.controls},
    {Dialog_WriteChosenDisc, u"Write Disc", popup, width, writeChosenDisc.height, writeChosenDisc.controls},
};
const Resources::Add addDialogs(dialogs);

constexpr Resources::Picture pictures[] = {{Resources::Picture::Png, Picture_Tick, "discdesigner/burning/tick.png"}};
const Resources::Add addPictures(pictures);

} // namespace
