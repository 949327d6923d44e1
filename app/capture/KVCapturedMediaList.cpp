#include "app/capture/KVCapturedMediaList.h"

#include "app/capture/Texts.h"
#include "platform/windows/FileDialog.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"

CKVCapturedMediaList::CKVCapturedMediaList(const CString& prefix) {
    SetPath(GetFolderSetting(u"Capture Path"));
    SetPrefix(prefix);
}

void CKVCapturedMediaList::AskForFolder(CWnd& owner) {
    const CString folder = ChooseFolder(LoadResourceString(Capture::Text_ChooseFolder), GetPath(), &owner);
    if (!folder.IsEmpty()) {
        SetPath(folder);
        GetAppAttributesMgr().Set(u"Capture Path", folder);
    }
}

CString CKVCapturedMediaList::GetNewPathName(const CString& extension) const {
    CString path;
    return SUCCEEDED(MakeUniqueFileName(path, 1, GetPath(), extension, GetPrefix())) ? path : CString();
}
