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
    bool IsBlender(BlendMode& mode) const override { return mode = BlendMode_CrossFade, true; }
};

} // namespace OrvanAV::Compositors
