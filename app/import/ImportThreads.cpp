#include "app/import/ImportThreads.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/base/Time.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/common/VersionString.h"
#include "platform/uikit/MessageBox.h"
#include "platform/windows/AskUser.h"
#include "platform/windows/MessageBox.h"
#include "ui/controls/UiHelpers.h"

#include <algorithm>
#include <cerrno>
#include <strings.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace {

struct Answer {
    int button;
    bool forAll;
};

// On the user-interface thread, while this one waits. Escape answers with the last button.
Answer Ask(const CString& text, std::vector<CString> buttons, UINT icon, const CString& checkBox = {}) {
    const int last = static_cast<int>(buttons.size()) - 1;
    const auto box = std::make_shared<OUIMessageBox>(text, std::move(buttons), icon);
    if (!checkBox.IsEmpty()) {
        box->AddCheckBox(checkBox);
    }
    const auto answer = std::make_shared<Answer>(Answer{last, false});
    AskUser([=] { *answer = {box->DoModal(), box->IsChecked()}; }, [] {});
    return answer->button < 0 ? Answer{last, false} : *answer;
}

CString GetReason(int error) {
    switch (error) {
    case ENOSPC:
    case EDQUOT:
        return Translated(u"The disk is full.");
    case EFBIG:
        return Translated(u"The file is too large for the disk that it is copied to.");
    case EACCES:
    case EPERM:
    case EROFS:
        return Translated(u"Access is denied.");
    case ENOENT:
    case ENOTDIR:
        return Translated(u"The file has gone. Is the device still connected?");
    default:
        return Translated(u"The file cannot be read. Is the device still connected?");
    }
}

CString MakeUnique(const CString& path) {
    OCFileName unique(path);
    for (int i = 1; OCFileName::Exists(unique); ++i) {
        unique = path;
        unique.SetName(FormatText(u"%s (%i)", OCFileName::GetTitle(path), i));
    }
    return unique;
}

// The chapters of a film from a disc have a file of their own beside it.
void CopyChapters(const CString& film, const CString& target) {
    for (const char16_t* extension : {u"IFO", u"ifo"}) {
        const auto getInfo = [&](const CString& path) { return path.Left(path.GetLength() - 3) + extension; };
        if (OCFileName::Exists(getInfo(film))) {
            CopyFileEx(getInfo(film), getInfo(target));
        }
    }
}

} // namespace

// --- CFindItemsThread ------------------------------------------------------------------------------------------------
static std::uint64_t GetDrive(const fs::path& folder) {
    struct stat status {};
    return stat(folder.c_str(), &status) == 0 ? status.st_dev : 0;
}

CFindItemsThread::CFindItemsThread(const CString& root, std::set<CString> extensions)
    : m_root(root), m_drive(GetDrive(ToNative(root))), m_extensions(std::move(extensions)) {
    m_bAutoDelete = false;
}
CFindItemsThread::~CFindItemsThread() {
    Abort();
    WaitUntilFinished();
}

void CFindItemsThread::Go() {
    Scan(ToNative(m_root));
    std::ranges::sort(m_paths);
}

// Links are not followed: one to its own folder would never end.
void CFindItemsThread::Scan(const fs::path& folder) {
    std::error_code error;
    fs::directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error);
    for (; !error && entry != fs::directory_iterator() && !IsAborted(); entry.increment(error)) {
        std::error_code unknown;
        if (entry->is_symlink(unknown)) {
            continue;
        }
        if (entry->is_directory(unknown)) {
            if (IsWorthALook(entry->path())) {
                Scan(entry->path());
            }
            continue;
        }
        const CString path = FromNative(entry->path().string());
        const CString extension = OCFileName::GetExt(path).MakeLower();
        if (m_extensions.contains(extension)) {
            m_paths.push_back(path);
        }
        if (++m_looked % 10 == 0) {
            auto text = std::make_unique<CString>(FormatTranslated(u"Files scanned: %d\nMedia files found: %d",
                                                                   m_looked, static_cast<int>(m_paths.size())));
            if (SendNotification(Text, reinterpret_cast<LPARAM>(text.get()))) {
                text.release();
            }
        }
    }
}

// Thumbnails and what was deleted lie in hidden folders. The system's own pictures are not media of anybody.
bool CFindItemsThread::IsWorthALook(const fs::path& folder) const {
    const std::string name = folder.filename().string(), extension = folder.extension().string();
    const bool isPacked = strcasecmp(extension.c_str(), ".zip") == 0 || strcasecmp(extension.c_str(), ".cab") == 0;
    const bool isOfSystem = folder == "/usr" || folder == "/var" || folder == "/opt";
    return !name.starts_with('.') && !isPacked && !isOfSystem && GetDrive(folder) == m_drive;
}

// --- CDownloadItemsThread --------------------------------------------------------------------------------------------
CDownloadItemsThread::CDownloadItemsThread(std::vector<CString> paths, const CString& folder, bool byDate)
    : m_paths(std::move(paths)), m_folder(folder), m_byDate(byDate) {
    m_bAutoDelete = false;
}
CDownloadItemsThread::~CDownloadItemsThread() {
    Abort();
    WaitUntilFinished();
}

void CDownloadItemsThread::Go() {
    for (std::size_t i = 0; i < m_paths.size() && !IsAborted(); ++i) {
        auto text = std::make_unique<CString>(FormatTranslated(u"Downloading item %s", m_paths[i]));
        if (SendNotification(Text, reinterpret_cast<LPARAM>(text.get()))) {
            text.release();
        }
        CString target;
        if (!FindTarget(m_paths[i], target) || !CopyItem(i, target)) {
            return Abort();
        }
        if (OCFileName::GetExt(target).CompareNoCase(u"VOB") == 0) {
            CopyChapters(m_paths[i], target);
        }
        SendNotification(Progress, static_cast<LPARAM>((i + 1) * 100 / m_paths.size()));
    }
}

CString CDownloadItemsThread::GetTargetFolder(const CString& path) const {
    CFileStatus status;
    if (!m_byDate || !CFile::GetStatus(path, status)) {
        return m_folder;
    }
    const CString day = OCFileName::Join(m_folder, CTime(status.m_mtime).Format(u"%Y %B %d"));
    return OCFileName::CreateFolder(day) ? day : m_folder;
}

bool CDownloadItemsThread::FindTarget(const CString& path, CString& target) {
    const CString name = OCFileName::GetFile(path), folder = GetTargetFolder(path);
    target = OCFileName::Join(folder, name);
    const bool isNew = m_names.insert(CString(name).MakeUpper()).second;
    if (!OCFileName::Exists(target)) {
        return true;
    }
    enum { Overwrite, Rename, Cancel };
    const CString unique = MakeUnique(target);
    int rule = isNew ? m_rule : Rename; // of two with one name on the device, both are wanted
    if (rule < 0) {
        const CString product = OCVersionString::Expand(u"%=ProductName%");
        const Answer answer = Ask(
            FormatTranslated(u"The file %s already exists at location %s.\n\n%s can overwrite this file, or rename the "
                             u"copied file to %s.  What would you like to do?\n",
                             name, folder, product, OCFileName::GetFile(unique)),
            {Translated(u"Overwrite"), Translated(u"Rename"), Translated(u"Cancel")}, MB_ICONQUESTION,
            Translated(u"Do this for remaining files"));
        rule = answer.button;
        m_rule = answer.forAll ? rule : -1;
    }
    if (rule == Rename) {
        target = unique;
    } else if (rule == Overwrite) {
        OCFileName::MakeWritable(target);
    }
    return rule != Cancel;
}

bool CDownloadItemsThread::CopyItem(std::size_t index, const CString& target) {
    enum { Retry, Skip, Cancel };
    struct Done {
        const CDownloadItemsThread& thread;
        std::size_t index;
    } done{*this, index};
    const CopyProgress report = [](ULONGLONG copied, ULONGLONG size, void* data) {
        const auto& [thread, item] = *static_cast<Done*>(data);
        const double part = size ? static_cast<double>(copied) / static_cast<double>(size) : 1;
        const double percent = (part + static_cast<double>(item)) / static_cast<double>(thread.m_paths.size()) * 100;
        return thread.SendNotification(Progress, static_cast<LPARAM>(percent)), true;
    };
    const CString& path = m_paths[index];
    while (!CopyFileEx(path, target, report, &done, &m_cancel)) {
        const int error = errno;
        if (error == ECANCELED) {
            return false;
        }
        const int answer =
            Ask(FormatTranslated(u"An error occurred whilst copying the file %s - %s\nDo you want to retry the "
                                 u"copy or skip to the next file?\n",
                                 path, GetReason(error)),
                {Translated(u"Retry"), Translated(u"Skip"), Translated(u"Cancel")}, MB_ICONERROR)
                .button;
        if (answer != Retry) {
            return answer == Skip;
        }
    }
    m_copies.push_back(target);
    return true;
}
