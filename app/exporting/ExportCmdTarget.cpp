#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/exporting/ExportWizard.h"
#include "app/exporting/Texts.h"
#include "app/panes/ActionPane.h"
#include "app/program/MainWindow.h"
#include "platform/uikit/ToolBar.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

namespace {

constexpr UINT kindPictures = 106;
constexpr int kindPictureCount = 7;
constexpr Resources::Picture pictures[] = {{Resources::Picture::Png, kindPictures, "app/exporting/kinds.png"}};
const Resources::Add addPictures(pictures);

constexpr struct {
    ExportKind kind;
    int image;
    UINT label;
} kinds[] = {
    {ExportKind::DVD, 0, Text_DVD},         {ExportKind::VCD, 5, Text_VCD},   {ExportKind::DV, 1, Text_DVCamcorder},
    {ExportKind::HDV, 6, Text_HDV},         {ExportKind::File, 2, Text_File}, {ExportKind::Player, 3, Text_Player},
    {ExportKind::Sharing, 4, Text_Sharing},
};

class ExportCmdTarget : public BaseCmdTarget {
    void OnExportMovie();
    void OnUpdateExportMovie(CCmdUI* item) { item->Enable(!GetOpenDocument()->GetExtent().IsEmpty()); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(ExportCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_EXPORT_MOVIE, OnExportMovie)
ON_UPDATE_COMMAND_UI(ID_EXPORT_MOVIE, OnUpdateExportMovie)
END_MESSAGE_MAP()

// Where to? The answers come up below the button.
void ExportCmdTarget::OnExportMovie() {
    std::vector<ActionPane::Action> actions;
    for (const auto& [kind, image, label] : kinds) {
        actions.push_back({static_cast<int>(kind), image, label, IsExportPossible(kind)});
    }
    const OUIToolBarButton& button = *FindToolBarButton(ID_EXPORT_MOVIE);
    CRect place = button.GetItemRect();
    button.GetToolBar()->ClientToScreen(&place);
    const int chosen = ActionPane(std::move(actions), kindPictures, kindPictureCount)
                           .Choose({place.left, place.bottom}, button.GetToolBar()->GetTopLevelParent());
    if (chosen < 0) {
        return;
    }
    SelectAndNotify(nullptr);
    ExportWizard(static_cast<ExportKind>(chosen)).DoModal();
}

const BaseCmdTarget::Add<ExportCmdTarget> add(BaseCmdTarget::File);

} // namespace
