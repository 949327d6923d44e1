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

constexpr int Width = 300, Margin = 8;
constexpr DWORD Text = WS_VISIBLE | SS_NOPREFIX, Label = WS_VISIBLE, Tab = WS_VISIBLE | WS_TABSTOP;

constexpr Group<4> Drive{18,
                         {{{u"STATIC", 0, u"&Drive:", Label, 8, 2, 44, 10},
                           {u"COMBOBOX", Burn_Drives, u"", Tab | CBS_DROPDOWNLIST, 54, 0, 156, 80},
                           {u"STATIC", 0, u"&Speed:", Label, 220, 2, 26, 10},
                           {u"COMBOBOX", Burn_Speeds, u"", Tab | CBS_DROPDOWNLIST, 248, 0, 44, 80}}}};
constexpr Group<2> Disc{
    14, {{{u"STATIC", 0, u"Disc:", Label, 8, 0, 44, 10}, {u"STATIC", Burn_Disc, u"", Text, 54, 0, 238, 10}}}};
constexpr Group<4> Path{38,
                        {{{u"BUTTON", Burn_PathGroup, u"Folder", Label | BS_GROUPBOX, 8, 0, 284, 32},
                          {u"STATIC", 0, u"Pa&th:", Label, 16, 14, 36, 10},
                          {u"EDIT", Burn_Path, u"", Tab | WS_BORDER | ES_AUTOHSCROLL, 54, 12, 208, 13},
                          {u"BUTTON", Burn_Browse, u"...", Tab, 266, 12, 20, 13}}}};
constexpr Group<2> DiscLabel{18,
                             {{{u"STATIC", 0, u"Disc &Label:", Label, 8, 2, 44, 10},
                               {u"EDIT", Burn_Label, u"", Tab | WS_BORDER | ES_AUTOHSCROLL, 54, 0, 156, 13}}}};
constexpr Group<2> Bitrate{
    14, {{{u"STATIC", 0, u"Bit Rate:", Label, 8, 0, 44, 10}, {u"STATIC", Burn_Bitrate, u"", Text, 54, 0, 156, 10}}}};
constexpr Group<6> StagesInARow{38,
                                {{{u"STATIC", Burn_ExportStage, u"1. Export", Label | SS_CENTER, 8, 6, 94, 10},
                                  {u"STATIC", Burn_RenderStage, u"2. Render", Label | SS_CENTER, 103, 6, 94, 10},
                                  {u"STATIC", Burn_WriteStage, u"3. Write", Label | SS_CENTER, 198, 6, 94, 10},
                                  {u"STATIC", Burn_ExportTick, u"", SS_BITMAP | SS_CENTERIMAGE, 45, 18, 20, 12},
                                  {u"STATIC", Burn_RenderTick, u"", SS_BITMAP | SS_CENTERIMAGE, 140, 18, 20, 12},
                                  {u"STATIC", Burn_WriteTick, u"", SS_BITMAP | SS_CENTERIMAGE, 235, 18, 20, 12}}}};
constexpr Group<6> StagesInAColumn{50,
                                   {{{u"STATIC", Burn_ExportStage, u"1. Export", Label, 54, 4, 60, 10},
                                     {u"STATIC", Burn_RenderStage, u"2. Render", Label, 54, 18, 60, 10},
                                     {u"STATIC", Burn_WriteStage, u"3. Write", Label, 54, 32, 60, 10},
                                     {u"STATIC", Burn_ExportTick, u"", SS_BITMAP | SS_CENTERIMAGE, 30, 3, 20, 12},
                                     {u"STATIC", Burn_RenderTick, u"", SS_BITMAP | SS_CENTERIMAGE, 30, 17, 20, 12},
                                     {u"STATIC", Burn_WriteTick, u"", SS_BITMAP | SS_CENTERIMAGE, 30, 31, 20, 12}}}};
constexpr Group<5> Action{
    70,
    {{{u"STATIC", 0, u"Action:", Label, 8, 2, 44, 10},
      {u"EDIT", Burn_Action, u"", WS_VISIBLE | WS_BORDER | ES_MULTILINE | ES_READONLY | WS_VSCROLL, 54, 0, 238, 30},
      {u"STATIC", 0, u"Time Left:", Label, 8, 37, 44, 10},
      {u"STATIC", Burn_TimeLeft, u"", Text, 54, 37, 156, 10},
      {u"msctls_progress32", Burn_Progress, u"", WS_VISIBLE, 8, 51, 284, 12}}}};
constexpr Group<3> Buttons{14,
                           {{{u"BUTTON", Burn_Begin, u"&Write", Tab | BS_DEFPUSHBUTTON, 134, 0, 50, 14},
                             {u"BUTTON", Burn_Pause, u"&Pause", Tab, 188, 0, 50, 14},
                             {u"BUTTON", IDCANCEL, u"&Close", Tab, 242, 0, 50, 14}}}};
constexpr Group<1> Help{0, {{{u"BUTTON", IDHELP, u"&Help", Tab, 8, 0, 50, 14}}}};
constexpr Group<1> OpenFolder{0, {{{u"BUTTON", Burn_OpenFolder, u"&Open Folder", WS_TABSTOP, 124, 0, 60, 14}}}};

template<std::size_t... N>
constexpr auto Stack(const Group<N>&... groups) {
    Group<(N + ...)> all{Margin, {}};
    std::size_t count = 0;
    const auto add = [&](const auto& group) {
        for (DialogControl control : group.controls) {
            control.y += all.height;
            all.controls[count++] = control;
        }
        all.height += group.height;
    };
    (add(groups), ...);
    all.height += Margin;
    return all;
}

constexpr auto WriteDisc = Stack(Drive, Disc, DiscLabel, Bitrate, StagesInARow, Action, Help, Buttons);
constexpr auto WriteFromImage = Stack(Drive, Disc, Bitrate, StagesInARow, Action, Help, Buttons);
constexpr auto WriteImage = Stack(Path, DiscLabel, Bitrate, StagesInARow, Action, Help, OpenFolder, Buttons);
constexpr auto WriteChosenImage = Stack(DiscLabel, StagesInAColumn, Action, OpenFolder, Buttons);
constexpr auto WriteChosenDisc = Stack(Drive, Disc, DiscLabel, StagesInAColumn, Action, Help, Buttons);

constexpr DWORD Popup = WS_POPUP | WS_CAPTION | WS_SYSMENU;
constexpr Resources::Dialog Dialogs[] = {
    {Dialog_WriteDisc, u"Write Disc", Popup, Width, WriteDisc.height, WriteDisc.controls},
    {Dialog_WriteFromImage, u"Write Disc", Popup, Width, WriteFromImage.height, WriteFromImage.controls},
    {Dialog_WriteImage, u"Write Disc Image", Popup, Width, WriteImage.height, WriteImage.controls},
    {Dialog_WriteChosenImage, u"Write Disc Image", Popup, Width, WriteChosenImage.height, WriteChosenImage.controls},
    {Dialog_WriteChosenDisc, u"Write Disc", Popup, Width, WriteChosenDisc.height, WriteChosenDisc.controls},
};
const Resources::Add addDialogs(Dialogs);

constexpr Resources::Picture Pictures[] = {{Resources::Picture::Png, Picture_Tick, "discdesigner/burning/tick.png"}};
const Resources::Add addPictures(Pictures);

} // namespace
