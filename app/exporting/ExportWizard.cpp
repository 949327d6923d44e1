#include "app/exporting/ExportWizard.h"

#include "app/document/ExportCache.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/exporting/ExportProgressDlg.h"
#include "app/exporting/FilmExport.h"
#include "app/exporting/Texts.h"
#include "app/program/TemporaryFolders.h"
#include "engine/templates/OptionIds.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/discs/WorkFolder.h"
#include "platform/uikit/Fonts.h"
#include "platform/windows/DC.h"
#include "platform/windows/FileDialog.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

using namespace OrvanAV;

// --- Kinds of export -------------------------------------------------------------------------------------------------
static std::vector<ExportKindSteps>& AllExportKinds() {
    static std::vector<ExportKindSteps> kinds;
    return kinds;
}

ExportKindSteps::Add::Add(const ExportKindSteps& steps) {
    AllExportKinds().push_back(steps);
}

const ExportKindSteps* FindExportKind(ExportKind kind) {
    const auto found = std::ranges::find(AllExportKinds(), kind, &ExportKindSteps::kind);
    return found == AllExportKinds().end() ? nullptr : &*found;
}

bool IsExportOffered(ExportKind kind) {
    return kind == ExportKind::File || FindExportKind(kind);
}

bool IsExportPossible(ExportKind kind) {
    const ExportKindSteps* const steps = FindExportKind(kind);
    return IsExportOffered(kind) && (!steps || steps->isPossible());
}

CString GetTemporaryExportFolder() {
    return OCFileName::Join(GetDiscExportFolder(), u"{D2D0326A-EE9A-458d-84D6-4AA2AA0F5E32}");
}

// --- The wizard ------------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(ExportWizard, CPropertySheet)
ON_COMMAND(Export_SwitchMode, OnSwitchMode)
END_MESSAGE_MAP()

ExportWizard::ExportWizard(ExportKind kind)
    : CPropertySheet(LoadResourceString(Text_ExportMovie)), m_document(*GetOpenDocument()),
      m_steps(FindExportKind(kind)) {
    m_data.exportKind = kind;
    m_data.title = GetDefaultExportName();
    AddPage(&m_fileTypePage);
    AddPage(&m_templatesPage);
    if (m_steps) {
        m_morePages = m_steps->createPages(*this);
        for (const auto& page : m_morePages) {
            AddPage(page.get());
        }
    }
}

int ExportWizard::DoModal() {
    if (!IsExportOffered(m_data.exportKind)) {
        return IDCANCEL;
    }
    m_document.SendHint(Hint_BeforeSettings);
    m_data.record = m_document.GetExportSettings();
    if (m_steps && m_steps->begin) {
        m_steps->begin(*this);
    }
    m_data.wholeRange = {0, m_document.GetExtent().GetRight()};
    CTRange marked;
    const bool isWhole =
        m_data.exportKind == ExportKind::DVD || m_data.exportKind == ExportKind::VCD; // for its chapters
    const bool isMarked = !isWhole && m_document.GetMarkerRange(marked) && !(marked & m_data.wholeRange).IsEmpty();
    m_data.selectedRange = isMarked ? marked & m_data.wholeRange : m_data.wholeRange;
    InitFileType();
    if (m_steps && m_steps->selectTemplate) {
        m_steps->selectTemplate(*this);
    }
    SetActivePage(GetFirstPage());
    return CPropertySheet::DoModal() == ID_WIZFINISH ? ID_WIZFINISH : IDCANCEL;
}

// --- Basic and advanced pages ----------------------------------------------------------------------------------------
int ExportWizard::FindPage(UINT templateId) const {
    return static_cast<int>(std::ranges::find(m_pages, templateId, &CPropertyPage::GetTemplate) - m_pages.begin());
}

int ExportWizard::GetFirstPage() const {
    const bool isBasic = m_steps && m_steps->basicPage && !GetAppAttributesMgr().GetBool(m_steps->advancedSetting);
    return FindPage(isBasic ? m_steps->basicPage : m_data.IsFileExport() ? Dialog_FileType : Dialog_Templates);
}

// As wide as its longer text, in the row of the other buttons.
bool ExportWizard::OnInitDialog() {
    constexpr CRect Place(10, 0, 110, 14); // in dialog units
    constexpr int Beside = 12;             // pixels
    CRect rect = FromDialogUnits(Place);
    CClientDC dc(this);
    dc.SelectObject(&OCGuiFont::Instance());
    for (const UINT text : {Text_SwitchToAdvanced, Text_SwitchToBasic}) { // which may have longer words when translated
        rect.right = std::max<LONG>(rect.right, rect.left + dc.GetTextExtent(LoadResourceString(text)).cx + Beside);
    }
    m_modeButton.Create({}, WS_CHILD | WS_TABSTOP, rect, this, Export_SwitchMode);
    const bool focus = CPropertySheet::OnInitDialog();
    CRect cancel;
    GetDlgItem(IDCANCEL)->GetWindowRect(&cancel);
    ScreenToClient(&cancel);
    m_modeButton.MoveWindow(rect.left, cancel.top, rect.Width(), cancel.Height());
    return focus;
}

void ExportWizard::ShowModeButton(UINT page) {
    const UINT basic = m_steps ? m_steps->basicPage : 0;
    const bool isThere = basic && (page == basic || page == Dialog_Templates);
    m_modeButton.SetWindowText(LoadResourceString(page == basic ? Text_SwitchToAdvanced : Text_SwitchToBasic));
    m_modeButton.ShowWindow(isThere ? SW_SHOW : SW_HIDE);
}

void ExportWizard::OnSwitchMode() {
    AppAttributesMgr& settings = GetAppAttributesMgr();
    settings.Set(m_steps->advancedSetting, !settings.GetBool(m_steps->advancedSetting));
    m_history.clear();
    SetActivePage(GetFirstPage());
}

void ExportWizard::OnCancel() {
    if (static_cast<ExportWizardPage*>(GetActivePage())->OnQueryCancel()) {
        CPropertySheet::OnCancel();
    }
}

// --- What is chosen --------------------------------------------------------------------------------------------------
void ExportWizard::InitFileType() {
    m_data.fileTypeFactory = CreateFileTypeFactory(m_data.exportKind, m_document);
    if (const CKVExportFileTypeFactory* const factory = m_data.fileTypeFactory.get()) {
        m_restoredFileTypeIndex = factory->FindFileType(m_data.record.fileType);
        const bool isFirst = m_data.record.fileType.IsEmpty(); // then it is of the type that plays everywhere
        SelectFileType(std::max(isFirst ? factory->FindFileType(u"MP4") : m_restoredFileTypeIndex, 0));
    }
    if (!m_data.GetTemplate()) {
        AfxMessageBox(Text_NoTemplates);
    }
}

void ExportWizard::SelectFileType(int index) {
    CKVExportFileTypeFactory& factory = *m_data.fileTypeFactory;
    CExportFileType* const type = factory.SelectFileType(index);
    if (!type) {
        return;
    }
    CVideoStreamInfo film = factory.GetVideoFormat();
    if (m_data.IsForTelevision()) {
        film.SetFrameRate(GetTelevisionRate(film.GetFrameRate()));
    }
    CMediaTemplate last; // of an export of another kind it may be: a small player's is of no use for other files
    const bool isRestored = index == m_restoredFileTypeIndex && last.LoadFromXmlString(m_data.record.mediaTemplate) &&
                            SuitsKind(last, ExportKind::Player) == (m_data.exportKind == ExportKind::Player);
    type->SelectExporter(isRestored ? type->FindOrCreateTemporaryTemplate(last)
                                    : type->FindNearestTemplateIndex(film, factory.GetAudioFormat()));
    SuggestOutputFile();
    m_data.record.disc.exportName = m_data.record.disc.imagePath = GetDefaultExportName();
}

void ExportWizard::SuggestOutputFile() {
    m_data.fileTypeFactory->SetPathName(OCFileName::Join(GetFolderSetting(u"Export Path"), GetDefaultExportName()));
}

CString ExportWizard::GetDefaultExportName() const {
    const CString& path = m_document.GetPathName();
    const CString name = OCFileName::GetTitle(path.IsEmpty() ? m_document.GetTitle() : path);
    return name.IsEmpty() ? LoadResourceString(Text_DefaultName) : name;
}

int ExportWizard::PopHistory() {
    if (m_history.empty()) {
        return -1;
    }
    const UINT page = m_history.back();
    m_history.pop_back();
    return static_cast<int>(page);
}

// --- Finishing -------------------------------------------------------------------------------------------------------
bool ExportWizard::FindSameFilm(CString& path) const {
    return ExportCache::Instance().Find(*m_document.GetTimeline(), *m_data.GetTemplate(), m_data.GetExportRange(),
                                        m_data.record.quality, path);
}

bool ExportWizard::UseTemporaryFile() {
    m_existingFile.Empty();
    CString path;
    if (FindSameFilm(path)) {
        m_existingFile = path;
    } else {
        const CString folder = GetTemporaryExportFolder();
        CreateFolder(folder);
        AddTempFolder(folder);
        if (FAILED(MakeUniqueFileName(path, 1, folder, m_data.GetTemplate()->GetFileExtension(),
                                      GetDefaultExportName() + u" "))) {
            return false;
        }
    }
    m_data.fileTypeFactory->SetPathName(path);
    return true;
}

bool ExportWizard::ChooseOutputFile() {
    if (m_data.longest > CTDur() && m_data.GetExportRange().Size() > m_data.longest) {
        AfxMessageBox(LoadAndFormat(Text_TooLong, static_cast<int>(m_data.longest.GetSeconds() / 60)), MB_ICONERROR);
        return false;
    }
    const CExportTemplate& chosen = *m_data.GetTemplate();
    CKVExportFileTypeFactory& factory = *m_data.fileTypeFactory;
    m_existingFile.Empty();
    if (OCFileName::GetPath(factory.GetPathName()) == GetTemporaryExportFolder()) { // it was not kept the last time
        SuggestOutputFile();
    }
    // One that goes with the program is of no use to who wants to have a file.
    const auto isKept = [](const CString& path) {
        return OCFileName::GetPath(path) != GetTemporaryExportFolder() && !IsInWorkFolder(path);
    };
    if (CString same; FindSameFilm(same) && isKept(same) &&
                      AfxMessageBox(LoadAndFormat(Text_IdenticalExport, same), MB_YESNO | MB_ICONQUESTION) != IDYES) {
        if (m_steps) { // else nothing is left to do
            m_existingFile = same;
            factory.SetPathName(same);
        }
        return m_steps != nullptr;
    }
    const CString extension = chosen.GetFileExtension();
    const CString filter =
        FormatText(u"%s|*.%s||", m_data.GetFileType()->GetFileTypeInfo().GetFileDescription(), extension);
    do {
        CString name = OCFileName::GetFile(factory.GetPathName());
        if (OCFileName::GetExt(name).CompareNoCase(extension) != 0) {
            name += u"." + extension;
        }
        CFileDialog dialog(false, extension, name, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, filter, this);
        dialog.initialFolder = OCFileName::GetPath(factory.GetPathName());
        if (dialog.DoModal() != IDOK) {
            return false;
        }
        factory.SetPathName(dialog.GetPathName());
    } while (!factory.ValidatePathName());
    GetAppAttributesMgr().Set(u"Export Path", OCFileName::GetPath(factory.GetPathName()));
    return true;
}

bool ExportWizard::CheckDiskSpace() const {
    const CString folder = OCFileName::GetPath(m_data.fileTypeFactory->GetPathName());
    ULONGLONG free = 0;
    if (KnownFiles::IsSilent(folder) || !GetDiskFreeSpaceExW(folder, free)) {
        return true;
    }
    const int bitRate = m_data.GetTemplate()->GetSummary().bitRate;
    const ULONGLONG required = GetEstimatedSize(m_data.GetExportRange().Size(), bitRate) >> 20, available = free >> 20;
    if (required > available) {
        AfxMessageBox(LoadAndFormat(Text_NoSpace, folder, required, available), MB_OK | MB_ICONERROR);
        return false;
    }
    constexpr ULONGLONG MostOnFat = 4'095; // MB, of one file
    return required <= MostOnFat || !IsFatVolume(folder) ||
           AfxMessageBox(LoadAndFormat(Text_TooLargeForFat, folder, required),
                         MB_YESNO | MB_DEFBUTTON2 | MB_ICONWARNING) == IDYES;
}

bool ExportWizard::Finish() {
    m_data.acceptedMissing.clear();
    if (!m_data.GetTemplate() || !IsMediaComplete(m_document, m_data.GetExportRange(), m_data.acceptedMissing)) {
        return false;
    }
    const bool isDone = m_steps && m_steps->finish ? m_steps->finish(*this) : ExportFile();
    StoreRecord();
    return isDone;
}

bool ExportWizard::ExportFile() {
    const CString path = m_data.fileTypeFactory->GetPathName();
    if (path == m_existingFile) {
        return true;
    }
    if (!CheckDiskSpace()) {
        return false;
    }
    CExportTemplate& chosen = *m_data.GetTemplate();
    chosen.SetAndGetExportOptions().Set(GUID_OptionMp4Title, m_data.title);
    if (!m_data.fileTypeFactory->ValidatePathName() || !RunFileExport()) {
        return false;
    }
    ExportCache::Instance().Add(path, *m_document.GetTimeline(), chosen, m_data.GetExportRange(),
                                m_data.record.quality);
    return true;
}

bool ExportWizard::RunFileExport() {
    FilmExport film(m_document, *m_data.GetTemplate(), m_data.fileTypeFactory->GetPathName(), m_data.GetExportRange(),
                    m_data.record.quality, m_data.acceptedMissing);
    const UINT closing = m_data.IsFileExport() ? Text_CloseAfterExport : Text_ContinueAfterExport;
    return film.DecideWhatIsCopied() &&
           CExportProgressDlg(film.GetFile(), LoadResourceString(closing), this).DoModal() == IDOK;
}

void ExportWizard::StoreRecord() {
    ExportRecord record = m_data.record;
    record.fileType = m_data.GetFileType()->GetFileTypeInfo().GetType();
    m_data.GetTemplate()->GetMediaTemplate().SaveAsXmlString(record.mediaTemplate);
    m_document.SetExportSettings(record);
}
