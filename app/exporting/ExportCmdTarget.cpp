#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/exporting/ExportWizard.h"
#include "app/exporting/Texts.h"
#include "app/panes/ActionPane.h"
#include "app/program/MainWindow.h"
#include "platform/base/Translation.h"
#include "platform/uikit/ToolBar.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

namespace {

constexpr UINT KindPictures = 106;
constexpr int KindPictureCount = 7;
constexpr Resources::Picture Pictures[] = {{Resources::Picture::Png, KindPictures, "app/exporting/kinds.png"}};
const Resources::Add addPictures(Pictures);

constexpr const char16_t* TooShort = ListText(u"The film is too short for a disc");
constexpr struct {
    ExportKind kind;
    int image;
    UINT label;
    const char16_t* hint;
    const char16_t* refusal = hint; // when it can't be chosen
} Kinds[] = {
    {ExportKind::DVD, 0, Text_DVD, ListText(u"A disc with a menu, for the television"), TooShort},
    {ExportKind::VCD, 5, Text_VCD, ListText(u"A CD for players that know no DVD"), TooShort},
    {ExportKind::DV, 1, Text_DVCamcorder, ListText(u"Onto the tape of a DV camcorder")},
    {ExportKind::HDV, 6, Text_HDV, ListText(u"Onto the tape of an HDV camcorder")},
    {ExportKind::File, 2, Text_File, ListText(u"A video file for phones, computers, televisions and the web")},
    {ExportKind::Player, 3, Text_Player, ListText(u"A small video file for these players")},
    {ExportKind::Sharing, 4, Text_Sharing, ListText(u"Straight onto the web"),
     ListText(u"No video service is set up here. Choose \"File\", and upload that")},
};

class ExportCmdTarget : public BaseCmdTarget {
    void OnExportMovie();
    void OnUpdateExportMovie(CCmdUI* item) {
        item->Enable(RememberTrial(item->m_nID, [] { return !GetOpenDocument()->GetExtent().IsEmpty(); }));
    }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(ExportCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_EXPORT_MOVIE, OnExportMovie)
ON_UPDATE_COMMAND_UI(ID_EXPORT_MOVIE, OnUpdateExportMovie)
END_MESSAGE_MAP()

// Where to? The answers come up below the button.
void ExportCmdTarget::OnExportMovie() {
    std::vector<ActionPane::Action> actions;
    for (const auto& [kind, image, label, hint, refusal] : Kinds) {
        const bool isPossible = IsExportPossible(kind);
        actions.push_back({static_cast<int>(kind), image, label, isPossible ? hint : refusal, isPossible});
    }
    const OUIToolBarButton& button = *FindToolBarButton(ID_EXPORT_MOVIE);
    CRect place = button.GetItemRect();
    button.GetToolBar()->ClientToScreen(&place);
    const int chosen =
        ActionPane(ListText(u"Where should your film go?"), std::move(actions), KindPictures, KindPictureCount)
            .Choose({place.left, place.bottom}, button.GetToolBar()->GetTopLevelParent());
    if (chosen < 0) {
        return;
    }
    SelectAndNotify(nullptr);
    ExportWizard(static_cast<ExportKind>(chosen)).DoModal();
}

const BaseCmdTarget::Add<ExportCmdTarget> add(BaseCmdTarget::File);

} // namespace
