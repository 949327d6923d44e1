#include "app/document/FilmPlace.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
#include "platform/common/HashArchive.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/DriveWait.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <sys/stat.h>
#include <vector>

namespace {

constexpr char16_t StoredVersions[] = u"Film versions";

RegistryKey Settings() {
    return {RegistryArea::User, OCAppRegistry::Instance().GetRegistryName()};
}

using Version = std::optional<DWORD>; // a hash of the file; none when it can't be read

// All that was read or written lately, the last first, also before a crash or the end of a session. Times would not do:
// some drives round them, programs that keep folders alike set them back, and a drive that failed at the end may have
// the new file or the old one.
std::vector<DWORD> GetKnownVersions() {
    std::vector<BYTE> bytes;
    Settings().Get(StoredVersions, bytes);
    std::vector<DWORD> versions(bytes.size() / sizeof(DWORD));
    std::memcpy(versions.data(), bytes.data(), versions.size() * sizeof(DWORD));
    return versions;
}

void Know(Version version) {
    constexpr std::size_t Most = 200;
    std::vector<DWORD> versions = GetKnownVersions();
    if (version && (versions.empty() || versions.front() != *version)) {
        versions.insert(versions.begin(), *version);
        versions.resize(std::min(versions.size(), Most));
        const auto* const bytes = reinterpret_cast<const BYTE*>(versions.data());
        Settings().Set(StoredVersions, std::vector<BYTE>(bytes, bytes + versions.size() * sizeof(DWORD)));
    }
}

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

FilmPlace::FilmPlace(const CString& path) : m_path(FullPath(path)), m_drive(GetDrive(path)) {}

bool FilmPlace::HasDriveGone() const {
    const std::optional<dev_t> drive = KnownFiles::IsMissing(m_path) ? GetDrive(m_path) : std::nullopt;
    return drive && drive != m_drive;
}

std::optional<FILETIME> FilmPlace::FindOtherVersion() const {
    const auto [state, file] = KnownFiles::Ask(m_path);
    const std::vector<DWORD> known = GetKnownVersions();
    Version version;
    const bool isOther = state == KnownFiles::There && WaitForVersion(m_path, version) && version &&
                         std::ranges::find(known, *version) == known.end();
    return isOther ? std::optional(file.m_mtime) : std::nullopt;
}

bool FilmPlace::Read(const CString& path) {
    Version version;
    const bool hasAnswered = WaitForVersion(path, version);
    Know(version);
    return hasAnswered;
}

void FilmPlace::KnowVersion(const CString& file) {
    Know(ReadVersion(file));
}
