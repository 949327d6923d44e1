#include "engine/video/EffectHash.h"

#include "engine/effects/EffectParams.h"
#include "engine/foundation/PictureUtilities.h"

namespace OrvanAV {

CVideoEffectUser* CEffectHashGroup::BeginComposite() {
    auto group = std::make_unique<CEffectHashGroup>(m_format, m_frameRate, m_scales.back());
    CEffectHashGroup* const described = group.get();
    m_elements.push_back({m_opacities, m_scales.back(), nullptr, std::move(group)});
    return described;
}

void CEffectHashGroup::PushParamsBaseFormat(const CDIBFormat& format) {
    PushScale(GetScaleForVideoFormat(format, m_format));
}

void CEffectHashGroup::AddEffect(const CEnvelope<CEffectParams*>* params, std::uint32_t, Kernel::CRefCount*) {
    if (params) {
        m_elements.push_back({m_opacities, m_scales.back(), Retimed(params, CTimeXForm()), nullptr});
    }
}

void CEffectHashGroup::TransformTimes(const CTimeXForm& transform) {
    m_toTimeline += transform;
    for (Element& element : m_elements) {
        for (HashEnvelope<double>& opacity : element.opacities) {
            opacity = Retimed(opacity.get(), transform);
        }
        element.params = Retimed(element.params.get(), transform);
        if (element.group) {
            element.group->TransformTimes(transform);
        }
    }
}

void CEffectHashGroup::CollectKeyTimes(std::set<CTPos>& times) const {
    for (const Element& element : m_elements) {
        for (const HashEnvelope<double>& opacity : element.opacities) {
            OrvanAV::CollectKeyTimes(opacity, times);
        }
        OrvanAV::CollectKeyTimes(element.params, times);
        if (element.group) {
            element.group->CollectKeyTimes(times);
        }
    }
}

int CEffectHashGroup::CountEffects() const {
    int count = 0;
    for (const Element& element : m_elements) {
        count += element.group ? element.group->CountEffects() : 1;
    }
    return count;
}

void CEffectHashGroup::Widen(CTRange& range) const {
    CTPos first = 0, last = 0; // in frames
    const auto look = [&](const CEnvelope<CEffectParams*>& envelope, CTPos time) {
        const Kernel::CPtr<CEffectParams> params(envelope.Evaluate(time));
        std::vector<CTPos> offsets;
        std::vector<double> weights;
        if (params && params->IsTemporal()) {
            params->GetRequiredFrames(offsets, weights);
        }
        for (const CTPos offset : offsets) {
            first = std::min(first, offset);
            last = std::max(last, offset);
        }
    };
    for (const Element& element : m_elements) {
        if (element.group) {
            element.group->Widen(range);
            continue;
        }
        look(*element.params, range.GetLeft());
        for (int i = 0; i < element.params->GetKeyCount(); ++i) {
            look(*element.params, element.params->GetKeyTime(i));
        }
    }
    first.SetToStandardRate(m_frameRate);
    last.SetToStandardRate(m_frameRate);
    range |= CTRange(range.GetLeft() + CTDur(first), range.GetRight() + CTDur(last));
}

void CEffectHashGroup::Hash(CArchive& archive, const HashSegment& segment) const {
    archive << static_cast<std::int32_t>(m_elements.size());
    for (const Element& element : m_elements) {
        archive << static_cast<std::int32_t>(element.opacities.size());
        for (const HashEnvelope<double>& opacity : element.opacities) {
            OrvanAV::Hash(archive, opacity, segment);
        }
        O2DLtScale(element.scale).Serialize(archive);
        archive << (element.group != nullptr);
        if (element.group) {
            element.group->Hash(archive, segment);
        } else {
            OrvanAV::Hash(archive, element.params, segment);
            const Kernel::CPtr<CEffectParams> params(element.params->Evaluate(segment.range.GetLeft()));
            if (params && params->ChangesByItself()) {
                archive << segment.FromOrigin(m_toTimeline.ApplyTo(CTPos(0), Round_Nearest)) << m_toTimeline.GetScale();
            }
        }
    }
}

} // namespace OrvanAV
