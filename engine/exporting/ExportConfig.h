#pragma once

// How a film shall be exported: the options, and an exporter for them. Dialogs fill it in; the engine runs it.

#include "engine/exporting/Exporter.h"

namespace OrvanAV {

class CExportConfig : public Kernel::CRefCount {
public:
    // The exporter may be one that no type of options stands for.
    explicit CExportConfig(CExporter* exporter = nullptr, CExportOptions* options = nullptr)
        : m_exporter(exporter), m_options(options) {}

    void CreateExportOptions(CExportOptions::FileType type);       // new ones; what was there is given up
    CExportOptions* GetExportOptions() const { return m_options; } // null: no such type, or nothing chosen yet
    CExporter* GetExporter() const { return m_exporter; }          // null before Start

    bool Start(); // makes the exporter and opens it; false when it refuses the options. Counts
    void Stop();
    CString GetReason() const { return m_exporter ? m_exporter->GetReason() : CString(); } // why it failed

private:
    Kernel::CPtr<CExporter> m_exporter;
    Kernel::CPtr<CExportOptions> m_options;
    int m_starts = 0;
};

} // namespace OrvanAV
