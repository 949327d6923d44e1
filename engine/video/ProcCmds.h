#pragma once

#include "engine/effects/EffectParams.h"
#include "engine/effects/SourceParams.h"
#include "engine/text/AnimatorParams.h"
#include "engine/transitions/CompositorParams.h"
#include "engine/video/VideoCommand.h"

namespace OrvanAV::Cmd::Video {

// The commands that render parameter sets. An operation that is null is made by the set.

class CVideoProcSource : public CVideoSourceCmd {
    DECLARE_DYNCREATE(CVideoProcSource)
public:
    CDIBFormat m_format;
    Kernel::CPtr<CSourceOp> m_op;
    Kernel::CPtr<CSourceParams> m_params;
    Kernel::CPtr<CAnimatorParams> m_animator; // may be null
    ResampleOption::Type m_quality = ResampleOption::CubicTaylor;

protected:
    CmdResult ProduceFrame(Kernel::CPtr<CVideoFrame>& frame) override;
};

class CVideoProcEffect : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CVideoProcEffect)
public:
    Kernel::CPtr<CEffectOp> m_op;
    Kernel::CPtr<CEffectParams> m_params;

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;
};

// A transition from input 0 to input 1.
class CVideoProcBlend : public CBlendCmd {
    DECLARE_DYNCREATE(CVideoProcBlend)
public:
    // True when the transition draws the second picture through this transform by itself.
    bool SetSrcTransform(const O2DLtPlanar& transform, ResampleOption::Type quality);

    Kernel::CPtr<CCompositorOp> m_op;
    Kernel::CPtr<CCompositorParams> m_params;
    double m_progress = -1;
    CDIBFormat m_format;
    int m_compositorValue = 1;

protected:
    CmdResult Combine(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& first, CVideoFrame& second) override;
};

} // namespace OrvanAV::Cmd::Video
