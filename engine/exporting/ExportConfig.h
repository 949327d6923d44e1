#pragma once

// How a film shall be exported: the options, and an exporter for them. Dialogs fill it in; the engine runs it.

#include "engine/exporting/Exporter.h"

#include <set>

namespace OrvanAV {

class CExportConfig : public Kernel::CRefCount {
public:
    explicit CExportConfig(CExporter* exporter = nullptr) : m_exporter(exporter) {}

    void CreateExportOptions(CExportOptions::FileType type);       // new ones; what was there is given up
    CExportOptions* GetExportOptions() const { return m_options; } // null: no such type, or nothing chosen yet
    CExporter* GetExporter() const { return m_exporter; }          // null before Start

    // Media that the user knows to be missing. Any other file that cannot be found ends the export.
    void SetMissingFiles(const std::set<CString>& paths) { m_missingFiles = paths; }
    const std::set<CString>& GetMissingFiles() const { return m_missingFiles; }

    bool Start(); // makes the exporter; false when it refuses the options. Counts
    void Stop();
    std::int32_t GetBitRate() const { return m_exporter ? m_exporter->GetBitRate() : -1; } // a second; -1: unknown
    CString GetReason() const { return m_exporter ? m_exporter->GetReason() : CString(); } // why it failed

private:
    Kernel::CPtr<CExporter> m_exporter;
    Kernel::CPtr<CExportOptions> m_options;
    std::set<CString> m_missingFiles;
    int m_starts = 0;
};

} // namespace OrvanAV
