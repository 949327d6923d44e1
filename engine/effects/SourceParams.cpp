#include "engine/effects/SourceParams.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {

template class CParamsEnvelope<CSourceParams, CSourceOp>;

namespace {

const Persist::Class<CParamsEnvelope<CSourceParams, CSourceOp>> enteredEnvelope{
    "class OrvanAV::CParamsEnvelope<class OrvanAV::CSourceParams,class OrvanAV::CSourceOp>"};

} // namespace

void CSourceParams::Serialize(CArchive& archive) {
    std::int32_t schema = 13;
    OCFF::SerializeSchema(archive, schema);
    if (schema >= 12) {
        CVideoParams::Serialize(archive);
    } else {
        CParams::Serialize(archive);
    }
    if (schema == 11) {
        CDIBFormat unused;
        unused.Serialize(archive);
    }
    if (schema >= 13) {
        m_sourceTransform.Serialize(archive);
    }
}

bool CSourceParams::IsEqual(const CParams& other) const {
    return CVideoParams::IsEqual(other) &&
           (!IsUsingProgress() ||
            std::fabs(GetProgress() - static_cast<const CSourceParams&>(other).GetProgress()) <= 1e-6);
}

CmdResult CSourceOp::Render(Kernel::CPtr<CVideoFrame>& frame, CBitmapAllocator* allocator, const CDIBFormat&,
                            const CRect& rect) {
    constexpr int TopDown = 1;
    SourceRenderTarget target{nullptr, rect, rect, allocator};
    if (!allocator->CreateBitmap(target.bitmap, rect.Width(), rect.Height(), PixelFormat::Bgra32, true, TopDown)) {
        return CmdFailed;
    }
    const CmdResult result = RenderSource(target);
    frame = new CVideoFrame;
    frame->SetBitmap(target.bitmap);
    frame->SetLogicalRect(target.rect);
    frame->SetValidRect(target.rect - target.bitmapRect.TopLeft());
    return result;
}

} // namespace OrvanAV
