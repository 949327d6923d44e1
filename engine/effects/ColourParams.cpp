#include "engine/effects/ColourParams.h"

#include "engine/foundation/FillPixels.h"
#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV::Sources {

namespace {

const Persist::Class<CColourParams> enteredColourParams{"class OrvanAV::Sources::CColourParams", "CColourParams"};

// Between 0xAARRGGBB and 0xAABBGGRR.
constexpr DWORD SwapRedAndBlue(DWORD colour) {
    return (colour & 0xFF00FF00) | (colour >> 16 & 0xFF) | (colour & 0xFF) << 16;
}

class CColourSourceOp : public TSourceOp<CColourParams> {
    CmdResult RenderSource(SourceRenderTarget& target) override {
        if (!m_params || !m_params->GetFill() || !m_params->GetTrans()) {
            return CmdDone;
        }
        const CRect frame = m_params->GetSourceRect(nullptr) - target.bitmapRect.TopLeft();
        const auto toPixels = O2DLtGeneral::FromTo(OrvanGDI::CFill::GetDefaultControlRect(), frame);
        const CSize size = target.bitmap->Size();
        ComposeColourAndAlpha(*target.bitmap, CFillPixels(m_params->GetFill(), size, toPixels, target.allocator),
                              CFillPixels(m_params->GetTrans(), size, toPixels, target.allocator));
        target.bitmap->Clear(0, m_params->GetCutOutRect().GetMappedRect(frame));
        return CmdDone;
    }
};

} // namespace

void CColourParams::SetARGB(DWORD colour) {
    const OrvanGDI::CFillSolid fill(SwapRedAndBlue(colour) & 0xFFFFFF);
    const OrvanGDI::CTransparencyFlat transparency(static_cast<BYTE>(colour >> 24));
    SetFill(&fill);
    SetTrans(&transparency);
}

CColourParams* CColourParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CColourParams*>(other);
    if (!to) {
        return nullptr;
    }
    auto* const between = new CColourParams;
    between->TweenFills(*this, *to, progress);
    for (const auto side : {&O2DDblRect::left, &O2DDblRect::top, &O2DDblRect::right, &O2DDblRect::bottom}) {
        between->m_cutOut.*side = TweenNumber(m_cutOut.*side, to->m_cutOut.*side, progress);
    }
    return between;
}

// It is drawn in whole pixels. The renderer does the rest, or its edges would jump while it becomes larger. At its full
// height it just fills the frame, whose width in square pixels was rounded.
bool CColourParams::Transform(const O2DLtPlanar& offered, O2DLtPlanar& accepted) {
    if (!CFilledSourceParams::Transform(offered, accepted)) {
        return false;
    }
    const CSize frame = GetProjectSize(), whole = accepted.ApplyTo(CRect(CPoint(), frame)).Size();
    if (whole.cy != frame.cy) {
        accepted = O2DLtScale(std::max(whole.cx, 1) / double(frame.cx), std::max(whole.cy, 1) / double(frame.cy));
    }
    return true;
}

CParamsTarget* CColourParams::CreateTarget() const {
    return new CColourSourceOp;
}

bool CColourParams::SetIntoTarget(CParamsTarget* target) const {
    return CColourSourceOp::Give(*this, target);
}

bool CColourParams::IsEqual(const CParams& other) const {
    return CFilledSourceParams::IsEqual(other) && m_cutOut == static_cast<const CColourParams&>(other).m_cutOut;
}

void CColourParams::Serialize(CArchive& archive) {
    std::int32_t schema = 13;
    OCFF::SerializeSchema(archive, schema);
    if (schema >= 13) {
        CSourceParams::Serialize(archive);
    } else {
        CParams::Serialize(archive);
    }
    if (schema >= 12) {
        SerializeFills(archive);
    } else {
        DWORD colour = 0;
        archive >> colour;
        SetARGB(SwapRedAndBlue(colour));
    }
    if (schema >= 11) {
        m_cutOut.Serialize(archive);
    }
}

} // namespace OrvanAV::Sources
