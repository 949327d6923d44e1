#include "engine/video/ProcCmds.h"

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CVideoProcSource, CVideoSourceCmd)
IMPLEMENT_DYNCREATE(CVideoProcEffect, CVideoEffectCmd)
IMPLEMENT_DYNCREATE(CVideoProcBlend, CBlendCmd)

CmdResult CVideoProcSource::ProduceFrame(Kernel::CPtr<CVideoFrame>&) {
    return CmdFailed;
}

CmdResult CVideoProcEffect::ProcessFrame(Kernel::CPtr<CVideoFrame>&, CVideoFrame&) {
    return CmdFailed;
}

CmdResult CVideoProcBlend::Combine(Kernel::CPtr<CVideoFrame>&, CVideoFrame&, CVideoFrame&) {
    return CmdFailed;
}

bool CVideoProcBlend::SetSrcTransform(const O2DLtPlanar& transform, ResampleOption::Type quality) {
    return m_params->SetSrcTransform(transform, quality);
}

} // namespace OrvanAV::Cmd::Video
