#include "engine/video/ProcCmds.h"

#include "platform/base/Archive.h"

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CVideoProcSource, CVideoSourceCmd)
IMPLEMENT_DYNCREATE(CVideoProcEffect, CVideoEffectCmd)
IMPLEMENT_DYNCREATE(CVideoProcBlend, CBlendCmd)

// Makes the operation when there is none yet, and gives it the settings. False when the set has no operation.
template<class Op>
static bool Prepare(Kernel::CPtr<Op>& op, const CParams& params, int threadCount) {
    if (!op) {
        const Kernel::CPtr<CParamsTarget> made(params.CreateTarget());
        op = dynamic_cast<Op*>(made.Get());
    }
    if (op) {
        op->m_threadCount = threadCount;
        params.SetIntoTarget(op);
    }
    return op;
}

// With the transform that the set has taken over, which a clone does not have.
template<class P>
static Kernel::CPtr<P> Copy(const Kernel::CPtr<P>& params) {
    const Kernel::CPtr<P> copy = params ? static_cast<P*>(params->Clone()) : nullptr;
    if (copy) {
        static_cast<CVideoParams&>(*copy) = *params;
    }
    return copy;
}

// --- Sources -------------------------------------------------------------------------------------------------------
void CVideoProcSource::CopyFrom(const CCmd& other) {
    if (const auto* const source = dynamic_cast<const CVideoProcSource*>(&other)) {
        CVideoSourceCmd::CopyFrom(other);
        m_format = source->m_format;
        m_op = source->m_op;
        m_params = Copy(source->m_params);
        m_animator = Copy(source->m_animator);
        m_quality = source->m_quality;
    }
}

void CVideoProcSource::Serialize(CArchive& archive) {
    archive << std::int32_t{10};
    CVideoSourceCmd::Serialize(archive);
    archive << m_params;
    m_format.Serialize(archive);
    archive << m_animator << std::int32_t{m_quality};
}

CmdResult CVideoProcSource::ProduceFrame(Kernel::CPtr<CVideoFrame>& frame) {
    const CRect rect = ClipToOutputRect(GetSourceRect(), 0);
    if (rect.IsRectEmpty()) {
        frame = CreateEmptyFrame();
        return frame ? CmdDone : CmdFailed;
    }
    if (!Prepare(m_op, *m_params, GetThreadCount())) {
        return CmdFailed;
    }
    if (m_animator) {
        m_animator->SetIntoTarget(m_op);
    }
    m_op->m_resampling = m_quality;
    return m_op->Render(frame, GetBitmapAllocator(), m_format, rect);
}

// --- Effects -------------------------------------------------------------------------------------------------------
void CVideoProcEffect::CopyFrom(const CCmd& other) {
    if (const auto* const effect = dynamic_cast<const CVideoProcEffect*>(&other)) {
        CVideoEffectCmd::CopyFrom(other);
        m_op = effect->m_op;
        m_params = effect->m_params; // never changed from here on; a clone would not know its time
    }
}

void CVideoProcEffect::Serialize(CArchive& archive) {
    archive << std::int32_t{10};
    CVideoEffectCmd::Serialize(archive);
    archive << m_params;
}

CmdResult CVideoProcEffect::ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) {
    if (!Prepare(m_op, *m_params, GetThreadCount())) {
        return CmdFailed;
    }
    return m_op->Apply(output, input, GetBitmapAllocator(),
                       ClipToOutputRect(GetAffectedRect(input.GetLogicalRect()), 0));
}

// --- Transitions ---------------------------------------------------------------------------------------------------
void CVideoProcBlend::CopyFrom(const CCmd& other) {
    if (const auto* const blend = dynamic_cast<const CVideoProcBlend*>(&other)) {
        CBlendCmd::CopyFrom(other);
        m_op = blend->m_op;
        m_params = Copy(blend->m_params);
        m_progress = blend->m_progress;
        m_format = blend->m_format;
        m_compositorValue = blend->m_compositorValue;
    }
}

void CVideoProcBlend::Serialize(CArchive& archive) {
    archive << std::int32_t{10};
    CBlendCmd::Serialize(archive);
    archive << m_params << m_progress << std::int32_t{m_compositorValue};
}

CmdResult CVideoProcBlend::Combine(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& first, CVideoFrame& second) {
    const CRect rect = ClipToOutputRect(CombineRects(first.GetLogicalRect(), second.GetLogicalRect()), 0);
    if (Prepare(m_op, *m_params, GetThreadCount())) {
        m_op->SetState(m_compositorValue, m_format);
        const CmdResult result = m_op->Apply(output, first, second, GetBitmapAllocator(), rect);
        if (result != CmdFailed) {
            return result;
        }
    }
    output = m_progress > 0.5 ? &second : &first; // a cut
    return CmdDone;
}

} // namespace OrvanAV::Cmd::Video
