#pragma once

#include "engine/video/VideoCommand.h"

namespace OrvanAV::Cmd::Video {

// Delivers exactly the rectangle that its reader needs, in a format that the reader accepts.
class CVideoFormat : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CVideoFormat)
public:
    CVideoFormat() { SetCacheable(true); }

    void CopyFrom(const CCmd& other) override;
    void Serialize(CArchive& archive) override;
    CString GetName() const override;

    std::vector<PixelFormat> m_formats; // the best one first; there is always one
    int m_topDown = CBitmapAllocator::Any;

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;

private:
    bool Accepts(PixelFormat format) const;
    bool IsReady(const CVideoFrame& frame, const CRect& wanted) const;
};

} // namespace OrvanAV::Cmd::Video
