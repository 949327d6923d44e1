#include "engine/transitions/Fields.h"
#include "engine/transitions/Transitions.h"

#include <numbers>

namespace OrvanAV::Compositors {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// Numbers the stage in a direction: from 0 at its first corner to the count at its last.
struct Ruler {
    Ruler(const Stage& stage, double angle, double count = 1) {
        const O2DDblPoint direction = Towards(angle);
        const double perLength = count / (2 * stage.GetReach(direction));
        perX = float(direction.x * perLength), perY = float(direction.y * perLength);
        middle = float(count / 2);
        pixel = float(stage.GetPixelSize() * perLength);
    }
    float operator()(float x, float y) const { return middle + perX * x + perY * y; }

    float perX, perY, middle, pixel;
};

float Fraction(float positive) {
    return positive - float(int(positive));
}

// Where two strips meet, a pixel has something of both. The place is in the own strip, from 0 to 1.
float WithNeighbour(float own, float neighbour, float place, float pixel) {
    return own + (neighbour - own) * Saturate(0.5f - (0.5f - std::abs(place - 0.5f)) / pixel);
}

// How far round the clock a place is, from 0 to 1; exact to a hundredth of a degree.
inline float GetTurn(float x, float y) {
    const float across = std::abs(x), down = std::abs(y);
    const float slope = (across < down ? across : down) / ((across < down ? down : across) + 1e-9f), s = slope * slope;
    const float eighth = slope * (0.999214f + s * (-0.321175f + s * (0.146264f - s * 0.038986f))) / (2 * Pi);
    const float quarter = across < down ? eighth : 0.25f - eighth;
    const float half = y < 0 ? quarter : 0.5f - quarter;
    return x < 0 ? 1 - half : half;
}

} // namespace

Image CLinearWipeParams::Draw(const Stage& stage) const {
    const Sweep sweep(stage.progress, GetFeather());
    const Ruler way(stage, GetAngle());
    return Wiped(stage.a, stage.b, MaskOf(stage, [=](float x, float y) { return sweep(way(x, y), way.pixel); }));
}

Image CClockWipeParams::Draw(const Stage& stage) const {
    const Sweep sweep(stage.progress, GetFeather());
    const float sense = IsClockwise() ? 1 : -1, pixel = float(stage.GetPixelSize()) / (2 * Pi);
    return Wiped(stage.a, stage.b, MaskOf(stage, [=](float x, float y) {
                     return sweep(GetTurn(sense * x, y), pixel / std::sqrt(x * x + y * y + 1e-3f));
                 }));
}

Image CIrisParams::Draw(const Stage& given) const {
    const Stage stage = IsReverse() ? given.Reversed() : given;
    const Sweep sweep(stage.progress, GetFeather());
    const Ruler columns(stage, 0, GetRepeatX()), rows(stage, Pi / 2, GetRepeatY());
    // The sides of a cell, over the radii of the shape that just covers it.
    const double width = stage.bounds.Width() / GetRepeatX(), height = stage.bounds.Height() / GetRepeatY();
    const double diameter = GetShape() == Ellipse ? std::hypot(width, height) : std::max(width, height);
    const double unconstrained = GetShape() == Ellipse ? std::numbers::sqrt2 : 2;
    const auto wide = float(IsConstrain() ? 2 * width / diameter : unconstrained);
    const auto high = float(IsConstrain() ? 2 * height / diameter : unconstrained);
    const auto across = [=](float x) { return std::abs(Fraction(columns(x, 0)) - 0.5f) * wide; };
    const auto down = [=](float y) { return std::abs(Fraction(rows(0, y)) - 0.5f) * high; };
    const float pixelAcross = columns.pixel * wide, pixelDown = rows.pixel * high;

    const auto rectangle = [=](float x, float y) {
        const float sides = sweep(across(x), pixelAcross), ends = sweep(down(y), pixelDown);
        return sides < ends ? sides : ends;
    };
    const auto ellipse = [=](float x, float y) {
        const float u = across(x) + 1e-6f, v = down(y), radius = std::sqrt(u * u + v * v);
        return sweep(radius, (u * u * pixelAcross + v * v * pixelDown) / (u * u + v * v));
    };
    return Wiped(stage.a, stage.b, GetShape() == Ellipse ? MaskOf(stage, ellipse) : MaskOf(stage, rectangle));
}

Image CBlindsParams::Draw(const Stage& stage) const {
    const Sweep sweep(stage.progress, GetFeather());
    const Ruler strips(stage, GetAngle(), std::max(GetBlindCount(), 1.0));
    const float atStart = sweep(strips.pixel / 2, strips.pixel), atEnd = sweep(1 - strips.pixel / 2, strips.pixel);
    return Wiped(stage.a, stage.b, MaskOf(stage, [=](float x, float y) {
                     const float place = Fraction(strips(x, y));
                     return WithNeighbour(sweep(place, strips.pixel), place < 0.5f ? atEnd : atStart, place,
                                          strips.pixel);
                 }));
}

Image CBandsParams::Draw(const Stage& stage) const {
    const Sweep sweep(stage.progress, GetFeather());
    const Ruler way(stage, GetAngle()), strips(stage, GetAngle() + Pi / 2, std::max(GetBandCount(), 1.0));
    return Wiped(stage.a, stage.b, MaskOf(stage, [=](float x, float y) {
                     const float strip = strips(x, y), along = way(x, y);
                     const float place = Fraction(strip / 2) < 0.5f ? along : 1 - along;
                     return WithNeighbour(sweep(place, way.pixel), sweep(1 - place, way.pixel), Fraction(strip),
                                          strips.pixel);
                 }));
}

// Cell after cell in the direction, two make one way: so the edge runs on from each into the next.
Image CCheckerBoardParams::Draw(const Stage& stage) const {
    const Sweep sweep(stage.progress, GetFeather());
    const bool isUpright = GetDirection() == WipeDirection::Down || GetDirection() == WipeDirection::Up;
    constexpr double Angles[] = {Pi / 2, -Pi / 2, 0, Pi};
    const Ruler pairs(stage, Angles[static_cast<int>(GetDirection())], (isUpright ? GetRows() : GetColumns()) / 2.0);
    const Ruler lanes(stage, isUpright ? 0 : Pi / 2, isUpright ? GetColumns() : GetRows());
    return Wiped(stage.a, stage.b, MaskOf(stage, [=](float x, float y) {
                     return sweep(Fraction(pairs(x, y) + float(int(lanes(x, y))) / 2), pairs.pixel);
                 }));
}

} // namespace OrvanAV::Compositors
