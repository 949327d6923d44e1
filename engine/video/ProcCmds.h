#pragma once

// The commands that render parameter sets. An operation that is null is made by the set; it is set anew before each
// use, since other commands may use it too.

#include "engine/effects/EffectParams.h"
#include "engine/effects/SourceParams.h"
#include "engine/text/AnimatorParams.h"
#include "engine/transitions/CompositorParams.h"
#include "engine/video/VideoCommand.h"

namespace OrvanAV::Cmd::Video {

class CVideoProcSource : public CVideoSourceCmd {
    DECLARE_DYNCREATE(CVideoProcSource)
public:
    void CopyFrom(const CCmd& other) override;
    void Serialize(CArchive& archive) override;
    CString GetName() const override { return u"Proc Source"; }
    bool IsCacheable() const override { return CVideoSourceCmd::IsCacheable() || m_params->IsResultCached(); }
    CRect GetSourceRect() const override { return m_params->GetSourceRect(m_animator); }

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
    void CopyFrom(const CCmd& other) override;
    void Serialize(CArchive& archive) override;
    CString GetName() const override { return u"Proc Effect"; }
    bool IsCacheable() const override { return CVideoEffectCmd::IsCacheable() || m_params->IsResultCached(); }
    bool IsIdentity() const override { return m_params->IsIdentity(); }
    CRect GetRequiredRect(const CRect& output) const override { return m_params->GetRequiredRect(output); }
    CRect GetAffectedRect(const CRect& input) const override { return m_params->GetAffectedRect(input); }

    Kernel::CPtr<CEffectOp> m_op;
    Kernel::CPtr<CEffectParams> m_params;

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;
};

// A transition from input 0 to input 1.
class CVideoProcBlend : public CBlendCmd {
    DECLARE_DYNCREATE(CVideoProcBlend)
public:
    void CopyFrom(const CCmd& other) override;
    void Serialize(CArchive& archive) override;
    CString GetName() const override { return u"Proc Blend"; }
    bool IsCacheable() const override { return CBlendCmd::IsCacheable() || m_params->IsResultCached(); }
    void GetInputRects(CRect& first, CRect& second, const CRect& output) const override {
        m_params->GetRequiredRects(first, second, output);
    }
    CRect CombineRects(const CRect& first, const CRect& second) const override {
        return m_params->GetAffectedRect(first, second);
    }
    // True when the transition draws the second picture through this transform by itself.
    bool SetSrcTransform(const O2DLtPlanar& transform, ResampleOption::Type quality) {
        return m_params->SetSrcTransform(transform, quality);
    }

    Kernel::CPtr<CCompositorOp> m_op;
    Kernel::CPtr<CCompositorParams> m_params;
    double m_progress = -1;
    CDIBFormat m_format;
    int m_compositorValue = 1;

protected:
    CmdResult Combine(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& first, CVideoFrame& second) override;
};

} // namespace OrvanAV::Cmd::Video
