#include "engine/effects/BitmapParams.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV::Sources {

namespace {

const Persist::Class<CBitmapParams> enteredBitmapParams{"class OrvanAV::Sources::CBitmapParams", "CBitmapParams"};

class CBitmapOp : public TSourceOp<CBitmapParams> {
    CmdResult RenderSource(SourceRenderTarget& target) override {
        const CRect& part = target.rect &= m_params ? m_params->GetPart() : CRect();
        if (!part.IsRectEmpty() && m_params->GetBitmap()) {
            target.bitmap->BitBlt(part.left - target.bitmapRect.left, part.top - target.bitmapRect.top, part.Width(),
                                  part.Height(), *m_params->GetBitmap(), part.left, part.top);
        }
        return CmdDone;
    }
};

} // namespace

void CBitmapParams::SetBitmap(const Kernel::CBaseBitmap* bitmap, const CRect* part) {
    m_bitmap = bitmap;
    m_part = part ? *part : CRect(CPoint(), bitmap ? bitmap->Size() : CSize());
}

CBitmapParams* CBitmapParams::TweenParams(double, const CParams* other) const {
    return dynamic_cast<const CBitmapParams*>(other) ? Clone() : nullptr;
}

CParamsTarget* CBitmapParams::CreateTarget() const {
    return new CBitmapOp;
}

bool CBitmapParams::SetIntoTarget(CParamsTarget* target) const {
    return CBitmapOp::Give(*this, target);
}

bool CBitmapParams::IsEqual(const CParams& other) const {
    if (!CSourceParams::IsEqual(other)) {
        return false;
    }
    const auto& picture = static_cast<const CBitmapParams&>(other);
    return m_bitmap == picture.m_bitmap && m_part == picture.m_part;
}

void CBitmapParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CSourceParams::Serialize(archive);
    if (archive.IsLoading()) {
        archive.Fail(CArchiveException::readOnly);
    }
    archive << (m_bitmap ? m_bitmap->GetIdentity() : 0) << m_part;
}

} // namespace OrvanAV::Sources
