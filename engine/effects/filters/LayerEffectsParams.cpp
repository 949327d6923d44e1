#include "engine/effects/filters/LayerEffectsParams.h"

#include "engine/effects/filters/FilterOp.h"

namespace OrvanAV::Effects {

class CLayerEffectsOp : public TFilterOp<CLayerEffectsParams> {
    bool IsInPlace() const override { return false; }

    CmdResult ExecuteOutOfPlace(OUTOFPLACESTRUCT& work) override {
        const CRect picture = work.frameRect;
        CLayerEffects effects = m_params.GetLayerEffects();
        Kernel::CPtr<CBitmap> layer = work.input;
        CPoint origin = work.inputBitmapRect.TopLeft();
        if (effects.GetEffect(Effect::Source)->IsOn()) { // this effect draws on a copy: others may need the layer
            layer = MakeBitmapBeside(*work.input, picture.Size(), PixelFormat::Bgra32);
            if (!layer) {
                return CmdFailed;
            }
            layer->BitBlt(0, 0, picture.Width(), picture.Height(), *work.input, picture.left - origin.x,
                          picture.top - origin.y);
            effects.PreProcess(*layer);
            origin = picture.TopLeft();
        }
        if (!work.output->CreateEx(work.output->Width(), work.output->Height(), PixelFormat::Bgra32, true, true)) {
            return CmdFailed;
        }
        const O2DLtTranslate toOutput(-work.outputBitmapRect.left, -work.outputBitmapRect.top);
        effects.Open(layer, &picture, origin);
        effects.Draw(*work.output, &toOutput);
        effects.Close();
        return CmdDone;
    }
};
ENTER_FILTER(CLayerEffectsParams, CLayerEffectsOp)

// The effects are drawn before the picture meets what lies under it: there is nothing that a glow could lighten.
CLayerEffectsParams::CLayerEffectsParams() {
    for (const Effect::Type glow : {Effect::OuterGlow, Effect::InnerGlow}) {
        m_effects.GetEffect(glow)->SetPrimaryBlendMode(BlendMode::Normal);
    }
}

void CLayerEffectsParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CEffectParams::Serialize(archive);
    m_effects.Serialize(archive);
}

CLayerEffectsParams* CLayerEffectsParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CLayerEffectsParams*>(other);
    if (!to) {
        return nullptr;
    }
    auto* const between = new CLayerEffectsParams;
    between->m_effects.SetTween(m_effects, to->m_effects, OCInterpolater(progress));
    return between;
}

bool CLayerEffectsParams::IsEqual(const CParams& other) const {
    return CEffectParams::IsEqual(other) && m_effects == static_cast<const CLayerEffectsParams&>(other).m_effects;
}

bool CLayerEffectsParams::ChangesOpacity() const {
    const auto* const bevel = dynamic_cast<const CPhongBevelEffect*>(m_effects.GetEffect(Effect::PhongBevel));
    return m_effects.GetEffect(Effect::Blur)->IsOn() || m_effects.GetEffect(Effect::Source)->IsOn() ||
           (bevel && bevel->IsOn() && bevel->ChangesOpacity());
}

CRect CLayerEffectsParams::GetAffectedRect(const CRect& input) const {
    return input.IsRectEmpty() ? CRect() : m_effects.GetOutputRect(input);
}

} // namespace OrvanAV::Effects
