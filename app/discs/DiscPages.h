#pragma once

// The pages of the export wizard for discs: a short one with few questions, and one with all options of the template.

#include "app/discs/DiscGauges.h"
#include "app/exporting/ExportPages.h"

void SelectFormatOfMenu(ExportWizard& wizard); // if the Menu Designer was told one

class ExportWizardDiscPage : public ExportWizardPage {
public:
    using ExportWizardPage::ExportWizardPage;

    void DoDataExchange(CDataExchange* exchange) override;
    void OnSetActive() override;
    bool OnWizardFinish() override;

protected:
    void ApplyControls() override;
    virtual void UpdateControlStates();
    void UpdateSizes();                  // and the gauges
    bool ChooseTarget();                 // where it goes
    CString GetOptionName(int id) const; // as messages name it
    bool IsDVD() const { return GetData().exportKind == ExportKind::DVD; }

    DECLARE_MESSAGE_MAP()

private:
    DWORD& GetSizeIndex() const;
    ULONGLONG& GetDetectedCapacity() const;
    ULONGLONG GetCapacity(bool isSafe) const;
    void FillSizes();
    bool ValidateSize() const;

    bool ChooseImage();
    void ShowMenu();

    void OnMenu();
    void OnEditMenu();
    void OnSize();
    void OnDetect();

    CComboBox m_sizes;
    CSpaceGauge m_space;
    CQualityGauge m_quality;
    CMenuPreview m_menu;
    std::optional<std::array<Kernel::CPtr<OrvanGDI::CBitmap>, 2>> m_menuPictures; // drawn when they are first seen
    ULONGLONG m_totalSize = 0;                                                    // estimated, on the disc
};

class ExportWizardMenuPage : public ExportWizardDiscPage {
public:
    explicit ExportWizardMenuPage(ExportWizard& wizard);

    void DoDataExchange(CDataExchange* exchange) override;
    void OnSetActive() override;
    bool OnWizardFinish() override;

private:
    void UpdateControlStates() override;
    bool ValidateExportFolder();
    void OnChange();
    void OnBrowse();
    DECLARE_MESSAGE_MAP()
};

class ExportWizardSimpleDiscPage : public ExportWizardDiscPage {
public:
    explicit ExportWizardSimpleDiscPage(ExportWizard& wizard);

    void DoDataExchange(CDataExchange* exchange) override;
    void OnSetActive() override;
    bool OnWizardFinish() override;

private:
    void SelectTemplate();
    DECLARE_MESSAGE_MAP()

    int m_standard = 0; // 0: PAL, 1: NTSC
    bool m_isWide = false;
};
