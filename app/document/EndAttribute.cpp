#include "app/document/EndAttribute.h"

namespace Timeline {

using namespace OrvanAV;

EndAttribute::EndAttribute(CBaseObject* owner, const CKeyframeEnvelope* envelope)
    : COwnable(owner), m_envelope(envelope ? std::make_unique<CKeyframeEnvelope>(*envelope) : nullptr) {
    if (m_envelope) {
        m_envelope->SetOwner(this);
    }
}

EndAttribute::EndAttribute(const EndAttribute& other)
    : CBaseObject(other), COwnable(other), m_duration(other.m_duration), m_mode(other.m_mode), m_place(other.m_place),
      m_envelope(other.m_envelope ? std::make_unique<CKeyframeEnvelope>(*other.m_envelope) : nullptr) {
    if (m_envelope) {
        m_envelope->SetOwner(this);
    }
}

EndAttribute::~EndAttribute() = default;

CTDur EndAttribute::GetAvailableDuration(bool subtractPartner) const {
    const CTDur whole = GetTimeObject() ? GetTimeObject()->GetRange().Size() : CTDur();
    return m_partner && (IsOut() || subtractPartner) ? whole - m_partner->m_duration : whole;
}

CTDur EndAttribute::GetEffectiveDuration() const {
    return std::max(std::min(m_duration, GetAvailableDuration(false)), CTDur(0));
}

CTRange EndAttribute::GetLocalRange() const {
    CTRange range = GetTimeObject() ? GetTimeObject()->GetRange() : CTRange();
    if (m_place == AtStart) {
        range.SetRight(range.GetLeft() + GetEffectiveDuration());
    } else if (m_place == AtEnd) {
        range.SetLeft(range.GetRight() - GetEffectiveDuration());
    }
    return range;
}

CTRange EndAttribute::GetTimelineRange() const {
    CTRange range = GetLocalRange();
    if (GetTimeObject()) {
        GetTimeObject()->GetTimelineXForm().ApplyTo(range, Round_Nearest);
    }
    return range;
}

CTimeXForm EndAttribute::GetXForm() const {
    return {1, GetLocalRange().GetLeft().GetSamples()};
}

CTRange EndAttribute::GetAttributeRange() const {
    return {0, CTPos(GetLocalRange().Size())};
}

void EndAttribute::SerializeEnvelope(CArchive& archive) {
    if (archive.IsStoring()) {
        archive.WriteObject(m_envelope.get());
        return;
    }
    m_envelope = archive.ReadOwned<CKeyframeEnvelope>();
    if (m_envelope) {
        m_envelope->SetOwner(this);
    }
}

} // namespace Timeline
