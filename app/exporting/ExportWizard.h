#pragma once

// Export Movie: which type of file, which settings, where to; then the film is exported. What was chosen is kept in the
// film for the next time.

#include "app/exporting/ExportPages.h"

class ExportWizard : public CPropertySheet {
public:
    // Discs, tapes and uploads have no pages yet.
    static bool IsOffered(ExportKind kind) { return kind == ExportKind::File || kind == ExportKind::Player; }

    explicit ExportWizard(ExportKind kind); // for the open film
    int DoModal() override;                 // ID_WIZFINISH when the film was exported, else IDCANCEL

    // --- For its pages ---
    ExportWizardData& GetData() { return m_data; }
    void SelectFileType(int index); // and the template used last with it, or the one nearest to the film
    void PushHistory(const CPropertyPage& page) { m_history.push_back(page.GetTemplate()); }
    int PopHistory(); // the template of the page to go back to; -1 when there is none
    bool ChooseOutputFile();
    bool Finish(); // exports. False: it failed or was given up, and the user knows

private:
    void InitFileType();
    CString GetDefaultExportName() const;
    bool CheckDiskSpace() const;
    bool CheckMedia(OrvanAV::NeededFiles& present) const; // false: the user will not do without the others
    bool RunFileExport(const OrvanAV::NeededFiles& media);
    void StoreRecord();

    CKestravaDoc& m_document;
    ExportWizardData m_data;
    ExportWizardFileTypePage m_fileTypePage{*this};
    ExportWizardTemplatesPage m_templatesPage{*this};
    int m_restoredFileTypeIndex = -1;
    std::vector<UINT> m_history;
};
