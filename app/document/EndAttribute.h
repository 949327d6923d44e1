#pragma once

// What stands at the start or at the end of an object: the transitions of a clip, the animations of a title. How long
// it lasts is limited by its owner and by the one at the other end.

#include "app/document/Envelope.h"

namespace Timeline {

class EndAttribute : public COwnable {
public:
    enum Place : std::int32_t { // stored
        AtStart,
        AtEnd,
        Everywhere // as long as its owner
    };
    ~EndAttribute() override;

    Place GetPlace() const { return m_place; }
    void SetPlace(Place place) { m_place = place; }
    bool IsOut() const { return m_place == AtEnd; }
    void SetOut(bool out) { m_place = out ? AtEnd : AtStart; }
    void SetPartner(const EndAttribute* partner) { m_partner = partner; } // at the other end; may be null

    OrvanAV::CTDur GetDuration() const { return m_duration; } // as it was set
    void SetDuration(OrvanAV::CTDur duration) { m_duration = duration; }
    OrvanAV::CTDur GetAvailableDuration(bool subtractPartner) const; // what the owner has room for
    OrvanAV::CTDur GetEffectiveDuration() const;                     // no longer than that
    OrvanAV::CTRange GetLocalRange() const;                          // in the owner's time
    OrvanAV::CTRange GetTimelineRange() const;
    OrvanAV::KeyInterpolation GetMode() const { return m_mode; } // the curve of its progress
    void SetMode(OrvanAV::KeyInterpolation mode) { m_mode = mode; }

    CKeyframeEnvelope* GetEnvelope() const { return m_envelope.get(); } // its settings; may be null
    bool HasProperties() const { return m_envelope && m_envelope->HasProperties(); }

    // Its settings have times of their own, from 0 at its start.
    OrvanAV::CTimeXForm GetXForm() const override;
    OrvanAV::CTRange GetAttributeRange() const override;

protected:
    EndAttribute(CBaseObject* owner, const CKeyframeEnvelope* envelope); // keeps a copy
    EndAttribute(const EndAttribute& other);                             // without partner
    void SerializeEnvelope(CArchive& archive);
    template<class P, class Op>
    bool FillFromEnvelope(OrvanAV::CParamsEnvelope<P, Op>& target) const { // false without settings
        if (m_envelope) {
            FillEngineEnvelope(*m_envelope, target);
        }
        return m_envelope != nullptr;
    }

    OrvanAV::CTDur m_duration;
    OrvanAV::KeyInterpolation m_mode = OrvanAV::KeyInterpolation_Linear;

private:
    Place m_place = AtStart;
    const EndAttribute* m_partner = nullptr;
    std::unique_ptr<CKeyframeEnvelope> m_envelope;
};

} // namespace Timeline
