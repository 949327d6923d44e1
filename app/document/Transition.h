#pragma once

// How a clip comes and how it goes. A transition without length does nothing; one without settings is a plain fade.

#include "app/document/EndAttribute.h"
#include "engine/transitions/CompositorParams.h"

namespace Timeline {

class CTransition : public EndAttribute, public CNamable, public CObject {
    DECLARE_SERIAL(CTransition)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    virtual std::unique_ptr<CTransition> Clone() const = 0;
    virtual bool IsVideo() const = 0;

    bool IsOverlap() const { return m_overlap; } // as long as its clip overlaps the next one
    void SetOverlap(bool overlap) { m_overlap = overlap; }
    // False without settings.
    bool FillCompositorEnvelope(OrvanAV::CParamsEnvelope<OrvanAV::CCompositorParams, OrvanAV::CCompositorOp>&) const;

protected:
    CTransition(CBaseObject* owner, const CString& name, const CKeyframeEnvelope* envelope);
    CTransition(const CTransition&) = default;

private:
    bool m_overlap = false;
};

class CVideoTransition : public CTransition {
    DECLARE_SERIAL(CVideoTransition)
    DECLARE_VISITED()
public:
    explicit CVideoTransition(CBaseObject* owner = nullptr, const CString& name = {},
                              const CKeyframeEnvelope* envelope = nullptr)
        : CTransition(owner, name, envelope) {}
    std::unique_ptr<CTransition> Clone() const override { return std::make_unique<CVideoTransition>(*this); }
    bool IsVideo() const override { return true; }
};

class CAudioTransition : public CTransition {
    DECLARE_SERIAL(CAudioTransition)
    DECLARE_VISITED()
public:
    explicit CAudioTransition(CBaseObject* owner = nullptr, const CString& name = {},
                              const CKeyframeEnvelope* envelope = nullptr)
        : CTransition(owner, name, envelope) {}
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTransition> Clone() const override { return std::make_unique<CAudioTransition>(*this); }
    bool IsVideo() const override { return false; }

    bool IsFadeCurve() const { return m_fadeCurve; } // fades by factors instead of positions of a fader
    void SetFadeCurve(bool curve) { m_fadeCurve = curve; }

private:
    bool m_fadeCurve = false;
};

// The curve of the other side of a cross-fade.
OrvanAV::KeyInterpolation MirrorMode(OrvanAV::KeyInterpolation mode);

} // namespace Timeline
