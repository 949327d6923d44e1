// Each effect on a frame of 1920 x 1080 from memory, through the whole graph, beside FFmpeg's filter that does the
// like. The argument is the number of threads. Start it with OMP_WAIT_POLICY=passive, as the program runs.

#include "benchmarks/Graphs.h"
#include "engine/effects/colour/Adjustments.h"
#include "engine/effects/colour/ChromaKey.h"
#include "engine/effects/colour/ColourTable.h"
#include "engine/effects/colour/LumTable.h"
#include "engine/effects/colour/Mask.h"
#include "engine/effects/filters/FilterParams.h"
#include "engine/effects/filters/OldFilm.h"

using namespace OrvanAV;
using namespace OrvanAV::Effects;

namespace {

using Effect = Kernel::CPtr<CEffectParams>;

template<class Params>
Effect With(void (*set)(Params&)) {
    auto* const params = new Params;
    set(*params);
    return params;
}
#define EFFECT(Name, ...) With<C##Name##Params>([]([[maybe_unused]] auto& p) { __VA_ARGS__; })

struct Row {
    std::string name;
    Effect effect;
    std::string filter{}; // none: FFmpeg has nothing like it
};

std::vector<Row> GetRows() {
    constexpr auto All = CColourTableParams::All;
    return {
        {"invert", EFFECT(Invert), "negate"},
        {"levels", EFFECT(Levels, p.SetInputMin(0.1, All)), "colorlevels=rimin=0.1:gimin=0.1:bimin=0.1"},
        {"curves", EFFECT(Curves, p.SetSpline(All, Kernel::CSpline({{0, 0}, {0.5, 0.6}, {1, 1}}))), "curves=lighter"},
        {"colourize", EFFECT(Colourize)},
        {"channel_mixer", EFFECT(ChannelMixer, p.SetPercentage(0, 1, 30)), "colorchannelmixer=bg=0.3"},
        {"greyscale", EFFECT(Greyscale, p.SetBlend(1)), "colorchannelmixer=.3:.59:.11:0:.3:.59:.11:0:.3:.59:.11"},
        {"hsl", EFFECT(HSL, p.SetHue(0.2), p.SetSaturation(0.1)), "huesaturation=hue=36:saturation=0.1"},
        {"mask", EFFECT(Mask)},
        {"chroma_key", EFFECT(ChromaKey, p.SetLow(0.2), p.SetHigh(0.4)), "colorkey=0x1847F1:0.2:0.2,despill=blue"},
        {"chroma_key_blurred", EFFECT(ChromaKey, p.SetLow(0.2), p.SetHigh(0.4), p.SetFeather(2)),
         "colorkey=0x1847F1:0.2:0.2,despill=blue,gblur=2:planes=8"},
        {"blur_2", EFFECT(GaussianBlur, p.SetBlur(2)), "gblur=2"},
        {"blur_30", EFFECT(GaussianBlur, p.SetBlur(30)), "gblur=30"},
        {"unsharp_mask", EFFECT(UnsharpMask, p.SetBlur(1.5)), "unsharp=7:7:0.5:7:7:0.5"},
        {"diffuse_glow", EFFECT(DiffuseGlow)},
        {"emboss", EFFECT(Emboss),
         "convolution=0m='0 0 1 0 0 0 -1 0 0':1m='0 0 1 0 0 0 -1 0 0':2m='0 0 1 0 0 0 -1 0 0'"},
        {"mosaic", EFFECT(Mosaic), "pixelize=10:10"},
        {"noise", EFFECT(Noise, p.SetPercentage(20)), "noise=alls=20:allf=t+u"},
        {"old_film", EFFECT(OldFilm, p.SetNoise(0.5), p.SetSplotches(1), p.SetScratches(1), p.SetColourize(1),
                            p.SetFlashing(0.5), p.SetJitter(0.5))},
        {"motion_blur", EFFECT(MotionBlur), "tmix=5:weights='1 2 3 4 5'"},
    };
}

void Ours(benchmark::State& state, const Effect& effect) {
    Rec::AV::Video::CRecTree film;
    PlaceWithEffects(film, u"a", 40, {effect});
    TimeFilm(state, film);
}

const bool entered = [] {
    for (const Row& row : GetRows()) {
        benchmark::RegisterBenchmark(("Ours/" + row.name).c_str(), Ours, row.effect)->Apply(OnOneAndEight);
        if (!row.filter.empty()) {
            benchmark::RegisterBenchmark(("Ffmpeg/" + row.name).c_str(), TimeFilters,
                                         StillFile("bgra") + "," + row.filter)
                ->Apply(OnOneAndEight);
        }
    }
    return true;
}();

} // namespace
