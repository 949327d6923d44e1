#include "engine/foundation/RenderOptions.h"

#include <iterator>

namespace OrvanAV {

void InitQuality(CAVQuality& quality, int level) {
    struct Level {
        ResampleOption::Type transform;
        int compositor, fieldShift;
        bool fieldRendering;
        int deInterlace, frameBlend;
    };
    static constexpr Level Levels[] = {
        {ResampleOption::Nearest, 0, 0, false, -1, 0},   {ResampleOption::Linear, 0, 0, false, -1, 0},
        {ResampleOption::Linear, 0, 0, true, 1, 0},      {ResampleOption::CubicTaylor, 0, 1, true, 1, 1},
        {ResampleOption::CubicTaylor, 2, 2, true, 2, 3}, {ResampleOption::CubicSinc, 2, 2, true, 2, 3}};
    if (level < 0 || level >= static_cast<int>(std::size(Levels))) {
        return;
    }
    const Level& chosen = Levels[level];
    quality.video.transformQuality = chosen.transform;
    quality.video.compositorValue = chosen.compositor;
    quality.video.fieldShift = chosen.fieldShift;
    quality.video.fieldRendering = chosen.fieldRendering;
    quality.video.deInterlaceLimit = chosen.deInterlace;
    quality.video.frameBlendLimit = chosen.frameBlend;
}

} // namespace OrvanAV
