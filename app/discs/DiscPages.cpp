#include "app/discs/DiscPages.h"

#include "app/discs/DetectMediaDlg.h"
#include "app/discs/KVBurnUI.h"
#include "app/discs/Texts.h"
#include "app/document/KestravaDoc.h"
#include "app/exporting/ExportWizard.h"
#include "app/exporting/FilmExport.h"
#include "app/exporting/Texts.h"
#include "discdesigner/burning/DiscSizes.h"
#include "engine/templates/MpegEstimates.h"
#include "engine/templates/OptionIds.h"
#include "engine/templates/TemplateChoice.h"
#include "platform/base/FileFind.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
#include "platform/discs/BurnEngine.h"
#include "platform/windows/DriveWait.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/Texts.h"
#include "platform/windows/TypedPath.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"

#include <cmath>

using namespace OrvanAV;

namespace {

constexpr DWORD DetectedIndex = 2; // behind the two usual sizes
constexpr ULONGLONG DvdSizes[] = {4'700'000'000, 8'540'000'000}, CdSizes[] = {681'574'400, 734'003'200};

std::optional<DocSize> GetFormatOfMenu(CKestravaDoc& document, const ExportWizardData& data) {
    const std::optional<DocSize> ofMenu = GetChosenDiscFormat(document);
    const bool isPossible = ofMenu && (ofMenu->IsDVD() || data.exportKind == ExportKind::VCD); // which has one shape
    return isPossible ? ofMenu : std::nullopt;
}

// The menu's format, or else the nearest one that a disc can have, of what is exported now or of the film.
DocSize GetDiscFormat(CKestravaDoc& document, const ExportWizardData& data) {
    if (const std::optional<DocSize> ofMenu = GetFormatOfMenu(document, data)) {
        return *ofMenu;
    }
    const DocSize chosen(data.GetTemplate()), nearest = GetNearestDiscFormat(data.fileTypeFactory->GetVideoFormat());
    if (!chosen.ValidBurnType()) {
        return nearest;
    }
    if (chosen.IsDVD() || data.exportKind == ExportKind::VCD) {
        return chosen;
    }
    const DocSize disc(chosen.IsPAL() ? DocSize::PAL_DVD : DocSize::NTSC_DVD); // for the same televisions
    return nearest.IsWideScreen() ? disc.WidescreenEquivalent() : disc;
}

void SelectTemplateFor(CExportFileType& type, bool isDVD, bool isPal, bool isWide) {
    const CMediaTemplate* const suitable = CMatchBurningMediaTemplate().MatchTemplate(
        &type.GetTemplates(), isDVD ? Mpeg_DVD : Mpeg_VCD, isPal ? VideoStandard_PAL : VideoStandard_NTSC, isWide,
        nullptr, true);
    type.SelectExporterFromTemplate(suitable);
}

} // namespace

void SelectFormatOfMenu(ExportWizard& wizard) {
    const ExportWizardData& data = wizard.GetData();
    const std::optional<DocSize> ofMenu = GetFormatOfMenu(wizard.GetDocument(), data);
    const bool isDVD = data.exportKind == ExportKind::DVD, isWide = isDVD && ofMenu && ofMenu->IsWideScreen();
    const DocSize chosen(data.GetTemplate());
    if (ofMenu && data.GetFileType() &&
        (!chosen.ValidBurnType() || chosen.IsPAL() != ofMenu->IsPAL() || chosen.IsWideScreen() != isWide)) {
        SelectTemplateFor(*data.GetFileType(), isDVD, ofMenu->IsPAL(), isWide);
    }
}

// --- ExportWizardDiscPage --------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(ExportWizardDiscPage, ExportWizardPage)
ON_COMMAND(Disc_Menu, OnMenu)
ON_COMMAND(Disc_EditMenu, OnEditMenu)
ON_CONTROL(CBN_SELCHANGE, Disc_Size, OnSize)
ON_COMMAND(Disc_Detect, OnDetect)
END_MESSAGE_MAP()

void ExportWizardDiscPage::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, Disc_Size, m_sizes);
    DDX_Control(exchange, Disc_SpaceGauge, m_space);
    DDX_Control(exchange, Disc_QualityGauge, m_quality);
    DDX_Control(exchange, Disc_MenuPreview, m_menu);
    DDX_Check(exchange, Disc_Menu, GetData().record.disc.discMenu);
    DDX_Check(exchange, Disc_Loop, GetData().record.disc.loopPlayback);
}

void ExportWizardDiscPage::ApplyControls() {
    UpdateData(true);
}

void ExportWizardDiscPage::OnSetActive() {
    ExportWizardPage::OnSetActive();
    UpdateData(false);
    for (const int id : {Disc_QualityLabel, Disc_QualityGauge}) {
        GetDlgItem(id)->ShowWindow(IsDVD() ? SW_SHOW : SW_HIDE);
    }
    FillSizes();
}

void ExportWizardDiscPage::UpdateControlStates() {
    const bool hasMenu = GetData().record.disc.discMenu;
    GetDlgItem(Disc_EditMenu)->EnableWindow(hasMenu);
    GetDlgItem(Disc_Loop)->EnableWindow(!hasMenu); // a menu comes back by itself
    ShowMenu();
}

void ExportWizardDiscPage::ShowMenu() {
    const DocSize format(GetData().GetTemplate());
    const bool isWide = format.IsWideScreen();
    Kernel::CPtr<OrvanGDI::CBitmap> picture;
    if (GetData().record.disc.discMenu) {
        if (!m_menuPictures) {
            m_menuPictures = CKVBurnUI().DrawMenu(format);
        }
        picture = (*m_menuPictures)[isWide];
    }
    m_menu.SetPicture(picture, isWide);
}

void ExportWizardDiscPage::OnMenu() {
    ApplyControls();
    UpdateSizes();
}

void ExportWizardDiscPage::OnEditMenu() {
    const DocSize format(GetData().GetTemplate());
    CKVBurnUI().RunDiscExport(&m_wizard, false, &format);
    m_menuPictures.reset();
    UpdateSizes();
}

DWORD& ExportWizardDiscPage::GetSizeIndex() const {
    DiscExportSettings& disc = GetData().record.disc;
    return IsDVD() ? disc.dvdSizeIndex : disc.vcdSizeIndex;
}

ULONGLONG& ExportWizardDiscPage::GetDetectedCapacity() const {
    DiscExportSettings& disc = GetData().record.disc;
    return IsDVD() ? disc.dvdDetectedCapacity : disc.vcdDetectedCapacity;
}

void ExportWizardDiscPage::FillSizes() {
    const UINT texts = IsDVD() ? Text_DVDSize : Text_CDSize;
    m_sizes.ResetContent();
    m_sizes.AddString(LoadResourceString(texts));
    m_sizes.AddString(LoadResourceString(texts + 1));
    if (const ULONGLONG detected = GetDetectedCapacity()) {
        m_sizes.AddString(LoadAndFormat(Text_DetectedSize, detected / 1'000'000'000));
    } else if (GetSizeIndex() >= DetectedIndex) {
        GetSizeIndex() = IsDVD() ? DiscExportSettings().dvdSizeIndex : DiscExportSettings().vcdSizeIndex;
    }
    m_sizes.SetCurSel(static_cast<int>(GetSizeIndex()));
    UpdateSizes();
}

// Safe is what is surely not too much: how large a film becomes on a DVD is only estimated.
ULONGLONG ExportWizardDiscPage::GetCapacity(bool isSafe) const {
    if (GetSizeIndex() >= DetectedIndex) {
        return GetDetectedCapacity();
    }
    const ULONGLONG capacity = (IsDVD() ? DvdSizes : CdSizes)[GetSizeIndex()];
    if (!isSafe || !IsDVD()) {
        return capacity;
    }
    int margin = 5; // percent
    if (const OCRegistry* const machine = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::Machine)) {
        machine->Get(u"Misc", u"Disc safety margin", margin);
    }
    return capacity - capacity * static_cast<ULONGLONG>(margin) / 100;
}

void ExportWizardDiscPage::UpdateSizes() {
    CExportTemplate* const chosen = GetData().GetTemplate();
    if (!chosen) {
        return;
    }
    DiscExportSettings& disc = GetData().record.disc;
    const CExportOptions& options = chosen->SetAndGetExportOptions();
    const CTDur duration = GetData().GetExportRange().Size();
    const DocSize format(chosen);
    const ULONGLONG menus =
        disc.discMenu ? EstimateMenuSize(format, m_wizard.GetDocument().GetFilm().disc.menuDesign) : 0;
    double bitRate = options.GetOr(GUID_OptionVideoBitrate, 0.0);
    if (IsDVD() && disc.fitToDisc) {
        const ULONGLONG film = EstimateMPEGSize(format, GetCapacity(true) - std::min(menus, GetCapacity(true)));
        bitRate = disc.videoBitRate = EstimateMpegExportVideoBitRate(film, options, duration, true);
    }
    const ULONGLONG mpeg = EstimateMpegExportSize(options, duration, true, true, bitRate, false);
    m_totalSize = EstimateFilmSize(format, mpeg, duration) + menus;
    m_space.SetSizes(m_totalSize, GetCapacity(false));
    m_quality.SetBitRate(bitRate);
    UpdateControlStates();
}

void ExportWizardDiscPage::OnSize() {
    GetSizeIndex() = static_cast<DWORD>(std::max(m_sizes.GetCurSel(), 0));
    UpdateSizes();
}

// A disc of one of the usual sizes is just that; drives count a little differently.
void ExportWizardDiscPage::OnDetect() {
    CDetectMediaDlg dialog(IsDVD(), &m_wizard);
    if (dialog.DoModal() != IDOK) {
        return;
    }
    constexpr ULONGLONG Tolerance = 10 << 20, Less = 1 << 20;
    GetSizeIndex() = DetectedIndex;
    GetDetectedCapacity() = dialog.GetCapacity();
    for (const DWORD index : {1, 0}) {
        const ULONGLONG usual = (IsDVD() ? DvdSizes : CdSizes)[index], found = dialog.GetCapacity() + Less;
        if (usual < found && found - usual < Tolerance) {
            GetSizeIndex() = index;
            GetDetectedCapacity() = 0;
            break;
        }
    }
    FillSizes();
}

CString ExportWizardDiscPage::GetOptionName(int id) const {
    CString name = GetDlgItemText(id);
    name.Remove(u'&');
    return name;
}

bool ExportWizardDiscPage::ValidateSize() const {
    const ULONGLONG capacity = GetCapacity(true);
    if (m_totalSize <= capacity) {
        return true;
    }
    const double minutes = GetData().GetExportRange().Size().GetSeconds() / 60;
    const double fitting = minutes * static_cast<double>(capacity) / static_cast<double>(m_totalSize);
    const CString howMuch =
        LoadAndFormat(Text_HowMuchFits, static_cast<int>(fitting), static_cast<int>(std::ceil(minutes)));
    return AfxMessageBox(LoadResourceString(Text_MayNotFit) + u"\n\n" + howMuch,
                         MB_OKCANCEL | MB_DEFBUTTON2 | MB_ICONWARNING) == IDOK;
}

bool ExportWizardDiscPage::OnWizardFinish() {
    if (!ValidateSize()) {
        return false;
    }
    if (GetData().record.disc.discMenu && m_wizard.GetDocument().GetFilm().disc.menuDesign.IsEmpty()) {
        AfxMessageBox(LoadAndFormat(Text_NoMenuYet, GetOptionName(Disc_Menu)), MB_ICONWARNING);
        return false;
    }
    return true;
}

bool ExportWizardDiscPage::ChooseImage() {
    DiscExportSettings& disc = GetData().record.disc;
    CFileDialog dialog(false, u"iso", disc.exportName + u".iso", OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
                       LoadResourceString(Text_ISOFiles), &m_wizard);
    dialog.initialFolder = OCFileName::GetPath(GetData().fileTypeFactory->GetPathName());
    if (dialog.DoModal() != IDOK) {
        return false;
    }
    if (IsUsedByFilm(m_wizard.GetDocument(), dialog.GetPathName())) {
        AfxMessageBox(Text_FileInUse, MB_ICONWARNING);
        return false;
    }
    disc.imagePath = dialog.GetPathName();
    GetAppAttributesMgr().Set(u"Export Path", OCFileName::GetPath(disc.imagePath)); // for the next export
    return true;
}

// Many computers write no discs, but others can write their images.
bool ExportWizardDiscPage::ChooseTarget() {
    DWORD& target = GetData().record.disc.target;
    if (target == DiscExportSettings::Disc && OrvanBurnAS::CBurnEngine::Instance().GetDevices().empty()) {
        if (AfxMessageBox(Text_OfferImage, MB_OKCANCEL | MB_ICONINFORMATION) != IDOK) {
            return false;
        }
        target = DiscExportSettings::DiscImage;
        UpdateData(false);
    }
    return target != DiscExportSettings::DiscImage || ChooseImage();
}

// --- ExportWizardMenuPage --------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(ExportWizardMenuPage, ExportWizardDiscPage)
ON_COMMAND(Disc_KeepFiles, OnChange)
ON_COMMAND(Disc_FitToDisc, OnChange)
ON_COMMAND(Disc_Browse, OnBrowse)
END_MESSAGE_MAP()

ExportWizardMenuPage::ExportWizardMenuPage(ExportWizard& wizard) : ExportWizardDiscPage(Dialog_DiscMenu, wizard) {}

void ExportWizardMenuPage::DoDataExchange(CDataExchange* exchange) {
    ExportWizardDiscPage::DoDataExchange(exchange);
    DiscExportSettings& disc = GetData().record.disc;
    int target = static_cast<int>(disc.target);
    bool keepsFiles = !disc.temporaryFiles;
    DDX_Radio(exchange, Disc_TargetDisc, target);
    DDX_Check(exchange, Disc_KeepFiles, keepsFiles);
    DDX_Path(exchange, Disc_Folder, disc.exportFolder);
    if (IsDVD()) {
        DDX_Check(exchange, Disc_FitToDisc, disc.fitToDisc);
    }
    disc.target = static_cast<DWORD>(std::max(target, 0));
    disc.temporaryFiles = !keepsFiles;
}

void ExportWizardMenuPage::OnSetActive() {
    ExportWizardDiscPage::OnSetActive();
    GetDlgItem(Disc_FitToDisc)->ShowWindow(IsDVD() ? SW_SHOW : SW_HIDE);
    m_wizard.SetWizardButtons(PSWIZB_BACK | PSWIZB_FINISH);
}

void ExportWizardMenuPage::UpdateControlStates() {
    ExportWizardDiscPage::UpdateControlStates();
    for (const int id : {Disc_Folder, Disc_Browse}) {
        GetDlgItem(id)->EnableWindow(!GetData().record.disc.temporaryFiles);
    }
}

void ExportWizardMenuPage::OnChange() {
    ApplyControls();
    UpdateSizes();
}

void ExportWizardMenuPage::OnBrowse() {
    if (const CString chosen = ChooseFolder({}, GetDlgItemText(Disc_Folder), this); !chosen.IsEmpty()) {
        SetDlgItemText(Disc_Folder, chosen);
    }
}

bool ExportWizardMenuPage::OnWizardFinish() {
    ApplyControls();
    const DiscExportSettings& disc = GetData().record.disc;
    return ExportWizardDiscPage::OnWizardFinish() && (disc.temporaryFiles || ValidateExportFolder()) &&
           ChooseTarget() && m_wizard.Finish();
}

// The exported files are kept there; those of the last time are replaced.
bool ExportWizardMenuPage::ValidateExportFolder() {
    const DiscExportSettings& disc = GetData().record.disc;
    const CString& folder = disc.exportFolder;
    if (folder.IsEmpty()) {
        AfxMessageBox(LoadAndFormat(Text_NoExportFolder, GetOptionName(Disc_KeepFiles)), MB_ICONWARNING);
        return false;
    }
    if (IsOnSilentDrive(folder, StandardTexts::DriveIsSilent)) {
        return false;
    }
    if (!OCFileName::ExistsAsDir(folder)) {
        if (AfxMessageBox(LoadAndFormat(Text_CreateFolder, folder), MB_YESNO | MB_ICONWARNING) != IDYES) {
            return false;
        }
        if (!OCFileName::CreateFolder(folder)) {
            AfxMessageBox(LoadAndFormat(Text_FolderNotCreated, folder), MB_ICONWARNING);
            return false;
        }
    }
    CFileFind earlier;
    bool more = earlier.FindFile(OCFileName::Join(folder, disc.exportName + u"[*].mpg"));
    const bool isOneThere = more || earlier.HasFailed();
    while (more) {
        more = earlier.FindNextFile();
        if (IsUsedByFilm(m_wizard.GetDocument(), earlier.GetFilePath())) {
            AfxMessageBox(Text_FileInUse, MB_ICONWARNING);
            return false;
        }
    }
    return !isOneThere || AfxMessageBox(Text_OverwriteExports, MB_YESNO | MB_DEFBUTTON2 | MB_ICONQUESTION) == IDYES;
}

// --- ExportWizardSimpleDiscPage --------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(ExportWizardSimpleDiscPage, ExportWizardDiscPage)
ON_COMMAND(Disc_PAL, SelectTemplate)
ON_COMMAND(Disc_NTSC, SelectTemplate)
ON_COMMAND(Disc_Wide, SelectTemplate)
END_MESSAGE_MAP()

ExportWizardSimpleDiscPage::ExportWizardSimpleDiscPage(ExportWizard& wizard)
    : ExportWizardDiscPage(Dialog_SimpleDisc, wizard) {}

void ExportWizardSimpleDiscPage::DoDataExchange(CDataExchange* exchange) {
    ExportWizardDiscPage::DoDataExchange(exchange);
    DDX_Radio(exchange, Disc_PAL, m_standard);
    DDX_Check(exchange, Disc_Wide, m_isWide);
}

void ExportWizardSimpleDiscPage::OnSetActive() {
    ExportRecord& record = GetData().record;
    record.quality = ExportRecord::BestQuality;
    record.disc.target = DiscExportSettings::Disc;
    record.disc.temporaryFiles = true;
    record.disc.fitToDisc |= IsDVD();
    const DocSize format = GetDiscFormat(m_wizard.GetDocument(), GetData());
    m_standard = format.IsPAL() ? 0 : 1;
    m_isWide = IsDVD() && format.IsWideScreen();
    ExportWizardDiscPage::OnSetActive();
    GetDlgItem(Disc_Wide)->EnableWindow(IsDVD());
    SelectTemplate();
    m_wizard.SetWizardButtons(PSWIZB_FINISH);
}

void ExportWizardSimpleDiscPage::SelectTemplate() {
    ApplyControls();
    CExportFileType* const type = GetData().GetFileType();
    if (!type) {
        return;
    }
    SelectTemplateFor(*type, IsDVD(), m_standard == 0, m_isWide);
    UpdateSizes();
}

bool ExportWizardSimpleDiscPage::OnWizardFinish() {
    SelectTemplate();
    GetData().record.disc.target = DiscExportSettings::Disc;
    return ExportWizardDiscPage::OnWizardFinish() && ChooseTarget() && m_wizard.Finish();
}
