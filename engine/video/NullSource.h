#pragma once

#include "engine/video/VideoCommand.h"

namespace OrvanAV::Cmd::Video {

// A frame without any pixels.
class CNullSource : public CVideoSourceCmd {
    DECLARE_DYNCREATE(CNullSource)
public:
    void Serialize(CArchive& archive) override;
    CString GetName() const override { return u"Null Source"; }

    PixelFormat m_format = PixelFormat::Bgra32; // of the frames that the graph delivers

protected:
    CmdResult ProduceFrame(Kernel::CPtr<CVideoFrame>& frame) override;
};

} // namespace OrvanAV::Cmd::Video
