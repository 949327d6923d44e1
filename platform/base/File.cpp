#include "platform/base/File.h"

#include "platform/base/FolderList.h"
#include "platform/base/LaterFlush.h"
#include "platform/base/Path.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>
#include <vector>

IMPLEMENT_DYNAMIC(CFile, CObject)
IMPLEMENT_DYNAMIC(CReplaceFile, CFile)
IMPLEMENT_DYNAMIC(CStdioFile, CFile)
IMPLEMENT_DYNAMIC(CSharedFile, CFile)

namespace {

constexpr UINT AccessMask = 0x0003;
constexpr UINT ShareMask = 0x0070;

// Readers that let nobody write get along with each other; all others who share less than everything are alone.
int LockFor(UINT flags) {
    const UINT share = flags & ShareMask;
    if (!share || share == CFile::shareDenyNone) {
        return 0;
    }
    return share == CFile::shareDenyWrite && (flags & AccessMask) == CFile::modeRead ? LOCK_SH : LOCK_EX;
}

// Where everybody may write, as in /tmp, a link of somebody else may lead to any file of the user's. The system does
// not follow it either.
bool IsLinkToFollow(const std::filesystem::path& path) {
    struct stat link {
    }, folder{};
    if (lstat(path.c_str(), &link) != 0 || !S_ISLNK(link.st_mode) || stat(path.parent_path().c_str(), &folder) != 0) {
        return false;
    }
    constexpr mode_t ForEverybody = S_ISVTX | S_IWOTH;
    return (folder.st_mode & ForEverybody) != ForEverybody || link.st_uid == geteuid() || link.st_uid == folder.st_uid;
}

// What a chain of links ends in, whether it exists or not.
std::string FollowLinks(std::string path) {
    std::error_code ignored;
    for (int i = 0; i < 40 && IsLinkToFollow(path); ++i) {
        path = std::filesystem::path(path).parent_path() / std::filesystem::read_symlink(path, ignored);
    }
    return path;
}

FILETIME FileTimeOf(const timespec& time) {
    return CTime::FileTimeOf(time.tv_sec, time.tv_nsec);
}

} // namespace

// --- CFile ---------------------------------------------------------------------------------------------------------

CFile::~CFile() {
    CFile::Abort();
}

bool CFile::Refuse(int osError, CFileException* error) const {
    if (error) {
        *error = CFileException(CFileException::CauseOf(osError), m_path, osError);
    }
    return false;
}
void CFile::Throw(int osError) const {
    AfxThrowFileException(CFileException::CauseOf(osError), osError, m_path);
}

bool CFile::Open(const CString& path, UINT flags, CFileException* error) {
    CFile::Abort();
    m_path = FullPath(path);
    const bool create = flags & modeCreate;
    const UINT access = flags & AccessMask;
    const int mode = access == modeReadWrite || (create && access == modeRead) ? O_RDWR
                     : access == modeWrite                                     ? O_WRONLY
                                                                               : O_RDONLY;
    const int how = mode | (create ? O_CREAT : 0) | O_CLOEXEC;
    m_file = open(ToNative(m_path).c_str(), how | O_NONBLOCK, 0666); // a pipe would wait for its other end
    if (m_file < 0 && errno == EWOULDBLOCK) { // a file server holds it for somebody, and gives it up now
        m_file = open(ToNative(m_path).c_str(), how, 0666);
    }
    struct stat status {};
    int failed = m_file < 0 || fstat(m_file, &status) != 0 ? errno : S_ISREG(status.st_mode) ? 0 : EISDIR;
    // Where a network disk knows no locks, the file is open for everybody.
    if (const int lock = LockFor(flags);
        !failed && lock && flock(m_file, lock | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
        failed = EBUSY;
    }
    if (!failed && create && !(flags & modeNoTruncate) && ftruncate(m_file, 0) != 0) {
        failed = errno;
    }
    if (failed) {
        CFile::Abort();
        return Refuse(failed, error);
    }
    return true;
}
void CFile::OpenOrThrow(const CString& path, UINT flags) {
    CFileException error;
    if (!Open(path, flags, &error)) {
        throw new CFileException(error);
    }
}

UINT CFile::Read(void* buffer, UINT count) {
    UINT done = 0;
    while (done < count) {
        const ssize_t part = read(m_file, static_cast<BYTE*>(buffer) + done, count - done);
        if (part == 0) {
            break;
        }
        if (part < 0 && errno != EINTR) {
            Throw(errno);
        }
        done += static_cast<UINT>(std::max<ssize_t>(part, 0));
    }
    return done;
}
void CFile::Write(const void* buffer, UINT count) {
    for (UINT done = 0; done < count;) {
        const ssize_t part = write(m_file, static_cast<const BYTE*>(buffer) + done, count - done);
        if (part < 0 && errno != EINTR) {
            Throw(errno);
        }
        done += static_cast<UINT>(std::max<ssize_t>(part, 0));
    }
}
ULONGLONG CFile::Seek(LONGLONG offset, UINT from) {
    const off_t position = lseek(m_file, offset, from == begin ? SEEK_SET : from == current ? SEEK_CUR : SEEK_END);
    if (position < 0) {
        AfxThrowFileException(CFileException::badSeek, errno, m_path);
    }
    return static_cast<ULONGLONG>(position);
}
ULONGLONG CFile::GetPosition() const {
    return static_cast<ULONGLONG>(std::max<off_t>(lseek(m_file, 0, SEEK_CUR), 0));
}
ULONGLONG CFile::GetLength() const {
    struct stat status {};
    if (fstat(m_file, &status) != 0) {
        Throw(errno);
    }
    return static_cast<ULONGLONG>(status.st_size);
}
void CFile::SetLength(ULONGLONG length) {
    if (ftruncate(m_file, static_cast<off_t>(length)) != 0) {
        Throw(errno);
    }
}
void CFile::Flush() {
    if (fsync(m_file) != 0 && errno != EINVAL) { // some file systems can't
        Throw(errno);
    }
}
void CFile::Close() {
    const int file = std::exchange(m_file, -1);
    if (file >= 0 && close(file) != 0 && errno != EINTR) {
        Throw(errno);
    }
}
void CFile::Abort() {
    if (m_file >= 0) {
        close(std::exchange(m_file, -1));
    }
}

CString CFile::GetFileName() const {
    const CString path = GetFilePath();
    return path.Mid(path.ReverseFind(u'/') + 1);
}
CString CFile::GetFileTitle() const {
    const CString name = GetFileName();
    const int dot = name.ReverseFind(u'.');
    return dot > 0 ? name.Left(dot) : name;
}

bool CFile::GetStatus(const CString& path, CFileStatus& status) {
    struct stat found {};
    if (stat(ToNative(path).c_str(), &found) != 0) {
        return false;
    }
    constexpr mode_t Writing = S_IWUSR | S_IWGRP | S_IWOTH;
    const int attributes =
        (S_ISDIR(found.st_mode) ? CFileStatus::directory : 0) | (found.st_mode & Writing ? 0 : CFileStatus::readOnly);
    status = {FullPath(path),
              static_cast<ULONGLONG>(found.st_size),
              static_cast<BYTE>(attributes),
              FileTimeOf(found.st_ctim),
              FileTimeOf(found.st_mtim),
              FileTimeOf(found.st_atim)};
    return true;
}

// --- CReplaceFile --------------------------------------------------------------------------------------------------

namespace {

// Of a file's new content until it has its name. Those that are written at once, such as the pictures of a film, often
// differ only at the end of a long name, and some disks take no more than 255 bytes.
std::string GetNameBeside(const std::string& file) {
    const CString name = FromNative(file);
    const bool isLong = name.GetLength() > 60;
    return "." + ToNative(isLong ? name.Left(40) : name) +
           (isLong ? std::to_string(std::hash<std::string>()(file)) : "") + ".new";
}

// What takes the place of no other file, since that is in use, or may not be replaced. Its name then; empty: it can't
// be moved at all.
std::string MoveBeside(const std::string& from, const std::filesystem::path& target) {
    for (int number = 1; number < 100; ++number) {
        const std::string free =
            target.stem().native() + " (" + std::to_string(number) + ")" + target.extension().native();
        if (MoveFileW(FromNative(from), FromNative((target.parent_path() / free).native()))) {
            FlushNames(FromNative(target.parent_path().native()));
            return free;
        }
        if (errno != EEXIST) {
            break;
        }
    }
    return {};
}

// By processes that were killed while they wrote. Who still writes touches his file all the time.
void RemoveLeftBehind(const std::filesystem::path& folder, const std::string& start) {
    std::error_code ignored;
    const auto longAgo = std::filesystem::file_time_type::clock::now() - std::chrono::hours(1);
    for (const auto& entry : ListFolder(folder, ignored)) {
        if (entry.path().filename().native().starts_with(start) && entry.last_write_time(ignored) < longAgo) {
            std::filesystem::remove(entry.path(), ignored);
        }
    }
}

// Leads into an open folder, whatever its name is by now.
std::filesystem::path PathInto(int folder) {
    return "/proc/self/fd/" + std::to_string(folder);
}

// Of a folder that was opened under a path.
std::filesystem::path FindPathNow(int folder, const std::filesystem::path& opened) {
    std::error_code gone;
    const bool isSame = std::filesystem::equivalent(PathInto(folder), opened, gone);
    return isSame ? opened : std::filesystem::read_symlink(PathInto(folder), gone);
}

// Of a folder that was deleted meanwhile: who made it anew under its path expects the file there.
bool OpenAgain(int folder, const std::filesystem::path& path) {
    const int found = open(path.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
    if (found < 0) {
        return false;
    }
    const bool isOpen = dup3(found, folder, O_CLOEXEC) >= 0;
    close(found);
    return isOpen;
}

} // namespace

// A folder; most often null. No object: settings are written when those of the thread are gone.
static thread_local const std::string* flushedLater = nullptr;

LaterFlush::LaterFlush(const CString& folder) : m_folder(ToNative(FullPath(folder))) {
    flushedLater = &m_folder;
}
LaterFlush::~LaterFlush() {
    flushedLater = nullptr;
}

static thread_local bool isLongWork = false;

LongWork::LongWork() {
    isLongWork = true;
}
LongWork::~LongWork() {
    isLongWork = false;
}

static bool FlushPath(const std::string& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) {
        return false;
    }
    const bool isDone = fsync(file) == 0 || errno == EINVAL; // some file systems can't flush a folder
    close(file);
    return isDone;
}

bool FlushNames(const CString& folder) {
    return FlushPath(ToNative(folder)) || errno == EACCES; // one may only put files into it, and not list them
}

void KeepName(const CString& path) {
    if (!FlushNames(FromNative(std::filesystem::path(ToNative(path)).parent_path().native()))) {
        AfxThrowFileException(CFileException::hardIO, RefusedName, path);
    }
}

bool FlushFolder(const CString& folder) {
    bool isDone = true;
    std::error_code error, unknown;
    for (const auto& entry : ListFolder(ToNative(folder), error)) {
        const bool isFolder = entry.is_directory(unknown) && !entry.is_symlink(unknown);
        isDone &= isFolder ? FlushFolder(FromNative(entry.path().native())) : FlushPath(entry.path());
    }
    return FlushNames(folder) && isDone && !error;
}

CReplaceFile::~CReplaceFile() {
    CReplaceFile::Abort();
}

bool CReplaceFile::Open(const CString& path, UINT flags, CFileException* error) {
    Abort();
    if (!(flags & modeCreate) || (flags & modeNoTruncate)) {
        return CFile::Open(path, flags, error);
    }
    SetFilePath(FullPath(path));
    const std::string target = FollowLinks(ToNative(GetFilePath()));
    struct stat old {};
    const bool exists = lstat(target.c_str(), &old) == 0;
    if (exists && !S_ISREG(old.st_mode)) { // a folder, or a link that leads nowhere
        return Refuse(EISDIR, error);
    }
    if (path.IsEmpty()) { // a temporary file that could not be made
        return Refuse(ENOENT, error);
    }
    if (exists && access(target.c_str(), W_OK) != 0) { // the folder alone would allow the exchange
        return Refuse(errno, error);
    }
    const std::filesystem::path folderPath = std::filesystem::path(target).parent_path();
    m_folder = open(folderPath.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
    if (m_folder < 0) {
        const int reason = errno;
        SetFilePath(reason == ENOENT ? FromNative(folderPath.native()) : GetFilePath()); // that is what is missing
        return Refuse(reason, error);
    }
    const std::filesystem::path folder = PathInto(m_folder);
    m_beside = folder / GetNameBeside(std::filesystem::path(target).filename());
    m_file = open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0666);
    if (m_file < 0) { // not every file system has files without a name; here two programs may write side by side
        if (exists || isLongWork) { // to list the folder for each of a thousand new pictures would take minutes
            RemoveLeftBehind(folder, std::filesystem::path(m_beside).filename());
        }
        m_beside += std::to_string(CoCreateGuid().Data1);
        m_file = open(m_beside.c_str(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, 0666);
        if (m_file < 0) {
            return Refuse(errno == ENOENT ? EINVAL : errno, error); // a name is refused, as some shares say it
        }
        m_named = true;
    }
    if (exists) { // a group that cannot be kept and a disk without modes are no reason to refuse
        [[maybe_unused]] const int kept = fchown(m_file, uid_t(-1), old.st_gid) | fchmod(m_file, old.st_mode & 07777);
    }
    m_target = target;
    return true;
}

void CReplaceFile::Write(const void* buffer, UINT count) {
    m_written = true;
    CFile::Write(buffer, count);
}

void CReplaceFile::Close() {
    if (m_target.empty()) {
        return CFile::Close();
    }
    if (!m_written) {
        return Abort();
    }
    const std::filesystem::path target = m_target, folder = target.parent_path();
    const bool flushes = !flushedLater || folder != *flushedLater;
    std::filesystem::path folderNow;
    try {
        if (flushes) {
            Flush();
        }
        if (!m_named) {
            const std::string unnamed = "/proc/self/fd/" + std::to_string(m_file);
            const auto giveName = [&] {
                unlink(m_beside.c_str()); // left by a process that was killed right here
                return linkat(AT_FDCWD, unnamed.c_str(), AT_FDCWD, m_beside.c_str(), AT_SYMLINK_FOLLOW) == 0;
            };
            if (!giveName() && !(errno == ENOENT && OpenAgain(m_folder, folder) && giveName())) {
                Throw(errno);
            }
            m_named = true;
        }
        const std::filesystem::path place = PathInto(m_folder) / target.filename();
        const int reason = rename(m_beside.c_str(), place.c_str()) == 0 ? 0 : errno;
        const std::string other = reason && isLongWork ? MoveBeside(m_beside, place) : std::string();
        folderNow = FindPathNow(m_folder, folder);
        if (!other.empty()) {
            m_named = false;
            AfxThrowFileException(CFileException::CauseOf(reason), KeptBeside,
                                  FromNative((folderNow / other).native()));
        }
        if (reason) {
            Throw(reason);
        }
    } catch (CFileException*) {
        Abort();
        throw;
    }
    m_named = false;
    Abort();
    if (folderNow != folder) {
        SetFilePath(FromNative((folderNow / target.filename()).native()));
    }
    if (flushes) { // the exchange itself must survive a power cut too, and a drive that is unplugged now
        KeepName(FromNative((folderNow / target.filename()).native()));
    }
}

bool CReplaceFile::CloseUnless(const std::atomic<bool>& isGivenUp) {
    Flush();
    if (isGivenUp) {
        Abort();
        return false;
    }
    Close();
    return true;
}

void CReplaceFile::Abort() {
    if (std::exchange(m_named, false)) {
        unlink(m_beside.c_str());
    }
    m_target.clear();
    m_written = false;
    CFile::Abort();
    if (m_folder >= 0) {
        close(std::exchange(m_folder, -1));
    }
}

// --- CStdioFile ----------------------------------------------------------------------------------------------------

bool CStdioFile::Open(const CString& path, UINT flags, CFileException* error) {
    m_binary = flags & typeBinary;
    return CFile::Open(path, flags, error);
}

void CStdioFile::Write(const void* buffer, UINT count) {
    if (m_binary) {
        return CFile::Write(buffer, count);
    }
    std::string text;
    for (const char c : std::string_view(static_cast<const char*>(buffer), count)) {
        text += c == '\n' ? "\r\n" : std::string(1, c);
    }
    CFile::Write(text.data(), static_cast<UINT>(text.size()));
}
void CStdioFile::WriteString(const CString& text) {
    const std::string bytes = text.ToUtf8();
    Write(bytes.data(), static_cast<UINT>(bytes.size()));
}

bool CStdioFile::ReadString(CString& line) {
    std::string text;
    char block[1024];
    while (const UINT count = Read(block, sizeof(block))) {
        const char* const end = std::find(block, block + count, '\n');
        text.append(block, static_cast<std::size_t>(end - block));
        if (end != block + count) {
            Seek(end + 1 - (block + count), current); // back to the start of the next line
            if (text.ends_with('\r')) {
                text.pop_back();
            }
            line = CString::FromAnsi(text);
            return true;
        }
    }
    line = CString::FromAnsi(text);
    return !text.empty();
}

// --- Memory --------------------------------------------------------------------------------------------------------

struct GlobalMemoryHandle {
    std::vector<BYTE> bytes;
};

HGLOBAL GlobalAlloc(std::size_t size) {
    return new GlobalMemoryHandle{std::vector<BYTE>(size)};
}
void* GlobalLock(HGLOBAL memory) {
    return memory->bytes.data();
}
std::size_t GlobalSize(HGLOBAL memory) {
    return memory->bytes.size();
}
void GlobalFree(HGLOBAL memory) {
    delete memory;
}

CSharedFile::~CSharedFile() {
    CSharedFile::Close();
}
void CSharedFile::SetHandle(HGLOBAL memory) {
    Close();
    m_memory = memory;
}
HGLOBAL CSharedFile::Detach() {
    m_position = 0;
    return std::exchange(m_memory, nullptr);
}
void CSharedFile::Close() {
    GlobalFree(Detach());
}

UINT CSharedFile::Read(void* buffer, UINT count) {
    const std::size_t left = GetLength() - std::min<std::size_t>(m_position, GetLength());
    const std::size_t part = std::min<std::size_t>(count, left);
    if (part) {
        std::memcpy(buffer, m_memory->bytes.data() + m_position, part);
    }
    m_position += part;
    return static_cast<UINT>(part);
}
void CSharedFile::Write(const void* buffer, UINT count) {
    SetLength(std::max(GetLength(), ULONGLONG{m_position + count}));
    std::memcpy(m_memory->bytes.data() + m_position, buffer, count);
    m_position += count;
}
ULONGLONG CSharedFile::Seek(LONGLONG offset, UINT from) {
    const LONGLONG base = from == begin ? 0 : static_cast<LONGLONG>(from == current ? m_position : GetLength());
    if (base + offset < 0) {
        AfxThrowFileException(CFileException::badSeek);
    }
    return m_position = static_cast<std::size_t>(base + offset);
}
ULONGLONG CSharedFile::GetLength() const {
    return m_memory ? m_memory->bytes.size() : 0;
}
void CSharedFile::SetLength(ULONGLONG length) {
    if (!m_memory) {
        m_memory = GlobalAlloc(0);
    }
    m_memory->bytes.resize(length);
}
