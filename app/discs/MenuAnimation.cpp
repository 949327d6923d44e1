#include "app/discs/MenuAnimation.h"

#include "app/document/Effects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "engine/description/RenderUsers.h"
#include "engine/effects/ColourParams.h"
#include "engine/effects/filters/LayerEffectsParams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/playback/RenderEngine.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

// A quarter of the page, on its right.
CParamsEnvelope<CMotionParams, CParamsTarget> GetButtonPlace() {
    C1DKeyVal<Kernel::CPtr<CMotionParams>> key;
    key.value = new CMotionParams;
    key.value->SetS(O2DLtScale(0.25, 0.25));
    key.value->SetPosX(0.25);
    CParamsEnvelope<CMotionParams, CParamsTarget> place(key.value);
    place.AddKey(key);
    return place;
}

CVideoEffectGroup2 CreateFrame() {
    CBevelEmbossEffect bevel;
    bevel.SetOn(true);
    CLayerEffects effects;
    effects.SetEffect(bevel);
    const Kernel::CPtr<Effects::CLayerEffectsParams> params = new Effects::CLayerEffectsParams;
    params->SetLayerEffects(effects);
    const CKeyframeEnvelope envelope(nullptr, params, {});
    CVideoEffectGroup2 frame;
    frame.AddEffect(std::make_unique<CVideoEffect2>(nullptr, &envelope));
    return frame;
}

} // namespace

// The film plays from 3 to 8 seconds in a button with a frame.
void PlayMenuAnimation() {
    const auto at = [](double seconds) { return CTPos(Seconds(seconds)); };
    const CTRange loop(at(0), at(50));
    CKestravaDoc& document = *GetOpenDocument();
    CVideoRenderUser& page = *document.GetRenderEngine()->OpenVideoRender();
    const Kernel::CPtr<Sources::CColourParams> colour = new Sources::CColourParams;
    colour->SetARGB(0xFF204060);
    CVideoProcSource background(CKeyframeEnvelope(nullptr, colour, {}));
    background.SetClipRange(loop);
    background.RenderVideoAlone(&page, false, false);

    const CVideoEffectGroup2 frame = CreateFrame();
    frame.PushEffects(&page);
    if (CVideoRenderUser* const button = page.BeginComposite(nullptr)) {
        const auto place = GetButtonPlace();
        button->PushMotionEnvelope(&place);
        button->PushTimelineTransform({1, CDouble128(-at(3).GetSamples())});
        button->PushClipRange({at(3), at(8)});
        if (CVideoRenderUser* const film = button->BeginComposite(nullptr)) { // which has a place of its own
            document.GetTimeline()->GetVideoMaster()->RenderVideo(film);
            film->EndComposite();
        }
        button->PopClipRange();
        button->PopTimelineTransform();
        button->PopMotionEnvelope();
        button->EndComposite();
    }
    frame.PopEffects(&page);
    document.GetRenderEngine()->CloseAndSeek(nullptr, &page, 0, &loop);
    document.GetRenderEngine()->Play();
}
