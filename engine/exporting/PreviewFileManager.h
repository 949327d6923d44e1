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

    struct Segment {
        std::uint32_t hash;
        CTRange part; // that lies in the frame, counted from the segment's origin
    };
    bool HasFiles() const { return false; }
    // The file that has the frame with this range on the timeline, and the frame's number in it. Any thread.
    virtual bool LookUp(const CTRange&, const std::vector<Segment>&, CString& /*path*/, std::int64_t& /*frame*/) const {
        return false;
    }

    void Serialize(CArchive& archive) override;

private:
    std::atomic<bool> m_isEnabled = true;
    std::atomic<bool> m_isAutomatic = false;
    std::atomic<bool> m_isAutoSaving = false;
    CString m_subFolder;
    CString m_documentPath;
};

} // namespace OrvanAV
