#include "engine/exporting/Exporter.h"

#include <algorithm>

namespace OrvanAV {

void CExporter::Go() {
    const HRESULT result = Export();
    if (m_observer) {
        m_observer->NotifyDoneExport(result);
    }
    WaitForSingleObject(GetExitEvent(), INFINITE);
}

void CExporter::ReportStreamPosition(int stream, CTPos position) {
    CTPos slowest;
    {
        const std::lock_guard lock(m_positionLock);
        m_positions[stream] = position;
        slowest = std::min_element(m_positions.begin(), m_positions.end(), [](const auto& a, const auto& b) {
                      return a.second < b.second;
                  })->second;
    }
    if (m_observer) {
        m_observer->NotifyExportProgress(slowest);
    }
}

} // namespace OrvanAV
