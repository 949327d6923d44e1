#include "app/document/FilmPlace.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/common/HashArchive.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/DriveWait.h"

#include <memory>
#include <set>
#include <sys/stat.h>
#include <vector>

namespace {

using Version = std::optional<DWORD>; // a hash of the file; none when it can't be read

// All that this run of the program has read or written. Times would not do: some drives round them, programs that keep
// folders alike set them back, and a drive that failed at the end may have the new file or the old one.
std::set<Version> knownVersions;

Version ReadVersion(const CString& path) {
    constexpr std::size_t LargestFilm = 64 << 20;
    try {
        std::vector<BYTE> block(1 << 20);
        CFile file(path, CFile::modeRead | CFile::shareDenyNone);
        DWORD hash = OCCRC32::Start;
        UINT count = 1;
        for (std::size_t done = 0; count > 0 && done < LargestFilm; done += count) {
            count = file.Read(block.data(), static_cast<UINT>(block.size()));
            hash = OCCRC32::DataCRC32(block.data(), count, hash);
        }
        return hash;
    } catch (CException* const error) { // who opens it finds it, too
        error->Delete();
        return {};
    }
}

// False: the user has stopped waiting for the drive.
bool WaitForVersion(const CString& path, Version& version) {
    const auto read = std::make_shared<Version>();
    const bool hasAnswered =
        WaitForDrive([=] { *read = ReadVersion(path); },
                     FormatTranslated(u"The drive with \"%s\" takes long to answer.", OCFileName::GetFile(path)));
    version = hasAnswered ? *read : Version();
    return hasAnswered;
}

std::optional<dev_t> GetDrive(const CString& path) {
    struct stat folder {};
    const bool isThere = !KnownFiles::IsSilent(path) && stat(ToNative(OCFileName::GetPath(path)).c_str(), &folder) == 0;
    return isThere ? std::optional(folder.st_dev) : std::nullopt;
}

} // namespace

FilmPlace::FilmPlace(const CString& path, const FILETIME& copied)
    : m_path(FullPath(path)), m_drive(GetDrive(path)), m_copied(copied) {}

bool FilmPlace::HasDriveGone() const {
    const std::optional<dev_t> drive = KnownFiles::IsMissing(m_path) ? GetDrive(m_path) : std::nullopt;
    return drive && drive != m_drive;
}

std::optional<FILETIME> FilmPlace::FindOtherVersion() const {
    const auto [state, file] = KnownFiles::Ask(m_path);
    Version version;
    const bool isOther = state == KnownFiles::There && CompareFileTime(file.m_mtime, m_copied) > 0 &&
                         WaitForVersion(m_path, version) && version && !knownVersions.contains(version);
    return isOther ? std::optional(file.m_mtime) : std::nullopt;
}

bool FilmPlace::Read(const CString& path) {
    Version version;
    const bool hasAnswered = WaitForVersion(path, version);
    knownVersions.insert(version);
    return hasAnswered;
}

void FilmPlace::KnowVersion(const CString& file) {
    knownVersions.insert(ReadVersion(file));
}
