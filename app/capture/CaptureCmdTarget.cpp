#include "app/capture/CaptureLogging.h"
#include "app/capture/CaptureVideoDialog.h"
#include "app/capture/CapturedMediaImport.h"
#include "app/capture/InterruptedRecording.h"
#include "app/capture/NarrationDlg.h"
#include "app/capture/RipCDDlg.h"
#include "app/capture/TapeDlg.h"
#include "app/capture/Texts.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "engine/foundation/MediaUtilities.h"
#include "platform/common/FileName.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/WinApp.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

// The commands that record.

namespace {

class CaptureCmdTarget : public BaseCmdTarget {
    void OnCapture();
    void OnRipCD();
    void OnWriteToCamcorder();
    void OnNarration() { CNarrationDlg::Open(); }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CaptureCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_CAPTURE, OnCapture)
ON_COMMAND(ID_RIP_CD, OnRipCD)
ON_COMMAND(ID_WRITE_TO_CAMCORDER, OnWriteToCamcorder)
ON_COMMAND(ID_RECORD_NARRATION, OnNarration)
END_MESSAGE_MAP()

// Shows a dialog that records. Answers its files.
template<class Dialog>
std::vector<CString> Record() {
    GetOpenDocument()->SendHint(Hint_BeforeSettings);
    const CaptureLogging log;
    Dialog dialog(AfxGetMainWnd());
    dialog.DoModal();
    return dialog.GetCapturedFiles();
}

void CaptureCmdTarget::OnCapture() {
    CNarrationDlg::CloseAny(); // both want the microphone
    const std::vector<CString> files = Record<CCaptureVideoDialog>();
    ImportCapturedFiles(files, GetAppAttributesMgr().GetBool(u"Capture To Timeline"));
    NoteRecorded({});
}

void CaptureCmdTarget::OnRipCD() {
    ImportCapturedFiles(Record<CRipCDDlg>());
}

void CaptureCmdTarget::OnWriteToCamcorder() {
    for (;;) {
        CFileDialog dialog(true, u"avi", {}, OFN_FILEMUSTEXIST, LoadResourceString(Capture::Text_CamcorderFiles),
                           AfxGetMainWnd());
        dialog.title = LoadResourceString(Capture::Text_WriteToCamcorder);
        dialog.initialFolder = GetFolderSetting(u"Export Path");
        if (dialog.DoModal() != IDOK) {
            return;
        }
        const bool isAvi = dialog.GetFileExt().CompareNoCase(u"avi") == 0;
        if (isAvi && !OrvanAV::IsFileDVType1(dialog.GetPathName())) {
            AfxMessageBox(Capture::Text_NotType1, MB_ICONERROR);
        } else if (isAvi || dialog.GetFileExt().CompareNoCase(u"m2t") == 0) {
            ExportFileToCamcorder(dialog.GetPathName(), isAvi);
            return;
        }
    }
}

const BaseCmdTarget::Add<CaptureCmdTarget> add(BaseCmdTarget::File);

} // namespace
