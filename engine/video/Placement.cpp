#include "engine/video/Placement.h"

#include "platform/base/Archive.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV {

void Placement::Append(const Placement& next, bool useMax) {
    if (transform.IsIdentity()) {
        quality = next.quality;
    } else if (!next.transform.IsIdentity()) {
        quality = useMax ? std::max(quality, next.quality) : std::min(quality, next.quality);
    }
    transform += next.transform;
    clip.Transform(next.transform);
    clip &= next.clip;
}

bool Placement::IsWholeShift(CPoint& shift) const {
    if (!transform.IsTranslate()) {
        return false;
    }
    const double x = transform.GetM13(), y = transform.GetM23();
    shift = {static_cast<int>(std::floor(x + 0.5)), static_cast<int>(std::floor(y + 0.5))};
    return quality < ResampleOption::CubicTaylor || (std::fabs(x - shift.x) <= 1e-6 && std::fabs(y - shift.y) <= 1e-6);
}

static O2DPolyDblPolygon Place(const Placement& placement, const CRect& picture) {
    O2DPolyDblPolygon placed{O2DDblRect(picture)};
    placed.Transform(placement.transform);
    return placed &= placement.clip;
}

CRect Placement::GetPlacedRect(const CRect& picture) const {
    CPoint shift;
    O2DLtPlanar back;
    if (picture.IsRectEmpty() || !transform.GetInverse(back)) {
        return {};
    }
    return clip.IsEmpty() && IsWholeShift(shift) ? picture + shift : Place(*this, picture).GetBBox().RoundOut();
}

CRect Placement::GetRequiredRect(const CRect& picture, const CRect& output) const {
    O2DLtPlanar back;
    CPoint shift;
    if (picture.IsRectEmpty() || output.IsRectEmpty() || !transform.GetInverse(back)) {
        return {};
    }
    if (IsWholeShift(shift)) {
        return picture & (output - shift);
    }
    O2DPolyDblPolygon shown = Place(*this, picture);
    shown &= O2DPolyDblPolygon(O2DDblRect(output));
    if (shown.GetBBox().IsRectEmpty()) {
        return {};
    }
    shown.Transform(back);
    // A pixel is made of several of the picture's, and of more of them where it shrinks.
    const O2DLtScale scale = O2DLtGeneral(back).GetScale();
    O2DDblRect needed = shown.GetBBox();
    needed.Inflate(3 * std::max(1.0, scale.GetRx()), 3 * std::max(1.0, scale.GetRy()));
    return picture & needed.RoundOut();
}

void Placement::Serialize(CArchive& archive) const {
    O2DLtPlanar(transform).Serialize(archive);
    archive << std::int32_t{quality};
    clip.Serialize(archive);
}

} // namespace OrvanAV
