#include "discdesigner/burning/WriteCommands.h"

#include "discdesigner/burning/BurnDialogIds.h"
#include "discdesigner/burning/BurnUI.h"
#include "discdesigner/burning/ImageBurnDialogs.h"
#include "discdesigner/design/Texts.h"
#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
#include "platform/windows/FileDialog.h"
#include "ui/program/Program.h"

namespace {

constexpr char16_t Section[] = u"OrvanBurnUI", LastImage[] = u"DiscImagePath";

// Then there is less to be asked.
bool IsExportChosen() {
    return BurnUI::Instance()->GetBurnInfo().prefs.preDeterminedExport != nullptr;
}

template<class Dialog>
bool Run(UINT templateId, CWnd* parent) {
    Dialog dialog(templateId, parent);
    dialog.DoModal();
    return dialog.GetLastErrorCode() == BurnProject::ErrorCode::BurnComplete;
}

// Of the image that was written last, or went to a disc.
CString GetInitialFolder() {
    const OCRegistry* const settings = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    CString path;
    return settings && settings->Get(Section, LastImage, path) ? OCFileName::GetPath(path)
                                                               : GetSpecialFolder(CSIDL_PERSONAL);
}
void RememberImage(const CString& path) {
    if (OCRegistry* const settings = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)) {
        settings->Set(Section, LastImage, path);
    }
}

} // namespace

bool WriteDisc(CWnd* parent) {
    return Run<BurnDialog>(IsExportChosen() ? Dialog_WriteChosenDisc : Dialog_WriteDisc, parent);
}

bool WriteDiscImage(CWnd* parent) {
    const bool isWritten = Run<ISOBurnDialog>(IsExportChosen() ? Dialog_WriteChosenImage : Dialog_WriteImage, parent);
    if (isWritten) {
        RememberImage(BurnUI::Instance()->GetBurnInfo().prefs.isoBurnPath);
    }
    return isWritten;
}

bool WriteDiscFolder(CWnd* parent) {
    return Run<FolderBurnDialog>(Dialog_WriteImage, parent);
}

void WriteDiscFromImage(CWnd* parent, const CString& temporaryFolder) {
    CFileDialog chooser(true, {}, {}, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, LoadResourceString(Text_ImageFilter),
                        parent);
    chooser.initialFolder = GetInitialFolder();
    while (chooser.DoModal() == IDOK) {
        const CString path = chooser.GetPathName();
        BurnDialog dialog(Dialog_WriteFromImage, parent, path);
        if (dialog.Initialised()) {
            RememberImage(path);
            dialog.GetPrefs().SetTempExportWorkspaceFolder(temporaryFolder);
            dialog.DoModal();
            return;
        }
        AfxMessageBox(Text_NotAnImage);
        chooser.initialFolder = OCFileName::GetPath(path);
    }
}
