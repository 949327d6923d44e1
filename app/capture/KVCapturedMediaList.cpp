#include "app/capture/KVCapturedMediaList.h"

#include "app/capture/Texts.h"
#include "platform/base/FileFind.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/FileDialog.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"

CString MakeRecordingPath(const CString& folder, const CString& prefix, const CString& extension) {
    if (KnownFiles::IsSilent(folder)) {
        return {};
    }
    int number = 1;
    while (CFileFind().FindFile(OCFileName::Join(folder, FormatText(u"%s%03i.*", prefix, number)))) {
        ++number;
    }
    CString path;
    return SUCCEEDED(MakeUniqueFileName(path, number, folder, extension, prefix)) ? path : CString();
}

CKVCapturedMediaList::CKVCapturedMediaList(const CString& prefix) {
    UpdateFolder();
    SetPrefix(prefix);
}

void CKVCapturedMediaList::UpdateFolder() {
    SetPath(GetFolderSetting(u"Capture Path"));
}

void CKVCapturedMediaList::AskForFolder(CWnd& owner) {
    const CString folder = ChooseFolder(LoadResourceString(Capture::Text_ChooseFolder), GetPath(), &owner);
    if (!folder.IsEmpty()) {
        SetPath(folder);
        GetAppAttributesMgr().Set(u"Capture Path", folder);
    }
}

CString CKVCapturedMediaList::GetNewPathName(const CString& extension) const {
    return MakeRecordingPath(GetPath(), GetPrefix(), extension);
}
