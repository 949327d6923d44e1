#include "engine/exporting/ExportConfig.h"

namespace OrvanAV {

void CExportConfig::CreateExportOptions(CExportOptions::FileType type) {
    m_exporter = nullptr;
    m_starts = 0;
    m_options = CExportOptions::Create(type);
}

bool CExportConfig::Start() {
    if (m_starts == 0) {
        if (!m_exporter && m_options) {
            m_exporter = CreateExporter(*m_options, nullptr);
        }
        if (!m_exporter || !m_exporter->Configure(m_options) || !m_exporter->Open()) {
            return false;
        }
    }
    ++m_starts;
    return true;
}

void CExportConfig::Stop() {
    if (m_starts > 0 && --m_starts == 0) {
        m_exporter->Close();
    }
}

} // namespace OrvanAV
