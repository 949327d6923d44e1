#include "app/exporting/ExportWizard.h"

#include "app/document/ExportCache.h"
#include "app/document/FileSource.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/exporting/ExportProgressDlg.h"
#include "app/exporting/Texts.h"
#include "engine/playback/RenderEngine.h"
#include "engine/templates/OptionIds.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/windows/FileDialog.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

using namespace OrvanAV;

ExportWizard::ExportWizard(ExportKind kind)
    : CPropertySheet(LoadResourceString(Text_ExportMovie)), m_document(*GetOpenDocument()) {
    m_data.exportKind = kind;
    AddPage(&m_fileTypePage);
    AddPage(&m_templatesPage);
}

int ExportWizard::DoModal() {
    if (!IsOffered(m_data.exportKind)) {
        return IDCANCEL;
    }
    m_document.SendHint(Hint_BeforeSettings);
    m_data.record = m_document.GetExportSettings();
    m_data.wholeRange = {0, m_document.GetExtent().GetRight()};
    CTRange marked;
    const bool isMarked = m_document.GetMarkerRange(marked) && !(marked & m_data.wholeRange).IsEmpty();
    m_data.selectedRange = isMarked ? marked & m_data.wholeRange : m_data.wholeRange;
    InitFileType();
    SetActivePage(m_data.IsFileExport() ? 0 : 1);
    return CPropertySheet::DoModal() == ID_WIZFINISH ? ID_WIZFINISH : IDCANCEL;
}

void ExportWizard::InitFileType() {
    m_data.fileTypeFactory = CreateFileTypeFactory(m_data.exportKind, m_document);
    if (const CKVExportFileTypeFactory* const factory = m_data.fileTypeFactory.get()) {
        m_restoredFileTypeIndex = factory->FindFileType(m_data.record.fileType);
        // A film's first export goes to the type that plays everywhere.
        const bool isFirst = m_data.record.fileType.IsEmpty();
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
    CMediaTemplate last;
    const bool isRestored = index == m_restoredFileTypeIndex && last.LoadFromXmlString(m_data.record.mediaTemplate);
    type->SelectExporter(isRestored
                             ? type->FindOrCreateTemporaryTemplate(last)
                             : type->FindNearestTemplateIndex(factory.GetVideoFormat(), factory.GetAudioFormat()));
    const CString name = GetDefaultExportName();
    factory.SetPathName(OCFileName::Join(GetFolderSetting(u"Export Path"), name));
    m_data.record.disc.exportName = m_data.record.disc.imagePath = name;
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
bool ExportWizard::ChooseOutputFile() {
    const CExportTemplate& chosen = *m_data.GetTemplate();
    if (CString same; ExportCache::Instance().Find(*m_document.GetTimeline(), chosen, m_data.GetExportRange(),
                                                   m_data.record.quality, same) &&
                      AfxMessageBox(LoadAndFormat(Text_IdenticalExport, same), MB_YESNO | MB_ICONQUESTION) != IDYES) {
        return false;
    }
    CKVExportFileTypeFactory& factory = *m_data.fileTypeFactory;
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
    return true;
}

bool ExportWizard::CheckDiskSpace() const {
    const CString folder = OCFileName::GetPath(m_data.fileTypeFactory->GetPathName());
    ULONGLONG free = 0;
    if (!GetDiskFreeSpaceExW(folder, free)) {
        return true;
    }
    const int bitRate = m_data.GetTemplate()->GetSummary().bitRate;
    const ULONGLONG required = GetEstimatedSize(m_data.GetExportRange().Size(), bitRate) >> 20, available = free >> 20;
    if (required > available) {
        AfxMessageBox(LoadAndFormat(Text_NoSpace, folder, required, available), MB_OK | MB_ICONERROR);
    }
    return required <= available;
}

bool ExportWizard::CheckMedia(NeededFiles& present) const {
    std::set<CString> missing;
    for (const Timeline::CFileSource* const source : m_document.GetTimeline()->GetFileSources()) {
        const CString& path = source->GetFileName();
        const CTRange used =
            dynamic_cast<const Timeline::CTimeObject&>(*source).GetTimelineRange() & m_data.GetExportRange();
        if (used.IsEmpty()) {
            continue;
        }
        if (source->IsOffline() || !OCFileName::Exists(path)) {
            missing.insert(path);
        } else {
            present[path] = std::max(present[path], used.GetRight());
        }
    }
    constexpr std::size_t mostShown = 8;
    CString list;
    std::size_t shown = 0;
    for (auto path = missing.begin(); path != missing.end() && shown < mostShown; ++path, ++shown) {
        list += *path + u"\n";
    }
    if (shown < missing.size()) {
        list += LoadAndFormat(Text_MoreMissing, missing.size() - shown);
    }
    return missing.empty() ||
           AfxMessageBox(LoadAndFormat(Text_MediaMissing, list), MB_YESNO | MB_DEFBUTTON2 | MB_ICONWARNING) == IDYES;
}

bool ExportWizard::Finish() {
    NeededFiles media;
    if (!m_data.GetTemplate() || !CheckDiskSpace() || !CheckMedia(media)) {
        return false;
    }
    const CString path = m_data.fileTypeFactory->GetPathName();
    GetAppAttributesMgr().Set(u"Export Path", OCFileName::GetPath(path));
    CExportTemplate& chosen = *m_data.GetTemplate();
    chosen.SetAndGetExportOptions().Set(GUID_OptionMp4Title, GetDefaultExportName());
    const bool isDone = RunFileExport(media);
    if (isDone) {
        ExportCache::Instance().Add(path, *m_document.GetTimeline(), chosen, m_data.GetExportRange(),
                                    m_data.record.quality);
    }
    StoreRecord();
    return isDone;
}

bool ExportWizard::RunFileExport(const NeededFiles& media) {
    if (!m_data.fileTypeFactory->ValidatePathName()) {
        return false;
    }
    const CString path = m_data.fileTypeFactory->GetPathName();
    const int quality = m_data.record.quality;
    CRenderEngine* const engine = m_document.GetRenderEngine();
    m_document.SendHint(
        Hint_BeforePlay); // a selected title, which the preview draws by itself, goes back into the film
    m_document.UpdateRender();
    engine->StopMiningFile(path);

    const std::unique_ptr<CExportFile> file = m_data.GetTemplate()->CreateExportFile(path);
    file->Init(engine, m_data.GetExportRange(), quality,
               quality <= 1 && GetAppAttributesMgr().GetBool(u"Use Proxy Files", false));
    file->SetNeededFiles(media);
    const UINT closing = m_data.IsFileExport() ? Text_CloseAfterExport : Text_ContinueAfterExport;
    const bool isDone = CExportProgressDlg(*file, LoadResourceString(closing), this).DoModal() == IDOK;
    file->Exit();

    engine->StartMiningFile(path);
    m_document.UpdateRender(); // the whole film again
    m_document.Seek(m_document.GetCaret());
    engine->Pause(); // shows it
    m_document.SendHint(Hint_Paused);
    m_document.SendHint(Hint_MiningStarted);
    return isDone;
}

void ExportWizard::StoreRecord() {
    ExportRecord record = m_data.record;
    record.fileType = m_data.GetFileType()->GetFileTypeInfo().GetType();
    m_data.GetTemplate()->GetMediaTemplate().SaveAsXmlString(record.mediaTemplate);
    m_document.SetExportSettings(record);
}
