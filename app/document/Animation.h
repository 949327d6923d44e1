#pragma once

// How a title, or a made picture, comes and goes: it flies, spins, appears letter by letter.

#include "app/document/EndAttribute.h"
#include "engine/text/AnimatorParams.h"

namespace Timeline {

class CAnimation : public EndAttribute, public CMutable, public CNamable, public CObject {
    DECLARE_SERIAL(CAnimation)
    DECLARE_VISITED()
public:
    explicit CAnimation(CBaseObject* owner = nullptr, const CString& name = {},
                        const CKeyframeEnvelope* envelope = nullptr);
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CAnimation> Clone() const { return std::make_unique<CAnimation>(*this); }

    // False without settings.
    bool FillAnimatorEnvelope(OrvanAV::CParamsEnvelope<OrvanAV::CAnimatorParams, OrvanAV::CParamsTarget>&) const;
};

} // namespace Timeline
