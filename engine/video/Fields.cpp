#include "engine/video/Fields.h"

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CFieldSplit, CVideoCmd)
IMPLEMENT_DYNCREATE(CFieldWeave, CBlendCmd)
IMPLEMENT_DYNCREATE(CFieldKill, CVideoEffectCmd)
IMPLEMENT_DYNCREATE(CFieldShift, CVideoEffectCmd)
IMPLEMENT_DYNCREATE(CDeInterlaceCmd, CVideoEffectCmd)
IMPLEMENT_DYNCREATE(CReInterlace, CVideoEffectCmd)

CmdResult CFieldSplit::Execute() {
    return CmdFailed;
}

CmdResult CFieldWeave::Combine(Kernel::CPtr<CVideoFrame>&, CVideoFrame&, CVideoFrame&) {
    return CmdFailed;
}

CmdResult CFieldKill::ProcessFrame(Kernel::CPtr<CVideoFrame>&, CVideoFrame&) {
    return CmdFailed;
}

CmdResult CFieldShift::ProcessFrame(Kernel::CPtr<CVideoFrame>&, CVideoFrame&) {
    return CmdFailed;
}

CmdResult CDeInterlaceCmd::ProcessFrame(Kernel::CPtr<CVideoFrame>&, CVideoFrame&) {
    return CmdFailed;
}

CmdResult CReInterlace::ProcessFrame(Kernel::CPtr<CVideoFrame>&, CVideoFrame&) {
    return CmdFailed;
}

} // namespace OrvanAV::Cmd::Video
