#pragma once

// Export Movie: which type of file, which settings, where to; then the film is exported. What was chosen is kept in the
// film for the next time.

#include "app/exporting/ExportKinds.h"
#include "app/exporting/ExportPages.h"

CString GetTemporaryExportFolder(); // what is in it goes when the program ends

class ExportWizard : public CPropertySheet {
public:
    explicit ExportWizard(ExportKind kind); // for the open film
    int DoModal() override;                 // ID_WIZFINISH when the film was exported, else IDCANCEL
    bool OnInitDialog() override;

    // --- For its pages ---
    ExportWizardData& GetData() { return m_data; }
    const ExportKindSteps* GetSteps() const { return m_steps; } // null: a file is written, and that's all
    CKestravaDoc& GetDocument() { return m_document; }
    void SelectFileType(int index); // and the template used last with it, or the one nearest to the film
    void PushHistory(const CPropertyPage& page) { m_history.push_back(page.GetTemplate()); }
    int PopHistory();               // the template of the page to go back to; -1 when there is none
    void ShowModeButton(UINT page); // which leads from the basic page to the others, and back
    bool ChooseOutputFile();
    // Instead, for a film that is only on its way elsewhere: the file goes when the program ends. One that was exported
    // before is taken without a question. False: there is no place.
    bool UseTemporaryFile();
    bool Finish();     // exports. False: it failed or was given up, and the user knows
    bool ExportFile(); // the same, for kinds that need a file first
    CString GetDefaultExportName() const;

private:
    void OnCancel() override;
    void InitFileType();
    void SuggestOutputFile();
    bool FindSameFilm(CString& path) const; // that was exported before
    bool CheckDiskSpace() const;
    int FindPage(UINT templateId) const; // its index
    int GetFirstPage() const;
    bool RunFileExport();
    void OnSwitchMode();
    void StoreRecord();

    DECLARE_MESSAGE_MAP()

    CKestravaDoc& m_document;
    ExportWizardData m_data;
    ExportWizardFileTypePage m_fileTypePage{*this};
    ExportWizardTemplatesPage m_templatesPage{*this};
    const ExportKindSteps* const m_steps;
    std::vector<std::unique_ptr<ExportWizardPage>> m_morePages; // of this kind
    CButton m_modeButton;
    int m_restoredFileTypeIndex = -1;
    CString m_existingFile; // the same film, which was exported before and will do
    std::vector<UINT> m_history;
};
