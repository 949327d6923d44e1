#include "platform/common/AppUserFile.h"

#include "platform/base/Path.h"
#include "platform/common/FileName.h"

OCAppUserFile& OCAppUserFile::Instance() {
    static auto* instance = new OCAppUserFile;
    return *instance;
}

void OCAppUserFile::InitInstance(const CString& installed, const CString& subPath) {
    m_installed = installed;
    m_user = OCFileName::Join(OCFileName::GetCSIDL(CSIDL_LOCAL_APPDATA), subPath);
}

bool OCAppUserFile::GetUserRegFile(const CString& folder, const CString& name, CString& path) const {
    path = OCFileName::Join(GetUserRegFolder(folder), name);
    if (!OCFileName::Exists(path)) {
        CopyOriginalRegFile(folder, name);
    }
    return OCFileName::ExistsAsDir(OCFileName::GetPath(path));
}

bool OCAppUserFile::CopyOriginalRegFile(const CString& folder, const CString& name) const {
    const CString original = OCFileName::Join(OCFileName::Join(m_installed, folder), name);
    return OCFileName::Exists(original) && CopyFileEx(original, OCFileName::Join(GetUserRegFolder(folder), name));
}

CString OCAppUserFile::GetUserRegFolder(const CString& name) const {
    const CString folder = OCFileName::Join(m_user, name);
    OCFileName::CreateFolder(folder);
    return folder;
}
