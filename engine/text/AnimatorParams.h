#pragma once

#include "engine/parameters/ParamsEnvelope.h"

namespace OrvanAV {

class CDIBFormat;
class CSourceParams;
class CVideoRenderUser;

// How a title moves. At progress 1 it rests in its place; at 0 it has not come yet, or has gone.
class CAnimatorParams : public CVideoParams {
public:
    void Serialize(CArchive& archive) override;

    virtual bool CanAnimate(const CSourceParams& /*source*/) const { return false; }
    // An animator may describe the whole moving title by itself, as pictures laid over each other.
    virtual bool IsCompositeSource() const { return false; }
    virtual void RenderCompositeSource(CVideoRenderUser*, const CSourceParams&, const CDIBFormat&, const CTRange&,
                                       const O2DLtPlanar&) const {}
};

extern template class CParamsEnvelope<CAnimatorParams, CParamsTarget>;

} // namespace OrvanAV
