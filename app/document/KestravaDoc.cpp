#include "app/document/KestravaDoc.h"

#include "app/document/DocumentHost.h"
#include "app/document/DocumentTemplates.h"
#include "app/document/Hints.h"
#include "app/document/LastExport.h"
#include "app/document/MediaPaths.h"
#include "engine/mining/Mine.h"
#include "engine/playback/PreviewFileManager.h"
#include "engine/playback/RenderEngine.h"
#include "engine/text/TextColumn.h"
#include "platform/base/File.h"
#include "platform/base/LaterFlush.h"
#include "platform/base/Path.h"
#include "platform/base/Resources.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/ChoiceBox.h"
#include "platform/windows/DocTemplate.h"
#include "platform/windows/DriveWait.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/Texts.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <atomic>
#include <cerrno>
#include <optional>

using namespace OrvanAV;

IMPLEMENT_DYNCREATE(CKestravaDoc, CDocument)

BEGIN_MESSAGE_MAP(CKestravaDoc, CDocument)
ON_COMMAND(ID_AUTOSAVE_BACKUP, OnAutoSaveBackup)
ON_COMMAND(ID_AUTOSAVE_FORGET_PATH, ClearPathName)
END_MESSAGE_MAP()

namespace {

constexpr UINT NotAProject = 514, NotAutosaved = 64000, SlowToSave = 42302, DriveHasGone = 42303;
constexpr Resources::Text TextTable[] = {
    {NotAProject, u"The file you tried to open is not a Kestrava project file.\nTo add media to your project, please "
                  u"use the Media Pane."},
    {NotAutosaved, u"The document could not be saved automatically"},
    {SlowToSave,
     u"The drive with \"%s\" takes long to answer.\nUntil the film is saved there, this computer keeps a copy "
     u"with all changes."},
    {DriveHasGone, u"The drive with \"%s\" is not connected any more.\nConnect it and save again, or save the film in "
                   u"another folder."},
};
const Resources::Add addTexts(TextTable);

CKestravaDoc* openDocument = nullptr;

// The film is written here. Another thread brings it there: that drive may stop answering at any time.
bool WriteByCopying(const std::function<bool(const CString&, Report&)>& write, const CString& path, Report& report) {
    const CString copy = OCFileName::GetNewTempFileName();
    const bool isWritten = [&] {
        Report ignored;
        const LaterFlush never(OCFileName::GetPath(copy));
        const Timeline::DestinationScope paths(path);
        return write(copy, ignored);
    }();
    if (!isWritten) { // no room for it here, perhaps
        DeleteFileW(copy);
        return write(path, report);
    }
    struct Copying {
        std::atomic<bool> isGivenUp = false;
        int error = EIO; // unless it worked
    };
    const auto copying = std::make_shared<Copying>();
    const auto bringThere = [=] {
        copying->error = CopyFileEx(copy, path, nullptr, nullptr, &copying->isGivenUp) ? 0 : errno;
    };
    const CString why = LoadAndFormat(SlowToSave, OCFileName::GetFile(path));
    const bool hasAnswered = WaitForDrive(bringThere, why, OCAutoSave::SaveNow);
    DeleteFileW(copy);
    copying->isGivenUp = !hasAnswered;
    if (hasAnswered && copying->error) {
        report.Add(CFileException(CFileException::CauseOf(copying->error), path, copying->error),
                   Translated(u"The file could not be saved."));
    }
    return hasAnswered && !copying->error;
}

// While a copy is written, the film has all that a crash would cost. The arrangement of the windows is stored, too.
struct OpenWork : CCmdSession {
    explicit OpenWork(CKestravaDoc* document) : CCmdSession(document, {}) {
        SetAbandon();
        DocumentHost::Get().AddOpenWork(*this);
        DocumentHost::Get().SaveArrangement();
    }
};

// To describe a long film for them takes nearly as long as to write it, and most films have none.
CPreviewFileManager& GetFilesToSave(CKestravaDoc& film) {
    CPreviewFileManager& files = *film.GetRenderEngine()->GetPreviewFileManager();
    return files.HasFiles() ? film.GetPreviewFiles() : files;
}

} // namespace

CKestravaDoc* GetOpenDocument() {
    return openDocument;
}
CRenderEngine* GetRenderEngine() {
    return openDocument ? openDocument->GetRenderEngine() : nullptr;
}

CKestravaDoc::CKestravaDoc() : m_film(CreateFilm()) {
    openDocument = this;
    CreateTextManager();
    StartEngine();
    m_autoSave.AttachDocument(this, m_place);
    SetAutoSave(GetAppAttributesMgr().GetBool(u"AutoSave Enabled"), GetAppAttributesMgr().GetInt(u"AutoSave Interval"));
}
CKestravaDoc::~CKestravaDoc() {
    ReleaseTextManager();
    EndEngine();
    openDocument = nullptr;
}

// --- Its file --------------------------------------------------------------------------------------------------------
bool CKestravaDoc::OnOpenDocument(const CString& path) {
    const bool isSilent = IsOnSilentDrive(path, StandardTexts::CannotOpenFromDrive);
    const std::optional<FilmPlace> place = isSilent ? std::nullopt : OCAutoSave::FindPlace(path);
    if (!place) {
        return false;
    }
    const CString extension = OCFileName::GetExt(path).MakeLower();
    const bool isNamedFilm = extension == u"ksf" || extension == u"tmp";
    if (OCFileName::Exists(path) && !isNamedFilm && !HasFilmSignature(path)) {
        AfxMessageBox(NotAProject);
        return false;
    }
    const CString own = place->GetPath(); // not that of a copy
    if (!own.IsEmpty()) {                 // the next film is probably beside this one, and so are missing media
        DocumentHost::Get().RememberFolder(OCFileName::GetPath(own));
    }
    Report report;
    std::unique_ptr<Film> film = ReadFilm(path, report); // while the old one is still whole
    const bool opened = film != nullptr;
    if (opened) {
        RecallLastExport(path, film->exportRecord);
        SetFilm(std::move(film), *place);
        if (!own.IsEmpty()) {
            SetPathName(own, false); // for the copies that are made while a question is open
        }
        SetModifiedFlag(m_film->isConverted);
        BeginFilm();
        m_isNewlyOpened = true;
        DocumentHost::Get().ShowMediaBin();
    }
    report.Show();
    return opened;
}

bool CKestravaDoc::Write(const CString& path, Report& report) {
    m_film->previewFiles = GetFilesToSave(*this).GetRecord();
    return WriteFilm(*m_film, path, report);
}

bool CKestravaDoc::DoFileSave() {
    if (const auto other = m_place.FindOtherVersion()) {
        enum { SaveAs, Replace, Cancel };
        ChoiceBox question;
        question.text =
            other->isCertain
                ? FormatTranslated(
                      u"\"%s\" was also changed by another program or on another computer, and saved there "
                      u"on %s. If you replace it, these changes are lost.",
                      GetTitle(), CTime(other->written).Format(u"%x %X"))
                : FormatTranslated(
                      u"\"%s\" cannot be read at the moment. If it was also changed by another program or on "
                      u"another computer, these changes are lost when you replace it.",
                      GetTitle());
        question.icon = MB_ICONWARNING;
        question.buttons = {Translated(u"Save &As..."), Translated(u"&Replace"), Translated(u"Cancel")};
        question.escapeButton = Cancel;
        const int answer = question.Show();
        if (answer != Replace) {
            return answer == SaveAs && DoSave({});
        }
    }
    return CDocument::DoFileSave();
}

bool CKestravaDoc::OnSaveDocument(const CString& path) {
    if (m_place.GetPath() == path && m_place.HasDriveGone()) {
        AfxMessageBox(LoadAndFormat(DriveHasGone, OCFileName::GetFile(path)), MB_ICONWARNING);
        return false;
    }
    Report report;
    GetFilesToSave(*this).MoveTo(path);
    CString version;
    const auto write = [&](const CString& file, Report& found) {
        const bool isWritten = Write(file, found);
        version = FilmPlace::GetVersion(file);
        m_place.AddVersion(version);
        return isWritten;
    };
    const bool saved = WriteByCopying(write, path, report);
    report.Show();
    if (saved) {
        m_place = FilmPlace(path, version);
        GetFilesToSave(*this).OnSaved();
        SetModifiedFlag(false);
        DocumentHost::Get().RememberFolder(OCFileName::GetPath(path));
    }
    return saved;
}

bool CKestravaDoc::OnNewDocument() {
    if (!CDocument::OnNewDocument()) {
        return false;
    }
    ApplyDefaultDocumentTemplate(*m_film);
    BeginFilm();
    return true;
}

void CKestravaDoc::DeleteContents() {
    SetFilm(CreateFilm(), {});
}

void CKestravaDoc::SetFilm(std::unique_ptr<Film> film, const FilmPlace& place) {
    SendHint(Hint_DocumentEmptied);
    m_engine->Stop();
    m_toDelete.clear();
    m_mediaWatch = {};
    m_commands.Clear();
    m_engine->GetMine()->CloseUnused();
    m_film = std::move(film);
    m_place = place;
    m_isNewForPreviewFiles = true;
    m_engine->GetPreviewFileManager()->Open(m_film->previewFiles);
    m_caret = m_renderPosition = 0;
    m_autoSave.DeleteAutoSave();
}

// The film is as it was saved when its undo steps say so and nothing has changed it besides.
void CKestravaDoc::SetModifiedFlag(bool modified) {
    m_changedBesides = modified;
    if (!modified) {
        m_commands.MarkSaved();
        m_savedState = m_commands.GetState();
    }
    UpdateModified();
}

void CKestravaDoc::UpdateModified() {
    const bool modified = m_changedBesides || m_commands.GetState() != m_savedState;
    const bool changes = modified != IsModified();
    const bool hasChanges = modified || DocumentHost::Get().HasOpenWork();
    m_autoSave.SetModified(hasChanges);
    if (!hasChanges) { // a copy has what was taken back since
        m_autoSave.DeleteAutoSave();
    }
    CDocument::SetModifiedFlag(modified);
    if (changes) {
        UpdateFrameCounts();
    }
}

// --- Automatic copies ------------------------------------------------------------------------------------------------
void CKestravaDoc::SetAutoSave(bool on, int milliseconds) {
    m_autoSave.EnableAutoSave(on);
    m_autoSave.SetInterval(static_cast<UINT>(std::max(milliseconds, 1)));
}

bool CKestravaDoc::SaveCopy(const CString& path) {
    Report report;
    const OpenWork openWork(this);
    const bool saved = Write(path, report);
    report.Show();
    return saved;
}

void CKestravaDoc::OpenWorkEnded() {
    UpdateModified();
    m_autoSave.Renew();
}

// A full disk stays full: once the user has been told, the status line is enough.
void CKestravaDoc::OnAutoSaveBackup() {
    ShowStatusMessage(IDS_AUTOSAVING, 3000);
    Report report;
    const bool saved = [&] {
        const OpenWork openWork(this);
        return Write(OCAutoSave::GetBackupName(), report);
    }();
    m_autoSave.SetModified(!saved);
    const bool wasTold = std::exchange(m_toldOfFailedCopy, !saved);
    if (!saved) {
        ShowStatusMessage(NotAutosaved, 3000);
    }
    if (!saved && !wasTold) {
        for (const CString& reason : report.GetTexts()) {
            AfxMessageBox(LoadResourceString(NotAutosaved) + u":\n" + reason, MB_ICONWARNING);
        }
    }
}

// --- The film --------------------------------------------------------------------------------------------------------
void CKestravaDoc::SetExportSettings(const ExportRecord& settings) {
    m_film->exportRecord = settings;
    RememberLastExport(GetPathName(), settings);
}

CTRange CKestravaDoc::GetExtent() {
    return GetTimeline()->GetVideoMaster()->GetTimelineRange() | GetTimeline()->GetAudioMaster()->GetTimelineRange();
}

bool CKestravaDoc::GetMarkerRange(CTRange& range) {
    const Timeline::CMarkers& markers = m_film->markers;
    if (!markers.HasSelection()) {
        return false;
    }
    range = GetExtent();
    if (const Timeline::CMarker* const start = markers.FindSelectionMarker(true)) {
        range.SetLeft(start->GetPos());
    }
    if (const Timeline::CMarker* const end = markers.FindSelectionMarker(false)) {
        range.SetRight(end->GetPos());
    }
    range.SetLeft(std::min(range.GetLeft(), range.GetRight()));
    return true;
}

// --- Editing ---------------------------------------------------------------------------------------------------------
void CKestravaDoc::Undo(int steps) {
    while (steps-- > 0) {
        m_commands.Undo();
    }
    UpdateModified();
}

void CKestravaDoc::Redo(int steps) {
    while (steps-- > 0) {
        m_commands.Redo();
    }
    UpdateModified();
}

void CKestravaDoc::SendHint(HintObject& hint) {
    if (hint.GetID() == Hint_FormatChanged) {
        const CWaitCursor wait;
        SetEngineFormats();
        UpdateRender();
    }
    UpdateAllViews(nullptr, reinterpret_cast<LPARAM>(&hint));
}
void CKestravaDoc::SendHint(int id) {
    HintObject hint(id);
    SendHint(hint);
}
