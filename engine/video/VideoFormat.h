#pragma once

#include "engine/video/VideoCommand.h"

namespace OrvanAV::Cmd::Video {

// Delivers frames in a format that their reader accepts.
class CVideoFormat : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CVideoFormat)
public:
    CVideoFormat() { SetCacheable(true); }

    std::vector<PixelFormat> m_formats; // the best one first; there is always one
    int m_topDown = CBitmapAllocator::Any;

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;
};

} // namespace OrvanAV::Cmd::Video
