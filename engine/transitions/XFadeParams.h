#pragma once

#include "engine/transitions/CompositorParams.h"

namespace OrvanAV::Compositors {

// One picture goes while the other comes.
class CXFadeParams : public CCompositorParams {
public:
    void Serialize(CArchive& archive) override;
    CXFadeParams* Clone() const override { return new CXFadeParams(*this); }
    CParamsTarget* CreateTarget() const override { return nullptr; }
    bool HasProperties() const override { return false; }
    bool IsBlender(LayerBlend& mode) const override { return mode = LayerBlend_CrossFade, true; }
};

} // namespace OrvanAV::Compositors
