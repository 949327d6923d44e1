#pragma once

#include "engine/description/ConstEnvelope.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/video/RenderHash.h"
#include "platform/common/HashArchive.h"
#include "platform/geometry/Transforms.h"

namespace OrvanAV {

template<class V>
using HashEnvelope = std::shared_ptr<const CEnvelope<V>>; // with its times on the timeline; null: none

template<class V>
HashEnvelope<V> Retimed(const CEnvelope<V>* envelope, const CTimeXForm& transform) {
    if (!envelope) {
        return nullptr;
    }
    std::unique_ptr<CEnvelope<V>> retimed = envelope->Clone();
    retimed->TransformTimes(transform);
    return retimed;
}

// One key is no change.
template<class V>
void CollectKeyTimes(const HashEnvelope<V>& envelope, std::set<CTPos>& times) {
    for (int i = 0; envelope && envelope->GetKeyCount() > 1 && i < envelope->GetKeyCount(); ++i) {
        times.insert(envelope->GetKeyTime(i));
    }
}

// The part that counts in the segment. An archive writes "as before" for an object at an address that it knows, and
// each part is a copy that goes at once: the next one may lie there. So each has an archive of its own.
template<class V>
void Hash(CArchive& archive, const HashEnvelope<V>& envelope, const HashSegment& segment) {
    archive << (envelope != nullptr);
    if (envelope) {
        const std::unique_ptr<CEnvelope<V>> part = envelope->ExtractRange(segment.toOrigin, segment.range);
        part->Simplify();
        CArchive* const own = OCHashArchiveOpen();
        *own << *part;
        archive << OCHashArchiveClose(own);
    }
}

// Effects as they were described. The keys that tell them apart while they render do not count.
class CEffectHashGroup : public CVideoEffectUser {
public:
    // The format and rate are those of the frames that the effects work on.
    CEffectHashGroup(const CDIBFormat& format, double frameRate, const O2DLtScale& scale)
        : m_format(format), m_frameRate(frameRate), m_scales{scale} {}

    void TransformTimes(const CTimeXForm& transform);
    void CollectKeyTimes(std::set<CTPos>& times) const;
    int CountEffects() const;
    void Widen(CTRange& range) const; // by the frames that effects look at besides
    void Hash(CArchive& archive, const HashSegment& segment) const;

    CVideoEffectUser* BeginComposite() override;
    void EndComposite() override {}
    void PushOpacity(double opacity) override {
        m_opacities.push_back(std::make_shared<CConstEnvelope<double>>(opacity));
    }
    void PopOpacity() override { m_opacities.pop_back(); }
    void PushOpacityEnvelope(const CEnvelope<double>* envelope) override {
        m_opacities.push_back(Retimed(envelope, CTimeXForm()));
    }
    void PopOpacityEnvelope() override { PopOpacity(); }
    void PushParamsBaseFormat(const CDIBFormat& format) override;
    void PopParamsBaseFormat() override { PopScale(); }
    void PushScale(double scale) override { m_scales.emplace_back(scale, scale); }
    void PopScale() override { m_scales.pop_back(); }
    void AddEffect(const CEnvelope<CEffectParams*>* params, std::uint32_t key, Kernel::CRefCount* op) override;

private:
    struct Element { // an effect, or a group of them
        std::vector<HashEnvelope<double>> opacities;
        O2DLtScale scale;
        HashEnvelope<CEffectParams*> params;
        std::unique_ptr<CEffectHashGroup> group;
    };

    const CDIBFormat m_format;
    const double m_frameRate;
    CTimeXForm m_toTimeline; // from the time in which the effects were described
    std::vector<HashEnvelope<double>> m_opacities;
    std::vector<O2DLtScale> m_scales;
    std::vector<Element> m_elements;
};

} // namespace OrvanAV
