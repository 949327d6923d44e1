#pragma once

// Export Movie: which type of file, which settings, where to; then the film is exported. What was chosen is kept in the
// film for the next time.

#include "app/exporting/ExportRecord.h"
#include "engine/exporting/ExportTemplates.h"
#include "platform/windows/PropertySheet.h"
#include "platform/windows/TreeCtrl.h"

class CKestravaDoc;

// What the pages share.
struct ExportWizardData {
    explicit ExportWizardData(CKestravaDoc& film);

    void SelectFileType(const OrvanAV::ExportFileType& type); // and the template used last with it, or the film's own
    OrvanAV::CTRange GetExportRange() const { return useSelectedRange ? selectedRange : wholeRange; }

    CKestravaDoc& document;
    OrvanAV::CTRange selectedRange; // between the markers; all when there are none
    OrvanAV::CTRange wholeRange;
    bool useSelectedRange = false;
    const OrvanAV::ExportFileType* fileType = nullptr;
    std::vector<OrvanAV::TemplateFolder> templates; // of that type
    OrvanAV::CMediaTemplate chosen;
    ExportRecord record;
};

class ExportWizardFileTypePage : public CPropertyPage {
public:
    static constexpr UINT Template = 1050;

    explicit ExportWizardFileTypePage(ExportWizardData& data) : CPropertyPage(Template), m_data(data) {}
    bool OnInitDialog() override;
    void OnSetActive() override;

private:
    void OnSelectionChange();
    void OnDoubleClick();
    DECLARE_MESSAGE_MAP()

    ExportWizardData& m_data;
    CListBox m_types;
};

class ExportWizardTemplatesPage : public CPropertyPage {
public:
    static constexpr UINT Template = 1048;

    explicit ExportWizardTemplatesPage(ExportWizardData& data) : CPropertyPage(Template), m_data(data) {}
    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnSetActive() override;
    bool OnWizardFinish() override;

private:
    void FillTree();
    void ShowSummary();
    void OnTreeSelection(NMHDR*, LRESULT*);
    void OnSelectedRange();
    DECLARE_MESSAGE_MAP()

    ExportWizardData& m_data;
    CTreeCtrl m_tree;
    CComboBox m_quality;
    bool m_isFilling = false;
};

class ExportWizard : public CPropertySheet {
public:
    explicit ExportWizard(CKestravaDoc& document);

private:
    ExportWizardData m_data;
    ExportWizardFileTypePage m_fileTypePage{m_data};
    ExportWizardTemplatesPage m_templatesPage{m_data};
};
