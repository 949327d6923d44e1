// Discs as kinds of export.

#include "app/discs/DiscPages.h"
#include "app/discs/KVBurnUI.h"
#include "app/discs/Texts.h"
#include "app/document/FilmPicture.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/exporting/ExportWizard.h"
#include "app/program/MainWindow.h"
#include "discdesigner/burning/WriteCommands.h"
#include "engine/templates/OptionIds.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

using namespace OrvanAV;

namespace {

std::vector<std::unique_ptr<ExportWizardPage>> CreateDiscPages(ExportWizard& wizard) {
    std::vector<std::unique_ptr<ExportWizardPage>> pages;
    pages.push_back(std::make_unique<ExportWizardMenuPage>(wizard));
    pages.push_back(std::make_unique<ExportWizardSimpleDiscPage>(wizard));
    return pages;
}

void OfferMenuDesigner(ExportWizard& wizard) {
    DiscExportSettings& disc = wizard.GetData().record.disc;
    if (disc.discMenu && wizard.GetDocument().GetFilm().disc.menuDesign.IsEmpty()) {
        disc.discMenu = AfxMessageBox(Text_OfferMenuDesigner, MB_YESNO | MB_ICONQUESTION) == IDYES;
        if (disc.discMenu) { // that of a Video CD looks different
            const bool isPal = GetNearestDiscFormat(*GetDocumentVideoStreamInfo()).IsPAL();
            const DocSize videoCd(isPal ? DocSize::PAL_VCD : DocSize::NTSC_VCD);
            const bool isVideoCd = wizard.GetData().exportKind == ExportKind::VCD;
            CKVBurnUI().RunDiscExport(AfxGetMainWnd(), false, isVideoCd ? &videoCd : nullptr);
        }
    }
}

bool WriteFilm(ExportWizard& wizard) {
    ExportWizardData& data = wizard.GetData();
    DiscExportSettings& disc = data.record.disc;
    CExportTemplate& chosen = *data.GetTemplate();
    CExportOptions& options = chosen.SetAndGetExportOptions();
    if (data.exportKind == ExportKind::DVD && disc.fitToDisc) {
        options.Set(GUID_OptionVideoBitrate, disc.videoBitRate);
    }
    options.Set(GUID_OptionVideoBitrateType, 0); // constant: then its size is known
    chosen.TakeOverOptions();
    CKVBurnUI discs(data, chosen);
    const unsigned result = discs.RunDiscExport(&wizard);
    if (disc.target == DiscExportSettings::Folder) {
        disc.outputFolder = discs.GetBurnInfo().prefs.qdiBurnFolder;
    }
    return result & BurnUI::ResultDiscWritten;
}

constexpr ExportKindSteps GetSteps(ExportKind kind) {
    return {.kind = kind,
            .isPossible = HasMinimumDiscDuration,
            .createPages = CreateDiscPages,
            .begin = OfferMenuDesigner,
            .selectTemplate = SelectFormatOfMenu,
            .basicPage = Dialog_SimpleDisc,
            .lastPage = Dialog_DiscMenu,
            .advancedSetting = u"Advanced Disc Export",
            .finish = WriteFilm};
}
const ExportKindSteps::Add addDVD(GetSteps(ExportKind::DVD)), addVCD(GetSteps(ExportKind::VCD));

class DiscCmdTarget : public BaseCmdTarget {
    void OnWriteFromImage() { WriteDiscFromImage(nullptr, GetDiscExportFolder()); }
    void OnExportDisc() { RunDesigner(false); }
    void OnMenuDesigner();
    void OnUpdateMenuDesigner(CCmdUI* item) { item->Enable(RememberTrial(item->m_nID, HasMinimumDiscDuration)); }

    static unsigned RunDesigner(bool offersWriting);

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(DiscCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_EXPORT_DISC, OnExportDisc)
ON_COMMAND(ID_DISC_FROM_IMAGE, OnWriteFromImage)
ON_COMMAND_AND_UPDATE(ID_MENU_DESIGNER, MenuDesigner)
END_MESSAGE_MAP()

unsigned DiscCmdTarget::RunDesigner(bool offersWriting) {
    PlayFilm(0); // it would be heard behind a window that takes no clicks
    const unsigned result = CKVBurnUI().RunDiscExport(AfxGetMainWnd(), offersWriting);
    constexpr unsigned HasDesigned =
        BurnUI::ResultContentChanged | BurnUI::ResultUserBurnDVD | BurnUI::ResultUserBurnVCD;
    if (result & HasDesigned) { // whoever designs a menu wants it, also if the last disc had none
        CKestravaDoc& film = *GetOpenDocument();
        ExportRecord next = film.GetExportSettings();
        next.disc.discMenu = true;
        film.SetExportSettings(next);
    }
    return result;
}

// The user can leave the designer to write the disc at once.
void DiscCmdTarget::OnMenuDesigner() {
    const unsigned result = RunDesigner(true);
    if (result & BurnUI::ResultUserBurnDVD) {
        ExportWizard(ExportKind::DVD).DoModal();
    } else if (result & BurnUI::ResultUserBurnVCD) {
        ExportWizard(ExportKind::VCD).DoModal();
    }
}

const BaseCmdTarget::Add<DiscCmdTarget> add(BaseCmdTarget::File);

} // namespace
