#include "app/capture/CaptureVideoDialog.h"
#include "app/capture/CapturedMediaImport.h"
#include "app/capture/NarrationDlg.h"
#include "app/capture/RipCDDlg.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "engine/capture/CaptureLog.h"
#include "platform/windows/WinApp.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

// The commands that record.

namespace {

class CaptureCmdTarget : public BaseCmdTarget {
    void OnCapture();
    void OnRipCD();
    void OnNarration() { CNarrationDlg::Open(); }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CaptureCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_CAPTURE, OnCapture)
ON_COMMAND(ID_RIP_CD, OnRipCD)
ON_COMMAND(ID_RECORD_NARRATION, OnNarration)
END_MESSAGE_MAP()

// Shows a dialog that records, writes a log of what happens there, and takes over its files.
template<class Dialog>
void Record() {
    GetOpenDocument()->SendHint(Hint_BeforeSettings);
    OrvanAV::CCaptureLog& log = OrvanAV::CCaptureLog::Instance();
    log.Initialise(GetFolderSetting(u"Capture Path"), u"Capture");
    log.StartLogging();
    Dialog dialog(AfxGetMainWnd());
    dialog.DoModal();
    log.StopLogging();
    log.Close();
    ImportCapturedFiles(dialog.GetCapturedFiles());
}

void CaptureCmdTarget::OnCapture() {
    CNarrationDlg::CloseAny(); // both want the microphone
    Record<CCaptureVideoDialog>();
}

void CaptureCmdTarget::OnRipCD() {
    Record<CRipCDDlg>();
}

const BaseCmdTarget::Add<CaptureCmdTarget> add(BaseCmdTarget::File);

} // namespace
