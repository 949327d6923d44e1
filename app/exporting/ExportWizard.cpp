#include "app/exporting/ExportWizard.h"

#include "app/document/FileSource.h"
#include "app/document/KestravaDoc.h"
#include "app/exporting/ExportProgress.h"
#include "app/exporting/Texts.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/Shell.h"
#include "engine/foundation/TimeText.h"
#include "engine/playback/RenderEngine.h"
#include "engine/templates/OptionIds.h"
#include "platform/common/FileName.h"
#include "platform/windows/FileDialog.h"

#include <algorithm>
#include <filesystem>

using namespace OrvanAV;

namespace {

enum Control : UINT {
    Types = 1085,
    TemplateTree = 4053,
    Summary = 1088,
    FileSize = 1093,
    Quality = 1010,
    SelectedRange = 1140
};

// Best first: people rarely want less.
constexpr UINT qualityTexts[] = {Text_QualityBest, Text_QualityGood, Text_QualityNormal, Text_QualityLow,
                                 Text_QualityDraft};
constexpr int bestQuality = 4;

Kernel::CPtr<CExportConfig> MakeConfig(const ExportWizardData& data) {
    const Kernel::CPtr<CExportConfig> config(new CExportConfig);
    config->CreateExportOptions(data.fileType->options);
    ReadTemplate(data.chosen, *config->GetExportOptions());
    return config;
}

CString GetExtension(const ExportWizardData& data) {
    return data.chosen.fileExtension.IsEmpty() ? CString(data.fileType->extension) : data.chosen.fileExtension;
}

// A film's own files would be gone before they are read.
bool IsUsedByFilm(CKestravaDoc& document, const CString& path) {
    return std::ranges::any_of(document.GetTimeline()->GetFileSources(), [&](const Timeline::CFileSource* source) {
        return OCFileName::IsSameFileAs(source->GetFileName(), path);
    });
}

// Bytes; 0 when nobody can tell.
double EstimateSize(int bitRate, const CTRange& range) {
    return bitRate > 0 ? range.Size().GetSeconds() * bitRate / 8 : 0;
}

bool HasRoomFor(double bytes, const CString& path) {
    std::error_code error;
    const auto space = std::filesystem::space(OCFileName::GetPath(path).ToUtf8(), error);
    constexpr double megabyte = 1 << 20;
    if (error || bytes <= static_cast<double>(space.available)) {
        return true;
    }
    CString text;
    text.Format(LoadResourceString(Text_NoSpace).View().data(), OCFileName::GetPath(path),
                static_cast<int>(bytes / megabyte), static_cast<int>(static_cast<double>(space.available) / megabyte));
    AfxMessageBox(text, MB_OK | MB_ICONERROR);
    return false;
}

CString ChooseOutputFile(const ExportWizardData& data, CWnd* parent) {
    const CString extension = GetExtension(data);
    CString name = OCFileName::GetTitle(data.document.GetPathName());
    if (name.IsEmpty()) {
        name = LoadResourceString(Text_DefaultName);
    }
    CString filter;
    filter.Format(u"%s|*.%s||", CString(data.fileType->description), extension);
    CFileDialog dialog(false, extension, name + u"." + extension, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, filter,
                       parent);
    dialog.initialFolder = GetFolderSetting(u"Export Path");
    while (dialog.DoModal() == IDOK) {
        const CString path = dialog.GetPathName();
        if (!IsUsedByFilm(data.document, path)) {
            GetAppAttributesMgr().Set(u"Export Path", OCFileName::GetPath(path));
            return path;
        }
        AfxMessageBox(Text_FileInUse, MB_OK | MB_ICONWARNING);
    }
    return {};
}

} // namespace

// --- ExportWizardData ------------------------------------------------------------------------------------------------
ExportWizardData::ExportWizardData(CKestravaDoc& film)
    : document(film), wholeRange(0, film.GetExtent().GetRight()), record(film.GetExportSettings()) {
    if (!film.GetMarkerRange(selectedRange) || selectedRange.IsEmpty()) {
        selectedRange = wholeRange;
    }
    const ExportFileType* const last = FindExportFileType(record.fileType);
    SelectFileType(last ? *last : GetExportFileTypes().front());
}

void ExportWizardData::SelectFileType(const ExportFileType& type) {
    fileType = &type;
    const CKestravaTimeline& timeline = *document.GetTimeline();
    const CMediaTemplate own =
        MakeTemplateFor(type, *timeline.GetVideoMaster()->GetStreamInfo(), *timeline.GetAudioMaster()->GetStreamInfo());
    templates = GetBuiltInTemplates(type);
    templates.insert(templates.begin(), {CString(), {own}});
    CMediaTemplate last;
    const bool isKept =
        last.LoadFromXmlString(record.mediaTemplate) && last.type == type.type && last.name.Find(u"As the film") != 0;
    chosen = isKept ? last : own;
}

// --- The type of file ------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(ExportWizardFileTypePage, CPropertyPage)
ON_CONTROL(LBN_SELCHANGE, Types, OnSelectionChange)
ON_CONTROL(LBN_DBLCLK, Types, OnDoubleClick)
END_MESSAGE_MAP()

bool ExportWizardFileTypePage::OnInitDialog() {
    m_types.SubclassDlgItem(Types, this);
    for (const ExportFileType& type : GetExportFileTypes()) {
        const int index = m_types.AddString(type.description);
        if (&type == m_data.fileType) {
            m_types.SetCurSel(index);
        }
    }
    return CPropertyPage::OnInitDialog();
}

void ExportWizardFileTypePage::OnSetActive() {
    GetSheet()->SetWizardButtons(PSWIZB_NEXT);
}

void ExportWizardFileTypePage::OnSelectionChange() {
    if (const int index = m_types.GetCurSel(); index >= 0) {
        m_data.SelectFileType(GetExportFileTypes()[static_cast<std::size_t>(index)]);
    }
}

void ExportWizardFileTypePage::OnDoubleClick() {
    OnSelectionChange();
    GetSheet()->PostMessage(WM_COMMAND, ID_WIZNEXT);
}

// --- The settings ----------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(ExportWizardTemplatesPage, CPropertyPage)
ON_NOTIFY(TVN_SELCHANGED, TemplateTree, OnTreeSelection)
ON_COMMAND(SelectedRange, OnSelectedRange)
END_MESSAGE_MAP()

void ExportWizardTemplatesPage::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, TemplateTree, m_tree);
    DDX_Control(exchange, Quality, m_quality);
}

bool ExportWizardTemplatesPage::OnInitDialog() {
    CPropertyPage::OnInitDialog();
    for (const UINT text : qualityTexts) {
        m_quality.AddString(LoadResourceString(text));
    }
    m_quality.SetCurSel(std::clamp(bestQuality - m_data.record.quality, 0, bestQuality));
    return true;
}

void ExportWizardTemplatesPage::OnSetActive() {
    GetSheet()->SetWizardButtons(PSWIZB_BACK | PSWIZB_FINISH);
    CWnd* const range = GetDlgItem(SelectedRange);
    range->EnableWindow(m_data.selectedRange != m_data.wholeRange);
    CheckDlgButton(SelectedRange, m_data.useSelectedRange);
    FillTree();
    ShowSummary();
}

void ExportWizardTemplatesPage::FillTree() {
    m_isFilling = true;
    m_tree.DeleteAllItems();
    HTREEITEM selected = nullptr;
    for (const TemplateFolder& folder : m_data.templates) {
        const HTREEITEM parent = folder.name.IsEmpty() ? TVI_ROOT : m_tree.InsertItem(folder.name);
        for (const CMediaTemplate& entry : folder.templates) {
            const HTREEITEM item = m_tree.InsertItem(entry.name, parent);
            m_tree.SetItemData(item, reinterpret_cast<DWORD_PTR>(&entry));
            if (entry.name == m_data.chosen.name) {
                selected = item;
            }
        }
        if (parent != TVI_ROOT) {
            m_tree.Expand(parent, TVE_EXPAND);
        }
    }
    m_tree.SelectItem(selected ? selected : m_tree.GetRootItem());
    m_tree.EnsureVisible(m_tree.GetSelectedItem());
    m_isFilling = false;
}

// A folder stands for its first template.
void ExportWizardTemplatesPage::OnTreeSelection(NMHDR*, LRESULT*) {
    if (m_isFilling) {
        return;
    }
    const HTREEITEM item = m_tree.GetSelectedItem();
    if (const HTREEITEM child = item ? m_tree.GetChildItem(item) : nullptr) {
        m_tree.SelectItem(child);
    } else if (item) {
        m_data.chosen = *reinterpret_cast<const CMediaTemplate*>(m_tree.GetItemData(item));
        ShowSummary();
    }
}

void ExportWizardTemplatesPage::ShowSummary() {
    const Kernel::CPtr<CExportConfig> config = MakeConfig(m_data);
    const bool isPossible = config->Start();
    GetSheet()->SetWizardButtons(PSWIZB_BACK | (isPossible ? PSWIZB_FINISH : PSWIZB_DISABLEDFINISH));
    CString summary = m_data.chosen.name + u"\n", line;
    const CExporter* const exporter = config->GetExporter();
    if (isPossible && exporter->HasVideo()) {
        const CVideoStreamInfo& video = exporter->GetVideoFormat();
        line.Format(LoadResourceString(Text_VideoSummary).View().data(), video.GetDIBFormat().GetWidth(),
                    video.GetDIBFormat().GetHeight(), video.GetFrameRate());
        summary += line;
    }
    if (isPossible && exporter->HasAudio()) {
        const CPCMFormat& sound = exporter->GetAudioFormat().GetPCMFormat();
        line.Format(LoadResourceString(Text_AudioSummary).View().data(), sound.GetSampleRate(),
                    LoadResourceString(sound.GetChannelCount() == 1 ? Text_Mono : Text_Stereo));
        summary += line;
    }
    const double size = EstimateSize(config->GetBitRate(), m_data.GetExportRange());
    line.Format(LoadResourceString(Text_Duration).View().data(),
                FormatTPos(CTPos() + m_data.GetExportRange().Size(), 0));
    SetDlgItemText(Summary, summary + line);
    line.Empty();
    if (size > 0) {
        line.Format(u"%.1f MB", size / (1 << 20));
    }
    SetDlgItemText(FileSize, line);
}

void ExportWizardTemplatesPage::OnSelectedRange() {
    m_data.useSelectedRange = IsDlgButtonChecked(SelectedRange) != 0;
    ShowSummary();
}

bool ExportWizardTemplatesPage::OnWizardFinish() {
    m_data.record.quality = bestQuality - std::max(m_quality.GetCurSel(), 0);
    const CString path = ChooseOutputFile(m_data, this);
    if (path.IsEmpty()) {
        return false;
    }
    const Kernel::CPtr<CExportConfig> config = MakeConfig(m_data);
    const bool isPossible = config->Start();
    if (!HasRoomFor(isPossible ? EstimateSize(config->GetBitRate(), m_data.GetExportRange()) : 0, path)) {
        return false;
    }
    config->Stop();
    const bool isDone = ExportFilm(m_data.document, *config, path, m_data.GetExportRange(), m_data.record.quality);
    m_data.record.fileType = m_data.fileType->type;
    m_data.record.mediaTemplate = m_data.chosen.SaveAsXmlString();
    m_data.document.SetExportSettings(m_data.record);
    return isDone;
}

// --- The wizard ------------------------------------------------------------------------------------------------------
ExportWizard::ExportWizard(CKestravaDoc& document)
    : CPropertySheet(LoadResourceString(Text_ExportMovie)), m_data(document) {
    AddPage(&m_fileTypePage);
    AddPage(&m_templatesPage);
}
