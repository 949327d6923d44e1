#include "discdesigner/burning/BurnDialog.h"

#include "discdesigner/burning/BurnDialogIds.h"
#include "discdesigner/burning/BurnStatus.h"
#include "discdesigner/burning/BurnUI.h"
#include "discdesigner/design/BurnDoc.h"
#include "discdesigner/design/Texts.h"
#include "platform/base/Translation.h"
#include "platform/uikit/Fonts.h"
#include "platform/windows/Input.h"
#include "platform/windows/Shell.h"
#include "ui/controls/UiHelpers.h"

#include <cmath>

using namespace OrvanBurnAS;

static constexpr UINT RefreshKey = VK_F1 + 4; // F5

BEGIN_MESSAGE_MAP(BurnDialog, CDialog)
ON_MESSAGE(WM_CLOSE, OnClose)
ON_MESSAGE(WM_DEVICECHANGE, OnDeviceChange)
ON_COMMAND(Burn_Begin, OnBegin)
ON_COMMAND(Burn_Pause, OnPause)
ON_COMMAND(Burn_OpenFolder, OnOpenFolder)
ON_COMMAND(IDHELP, OnHelp)
ON_CONTROL(CBN_SELCHANGE, Burn_Drives, OnDrive)
ON_CONTROL(CBN_SELCHANGE, Burn_Speeds, OnSpeed)
END_MESSAGE_MAP()

BurnDialog::BurnDialog(UINT templateId, CWnd* parent, bool writesImage)
    : CDialog(templateId, parent), BurnProject(writesImage) {}

BurnDialog::BurnDialog(UINT templateId, CWnd* parent, const CString& imagePath)
    : CDialog(templateId, parent), BurnProject(imagePath) {}

int BurnDialog::DoModal() {
    if (!IsImageWritten() && GetDevices().empty()) {
        AfxMessageBox(Text_NoDrive, MB_ICONEXCLAMATION);
        return IDCANCEL;
    }
    return CDialog::DoModal();
}

bool BurnDialog::OnInitDialog() {
    const CWaitCursor wait;
    CDialog::OnInitDialog();
    SendDlgItemMessage(Burn_Progress, PBM_SETRANGE32, 0, 100);
    SendDlgItemMessage(Burn_Label, EM_SETLIMITTEXT, BurnPrefs::MostLabelLetters);
    SetDlgItemText(Burn_Label, GetBurnLabel());
    for (const int id : {Burn_ExportTick, Burn_RenderTick, Burn_WriteTick}) {
        SendDlgItemMessage(id, STM_SETPICTURE, Resources::Picture::Png, Picture_Tick);
    }
    if (!IsImageWritten()) {
        for (const CDeviceInfo& device : GetDevices()) {
            SendDlgItemMessage(Burn_Drives, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(device.GetName().GetString()));
        }
        SendDlgItemMessage(Burn_Drives, CB_SETCURSEL,
                           static_cast<WPARAM>(GetActiveDevice() - GetDevices().data())); // there is at least one
        ShowSpeeds();
        m_driveWatch.emplace(m_hWnd);
    }
    Enable(IDHELP, HasHelp());
    PlanExport();
    UpdateControls();
    return true;
}

// --- What it shows ---------------------------------------------------------------------------------------------------
void BurnDialog::ShowText(int id, const CString& text) {
    if (GetDlgItemText(id) != text) {
        SetDlgItemText(id, text);
    }
}

void BurnDialog::Enable(int id, bool on) {
    if (CWnd* const control = GetDlgItem(id)) {
        control->EnableWindow(on);
    }
}

void BurnDialog::ShowProgress() {
    SendDlgItemMessage(Burn_Progress, PBM_SETPOS, static_cast<WPARAM>(std::lround(GetProgress())));
    ShowText(Burn_Action, DescribeAction(*this));
    ShowText(Burn_TimeLeft, DescribeTimeLeft(*this));
}

// What is done has a tick; what is being done is bold.
void BurnDialog::ShowStages() {
    const State state = GetState();
    const bool isExported =
        IsWritten() || state == State::Rendering || state == State::Burning || (!IsExporting() && IsExported());
    const struct {
        int label, tick;
        bool isNow, isDone;
    } stages[] = {
        {Burn_ExportStage, Burn_ExportTick, IsExporting(), isExported || IsWrittenFromImage()},
        {Burn_RenderStage, Burn_RenderTick, state == State::Rendering,
         IsWritten() || IsWrittenFromImage() || state == State::Burning},
        {Burn_WriteStage, Burn_WriteTick, state == State::Burning, IsWritten()},
    };
    for (const auto& [label, tick, isNow, isDone] : stages) {
        GetDlgItem(label)->SetFont(isNow ? static_cast<CFont*>(&OCBoldGuiFont::Instance()) : &OCGuiFont::Instance());
        GetDlgItem(tick)->ShowWindow(isDone ? SW_SHOW : SW_HIDE);
    }
}

void BurnDialog::ShowSpeeds() {
    SendDlgItemMessage(Burn_Speeds, CB_RESETCONTENT);
    for (const int speed : GetSpeeds()) {
        SendDlgItemMessage(Burn_Speeds, CB_ADDSTRING, 0,
                           reinterpret_cast<LPARAM>(FormatText(u"%dx", speed).GetString()));
    }
    SendDlgItemMessage(Burn_Speeds, CB_SETCURSEL,
                       static_cast<WPARAM>(std::ranges::find(GetSpeeds(), GetSpeed()) - GetSpeeds().begin()));
}

bool BurnDialog::CanWrite() const {
    return BurnMediaAvailable() && GetMedium().isBlank;
}

void BurnDialog::UpdateControls() {
    const bool isIdle = GetState() == State::Idle || GetState() == State::Failed, canErase = ValidEraseMedia();
    ShowProgress();
    ShowStages();
    if (!IsDriveBusy()) {
        ShowText(Burn_Disc, DescribeDisc(GetMedium(), WantsDVD()));
        ShowText(Burn_Begin, LoadResourceString(canErase ? Text_Erase : Text_Write));
    }
    ShowText(Burn_Bitrate, GetExportVideoBitrate() > 0
                               ? FormatText(Translated(u"%.2fKbps"), GetExportVideoBitrate() / 1'000)
                               : LoadResourceString(Text_Unknown));
    ShowText(IDCANCEL, LoadResourceString(isIdle ? Text_Close : Text_Cancel));
    ShowText(Burn_Pause, LoadResourceString(IsExportPaused() ? Text_Resume : Text_Pause));

    Enable(Burn_Drives, isIdle);
    Enable(Burn_Speeds, isIdle && CanWrite());
    Enable(Burn_Label, isIdle);
    Enable(Burn_Path, isIdle);
    Enable(Burn_Browse, isIdle);
    Enable(Burn_Begin, isIdle && Initialised() && (canErase || CanWrite()));
    Enable(Burn_Pause, IsExporting());
    if (IsImageWritten() && IsWritten()) { // there is nothing left to do but to look at it
        GetDlgItem(Burn_Begin)->ShowWindow(SW_HIDE);
        GetDlgItem(Burn_OpenFolder)->ShowWindow(SW_SHOW);
    }
}

// --- What the job reports --------------------------------------------------------------------------------------------
void BurnDialog::SetState(State state) {
    const bool wasBusy = IsDriveBusy();
    BurnProject::SetState(state);
    if (wasBusy && !IsDriveBusy()) {
        RefreshMedium(); // it holds something else now
        if (!IsImageWritten()) {
            ShowSpeeds();
        }
    }
    UpdateControls();
    const bool isDone = IsWritten();
    SetDefID(isDone ? UINT{IDCANCEL} : UINT{Burn_Begin});
    SendDlgItemMessage(IDCANCEL, BM_SETSTYLE, isDone ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON);
    SendDlgItemMessage(Burn_Begin, BM_SETSTYLE, isDone ? BS_PUSHBUTTON : BS_DEFPUSHBUTTON);
    if (isDone) { // "Write" may be "Erase" now, and would have the keyboard still
        GotoDlgCtrl(GetDlgItem(IDCANCEL));
    }
    if (m_closesWhenDone && !IsCancelled()) {
        EndDialog(IDCANCEL);
    }
}

void BurnDialog::SetProgress(double percent) {
    BurnProject::SetProgress(percent);
    ShowProgress();
}

int BurnDialog::MessageBoxW(const CString& text, UINT style) {
    return ::MessageBoxW(m_hWnd, text, {}, style);
}

// --- What the user does ----------------------------------------------------------------------------------------------
void BurnDialog::ReadControls() {
    if (GetDlgItem(Burn_Label)) {
        SetBurnLabel(GetDlgItemText(Burn_Label));
    }
}

void BurnDialog::OnBegin() {
    Reset();
    ReadControls();
    if (ValidEraseMedia()) {
        if (MessageBoxW(LoadResourceString(Text_EraseWhatIsThere), MB_YESNO | MB_DEFBUTTON2 | MB_ICONWARNING) ==
            IDYES) {
            EraseMedia();
        }
    } else {
        ExportStages();
    }
}

void BurnDialog::OnPause() {
    if (IsExportPaused()) {
        ResumeExport();
    } else {
        PauseExport();
    }
    UpdateControls();
}

void BurnDialog::OnCancel() {
    if (Cancel() && !IsCancelled()) {
        ReadControls();
        StorePreferences();
        CDialog::OnCancel();
    }
}

void BurnDialog::OnClose() {
    OnCancel();
    m_closesWhenDone = IsCancelled();
}

void BurnDialog::StorePreferences() {
    BurnPrefs& prefs = GetPrefs();
    if (const CDeviceInfo* const device = GetActiveDevice()) {
        prefs.burnDevice = device->GetName();
        prefs.burnSpeed = GetWantedSpeed();
    }
    if (!IsWrittenFromImage() && prefs.burnLabel != GetBurnLabel()) {
        prefs.SetBurnLabel(GetBurnLabel());
        BurnUI::Instance()->GetDoc()->SetModifiedFlag();
    }
}

void BurnDialog::OnOpenFolder() {
    if (GetDiscImageType() == DiscImageType::ISO) {
        ShellShowInFolder(GetDiscImagePath());
    } else {
        ShellOpen(GetDiscImagePath());
    }
}

int BurnDialog::GetHelpTopic() const {
    return IsWrittenFromImage() ? BurnUI::HelpWriteFromImage : BurnUI::HelpWriteDisc;
}

void BurnDialog::OnHelp() {
    if (BurnUI* const host = BurnUI::Instance()) {
        host->ShowHelpTopic(GetHelpTopic());
    } else {
        constexpr int AboutImages = 110; // the page that the program knows for them
        ShowHelp(AboutImages);
    }
}

// --- Drives ----------------------------------------------------------------------------------------------------------
void BurnDialog::OnDrive() {
    const CWaitCursor wait;
    SetActiveDevice(static_cast<int>(SendDlgItemMessage(Burn_Drives, CB_GETCURSEL)));
    ShowSpeeds();
    PlanExport();
    UpdateControls();
}

void BurnDialog::OnSpeed() {
    const LRESULT index = SendDlgItemMessage(Burn_Speeds, CB_GETCURSEL);
    if (index >= 0 && index < static_cast<LRESULT>(GetSpeeds().size())) {
        SetWantedSpeed(GetSpeeds()[static_cast<std::size_t>(index)]);
    }
}

void BurnDialog::OnMediumChanged() {
    if (!IsImageWritten() && (GetState() == State::Idle || GetState() == State::Failed)) {
        const CWaitCursor wait;
        RefreshMedium();
        ShowSpeeds();
        PlanExport(); // what fits on the disc
        UpdateControls();
    }
}

bool BurnDialog::OnDeviceChange(UINT event, DWORD_PTR parameter) {
    if (event == DBT_DEVICEARRIVAL || event == DBT_DEVICEREMOVECOMPLETE) {
        OnMediumChanged();
    }
    return CDialog::OnDeviceChange(event, parameter);
}

bool BurnDialog::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && message->wParam == RefreshKey) {
        OnMediumChanged();
        return true;
    }
    return CDialog::PreTranslateMessage(message);
}
