#include "platform/uikit/AutoSave.h"

#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
#include "platform/windows/ChoiceBox.h"
#include "platform/windows/Document.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/QtFocus.h"
#include "platform/windows/WinApp.h"
#include "platform/windows/Wnd.h"

namespace {

constexpr UINT SoonMilliseconds = 1000;
constexpr char16_t Section[] = u"AutoSave"; // whose copy it is

CString backupFolder;
OCAutoSave* current = nullptr; // that of the open document
bool loading = false;

void RememberDocument(const CDocument& document) {
    if (const OCRegistry* const registry = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)) {
        registry->Set(Section, u"Path", document.GetPathName());
        registry->Set(Section, u"Title", document.GetTitle());
        RegistryKey::WriteNow(); // the next moment may be the crash
    }
}
CString Remembered(const CString& name) {
    const OCRegistry* const registry = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    CString value;
    return registry && registry->Get(Section, name, value) ? value : CString();
}

void KeepDamaged(const CString& backup) {
    OCFileName kept(backupFolder + u"/damaged.ksf");
    kept.MakeUnique();
    MoveFileW(backup, kept);
    AfxMessageBox(u"The film could not be recovered. What is left of it is kept as\n" + CString(kept), MB_ICONWARNING);
}

} // namespace

OCAutoSave::~OCAutoSave() {
    KillTimer(nullptr, m_timer);
    current = nullptr;
}

void OCAutoSave::AttachDocument(CDocument* document) {
    m_document = document;
    current = this;
    StartTimer(m_interval);
}

void OCAutoSave::SetInterval(UINT milliseconds) {
    m_interval = milliseconds;
    StartTimer(m_interval);
}

// --- Copies ----------------------------------------------------------------------------------------------------------
void OCAutoSave::StartTimer(UINT milliseconds) {
    KillTimer(nullptr, m_timer);
    m_timer = ::SetTimer(nullptr, 0, milliseconds, [](HWND, UINT, UINT_PTR, DWORD) { current->OnTimer(); });
}

void OCAutoSave::OnTimer() {
    if (!m_enabled || !m_modified) {
        StartTimer(m_interval);
        return;
    }
    if (CWnd::GetCapture()) { // the user is moving something: the film is between two states
        StartTimer(SoonMilliseconds);
        return;
    }
    StartTimer(m_interval);
    SaveChanges();
}

void OCAutoSave::SaveChanges() {
    if (m_modified) {
        RememberDocument(*m_document); // first: a copy never stands beside the name of another film
        m_document->OnCmdMsg(ID_AUTOSAVE_BACKUP, CN_COMMAND, nullptr, nullptr);
        m_hasCopy |= !m_modified;
    }
}

void OCAutoSave::SaveNow() {
    if (current) {
        current->SaveChanges();
    }
}

void OCAutoSave::InitBackupDir(const CString& folder) {
    backupFolder = folder;
    CreateFolder(folder);
}

CString OCAutoSave::GetBackupName() {
    return backupFolder + u"/film.tmp";
}

void OCAutoSave::DeleteAutoSave() {
    if (m_hasCopy && !loading) {
        m_hasCopy = false;
        DeleteAllAutoSaves();
    }
}

void OCAutoSave::DeleteAllAutoSaves() {
    DeleteFileW(GetBackupName());
}

// --- After a crash ---------------------------------------------------------------------------------------------------
bool OCAutoSave::IsLoading() {
    return loading;
}

bool OCAutoSave::LoadBackup() {
    const CString backup = GetBackupName();
    if (!OCFileName::Exists(backup)) {
        return false;
    }
    const CString path = Remembered(u"Path");
    CString title = Remembered(u"Title");
    if (title.IsEmpty()) { // the copy has outlived the settings
        title = u"Untitled";
    }
    ChoiceBox question;
    question.text.FormatMessage(u"%1 did not end properly the last time.\nDo you want to go on with \"%2\", as it was "
                                u"saved automatically?",
                                AfxGetApp()->m_strAppName, title);
    question.icon = MB_ICONQUESTION;
    question.buttons = {u"&Yes", u"&No"}; // Escape is neither: the work would be lost
    if (question.Show(GetActiveWindow()) != 0) {
        return false;
    }
    return OpenCopy(backup, path, title) != nullptr;
}

CDocument* OCAutoSave::OpenCopy(const CString& copy, const CString& ownPath, const CString& title) {
    const CString backup = GetBackupName();
    if (copy != backup && OCFileName::Exists(copy)) {
        DeleteFileW(backup);
        MoveFileW(copy, backup);
    }
    loading = true;
    CDocument* const document = AfxGetApp()->OpenDocumentFile(backup);
    loading = false;
    if (!document) {
        KeepDamaged(backup);
        return nullptr;
    }
    document->OnCmdMsg(ID_AUTOSAVE_FORGET_PATH, CN_COMMAND, nullptr, nullptr);
    if (!ownPath.IsEmpty()) {
        document->SetPathName(ownPath);
    }
    document->SetTitle(title);
    document->SetModifiedFlag(true);
    RememberDocument(*document);
    current->m_hasCopy = true;
    return document;
}
