#include "app/document/FilmPlace.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/common/HashArchive.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/DriveWait.h"

#include <filesystem>
#include <memory>
#include <sys/stat.h>
#include <vector>

namespace {

// None: the user has stopped waiting for the drive. Once it was read, nobody waits for it again.
std::optional<CString> WaitForVersion(const CString& path) {
    const auto version = std::make_shared<CString>();
    const bool hasAnswered =
        WaitForDrive([=] { *version = FilmPlace::GetVersion(path); },
                     FormatTranslated(u"The drive with \"%s\" takes long to answer.", OCFileName::GetFile(path)));
    return hasAnswered ? std::optional(*version) : std::nullopt;
}

std::optional<dev_t> GetDrive(const CString& path) {
    struct stat folder {};
    const bool isThere = !KnownFiles::IsSilent(path) && stat(ToNative(OCFileName::GetPath(path)).c_str(), &folder) == 0;
    return isThere ? std::optional(folder.st_dev) : std::nullopt;
}

// After a crash an empty folder may be all that is left of it.
std::optional<dev_t> GetDriveWithFiles(const CString& path) {
    std::error_code unknown;
    const std::optional<dev_t> drive = GetDrive(path);
    return drive && !std::filesystem::is_empty(ToNative(OCFileName::GetPath(path)), unknown) ? drive : std::nullopt;
}

} // namespace

FilmPlace::FilmPlace(const CString& path, const CString& versions)
    : m_path(FullPath(path)), m_versions(versions), m_drive(GetDriveWithFiles(path)) {}

std::optional<FilmPlace> FilmPlace::Read(const CString& path) {
    const std::optional<CString> version = WaitForVersion(path);
    return version ? std::optional(FilmPlace(path, *version)) : std::nullopt;
}

CString FilmPlace::GetVersion(const CString& file) {
    constexpr std::size_t LargestFilm = 64 << 20;
    CString version;
    try {
        std::vector<BYTE> block(1 << 20);
        CFile film(file, CFile::modeRead | CFile::shareDenyNone);
        DWORD hash = OCCRC32::Start;
        UINT count = 1;
        for (std::size_t done = 0; count > 0 && done < LargestFilm; done += count) {
            count = film.Read(block.data(), static_cast<UINT>(block.size()));
            hash = OCCRC32::DataCRC32(block.data(), count, hash);
        }
        version.Format(u"%08X,", hash);
    } catch (CException* const error) { // who opens it finds it, too
        error->Delete();
    }
    return version;
}

bool FilmPlace::HasDriveGone() const {
    const std::optional<dev_t> drive = KnownFiles::IsMissing(m_path) ? GetDrive(m_path) : std::nullopt;
    return drive && drive != m_drive;
}

std::optional<FilmPlace::OtherVersion> FilmPlace::FindOtherVersion() const {
    const auto [state, file] = KnownFiles::Ask(m_path);
    if (state != KnownFiles::There || m_versions.IsEmpty()) {
        return std::nullopt;
    }
    const CString version = WaitForVersion(m_path).value_or(CString());
    const bool isCertain = !version.IsEmpty(), isOwn = isCertain && m_versions.Find(version) >= 0;
    return isOwn ? std::nullopt : std::optional(OtherVersion{file.m_mtime, isCertain});
}
