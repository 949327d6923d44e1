#include "engine/text/TextAnimatorParams.h"

#include "engine/effects/TextParams.h"
#include "engine/text/AnimatedTextRenderer.h"
#include "platform/base/Wait.h"
#include "platform/common/ArchiveHelpers.h"
#include "platform/raster/LayerEffects.h"

namespace OrvanAV::Animators {

void CTextAnimatorParams::Randomize() {
    m_seed = GetTickCount();
}

std::unique_ptr<CLayerEffects> CTextAnimatorParams::GetEffects(const CLayerEffects*, double) const {
    return nullptr;
}

std::unique_ptr<CTextRenderer> CTextAnimatorParams::CreateRenderer(CGDIContext& context, const CRect& frame,
                                                                   const CRect& textBox,
                                                                   const O2DLtPlanar& textTransform) const {
    auto renderer = std::make_unique<CAnimatedTextRenderer>(context, textTransform, *this);
    renderer->PrepareForRender(frame, textBox);
    return renderer;
}

bool CTextAnimatorParams::CanAnimate(const CSourceParams& source) const {
    return source.IsText();
}

bool CTextAnimatorParams::SetIntoTarget(CParamsTarget* target) const {
    auto* const operation = dynamic_cast<Sources::CTextSourceOp*>(target);
    if (operation) {
        operation->SetAnimator(static_cast<CTextAnimatorParams*>(Clone()));
    }
    return operation != nullptr;
}

CTextAnimatorParams* CTextAnimatorParams::TweenParams(double progress, const CParams* other) const {
    if (!other || typeid(*other) != typeid(*this)) {
        return nullptr;
    }
    return static_cast<CTextAnimatorParams*>((progress < 0.5 ? this : other)->Clone());
}

bool CTextAnimatorParams::IsEqual(const CParams& other) const {
    if (!CAnimatorParams::IsEqual(other)) {
        return false;
    }
    const auto& animator = static_cast<const CTextAnimatorParams&>(other);
    return m_unit == animator.m_unit && m_random == animator.m_random && m_seed == animator.m_seed;
}

void CTextAnimatorParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CAnimatorParams::Serialize(archive);
    OCFF::SerializeAs<std::int32_t>(archive, m_unit);
    OCFF::Serialize(archive, m_random);
    OCFF::Serialize(archive, m_seed);
}

} // namespace OrvanAV::Animators
