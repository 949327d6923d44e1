#include "app/discs/Texts.h"
#include "platform/windows/Dialog.h"

namespace {

constexpr Resources::Text Texts[] = {
    {Text_SpaceUsed, u"%d%% Used"},
    {Text_VideoBitrate, u"Video Bitrate: %d kbps"},
    {Text_CreateFolder, u"The folder '%s' does not exist. Create it?"},
    {Text_EditDiscMenu, u"Edit Disc Menu "},
    {Text_DetectedSize, u"Detected [%u GB]"},
    {Text_NoExportFolder, u"Please select an export file folder, or disable the \"%s\" option"},
    {Text_NoMenuYet, u"Please create a menu, or disable the \"%s\" option"},
    {Text_OverwriteExports, u"There are already export files in the specified folder.\nDo you want to overwrite them?"},
    {Text_FolderNotCreated, u"Failed to create folder '%s'"},
    {Text_ISOFiles, u"ISO Files|*.iso||"},
    {Text_DVDSize, u"DVD 4.7GB"},
    {Text_DVDSize + 1, u"Dual layer DVD 8.5GB"},
    {Text_CDSize, u"CD 650MB"},
    {Text_CDSize + 1, u"CD 700MB"},
    {Text_OfferMenuDesigner,
     u"You have not yet created a disc menu for this project.\nDo you want to start Menu Designer now? "},
    {Text_MayNotFit, u"This project may not fit on the disc. Continue?"},
    {Text_JumpToCaret, u"\nJump to Caret"},
    {Text_DragPicture, u"Click or drag: the picture on the chapter's button"},
    {Text_DragChapter, u"Click or drag: where the chapter begins"},
    {Text_OfferImage,
     u"This computer has no drive that writes discs.\nThe disc is saved as a file, which a computer with "
     u"such a drive can write."},
    {Text_HowMuchFits, u"About %d of its %d minutes fit. A shorter film or a larger disc helps."},
};
const Resources::Add addTexts(Texts);

constexpr DWORD Visible = WS_VISIBLE, Tab = WS_VISIBLE | WS_TABSTOP, Label = WS_VISIBLE | SS_NOPREFIX;
constexpr Resources::DialogControl MenuControls[] = {
    {u"BUTTON", 0, u"Write to", Visible | BS_GROUPBOX, 10, 8, 164, 32},
    {u"BUTTON", Disc_TargetDisc, u"&Disc", Tab | WS_GROUP | BS_AUTORADIOBUTTON, 18, 21, 36, 12},
    {u"BUTTON", Disc_TargetImage, u"Disc &image", Visible | BS_AUTORADIOBUTTON, 58, 21, 56, 12},
    {u"BUTTON", Disc_TargetFolder, u"F&older", Visible | BS_AUTORADIOBUTTON, 122, 21, 46, 12},
    {u"BUTTON", Disc_Menu, u"Disc &menu", Tab | WS_GROUP | BS_AUTOCHECKBOX, 10, 50, 90, 12},
    {u"BUTTON", Disc_EditMenu, u"&Edit...", Tab, 124, 49, 50, 14},
    {u"BUTTON", Disc_Loop, u"&Loop playback", Tab | BS_AUTOCHECKBOX, 10, 66, 160, 12},
    {u"BUTTON", Disc_FitToDisc, u"Fit &to Disc", Tab | BS_AUTOCHECKBOX, 10, 82, 160, 12},
    {u"BUTTON", Disc_KeepFiles, u"&Keep export files", Tab | BS_AUTOCHECKBOX, 10, 98, 160, 12},
    {u"STATIC", 0, u"Folder:", Visible, 22, 116, 30, 10},
    {u"EDIT", Disc_Folder, u"", Tab | WS_BORDER | ES_AUTOHSCROLL, 54, 114, 120, 13},
    {u"BUTTON", Disc_Browse, u"B&rowse...", Tab, 124, 131, 50, 14},
    {u"STATIC", 0, u"Disc &size:", Visible, 188, 10, 162, 10},
    {u"COMBOBOX", Disc_Size, u"", Tab | CBS_DROPDOWNLIST, 188, 21, 106, 60},
    {u"BUTTON", Disc_Detect, u"Dete&ct...", Tab, 300, 21, 50, 14},
    {u"STATIC", Disc_SpaceGauge, u"", Label | SS_NOTIFY, 188, 42, 162, 14},
    {u"STATIC", Disc_QualityLabel, u"Movie quality:", Visible, 188, 66, 162, 10},
    {u"STATIC", Disc_QualityGauge, u"", Label | SS_NOTIFY, 188, 77, 162, 10},
    {u"STATIC", Disc_MenuPreview, u"", Label, 188, 98, 162, 92},
};
constexpr Resources::DialogControl SimpleControls[] = {
    {u"BUTTON", 0, u"Television", Visible | BS_GROUPBOX, 10, 8, 164, 48},
    {u"BUTTON", Disc_PAL, u"&PAL", Tab | WS_GROUP | BS_AUTORADIOBUTTON, 18, 21, 50, 12},
    {u"BUTTON", Disc_NTSC, u"&NTSC", Visible | BS_AUTORADIOBUTTON, 72, 21, 50, 12},
    {u"BUTTON", Disc_Wide, u"&Widescreen", Tab | WS_GROUP | BS_AUTOCHECKBOX, 18, 37, 120, 12},
    {u"BUTTON", Disc_Menu, u"Disc &menu", Tab | BS_AUTOCHECKBOX, 10, 66, 90, 12},
    {u"BUTTON", Disc_EditMenu, u"&Edit...", Tab, 124, 65, 50, 14},
    {u"BUTTON", Disc_Loop, u"&Loop playback", Tab | BS_AUTOCHECKBOX, 10, 82, 160, 12},
    {u"STATIC", 0, u"Disc &size:", Visible, 188, 10, 162, 10},
    {u"COMBOBOX", Disc_Size, u"", Tab | CBS_DROPDOWNLIST, 188, 21, 106, 60},
    {u"BUTTON", Disc_Detect, u"Dete&ct...", Tab, 300, 21, 50, 14},
    {u"STATIC", Disc_SpaceGauge, u"", Label | SS_NOTIFY, 188, 42, 162, 14},
    {u"STATIC", Disc_QualityLabel, u"Movie quality:", Visible, 188, 66, 162, 10},
    {u"STATIC", Disc_QualityGauge, u"", Label | SS_NOTIFY, 188, 77, 162, 10},
    {u"STATIC", Disc_MenuPreview, u"", Label, 188, 98, 162, 92},
};
constexpr Resources::DialogControl DetectControls[] = {
    {u"LISTBOX", Disc_Media, u"", Tab | WS_BORDER | WS_VSCROLL, 8, 8, 200, 60},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 104, 76, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 158, 76, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {Dialog_DiscMenu, u"Advanced Disc Settings", WS_CHILD, 360, 194, MenuControls},
    {Dialog_SimpleDisc, u"Disc Settings", WS_CHILD, 360, 194, SimpleControls},
    {Dialog_DetectMedia, u"Detect Media", WS_POPUP | WS_CAPTION | WS_SYSMENU, 216, 98, DetectControls},
};
const Resources::Add addDialogs(Dialogs);

} // namespace
