// Frames of 1920 x 1080 from memory through the whole graph, from the description on, beside FFmpeg's filters making
// the same picture. The argument is the number of threads. Start it with OMP_WAIT_POLICY=passive, as the program runs.

#include "benchmarks/Graphs.h"

using namespace OrvanAV;

namespace {

enum Picture { Cut, CrossFade, Overlay };

void Ours(benchmark::State& state, Picture picture) {
    Rec::AV::Video::CRecTree film;
    PlaceCrossFade(film, u"a", u"b", 40, picture == CrossFade ? 40 : 0);
    if (picture == Overlay) {
        PlaceOverlay(film, u"b", 40);
    }
    TimeFilm(state, film);
}

// Its pictures are planes of red, green and blue, which these filters take as they are.
void Ffmpeg(benchmark::State& state, Picture picture) {
    const std::string file = StillFile("gbrp");
    const std::string both = file + "[a];" + file + "[b];";
    const std::string filters[] = {
        file, both + "[a][b]xfade=fade:duration=60",
        both + "[b]scale=960:540:flags=bilinear,format=gbrap,colorchannelmixer=aa=0.75,"
               "rotate=0.5:ow=rotw(0.5):oh=roth(0.5):c=none[o];[a][o]overlay=400:70:format=gbrp"};
    TimeFilters(state, filters[picture]);
}

} // namespace

BENCHMARK_CAPTURE(Ours, cut, Cut)->Apply(OnOneAndEight);
BENCHMARK_CAPTURE(Ffmpeg, cut, Cut)->Apply(OnOneAndEight);
BENCHMARK_CAPTURE(Ours, cross_fade, CrossFade)->Apply(OnOneAndEight);
BENCHMARK_CAPTURE(Ffmpeg, cross_fade, CrossFade)->Apply(OnOneAndEight);
BENCHMARK_CAPTURE(Ours, overlay, Overlay)->Apply(OnOneAndEight);
BENCHMARK_CAPTURE(Ffmpeg, overlay, Overlay)->Apply(OnOneAndEight);
