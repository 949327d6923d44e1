#include "app/exporting/ExportWizard.h"
#include "app/exporting/Texts.h"

namespace {

constexpr Resources::Text texts[] = {
    {Text_ExportMovie, u"Export Movie"},
    {Text_DefaultName, u"Export"},
    {Text_NoSpace, u"There is not enough space on drive %s to export the project.\nSpace required: %d MB\n"
                   u"Space available: %d MB"},
    {Text_FileInUse, u"You cannot overwrite a file which is used in this project. Please choose another file name."},
    {Text_QualityBest, u"Best"},
    {Text_QualityGood, u"Good"},
    {Text_QualityNormal, u"Normal"},
    {Text_QualityLow, u"Low"},
    {Text_QualityDraft, u"Draft"},
    {Text_VideoSummary, u"%d x %d, %g frames/s\n"},
    {Text_AudioSummary, u"Sound: %d Hz, %s\n"},
    {Text_Mono, u"mono"},
    {Text_Stereo, u"stereo"},
    {Text_Duration, u"Duration: %s"},
    {Text_TimeLeft, u"%d %% done, %s left"},
    {Text_Pause, u"&Pause"},
    {Text_Resume, u"&Resume"},
    {Text_Failed, u"The film could not be exported to\n%s\n\n%s"},
    {Text_Done, u"Exported: "},
};
const Resources::Add addTexts(texts);

constexpr DWORD visible = WS_VISIBLE, tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl typeControls[] = {
    {u"STATIC", 0, u"Which type of file do you want to export?", visible, 10, 10, 280, 10},
    {u"LISTBOX", 1085, u"", tab | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 10, 24, 290, 150},
};
constexpr Resources::DialogControl templateControls[] = {
    {u"SysTreeView32", 4053, u"", tab | WS_BORDER | TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS,
     10, 10, 140, 164},
    {u"BUTTON", 0, u"Summary", visible | BS_GROUPBOX, 158, 6, 142, 76},
    {u"STATIC", 1088, u"", visible, 166, 20, 128, 58},
    {u"STATIC", 0, u"Estimated file size:", visible, 158, 92, 70, 10},
    {u"STATIC", 1093, u"", visible, 230, 92, 70, 10},
    {u"STATIC", 0, u"Render &Quality:", visible, 158, 112, 70, 10},
    {u"COMBOBOX", 1010, u"", tab | CBS_DROPDOWNLIST, 230, 110, 70, 80},
    {u"BUTTON", 1140, u"Export &selected range", tab | BS_AUTOCHECKBOX, 158, 132, 142, 12},
};
constexpr Resources::Dialog dialogs[] = {
    {ExportWizardFileTypePage::Template, u"File Type", WS_CHILD, 310, 184, typeControls},
    {ExportWizardTemplatesPage::Template, u"Export Settings", WS_CHILD, 310, 184, templateControls},
};
const Resources::Add addDialogs(dialogs);

} // namespace
