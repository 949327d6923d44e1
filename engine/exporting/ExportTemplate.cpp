#include "engine/exporting/ExportTemplate.h"

#include "engine/templates/OptionIds.h"
#include "engine/templates/TemplateInterpreters.h"

namespace OrvanAV {

CExportTemplate::CExportTemplate(const CMediaTemplate& mediaTemplate, CExportOptions::FileType type,
                                 const CString& usualExtension)
    : m_template(mediaTemplate.Clone()), m_type(type), m_usualExtension(usualExtension) {
    SetAndGetExportOptions();
}

CString CExportTemplate::GetFileExtension() const {
    CString extension = m_usualExtension;
    m_template->GetFileExtension(extension);
    return extension;
}

CExportOptions& CExportTemplate::SetAndGetExportOptions() {
    m_config->CreateExportOptions(m_type);
    CExportOptions& options = *m_config->GetExportOptions();
    CMediaTemplateVisitorFile(m_type, options).Read(*m_template);
    options.Set(GUID_OptionFileExtension, GetFileExtension());
    return options;
}

void CExportTemplate::TakeOverOptions() {
    CMediaTemplateVisitorFile(m_type, *m_config->GetExportOptions()).Write(*m_template);
}

ExportSummary CExportTemplate::GetSummary() const {
    ExportSummary summary;
    if (!m_config->Start()) {
        summary.refusal = m_config->GetReason();
        return summary;
    }
    const CExporter& exporter = *m_config->GetExporter();
    if (exporter.HasVideo()) {
        summary.video = exporter.GetVideoFormat();
        summary.videoCodec = exporter.GetCodecName(CExporter::VideoStream);
    }
    if (exporter.HasAudio()) {
        summary.audio = exporter.GetAudioFormat();
        summary.audioCodec = exporter.GetCodecName(CExporter::AudioStream);
    }
    summary.bitRate = exporter.GetBitRate();
    m_config->Stop();
    return summary;
}

std::unique_ptr<CExportFile> CExportTemplate::CreateExportFile(const CString& path) const {
    return std::make_unique<CExportFile>(m_config, path);
}

} // namespace OrvanAV
