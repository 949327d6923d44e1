#pragma once

// Runs the disc library on the open film: hands it the chapters, and exports what it asks for.

#include "app/exporting/ExportWizardData.h"
#include "discdesigner/burning/BurnUI.h"

bool HasMinimumDiscDuration(); // of the open film: nothing shorter can be put on a disc

class CKVBurnUI : public BurnUI {
public:
    // What was chosen in the wizard. The template says how the film is exported; its options are set.
    CKVBurnUI(const ExportRecord& record, OrvanAV::CExportTemplate& exportTemplate);

    unsigned RunDiscExport(CWnd* parent); // see DoModal

    void ShowHelpTopic(int topic) override;
    OrvanAV::CExportTemplate* GetVideoExportTemplate(DocSize::Type type, double bitRate) override;
    std::shared_ptr<OrvanAV::CExportFile> CreateMovieExportFile(const OrvanAV::CExportTemplate& how,
                                                                const CString& path, const OrvanAV::CTRange& range,
                                                                int quality) override;
    bool FindCachedExport(const OrvanAV::CExportTemplate& how, const OrvanAV::CTRange& range, int quality,
                          CString& path, double& bitRate) override;
    void CacheExportRange(const OrvanAV::CExportTemplate& how, const CString& path, const OrvanAV::CTRange& range,
                          int quality) override;
    double EstimateVideoBitRate(DocSize::Type type, ULONGLONG size, OrvanAV::CTDur duration) override;

private:
    BurnInfo CreateBurnInfo() const;

    CKestravaDoc& m_document;
    const ExportRecord& m_record;
    OrvanAV::CExportTemplate& m_exportTemplate;
    const std::unique_ptr<CKVExportFileTypeFactory> m_fileTypes;
};
