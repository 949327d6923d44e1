#pragma once

// A plug-in as an effect of the film. When it is not installed its settings stay, and the sound passes unchanged.

#include "engine/audioeffects/AudioEffect.h"
#include "engine/audioeffects/vst/VstCatalogue.h"

namespace OrvanAV::Effects::Audio {

class CVstParams : public CAudioEffectParams {
public:
    const VstPluginInfo& GetInfo() const { return m_info; }
    void SetInfo(const VstPluginInfo& info) { m_info = info; }
    const CVstState* GetState() const { return m_state; } // null: as the plug-in starts
    void SetState(const CVstState* state) { m_state = state; }

    void Serialize(CArchive& archive) override;
    CVstParams* Clone() const override { return new CVstParams(*this); }
    CParams* TweenParams(double progress, const CParams* other) const override;
    CAudioEffectEnvelopeWrapper* CreateEnvelopeWrapper() const override;
    bool IsEqual(const CParams&) const override { return false; } // nobody knows what else a plug-in goes by

private:
    VstPluginInfo m_info;
    Kernel::CPtr<const CVstState> m_state;
};

} // namespace OrvanAV::Effects::Audio
