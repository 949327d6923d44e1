#pragma once

#include "engine/description/Recorders.h"
#include "platform/kernel/Persist.h"

namespace OrvanAV {

// Parts of a film that were rendered beforehand, since they take long. There are none yet.
class CPreviewFileManager : public Kernel::CRefCount, public CPersist {
public:
    void SetVideoFormat(const CVideoStreamInfo&) {}
    void SetAudioFormat(const CAudioStreamInfo&) {}

    void Enable(bool enable) { m_isEnabled = enable; }
    bool IsEnabled() const { return m_isEnabled; }
    void SetAutomatic(bool automatic) { m_isAutomatic = automatic; }
    bool IsAutomatic() const { return m_isAutomatic; }
    void SetAutoSaving(bool saving) { m_isAutoSaving = saving; }

    void Serialize(CArchive& archive) override;

private:
    std::atomic<bool> m_isEnabled = true;
    std::atomic<bool> m_isAutomatic = false;
    std::atomic<bool> m_isAutoSaving = false;
    CString m_subFolder;
    CString m_documentPath;
};

} // namespace OrvanAV
