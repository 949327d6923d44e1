#include "discdesigner/burning/ImageBurnDialogs.h"

#include "discdesigner/burning/BurnDialogIds.h"
#include "discdesigner/burning/BurnUI.h"
#include "discdesigner/design/Texts.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TypedPath.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"

BEGIN_MESSAGE_MAP(FolderBurnDialog, BurnDialog)
ON_COMMAND(Burn_Browse, OnBrowse)
ON_CONTROL(EN_CHANGE, Burn_Path, OnPathChanged)
END_MESSAGE_MAP()

bool FolderBurnDialog::OnInitDialog() {
    m_destination = GetStoredDestination();
    const bool focus = BurnDialog::OnInitDialog();
    SetDlgItemText(Burn_Path, m_destination);
    return focus;
}

bool FolderBurnDialog::ExportStages() {
    SetDiscImageWrite(GetType(), m_destination);
    return ValidateWriteDst() && BurnDialog::ExportStages();
}

void FolderBurnDialog::ReadControls() {
    BurnDialog::ReadControls();
    if (GetDlgItem(Burn_Path)) {
        m_destination = ExpandHome(GetDlgItemText(Burn_Path));
    }
}

void FolderBurnDialog::StorePreferences() {
    BurnDialog::StorePreferences();
    GetStoredDestination() = m_destination;
}

int FolderBurnDialog::GetHelpTopic() const {
    return BurnUI::HelpWriteImage;
}

CString& FolderBurnDialog::GetStoredDestination() const {
    return GetPrefs().qdiBurnFolder;
}

CString FolderBurnDialog::ChooseDestination() {
    return ChooseFolder(LoadResourceString(Text_SelectFolder), m_destination, this);
}

void FolderBurnDialog::OnBrowse() {
    if (const CString chosen = ChooseDestination(); !chosen.IsEmpty()) {
        SetDlgItemText(Burn_Path, chosen);
    }
}

void FolderBurnDialog::OnPathChanged() {
    ReadControls();
    UpdateControls();
}

// --- ISOBurnDialog ---------------------------------------------------------------------------------------------------
bool ISOBurnDialog::OnInitDialog() {
    SetDlgItemText(Burn_PathGroup, LoadResourceString(Text_ISO));
    m_agreed = GetStoredDestination();
    return FolderBurnDialog::OnInitDialog();
}

// Who chooses a file is asked there. A path can also be typed.
bool ISOBurnDialog::ExportStages() {
    if (m_destination != m_agreed && !KnownFiles::IsMissing(m_destination) &&
        MessageBoxW(LoadAndFormat(Text_ReplaceImage, m_destination), MB_YESNO | MB_DEFBUTTON2 | MB_ICONQUESTION) !=
            IDYES) {
        return false;
    }
    m_agreed = m_destination;
    return FolderBurnDialog::ExportStages();
}

CString& ISOBurnDialog::GetStoredDestination() const {
    return GetPrefs().isoBurnPath;
}

CString ISOBurnDialog::ChooseDestination() {
    CFileDialog dialog(false, u"iso", OCFileName::GetFile(m_destination), OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
                       LoadResourceString(Text_ISOFilter), this);
    dialog.initialFolder = OCFileName::GetPath(m_destination);
    return dialog.DoModal() == IDOK ? m_agreed = dialog.GetPathName() : CString();
}
