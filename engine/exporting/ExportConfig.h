#pragma once

#include "engine/exporting/Exporter.h"

namespace OrvanAV {

// How a film shall be exported: an exporter, ready to write.
class CExportConfig : public Kernel::CRefCount {
public:
    explicit CExportConfig(CExporter* exporter = nullptr) : m_exporter(exporter) {}
    CExporter* GetExporter() const { return m_exporter; } // or null

private:
    Kernel::CPtr<CExporter> m_exporter;
};

} // namespace OrvanAV
