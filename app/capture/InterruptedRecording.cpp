#include "app/capture/InterruptedRecording.h"

#include "app/capture/CapturedMediaImport.h"
#include "app/capture/Texts.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/MessageBox.h"
#include "ui/controls/UiHelpers.h"

#include <algorithm>

namespace {

constexpr const char16_t *GoingOn = u"Recording", *Complete = u"Recorded", *Name = u"Path";

const OCRegistry& Settings() {
    return *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
}

CString List(const std::vector<CString>& paths) {
    constexpr std::size_t Most = 10; // a tape can have a hundred scenes
    CString list;
    for (std::size_t i = 0; i < std::min(paths.size(), Most); ++i) {
        list += paths[i] + u"\n";
    }
    return paths.size() > Most ? list + u"..." : list;
}

} // namespace

void NoteRecording(const CString& path) {
    if (path.IsEmpty()) {
        Settings().DeleteKey(GoingOn);
    } else {
        Settings().Set(GoingOn, Name, path);
    }
    RegistryKey::WriteNow(); // the next moment may be the crash
}

void NoteRecorded(const std::vector<CString>& paths) {
    Settings().DeleteKey(Complete);
    for (std::size_t i = 0; i < paths.size(); ++i) {
        Settings().Set(Complete, FormatText(u"%d", i), paths[i]);
    }
    RegistryKey::WriteNow();
}

void TakeInterruptedRecording() {
    std::vector<CString> paths;
    for (const CString& value : Settings().GetValueList(Complete)) {
        Settings().Get(Complete, value, paths.emplace_back());
    }
    if (CString path; Settings().Get(GoingOn, Name, path) && std::ranges::find(paths, path) == paths.end()) {
        paths.push_back(path);
    }
    if (paths.empty()) {
        return;
    }
    std::vector<CString> silent; // another start may find them
    std::ranges::copy_if(paths, std::back_inserter(silent), KnownFiles::IsSilent);
    NoteRecording({});
    NoteRecorded(silent);
    std::erase_if(paths, [](const CString& path) { return !KnownFiles::IsThere(path); });
    if (!paths.empty()) {
        ImportCapturedFiles(paths);
        AfxMessageBox(LoadAndFormat(Capture::Text_Interrupted, List(paths)), MB_ICONINFORMATION);
    }
}
