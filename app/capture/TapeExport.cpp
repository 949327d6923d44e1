#include "app/capture/TapeDlg.h"
#include "app/document/KestravaDoc.h"
#include "app/exporting/ExportWizard.h"
#include "engine/templates/OptionIds.h"

// Films that go on a tape: they become a file first, which stays.

using namespace OrvanAV;

namespace {

bool HasFilm() {
    return GetOpenDocument()->GetExtent().GetRight() > 0;
}
std::vector<std::unique_ptr<ExportWizardPage>> CreateNoPages(ExportWizard&) {
    return {};
}

// The sound lies in the frames, or the tape would have none.
void PutSoundIntoFrames(CExportTemplate& chosen) {
    chosen.SetAndGetExportOptions().Set(GUID_OptionType1DV, true);
    chosen.TakeOverOptions();
}

bool ExportToTape(ExportWizard& wizard) {
    const ExportWizardData& data = wizard.GetData();
    return wizard.ExportFile() &&
           ExportFileToCamcorder(data.fileTypeFactory->GetPathName(), data.exportKind == ExportKind::DV) == IDOK;
}

const ExportKindSteps::Add addDV({.kind = ExportKind::DV,
                                  .isPossible = HasFilm,
                                  .createPages = CreateNoPages,
                                  .complete = PutSoundIntoFrames,
                                  .finish = ExportToTape});
const ExportKindSteps::Add
    addHDV({.kind = ExportKind::HDV, .isPossible = HasFilm, .createPages = CreateNoPages, .finish = ExportToTape});

} // namespace
