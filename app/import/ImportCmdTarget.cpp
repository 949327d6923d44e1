#include "app/docking/PaneManager.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/import/ImportWizard.h"
#include "app/panes/MediaBinGallery.h"
#include "app/panes/MediaPane.h"
#include "app/program/MainWindow.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

namespace {

class ImportCmdTarget : public BaseCmdTarget {
    void OnGetMedia() {
        const std::vector<CString> copies = RunRemovableDeviceImport();
        if (!copies.empty()) {
            GetMediaPane()->GetActiveGallery().AddFiles(copies);
            GetPaneManager().ShowPane(Pane_Media);
            GetOpenDocument()->SendHint(Hint_MediaAdded);
        }
    }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(ImportCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_GET_MEDIA, OnGetMedia)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<ImportCmdTarget> add(BaseCmdTarget::File);

} // namespace
