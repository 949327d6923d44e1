#include "engine/transitions/Cards.h"
#include "engine/transitions/Transitions.h"

#include <numbers>

namespace OrvanAV::Compositors {

namespace {

using std::numbers::pi;

O2DDblPoint GetVector(MoveDirection direction) {
    constexpr O2DDblPoint Vectors[] = {{0, -1}, {0, 1}, {-1, 0}, {1, 0}};
    return Vectors[static_cast<int>(direction)];
}

double GetSense(Turn turn) {
    return turn == Turn::Clockwise ? 1 : -1;
}

// A way in whole pixels: what moves by those stays sharp, and meets its neighbour without a seam.
O2DDblPoint InWholePixels(const Stage& stage, const O2DDblPoint& way) {
    const double x = stage.frame.Width() / stage.bounds.Width(), y = stage.frame.Height() / stage.bounds.Height();
    return {std::round(way.x * x) / x, std::round(way.y * y) / y};
}

// How far a picture moves in a direction until it has just left the frame.
O2DDblPoint GetWayOut(const Stage& stage, const O2DDblPoint& direction) {
    return direction *
           (1 / std::max(std::abs(direction.x) / stage.bounds.Width(), std::abs(direction.y) / stage.bounds.Height()));
}

O2DLtPlanar FromFrameTo(const Stage& stage, const O2DDblPoint& firstCornerMoved, const O2DDblPoint& lastCornerMoved) {
    const O2DDblRect& all = stage.bounds;
    return O2DLtGeneral::FromTo(all, {all.left + firstCornerMoved.x, all.top + firstCornerMoved.y,
                                      all.right + lastCornerMoved.x, all.bottom + lastCornerMoved.y});
}

O2DDblPoint GetPlace(const Stage& stage, Alignment alignment) {
    constexpr O2DDblPoint Places[] = {{0, 0}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
    const O2DDblPoint& place = Places[static_cast<int>(alignment)];
    return {place.x * stage.bounds.right, place.y * stage.bounds.bottom};
}

} // namespace

Image CPushParams::Draw(const Stage& stage) const {
    const O2DDblPoint all = GetWayOut(stage, GetVector(GetDirection()));
    const O2DDblPoint done = InWholePixels(stage, all * stage.progress);
    return Laid(stage, Flat(0), {{stage.a, O2DLtTranslate(done)}, {stage.b, O2DLtTranslate(done - all)}});
}

Image CSlideParams::Draw(const Stage& given) const {
    const Stage stage = IsReverse() ? given.Reversed() : given;
    const O2DDblPoint away = GetWayOut(stage, Towards(GetAngle())) * (IsReverse() ? 1 : -1);
    return Laid(stage, stage.a, {{stage.b, O2DLtTranslate(InWholePixels(stage, away * (1 - stage.progress)))}});
}

Image CSqueezeParams::Draw(const Stage& stage) const {
    const O2DDblPoint all = GetWayOut(stage, GetVector(GetDirection()));
    const O2DDblPoint done = InWholePixels(stage, all * stage.progress);
    const bool isForwards = all.x + all.y > 0;
    const Card a{stage.a, isForwards ? FromFrameTo(stage, done, {}) : FromFrameTo(stage, {}, done)};
    const Card b{stage.b, isForwards ? FromFrameTo(stage, {}, done - all) : FromFrameTo(stage, done - all, {})};
    return IsSqueezeA() ? Laid(stage, Flat(0), {a, b}) : Laid(stage, stage.a, {b});
}

// Reversed, this and the spiral still turn the way that was chosen.
Image CSpinParams::Draw(const Stage& given) const {
    const Stage stage = IsReverse() ? given.Reversed() : given;
    const double size = stage.progress, rest = 1 - size;
    const double toTurn = 2 * pi * GetRevolutions() * rest * GetSense(GetDirection()) * (IsReverse() ? -1 : 1);
    const O2DLtPlanar pose = O2DLtScale(size, size) + O2DLtRotate(toTurn, OCAngle::Radians) +
                             O2DLtTranslate(GetPlace(stage, GetAlignment()) * rest);
    return Laid(stage, stage.a, {{stage.b, pose}});
}

Image CSpiralParams::Draw(const Stage& given) const {
    const Stage stage = IsReverse() ? given.Reversed() : given;
    const double turned =
        2 * pi * GetRevolutions() * stage.progress * GetSense(GetDirection()) * (IsReverse() ? -1 : 1);
    const O2DDblPoint direction = Towards(pi + pi / 2 * static_cast<int>(GetAlignment()) + turned);
    const double radius = (1 + GetInitialScale()) * (1 - stage.progress); // begins just outside
    const double size = std::lerp(GetInitialScale(), 1.0, stage.progress);
    const O2DLtTranslate place(direction.x * radius * stage.bounds.right, direction.y * radius * stage.bounds.bottom);
    return Laid(stage, stage.a, {{stage.b, O2DLtScale(size, size) + place}});
}

Image CCrossZoomParams::Draw(const Stage& stage) const {
    // By the same factor in each moment, which looks like an even speed.
    const auto zoomed = [&](const Picture& picture, Alignment alignment, double part) {
        const double size = std::pow(GetInitialScale(), part);
        const O2DLtTranslate keepPlace(GetPlace(stage, alignment) * (1 - size));
        return Laid(stage, Flat(0), {{picture, O2DLtScale(size, size) + keepPlace}});
    };
    return Faded(GetApplyTo() == OnlyB ? stage.a : zoomed(stage.a, GetAlignmentDst(), stage.progress),
                 GetApplyTo() == OnlyA ? stage.b : zoomed(stage.b, GetAlignmentSrc(), 1 - stage.progress),
                 stage.GetMiddleProgress(GetFadeExtent()));
}

} // namespace OrvanAV::Compositors
