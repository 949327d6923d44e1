#include "engine/video/RenderHelpers.h"

#include "engine/foundation/Rounding.h"

namespace OrvanAV {

BYTE AlphaOf(double opacity) {
    return static_cast<BYTE>(RoundHalfUp(std::clamp(opacity, 0.0, 1.0) * 255));
}

O2DLtGeneral GetFieldPlacement(Field field) {
    return O2DLtScale(1, 2) + O2DLtTranslate(0, field == UpperField ? -0.5 : 0.5);
}

bool SplitPlanarVertical(const O2DLtPlanar& transform, O2DLtPlanar& rest, O2DLtPlanar& shift) {
    if (!transform.IsScaleOrTranslate()) {
        return false;
    }
    const Kernel::CMatrix matrix = transform.GetMatrix();
    const auto lines = static_cast<double>(RoundHalfUp(matrix.M23));
    rest = O2DLtScale(1, matrix.M22) + O2DLtTranslate(0, matrix.M23 - lines);
    shift = O2DLtScale(matrix.M11, 1) + O2DLtTranslate(matrix.M13, lines);
    return true;
}

} // namespace OrvanAV
