#pragma once

// The shapes, as width over height, that a clip's crop is worked out with. Rectangles go from 0 to 1 over its picture.

#include "engine/parameters/CropParams.h"

namespace Timeline {
class CKeyframeEnvelope;
class CVideoFileSource;
} // namespace Timeline

struct CropAspect {
    using Params = OrvanAV::CCropParams;

    explicit CropAspect(const Timeline::CVideoFileSource& clip);

    Params::CropMode ResolveMode(const Params& crop) const { return crop.ResolveMode(source, project); }
    O2DDblRect GetSrcRect(const Params& crop) const { return crop.GetSrcRect(source, project); }
    bool IsProjectAspect(const O2DDblRect& rect) const;
    // With the mode that follows from its shape. Of an empty one nothing would be seen: it changes nothing.
    void SetSrcRect(Params& crop, O2DDblRect rect, bool stretch) const;

    double project; // of the film's frame
    double source;  // of the picture, upright; while that is not known, the same
};

Timeline::CKeyframeEnvelope& GetCropEnvelope(const Timeline::CVideoFileSource& clip);
