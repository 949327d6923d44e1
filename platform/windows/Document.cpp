#include "platform/windows/Document.h"

#include "platform/base/Archive.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/CommandIds.h"
#include "platform/windows/DocTemplate.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/FrameWnd.h"
#include "platform/windows/Texts.h"
#include "platform/windows/WinApp.h"

#include <algorithm>
#include <filesystem>
#include <unistd.h>
#include <utility>

IMPLEMENT_DYNAMIC(CDocument, CCmdTarget)

BEGIN_MESSAGE_MAP(CDocument, CCmdTarget)
ON_COMMAND(ID_FILE_CLOSE, OnFileClose)
ON_COMMAND(ID_FILE_SAVE, OnFileSave)
ON_COMMAND(ID_FILE_SAVE_AS, OnFileSaveAs)
END_MESSAGE_MAP()

CDocument::~CDocument() {
    for (CView* view : m_views) {
        view->m_pDocument = nullptr;
    }
    if (m_template) {
        m_template->m_document = nullptr;
    }
}

// --- Names ---------------------------------------------------------------------------------------------------------
void CDocument::SetTitle(const CString& title) {
    m_title = title;
    UpdateFrameCounts();
}

void CDocument::SetPathName(const CString& path, bool addToRecentFiles) {
    m_path = FullPath(path);
    m_bEmbedded = false;
    SetTitle(m_path.Mid(m_path.ReverseFind(u'/') + 1));
    if (CWinApp* const app = AfxGetApp(); app && addToRecentFiles) {
        app->AddToRecentFileList(m_path);
    }
}

void CDocument::ClearPathName() {
    if (CWinApp* const app = AfxGetApp()) {
        app->RemoveFromRecentFileList(m_path);
    }
    m_path.Empty();
    m_template->SetDefaultTitle(this);
}

void CDocument::UpdateFrameCounts() {
    for (const CView* view : m_views) {
        if (CFrameWnd* const frame = view->GetParentFrame()) {
            frame->OnUpdateFrameTitle(true);
        }
    }
}

// --- Opening -------------------------------------------------------------------------------------------------------
bool CDocument::OnNewDocument() {
    DeleteContents();
    m_path.Empty();
    SetModifiedFlag(false);
    return true;
}

std::unique_ptr<CFile> CDocument::GetFile(const CString& path, UINT flags, CFileException* error) {
    auto file = std::make_unique<CReplaceFile>();
    return file->Open(path, flags, error) ? std::move(file) : nullptr;
}

bool CDocument::OnOpenDocument(const CString& path) {
    CFileException error;
    const std::unique_ptr<CFile> file = GetFile(path, CFile::modeRead | CFile::shareDenyWrite, &error);
    if (!file) {
        ReportSaveLoadException(path, &error, false);
        return false;
    }
    DeleteContents();
    try {
        CArchive archive(file.get(), CArchive::load);
        Serialize(archive);
    } catch (CException* exception) {
        ReportSaveLoadException(path, exception, false);
        exception->Delete();
        if (m_template) {
            m_template->SetDefaultTitle(this);
        }
        OnNewDocument();
        return false;
    }
    SetModifiedFlag(false);
    return true;
}

// --- Saving --------------------------------------------------------------------------------------------------------
bool CDocument::OnSaveDocument(const CString& path) {
    CFileException error;
    const UINT flags = CFile::modeCreate | CFile::modeReadWrite | CFile::shareExclusive;
    const std::unique_ptr<CFile> file = GetFile(path, flags, &error);
    if (!file) {
        ReportSaveLoadException(path, &error, true);
        return false;
    }
    try {
        CArchive archive(file.get(), CArchive::store | CArchive::bNoFlushOnDelete);
        Serialize(archive);
        archive.Close();
        file->Close();
    } catch (CException* exception) {
        file->Abort(); // the old file stays
        ReportSaveLoadException(path, exception, true);
        exception->Delete();
        return false;
    }
    SetModifiedFlag(false);
    return true;
}

bool CDocument::SaveModified() {
    if (!IsModified()) {
        return true;
    }
    CString question;
    question = FormatTranslated(u"Do you want to save the changes to %s?", m_title);
    switch (AfxMessageBox(question, MB_YESNOCANCEL | MB_ICONWARNING)) {
    case IDYES:
        return DoFileSave();
    case IDNO:
        return true;
    default:
        return false;
    }
}

// The text that says why it cannot be saved there, or 0. Its folder may have gone with a disk, and what is written
// begins as a new file there.
static UINT FindObstacle(const CString& link) {
    if (KnownFiles::IsSilent(link)) {
        return StandardTexts::DriveIsSilent;
    }
    std::error_code ignored;
    const CString path = FromNative(std::filesystem::weakly_canonical(ToNative(link), ignored).native());
    const CString folder = path.Left(path.ReverseFind(u'/') + 1);
    const auto isThere = [](const CString& any) { return access(ToNative(any).c_str(), F_OK) == 0; };
    const auto mayBeWritten = [](const CString& any) { return access(ToNative(any).c_str(), W_OK) == 0; };
    if (!isThere(folder)) {
        return StandardTexts::FolderHasGone;
    }
    return mayBeWritten(folder) && (!isThere(path) || mayBeWritten(path)) ? 0u : StandardTexts::MayNotBeChanged;
}

bool CDocument::DoFileSave() {
    if (m_path.IsEmpty()) {
        return DoSave({});
    }
    UINT obstacle = FindObstacle(m_path);
    if (!obstacle) {
        const bool saved = DoSave(m_path);
        if (saved || !KnownFiles::IsSilent(m_path)) {
            return saved;
        }
        obstacle = StandardTexts::DriveIsSilent; // since then
    }
    CString pattern, reason;
    pattern.LoadStringW(obstacle);
    reason.FormatMessage(pattern, m_title);
    AfxMessageBox(reason, MB_ICONEXCLAMATION);
    return DoSave({});
}

bool CDocument::DoSave(const CString& path, bool replace) {
    CString target = path;
    if (target.IsEmpty() && !AskForPath(target)) {
        return false;
    }
    const CWaitCursor wait;
    if (!OnSaveDocument(target)) {
        return false;
    }
    if (replace) {
        SetPathName(target);
    }
    return true;
}

bool CDocument::AskForPath(CString& path) {
    CFileStatus folder;
    const int name = m_path.ReverseFind(u'/') + 1;
    const bool isThere = !KnownFiles::IsSilent(m_path) && CFile::GetStatus(m_path.Left(name), folder);
    path = isThere ? m_path : m_path.Mid(name);
    if (path.IsEmpty()) {
        path = m_title;
        path.Replace(u'/', u'-');
    }
    const DWORD flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT | OFN_PATHMUSTEXIST;
    return AfxGetApp()->m_pDocManager->DoPromptFileName(path, StandardTexts::SaveTitle, flags, false, m_template);
}

void CDocument::ReportSaveLoadException(const CString&, CException* exception, bool saving) {
    CString reason;
    if (dynamic_cast<CUserException*>(exception)) {
        return;
    }
    if (!exception->GetErrorMessage(reason)) {
        reason = saving ? Translated(u"The file could not be saved.") : Translated(u"The file could not be opened.");
    }
    AfxMessageBox(reason, MB_ICONEXCLAMATION);
}

// --- Views and closing ---------------------------------------------------------------------------------------------
void CDocument::AddView(CView* view) {
    m_views.push_back(view);
    view->m_pDocument = this;
}

void CDocument::RemoveView(CView* view) {
    std::erase(m_views, view);
    view->m_pDocument = nullptr;
    if (m_views.empty() && m_bAutoDelete) {
        OnCloseDocument();
    }
}

bool CDocument::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) {
    return CCmdTarget::OnCmdMsg(id, code, extra, info) || (m_template && m_template->OnCmdMsg(id, code, extra, info));
}

void CDocument::UpdateAllViews(CView* sender, LPARAM hint, CObject* object) {
    for (CView* view : std::vector(m_views)) { // an update may close some
        if (view != sender && std::ranges::find(m_views, view) != m_views.end()) {
            view->OnUpdate(sender, hint, object);
        }
    }
}

void CDocument::OnCloseDocument() {
    const bool autoDelete = std::exchange(m_bAutoDelete, false); // not by the last view while we are here
    while (!m_views.empty()) {
        CView* const view = m_views.back();
        CFrameWnd* const frame = view->GetParentFrame();
        (frame ? frame : static_cast<CWnd*>(view))->DestroyWindow();
        std::erase(m_views, view); // if its window was gone already
    }
    m_bAutoDelete = autoDelete;
    DeleteContents();
    if (autoDelete) {
        delete this;
    }
}

void CDocument::OnFileClose() {
    if (SaveModified()) {
        OnCloseDocument();
    }
}
