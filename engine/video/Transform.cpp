#include "engine/video/Transform.h"

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CTransformCmd, CVideoEffectCmd)

CmdResult CTransformCmd::ProcessFrame(Kernel::CPtr<CVideoFrame>&, CVideoFrame&) {
    return CmdFailed;
}

} // namespace OrvanAV::Cmd::Video
