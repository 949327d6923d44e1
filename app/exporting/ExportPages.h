#pragma once

// The pages of the export wizard that choose what is written.

#include "app/exporting/ExportControls.h"
#include "app/exporting/ExportWizardData.h"
#include "platform/windows/PropertySheet.h"
#include "platform/windows/TreeCtrl.h"

class ExportWizard;

class ExportWizardPage : public CPropertyPage {
public:
    ExportWizardPage(UINT templateId, ExportWizard& wizard) : CPropertyPage(templateId), m_wizard(wizard) {}

    void OnSetActive() override;
    int OnWizardBack() override;
    bool OnKillActive() override;
    virtual bool OnQueryCancel() { return true; } // false: the wizard stays open

protected:
    virtual void ApplyControls() {} // to the data
    ExportWizardData& GetData() const;

    ExportWizard& m_wizard;
};

class ExportWizardFileTypePage : public ExportWizardPage {
public:
    explicit ExportWizardFileTypePage(ExportWizard& wizard);

    void DoDataExchange(CDataExchange* exchange) override;
    void OnSetActive() override;
    int OnWizardNext() override;

private:
    void OnSelectionChange();
    void OnDoubleClick();
    DECLARE_MESSAGE_MAP()

    CListBox m_types;
};

class ExportWizardTemplatesPage : public ExportWizardPage {
public:
    explicit ExportWizardTemplatesPage(ExportWizard& wizard);

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnSetActive() override;
    int OnWizardNext() override;
    bool OnWizardFinish() override;

private:
    struct Choice;

    void ApplyControls() override;
    void FillTree();
    void AddItem(const OrvanAV::CMediaTemplateObject& node, HTREEITEM parent, Choice& choice);
    void UpdateSummary(); // and what can be pressed
    bool IsLast() const;
    bool IsForTape() const; // where the file is only on its way

    void OnTreeSelection(NMHDR*, LRESULT*);
    void OnSelectedRange();
    void OnCustomize();
    void OnDelete();
    DECLARE_MESSAGE_MAP()

    CTreeCtrl m_tree; // the data of an item is its node
    ExportSummaryWnd m_summary;
    CManufactureQualityCombo m_quality;
    bool m_isFilling = false;
};
