#include "app/exporting/ExportPages.h"

#include "app/exporting/CustomExportDlg.h"
#include "app/exporting/ExportWizard.h"
#include "app/exporting/Texts.h"
#include "engine/templates/TemplateChoice.h"
#include "platform/base/Translation.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"

using namespace OrvanAV;

ExportWizardData& ExportWizardPage::GetData() const {
    return m_wizard.GetData();
}

void ExportWizardPage::OnSetActive() {
    m_wizard.ShowModeButton(GetTemplate());
}

int ExportWizardPage::OnWizardBack() {
    return m_wizard.PopHistory();
}

bool ExportWizardPage::OnKillActive() {
    ApplyControls();
    return CPropertyPage::OnKillActive();
}

// --- The type of file ------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(ExportWizardFileTypePage, ExportWizardPage)
ON_CONTROL(LBN_SELCHANGE, Export_Types, OnSelectionChange)
ON_CONTROL(LBN_DBLCLK, Export_Types, OnDoubleClick)
END_MESSAGE_MAP()

ExportWizardFileTypePage::ExportWizardFileTypePage(ExportWizard& wizard) : ExportWizardPage(Dialog_FileType, wizard) {}

void ExportWizardFileTypePage::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, Export_Types, m_types);
}

void ExportWizardFileTypePage::OnSetActive() {
    ExportWizardPage::OnSetActive();
    m_wizard.SetWizardButtons(PSWIZB_NEXT);
    m_types.ResetContent();
    if (const CKVExportFileTypeFactory* const factory = GetData().fileTypeFactory.get()) {
        for (int i = 0; i < factory->GetFileTypeCount(); ++i) {
            m_types.AddString(factory->GetFileTypeInfo(i).GetFilterString());
        }
        m_types.SetCurSel(factory->GetCurrentFileTypeIndex());
    }
}

void ExportWizardFileTypePage::OnSelectionChange() {
    const int index = m_types.GetCurSel();
    if (index >= 0 && index != GetData().fileTypeFactory->GetCurrentFileTypeIndex()) {
        m_wizard.SelectFileType(index);
    }
}

void ExportWizardFileTypePage::OnDoubleClick() {
    OnSelectionChange();
    m_wizard.PostMessage(WM_COMMAND, ID_WIZNEXT);
}

int ExportWizardFileTypePage::OnWizardNext() {
    m_wizard.PushHistory(*this);
    return Dialog_Templates;
}

// --- The templates ---------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(ExportWizardTemplatesPage, ExportWizardPage)
ON_NOTIFY(TVN_SELCHANGED, Export_Templates, OnTreeSelection)
ON_COMMAND(Export_SelectedRange, OnSelectedRange)
ON_COMMAND(Export_Customize, OnCustomize)
ON_COMMAND(Export_Delete, OnDelete)
END_MESSAGE_MAP()

// The item to select: that of the current template, or else of the one nearest to the film.
struct ExportWizardTemplatesPage::Choice {
    void Offer(HTREEITEM offered, const CMediaTemplate& candidate) {
        const CVideoStreamInfo& video = factory.GetVideoFormat();
        int itsScore = 0;
        CompareMediaTemplateFormats(candidate, video, factory.GetAudioFormat(),
                                    GetFrameAspectRatio(video.GetDIBFormat()), itsScore);
        itsScore = &candidate == current ? std::numeric_limits<int>::max() : itsScore;
        if (!item || itsScore > score) {
            item = offered;
            score = itsScore;
        }
    }

    const CKVExportFileTypeFactory& factory;
    const CMediaTemplate* current;
    HTREEITEM item = nullptr;
    int score = 0;
};

ExportWizardTemplatesPage::ExportWizardTemplatesPage(ExportWizard& wizard)
    : ExportWizardPage(Dialog_Templates, wizard) {}

void ExportWizardTemplatesPage::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, Export_Templates, m_tree);
    DDX_Control(exchange, Export_Summary, m_summary);
    DDX_Control(exchange, Export_Quality, m_quality);
}

bool ExportWizardTemplatesPage::OnInitDialog() {
    ExportWizardPage::OnInitDialog();
    m_quality.Populate();
    GetDlgItem(Export_KeepFile)->ShowWindow(IsForTape() ? SW_SHOW : SW_HIDE);
    return true;
}

void ExportWizardTemplatesPage::OnSetActive() {
    ExportWizardPage::OnSetActive();
    const ExportWizardData& data = GetData();
    m_quality.SetQuality(data.record.quality);
    GetDlgItem(Export_SelectedRange)->EnableWindow(data.selectedRange != data.wholeRange);
    CheckDlgButton(Export_SelectedRange, data.useSelectedRange);
    FillTree();
}

void ExportWizardTemplatesPage::ApplyControls() {
    GetData().record.quality = m_quality.GetQuality();
}

void ExportWizardTemplatesPage::FillTree() {
    m_isFilling = true;
    m_tree.DeleteAllItems();
    if (CExportFileType* const type = GetData().GetFileType()) {
        Choice choice{*GetData().fileTypeFactory, type->GetTemplate(type->GetCurrentTemplateIndex())};
        if (type->GetTempMediaTemplate()) {
            AddItem(*type->GetTempMediaTemplate(), TVI_ROOT, choice);
        }
        for (const CMediaTemplateObject* node = type->GetTemplates().GetChild(); node; node = node->GetRightSibling()) {
            AddItem(*node, TVI_ROOT, choice);
        }
        m_tree.SelectItem(choice.item);
        m_tree.EnsureVisible(choice.item);
    }
    m_isFilling = false;
    OnTreeSelection(nullptr, nullptr);
}

void ExportWizardTemplatesPage::AddItem(const CMediaTemplateObject& node, HTREEITEM parent, Choice& choice) {
    const auto* const mediaTemplate = dynamic_cast<const CMediaTemplate*>(&node);
    if (mediaTemplate && !SuitsKind(*mediaTemplate, GetData().exportKind)) {
        return;
    }
    const HTREEITEM item = m_tree.InsertItem(TranslatedName(node.GetName()), parent);
    m_tree.SetItemData(item, reinterpret_cast<DWORD_PTR>(&node));
    if (mediaTemplate) {
        return choice.Offer(item, *mediaTemplate);
    }
    for (const CMediaTemplateObject* child = node.GetChild(); child; child = child->GetRightSibling()) {
        AddItem(*child, item, choice);
    }
    if (m_tree.ItemHasChildren(item)) {
        m_tree.Expand(item, TVE_EXPAND);
    } else {
        m_tree.DeleteItem(item);
    }
}

// A folder stands for its first template. It stays selected itself, or the arrow keys could never get past it upwards.
void ExportWizardTemplatesPage::OnTreeSelection(NMHDR*, LRESULT*) {
    if (m_isFilling) {
        return;
    }
    HTREEITEM item = m_tree.GetSelectedItem();
    while (item && m_tree.ItemHasChildren(item)) {
        item = m_tree.GetChildItem(item);
    }
    if (CExportFileType* const type = GetData().GetFileType()) {
        const auto* const node =
            item ? reinterpret_cast<const CMediaTemplateObject*>(m_tree.GetItemData(item)) : nullptr;
        type->SelectExporterFromTemplate(dynamic_cast<const CMediaTemplate*>(node));
    }
    UpdateSummary();
}

void ExportWizardTemplatesPage::UpdateSummary() {
    const CExportTemplate* const chosen = GetData().GetTemplate();
    const ExportSummary summary = chosen ? chosen->GetSummary() : ExportSummary();
    const CTDur duration = GetData().GetExportRange().Size();
    const bool isPossible = chosen && summary.refusal.IsEmpty();
    m_summary.SetSummary(chosen ? TranslatedName(chosen->GetName()) : CString(), summary, duration);
    SetDlgItemText(Export_FileSize, isPossible && summary.bitRate < 0
                                        ? LoadResourceString(Text_SizeUnknown)
                                        : GetEstimatedSizeUIString(duration, summary.bitRate));
    const ExportKind kind = GetData().exportKind;
    const bool isTape = kind == ExportKind::DV || kind == ExportKind::HDV; // which takes only what it knows
    GetDlgItem(Export_Customize)->EnableWindow(chosen && !isTape);
    GetDlgItem(Export_Delete)->EnableWindow(chosen && chosen->GetMediaTemplate().IsCustomTemplate());
    const bool isLast = IsLast();
    m_wizard.SetWizardButtons((GetData().IsFileExport() ? PSWIZB_BACK : 0) |
                              (isPossible ? (isLast ? PSWIZB_FINISH : PSWIZB_NEXT)
                               : isLast   ? PSWIZB_DISABLEDFINISH
                                          : 0));
}

bool ExportWizardTemplatesPage::IsLast() const {
    const ExportKindSteps* const steps = m_wizard.GetSteps();
    return !steps || !steps->lastPage || (steps->needsLastPage && !steps->needsLastPage(GetData()));
}

void ExportWizardTemplatesPage::OnSelectedRange() {
    GetData().useSelectedRange = IsDlgButtonChecked(Export_SelectedRange) != 0;
    UpdateSummary();
}

void ExportWizardTemplatesPage::OnCustomize() {
    CExportFileType& type = *GetData().GetFileType();
    const std::unique_ptr<CMediaTemplate> copy = type.GetCurrentTemplate()->GetMediaTemplate().Clone();
    type.ModifyTemplate(*copy);
    const std::unique_ptr<CExportTemplate> changed = type.CreateExporter(*copy);
    KVCustomExportDlg dialog(*changed, type, &m_wizard);
    if (dialog.DoModal() == IDOK && dialog.GetSavedTemplateIndex() >= 0) {
        type.SelectExporter(dialog.GetSavedTemplateIndex());
        FillTree();
    }
}

void ExportWizardTemplatesPage::OnDelete() {
    CExportFileType& type = *GetData().GetFileType();
    const CString question = LoadAndFormat(Text_DeleteTemplate, TranslatedName(type.GetCurrentTemplate()->GetName()));
    if (AfxMessageBox(question, MB_OKCANCEL | MB_ICONWARNING) == IDOK) {
        type.DeleteTemplate(type.GetCurrentTemplateIndex());
        FillTree();
        SaveTemplatesOrSay(type);
    }
}

int ExportWizardTemplatesPage::OnWizardNext() {
    if (m_wizard.GetSteps()->isFileFirst && !OnWizardFinish()) {
        return -1;
    }
    m_wizard.PushHistory(*this);
    return static_cast<int>(m_wizard.GetSteps()->lastPage);
}

bool ExportWizardTemplatesPage::IsForTape() const {
    return GetData().exportKind == ExportKind::DV || GetData().exportKind == ExportKind::HDV;
}

bool ExportWizardTemplatesPage::OnWizardFinish() {
    CExportTemplate* const chosen = GetData().GetTemplate();
    if (!chosen) {
        return false;
    }
    if (const ExportKindSteps* const steps = m_wizard.GetSteps(); steps && steps->complete) {
        steps->complete(*chosen);
    }
    const bool isTemporary = IsForTape() && !IsDlgButtonChecked(Export_KeepFile) && m_wizard.UseTemporaryFile();
    return (isTemporary || m_wizard.ChooseOutputFile()) && m_wizard.Finish();
}
