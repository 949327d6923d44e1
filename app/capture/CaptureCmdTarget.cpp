#include "app/capture/NarrationDlg.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

// The commands that record.

namespace {

class CaptureCmdTarget : public BaseCmdTarget {
    void OnNarration() { CNarrationDlg::Open(); }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CaptureCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_RECORD_NARRATION, OnNarration)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CaptureCmdTarget> add(BaseCmdTarget::File);

} // namespace
