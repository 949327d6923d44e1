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

bool ExportToTape(ExportWizard& wizard) {
    ExportWizardData& data = wizard.GetData();
    const bool isDv = data.exportKind == ExportKind::DV;
    if (isDv) {
        data.GetTemplate()->SetAndGetExportOptions().Set(GUID_OptionType1DV, true); // as it lies on tapes
        data.GetTemplate()->TakeOverOptions();
    }
    if (!wizard.ExportFile()) {
        return false;
    }
    return ExportFileToCamcorder(data.fileTypeFactory->GetPathName(), isDv) == IDOK;
}

const ExportKindSteps::Add
    addDV({.kind = ExportKind::DV, .isPossible = HasFilm, .createPages = CreateNoPages, .finish = ExportToTape});
const ExportKindSteps::Add
    addHDV({.kind = ExportKind::HDV, .isPossible = HasFilm, .createPages = CreateNoPages, .finish = ExportToTape});

} // namespace
