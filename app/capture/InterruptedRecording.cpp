#include "app/capture/InterruptedRecording.h"

#include "app/capture/CapturedMediaImport.h"
#include "app/capture/Texts.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
#include "platform/windows/MessageBox.h"
#include "ui/controls/UiHelpers.h"

namespace {

constexpr const char16_t *key = u"Recording", *name = u"Path";

const OCRegistry& Settings() {
    return *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
}

} // namespace

void NoteRecording(const CString& path) {
    if (path.IsEmpty()) {
        Settings().DeleteKey(key);
    } else {
        Settings().Set(key, name, path);
    }
    RegistryKey::WriteNow(); // the next moment may be the crash
}

void TakeInterruptedRecording() {
    CString path;
    if (Settings().Get(key, name, path)) {
        NoteRecording({});
        if (OCFileName::Exists(path)) {
            ImportCapturedFiles({path});
            AfxMessageBox(LoadAndFormat(Capture::Text_Interrupted, path), MB_ICONINFORMATION);
        }
    }
}
