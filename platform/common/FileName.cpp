#include "platform/common/FileName.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/KnownFiles.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

constexpr std::u16string_view Separators = u"/\\";

bool IsSeparator(char16_t character) {
    return Separators.find(character) != Separators.npos;
}

fs::path OnDisk(const CString& path) {
    return ToNative(path);
}

CString WithSlashes(CString path) {
    path.Replace(u'\\', u'/');
    return path;
}

// Where the extension's dot stands in a file's name, or its length.
int DotOf(const CString& name) {
    const int dot = name.ReverseFind(u'.');
    return dot > 0 ? dot : name.GetLength();
}

} // namespace

CString OCFileName::GetPath(const CString& path) {
    const CString whole = RemoveBackslash(path);
    const std::size_t cut = whole.View().find_last_of(Separators);
    if (cut == std::u16string_view::npos) {
        return {};
    }
    return RemoveBackslash(whole.Left(static_cast<int>(cut) + 1));
}

CString OCFileName::GetFile(const CString& path) {
    const CString whole = RemoveBackslash(path);
    return whole.Mid(static_cast<int>(whole.View().find_last_of(Separators) + 1));
}

CString OCFileName::GetName(const CString& path) {
    return KnownFiles::Recall(path).IsFolder() ? GetFile(path) : GetTitle(path);
}

CString OCFileName::GetTitle(const CString& path) {
    const CString name = GetFile(path);
    return name.Left(DotOf(name));
}

CString OCFileName::GetExt(const CString& path) {
    const CString name = GetFile(path);
    return name.Mid(DotOf(name) + 1);
}

void OCFileName::SetName(const CString& name) {
    const CString old = GetFile(m_path);
    m_path = Join(GetPath(m_path), name + old.Mid(DotOf(old)));
}

void OCFileName::MakeUnique() {
    const CString title = GetTitle(m_path);
    for (int number = 1; Exists(m_path) || ExistsAsDir(m_path); ++number) {
        CString name;
        name.Format(u"%s (%d)", title, number);
        SetName(name);
    }
}

void OCFileName::SetToUnique(const CString& folder, const CString& prefix, const CString& extension) {
    m_path = Join(folder, prefix + u"." + extension);
    MakeUnique();
}

CString OCFileName::Join(const CString& folder, const CString& path) {
    if (folder.IsEmpty() || IsAbsolute(path)) {
        return WithSlashes(path);
    }
    return FromNative((OnDisk(folder) / OnDisk(path)).lexically_normal().native());
}

CString OCFileName::AddBackslash(const CString& path) {
    return path.IsEmpty() || IsSeparator(path[path.GetLength() - 1]) ? WithSlashes(path) : WithSlashes(path) + u'/';
}

CString OCFileName::RemoveBackslash(const CString& path) {
    int length = path.GetLength();
    while (length > 1 && IsSeparator(path[length - 1])) {
        --length;
    }
    return WithSlashes(path.Left(length));
}

bool OCFileName::IsAbsolute(const CString& path) {
    return !path.IsEmpty() && (IsSeparator(path[0]) || path.Mid(1, 1) == u":");
}

CString OCFileName::ToUNC(const CString& path) {
    return IsAbsolute(path) ? WithSlashes(path) : path;
}

CString OCFileName::GetRelativePath(const CString& folder, const CString& path, int mostSteps) {
    const fs::path from = OnDisk(RemoveBackslash(folder)).lexically_normal();
    const fs::path relative = OnDisk(path).lexically_normal().lexically_relative(from);
    const auto steps = std::count(relative.begin(), relative.end(), "..");
    const auto depth = std::distance(from.begin(), from.end()) - 1; // without the root
    if (!IsAbsolute(folder) || steps > mostSteps || steps >= depth) {
        return {};
    }
    CString stored = FromNative(relative.native());
    stored.Replace(u'/', u'\\');
    return stored;
}

bool OCFileName::Exists(const CString& path) {
    std::error_code error;
    const fs::file_status status = fs::status(OnDisk(path), error);
    return fs::exists(status) && !fs::is_directory(status);
}

bool OCFileName::ExistsAsDir(const CString& path) {
    std::error_code error;
    return fs::is_directory(OnDisk(path), error);
}

bool OCFileName::IsSameFileAs(const CString& a, const CString& b) {
    return ToUNC(a) == ToUNC(b) || KnownFiles::AreSame(a, b);
}

bool OCFileName::GetFileTime(const CString& path, FILETIME& created, FILETIME& read, FILETIME& written) {
    CFileStatus status;
    if (!CFile::GetStatus(path, status)) {
        return false;
    }
    created = status.m_ctime;
    read = status.m_atime;
    written = status.m_mtime;
    return true;
}

bool OCFileName::CreateFolder(const CString& path) {
    return ::CreateFolder(path);
}

bool OCFileName::DeleteDirectory(const CString& path) {
    std::error_code error;
    fs::remove_all(OnDisk(RemoveBackslash(path)), error);
    return !error;
}

bool OCFileName::MakeWritable(const CString& path) {
    std::error_code error;
    fs::permissions(OnDisk(path), fs::perms::owner_write, fs::perm_options::add, error);
    return !error;
}

CString OCFileName::GetCSIDL(int folder) {
    return GetSpecialFolder(folder);
}

CString OCFileName::GetNewTempFileName() {
    return GetTempFileNameW(GetTempPathW(), u"ksf");
}

CString OCFileName::GetInvalidCharacters() {
    return u"\\/:*?\"<>|"; // what any disk refuses: films travel
}
