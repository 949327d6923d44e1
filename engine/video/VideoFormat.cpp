#include "engine/video/VideoFormat.h"

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CVideoFormat, CVideoEffectCmd)

CmdResult CVideoFormat::ProcessFrame(Kernel::CPtr<CVideoFrame>&, CVideoFrame&) {
    return CmdFailed;
}

} // namespace OrvanAV::Cmd::Video
