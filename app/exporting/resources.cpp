#include "app/exporting/Texts.h"
#include "platform/windows/Dialog.h"
#include "platform/windows/TreeCtrl.h"

namespace {

constexpr Resources::Text Texts[] = {
    {Text_DeleteTemplate, u"Are you sure you want to delete the template %s?"},
    {Text_TemplateExists, u"A template called \"%s\" already exists. Do you want to replace it?"},
    {Text_TemplateReadOnly, u"A read-only template called \"%s\" already exits. Please choose another name."},
    {Text_ReplaceTemplate, u"Do you want to replace the template \"%s\"?"},
    {Text_TooLong, u"This project is too long for YouTube.\nThe maximum YouTube movie length is %d minutes. "},
    {Text_NoSpace, u"There is not enough space on drive %s to export the project.\nSpace required: %d MB\n"
                   u"Space available: %d MB"},
    {Text_TooLargeForFat, u"The drive with %s can't hold files above 4096 MB, and this movie will need about %d MB.\n"
                          u"Choose another drive, or settings for a smaller file.\n\nExport all the same?"},
    {Text_NoTemplates, u"Error: Unable to load any export templates."},
    {Text_CloseAfterExport, u"&Close"},
    {Text_DefaultName, u"Export"},
    {Text_IdenticalExport, u"%s\nIs identical to the file about to be exported.\nRe-export?"},
    {Text_FileInUse, u"You cannot overwrite a file which is used in this project. Please choose another file name."},
    {Text_CustomFolder, u"Custom"},
    {Text_DVD, u"DVD"},
    {Text_VCD, u"VCD"},
    {Text_DVCamcorder, u"DV Camcorder"},
    {Text_HDV, u"HDV Camcorder"},
    {Text_File, u"File"},
    {Text_Player, u"iPod/PSP"},
    {Text_Sharing, u"YouTube"},
    {Text_SwitchToAdvanced, u"Switch to Advanced Mode"},
    {Text_SwitchToBasic, u"Switch to Basic Mode"},
    {Text_ExportMovie, u"Export Movie"},

    {Text_QualityDraft, u"Draft"},
    {Text_QualityDraft + 1, u"Low"},
    {Text_QualityDraft + 2, u"Normal"},
    {Text_QualityDraft + 3, u"Good"},
    {Text_QualityDraft + 4, u"Best"},
    {Text_Progressive, u"Progressive"},
    {Text_Progressive + 1, u"Top field first"},
    {Text_Progressive + 2, u"Bottom field first"},
    {Text_VideoSummary, u"Video:"},
    {Text_PictureSummary, u"%d x %d (%s)"},
    {Text_RateSummary, u"%g frames per second"},
    {Text_AudioSummary, u"Audio:"},
    {Text_SoundSummary, u"%g kHz, %s"},
    {Text_Mono, u"mono"},
    {Text_Stereo, u"stereo"},
    {Text_Uncompressed, u"Uncompressed"},
    {Text_BitRateSummary, u"Bit rate:"},
    {Text_DurationSummary, u"Duration:"},
    {Text_SizeUnknown, u"not known yet"},
    {Text_Megabytes, u"%.1f MB"},
    {Text_Gigabytes, u"%.2f GB"},
    {Text_TemplatesNotSaved, u"The change to your templates could not be saved, because this file cannot be read or "
                             u"written:\n%s\n\nThe change holds until you leave this type of file."},
    {Text_BadValue, u"\"%s\" is not a possible value here."},
    {Text_MediaMissing,
     u"These files of the project are missing:\n\n%s\nIn the exported movie clips without their file will be empty and "
     u"silent, and effects without their plug-in will not be heard. Export all the same?"},
    {Text_MoreMissing, u"and %d more\n"},
    {Text_Starting, u"%d %% done"},
    {Text_TimeLeft, u"%d %% done, about %s left"},
    {Text_Paused, u"%d %% done, paused"},
    {Text_Finishing, u"Finishing the file..."},
    {Text_Pause, u"&Pause"},
    {Text_Resume, u"&Resume"},
    {Text_StopQuestion, u"The movie has not been exported completely. Do you want to stop?"},
    {Text_StopDiscard, u"Stop and &Discard"},
    {Text_StopKeep, u"Stop and &Keep This Part"},
    {Text_StopNot, u"&Continue Exporting"},
    {Text_Failed, u"The movie could not be exported to\n%s\n\n%s"},
    {Text_DoneCaption, u"Export Finished"},
    {Text_Done, u"Finished: %s in %s"},
    {Text_DoneInPart, u"Stopped early: %s in %s"},
};
const Resources::Add addTexts(Texts);

constexpr DWORD Visible = WS_VISIBLE, Tab = WS_VISIBLE | WS_TABSTOP, Popup = WS_POPUP | WS_CAPTION | WS_SYSMENU;
constexpr Resources::DialogControl TypeControls[] = {
    {u"STATIC", 0, u"Which type of file do you want to export?", Visible, 10, 10, 340, 10},
    {u"LISTBOX", Export_Types, u"", Tab | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 10, 24, 340, 166},
};
constexpr Resources::DialogControl TemplateControls[] = {
    {u"SysTreeView32", Export_Templates, u"",
     Tab | WS_BORDER | TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS, 10, 10, 172, 162},
    {u"BUTTON", Export_Customize, u"C&ustomize...", Tab, 10, 176, 60, 14},
    {u"BUTTON", Export_Delete, u"&Delete", Tab, 74, 176, 50, 14},
    {u"BUTTON", 0, u"Summary", Visible | BS_GROUPBOX, 190, 8, 160, 126},
    {u"STATIC", Export_Summary, u"", Visible, 197, 24, 148, 106},
    {u"STATIC", 0, u"Estimated file size:", Visible, 190, 139, 74, 10},
    {u"STATIC", Export_FileSize, u"", Visible, 268, 139, 82, 10},
    {u"STATIC", 0, u"Render &Quality:", Visible, 190, 154, 74, 10},
    {u"COMBOBOX", Export_Quality, u"", Tab | CBS_DROPDOWNLIST, 268, 151, 82, 80},
    {u"BUTTON", Export_SelectedRange, u"Export &selected range", Tab | BS_AUTOCHECKBOX, 190, 168, 160, 11},
    {u"BUTTON", Export_KeepFile, u"&Keep export file", WS_TABSTOP | BS_AUTOCHECKBOX, 190, 180, 160, 11},
};
constexpr Resources::DialogControl ProgressControls[] = {
    {u"STATIC", Export_FileName, u"", Visible | SS_NOPREFIX | SS_PATHELLIPSIS, 10, 10, 240, 10},
    {u"msctls_progress32", Export_Progress, u"", Visible, 10, 24, 240, 12},
    {u"STATIC", Export_TimeLeft, u"", Visible, 10, 42, 240, 10},
    {u"BUTTON", Export_Pause, u"&Pause", Tab, 146, 62, 50, 14},
    {u"BUTTON", Export_ShowInFolder, u"&Show in Folder", Tab, 126, 62, 70, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 200, 62, 50, 14},
};
// The dialog makes the rest, and puts all in their places.
constexpr Resources::DialogControl CustomControls[] = {
    {u"BUTTON", Export_VideoGroup, u"Video", Visible | BS_GROUPBOX, 0, 0, 10, 10},
    {u"BUTTON", Export_AudioGroup, u"Audio", Visible | BS_GROUPBOX, 0, 0, 10, 10},
    {u"BUTTON", Export_FileGroup, u"File", Visible | BS_GROUPBOX, 0, 0, 10, 10},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 0, 0, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 0, 0, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {Dialog_FileType, u"File Type", WS_CHILD, 360, 194, TypeControls},
    {Dialog_Templates, u"Export Settings", WS_CHILD, 360, 194, TemplateControls},
    {Dialog_Progress, u"Exporting", Popup, 260, 84, ProgressControls},
    {Dialog_CustomExport, u"Custom Export Settings", Popup, 200, 100, CustomControls},
};
const Resources::Add addDialogs(Dialogs);

} // namespace
