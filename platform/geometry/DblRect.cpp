#include "platform/geometry/DblRect.h"

#include "platform/geometry/Records.h"

void O2DDblPoint::Serialize(CArchive& archive) {
    SerializeDoubles(archive, {&x, &y});
}

void O2DDblRect::Serialize(CArchive& archive) {
    SerializeDoubles(archive, {&left, &right, &top, &bottom});
}

void O2DDblRect::NormalizeRect() {
    if (left > right) {
        std::swap(left, right);
    }
    if (top > bottom) {
        std::swap(top, bottom);
    }
}

void O2DDblRect::Inflate(double dx, double dy) {
    *this = {left - dx, top - dy, right + dx, bottom + dy};
}
void O2DDblRect::Offset(double dx, double dy) {
    *this = {left + dx, top + dy, right + dx, bottom + dy};
}

CRect O2DDblRect::Round() const {
    return {RoundToInt(left), RoundToInt(top), RoundToInt(right), RoundToInt(bottom)};
}

CRect O2DDblRect::RoundOut() const {
    constexpr double Rounding = 1e-6; // what calculations leave behind must not cost a row of pixels
    return {RoundToInt(std::floor(left + Rounding)), RoundToInt(std::floor(top + Rounding)),
            RoundToInt(std::ceil(right - Rounding)), RoundToInt(std::ceil(bottom - Rounding))};
}

CRect O2DDblRect::GetMappedRect(const CRect& outer) const {
    const double width = outer.Width(), height = outer.Height();
    return O2DDblRect(outer.left + left * width, outer.top + top * height, outer.left + right * width,
                      outer.top + bottom * height)
        .Round();
}
