#pragma once

// One way to export a film: a template, and the options that it stands for.

#include "engine/exporting/ExportFile.h"
#include "engine/templates/MediaTemplates.h"

#include <optional>

namespace OrvanAV {

// What the file will hold.
struct ExportSummary {
    std::optional<CVideoStreamInfo> video;
    std::optional<CAudioStreamInfo> audio;
    CString videoCodec, audioCodec;
    std::int32_t bitRate = -1; // of all streams, a second; -1: unknown
    CString refusal;           // why it cannot be written; empty when it can
};

class CExportTemplate {
public:
    // The template is copied.
    CExportTemplate(const CMediaTemplate& mediaTemplate, CExportOptions::FileType type, const CString& usualExtension);

    const CMediaTemplate& GetMediaTemplate() const { return *m_template; }
    const CString& GetName() const { return m_template->GetName(); }
    CExportOptions::FileType GetFileType() const { return m_type; }
    CString GetFileExtension() const;

    CExportConfig* GetExportConfig() const { return m_config; }
    CExportOptions& SetAndGetExportOptions(); // new ones, as the template says
    void TakeOverOptions();                   // the template gets what has been set in them

    ExportSummary GetSummary() const;
    std::unique_ptr<CExportFile> CreateExportFile(const CString& path) const;

private:
    const std::unique_ptr<CMediaTemplate> m_template;
    const CExportOptions::FileType m_type;
    const CString m_usualExtension;
    const Kernel::CPtr<CExportConfig> m_config{new CExportConfig};
};

} // namespace OrvanAV
