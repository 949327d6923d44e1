#pragma once

// One of each filter, set so that it is seen: for tests and benchmarks.

#include "engine/effects/filters/FilterParams.h"
#include "engine/effects/filters/LayerEffectsParams.h"
#include "engine/effects/filters/OldFilm.h"
#include "engine/parameters/tests/Stored.h"

#include <ostream>

namespace OrvanAV::Effects {

inline Kernel::CPtr<CLayerEffectsParams> MakeLayerEffects(std::initializer_list<Effect::Type> types) {
    const Kernel::CPtr<CLayerEffectsParams> params = new CLayerEffectsParams;
    CLayerEffects effects = params->GetLayerEffects();
    for (const Effect::Type type : types) {
        effects.GetEffect(type)->SetOn(true);
    }
    params->SetLayerEffects(effects);
    return params;
}

struct Example {
    std::string name;
    Kernel::CPtr<CEffectParams> params;

    friend std::ostream& operator<<(std::ostream& stream, const Example& example) { return stream << example.name; }
};

inline std::vector<Example> MakeExamples() {
    return {
        {"blur", Make<CGaussianBlurParams>([](auto& p) { p.SetBlur(6); })},
        {"unsharp", Make<CUnsharpMaskParams>([](auto& p) { p.SetBlur(4), p.SetAmount(1.5), p.SetThreshold(0.01); })},
        {"glow", Make<CDiffuseGlowParams>([](auto& p) { p.SetOpacity(0.8), p.SetColour(RGB(255, 200, 100)); })},
        {"emboss", Make<CEmbossParams>([](auto& p) { p.SetBlendSource(20); })},
        {"mosaic", Make<CMosaicParams>([](auto& p) { p.SetXSize(25), p.SetYSize(33); })},
        {"noise", Make<CNoiseParams>([](auto& p) { p.SetPercentage(30), p.SetSeed(9); })},
        {"old-film", Make<COldFilmParams>([](auto& p) {
             p.SetNoise(0.3), p.SetSplotches(0.9), p.SetScratches(1), p.SetColourize(0.8), p.SetFlashing(0.4);
             p.SetJitter(0.6), p.SetSeed(9);
         })},
        {"layer-effects", MakeLayerEffects({Effect::OuterShadow, Effect::InnerGlow, Effect::BevelEmboss})},
        {"frame", Make<CFrameParams>([](auto& p) {
             p.SetFrameRect({0.1, 0.2, 0.8, 0.9}), p.SetARGB(0xC0102030);
         })},
        {"motion-blur", Make<CMotionBlurParams>([](auto& p) { p.SetFrames(4); })},
    };
}

// Transparent beside the picture.
inline DWORD GetPixel(const CVideoFrame& frame, int x, int y) {
    DWORD pixel = 0;
    if (frame.GetLogicalRect().PtInRect({x, y})) {
        const PixelView pixels = frame.GetBitmap()->GetPixels().Part(frame.ToBitmap({x, y, x + 1, y + 1}));
        std::memcpy(&pixel, pixels.bits, static_cast<std::size_t>(pixels.bytesPerPixel));
        pixel |= pixels.hasAlpha ? 0 : 0xFF000000;
    }
    return pixel;
}

} // namespace OrvanAV::Effects
