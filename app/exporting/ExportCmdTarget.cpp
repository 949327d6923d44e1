#include "app/document/KestravaDoc.h"
#include "app/exporting/ExportWizard.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

namespace {

class ExportCmdTarget : public BaseCmdTarget {
    void OnExportMovie() { ExportWizard(ExportKind::File).DoModal(); }
    void OnUpdateExportMovie(CCmdUI* item) { item->Enable(!GetOpenDocument()->GetExtent().IsEmpty()); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(ExportCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_EXPORT_MOVIE, OnExportMovie)
ON_UPDATE_COMMAND_UI(ID_EXPORT_MOVIE, OnUpdateExportMovie)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<ExportCmdTarget> add(BaseCmdTarget::File);

} // namespace
