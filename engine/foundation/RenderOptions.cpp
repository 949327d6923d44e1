#include "engine/foundation/RenderOptions.h"

#include <iterator>

namespace OrvanAV {

void InitQuality(CAVQuality& quality, int level) {
    struct Level {
        int kernel;
        double width; // 0: as it was
        ResampleOption::Type transform;
        int compositor, fieldShift;
        bool fieldRendering;
        int deInterlace, frameBlend;
    };
    static constexpr Level Levels[] = {
        {1, 0, ResampleOption::Nearest, 0, 0, false, -1, 0},   {3, 0, ResampleOption::Linear, 0, 0, false, -1, 0},
        {8, 1, ResampleOption::Linear, 0, 0, true, 1, 0},      {8, 2, ResampleOption::CubicTaylor, 0, 1, true, 1, 1},
        {8, 3, ResampleOption::CubicTaylor, 2, 2, true, 2, 3}, {8, 4, ResampleOption::CubicSinc, 2, 2, true, 2, 3}};
    if (level < 0 || level >= static_cast<int>(std::size(Levels))) {
        return;
    }
    const Level& chosen = Levels[level];
    quality.audio.resamplingKernel = chosen.kernel;
    if (chosen.width > 0) {
        quality.audio.kernelWidth = chosen.width;
    }
    quality.video.transformQuality = chosen.transform;
    quality.video.compositorValue = chosen.compositor;
    quality.video.fieldShift = chosen.fieldShift;
    quality.video.fieldRendering = chosen.fieldRendering;
    quality.video.deInterlaceLimit = chosen.deInterlace;
    quality.video.frameBlendLimit = chosen.frameBlend;
}

} // namespace OrvanAV
