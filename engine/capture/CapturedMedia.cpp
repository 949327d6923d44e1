#include "engine/capture/CapturedMedia.h"

#include "platform/base/Path.h"
#include "platform/common/DriveThread.h"
#include "platform/common/FileName.h"

#include <algorithm>

namespace OrvanAV {

CCapturedMedia::~CCapturedMedia() {
    if (m_isRecorded && m_isDelete) { // a drive that is silent may do it later
        DoForDrive([path = m_path] { DeleteFileW(path); }, [](int waited) { return waited < 700; });
    }
}

CCapturedMedia* CCapturedMediaList::GetCapturedMedia(const CString& extension) {
    const CString folder = OCFileName::RemoveBackslash(m_folder);
    const auto unwanted = std::ranges::find_if(m_media, [&](const CCapturedMedia& one) {
        return one.IsDelete() && OCFileName::GetExt(one.GetPathName()).CompareNoCase(extension) == 0 &&
               OCFileName::GetPath(one.GetPathName()) == folder && one.GetPrefix() == m_prefix;
    });
    if (unwanted != m_media.end()) {
        return &*unwanted;
    }
    const CString path = GetNewPathName(extension);
    return path.IsEmpty() ? nullptr : &m_media.emplace_back(path, m_prefix);
}

CCapturedMedia* CCapturedMediaList::Find(const CString& path) {
    const auto found = std::ranges::find(m_media, path, &CCapturedMedia::GetPathName);
    return found != m_media.end() ? &*found : nullptr;
}

} // namespace OrvanAV
