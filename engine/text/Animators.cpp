#include "engine/text/Animators.h"

#include "platform/drawing/Colour.h"
#include "platform/raster/LayerEffects.h"

#include <span>

namespace OrvanAV::Animators {

namespace {

#define ENTER(Name) const Persist::Class<Name> entered##Name{"class OrvanAV::Animators::" #Name, #Name};
ENTER(CTextFlyParams)
ENTER(CTextSpringParams)
ENTER(CTextExplodeParams)
ENTER(CTextTypeParams)
ENTER(CTextPopUpParams)
ENTER(CTextSlideParams)
ENTER(CTextSpinParams)
ENTER(CTextSpiralParams)
ENTER(CTextRainParams)
ENTER(CTextBlindsParams)
ENTER(CTextGhostParams)
ENTER(CTextBlurParams)
ENTER(CTextMotionBlurParams)
ENTER(CTextGlowParams)
ENTER(CTextScrollParams)
ENTER(CTextScrollPerspectiveParams)

using std::numbers::pi;

constexpr double Rim = 10; // pixels around the letters, for their outlines and shadows

// --- Ways ------------------------------------------------------------------------------------------------------------
// How much of its way a piece has left, when it slows down towards its place.
double GetRest(const TextPiece& piece) {
    return (1 - piece.progress) * (1 - piece.progress);
}

// For what begins within the frame.
double FadeInFast(const TextPiece& piece) {
    return std::min(3 * piece.progress, 1.0);
}

O2DDblPoint Towards(double angle) {
    return {std::cos(angle), std::sin(angle)};
}

O2DDblPoint GetVector(Direction direction) {
    constexpr O2DDblPoint Vectors[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
    return Vectors[static_cast<int>(direction) - 1];
}

O2DLtRotate Clockwise(double angle) {
    return {-angle, OCAngle::Radians};
}

double GetTurn(double revolutions, CTextAnimatorParams::SpinDirection direction) { // clockwise
    return 2 * pi * revolutions * (direction == CTextAnimatorParams::Spin_Clockwise ? 1 : -1);
}

// How far a box moves in a direction until it has just left the frame.
double GetWayOut(const O2DDblRect& box, const O2DDblRect& frame, const O2DDblPoint& direction) {
    const auto along = [](double speed, double forwards, double backwards) {
        return (speed > 0 ? forwards : backwards) / std::max(std::abs(speed), 1e-9);
    };
    return std::min(along(direction.x, std::max(frame.right - box.left, 1.0), std::max(box.right - frame.left, 1.0)),
                    along(direction.y, std::max(frame.bottom - box.top, 1.0), std::max(box.bottom - frame.top, 1.0)));
}

// The same for a piece, with room for its corners if it turns.
double GetWayOut(const TextPiece& piece, const O2DDblPoint& direction, bool turns = false) {
    O2DDblRect box = piece.box;
    const double radius = turns ? std::hypot(box.Width(), box.Height()) / 2 : 0, rim = Rim * piece.pixel;
    box.Inflate(rim + std::max(radius - box.Width() / 2, 0.0), rim + std::max(radius - box.Height() / 2, 0.0));
    return GetWayOut(box, piece.frame, direction);
}

// Straight in from the edge. What rolls turns like a wheel, but not faster than the eye follows.
TextPose ComeStraight(const TextPiece& piece, Direction direction, double rest, bool rolls) {
    const O2DDblPoint back = GetVector(direction) * -1;
    const double way = GetWayOut(piece, back, rolls);
    const double wheel = std::max({piece.box.Width() / 2, piece.box.Height() / 2, way / (4 * pi)});
    return {piece.InPlace(Clockwise(rolls ? (back.x + back.y) * way * rest / wheel : 0)) +
            O2DLtTranslate(back * (way * rest))};
}

std::unique_ptr<CLayerEffects> Copy(const CLayerEffects* effects) {
    return effects ? std::make_unique<CLayerEffects>(*effects) : std::make_unique<CLayerEffects>();
}

} // namespace

// --- From outside the frame ------------------------------------------------------------------------------------------
TextPose CTextFlyParams::GetPose(const TextPiece& piece) const {
    const O2DDblPoint back = Towards(2 * pi * piece.chance[0]);
    return {O2DLtTranslate(back * (GetWayOut(piece, back) * GetRest(piece)))};
}

TextPose CTextSlideParams::GetPose(const TextPiece& piece) const {
    return ComeStraight(piece, GetDirection(), GetRest(piece), IsRollChars());
}

TextPose CTextRainParams::GetPose(const TextPiece& piece) const {
    return ComeStraight(piece, GetDirection(), 1 - piece.progress * (1 + piece.progress) / 2, IsRollChars());
}

TextPose CTextSpringParams::GetPose(const TextPiece& piece) const {
    constexpr double Falling = 0.3; // of the time
    constexpr double Swings = 2.5;
    const double height = GetWayOut(piece, {0, -1});
    if (piece.progress < Falling) {
        return {O2DLtTranslate(0, height * (std::pow(piece.progress / Falling, 2) - 1))};
    }
    const double swung = (piece.progress - Falling) / (1 - Falling);
    const double reach = height * 2 / Falling * (1 - Falling) / (2 * pi * Swings); // it goes on as fast as it fell
    return {O2DLtTranslate(0, reach * std::pow(1 - swung, 3) * std::sin(2 * pi * Swings * swung))};
}

// Each piece flies roughly away from the middle of the text, and comes nearer to the eye.
TextPose CTextExplodeParams::GetPose(const TextPiece& piece) const {
    const O2DDblRect text = piece.textBox;
    const O2DDblPoint aside = piece.box.CenterPoint() - text.CenterPoint();
    const O2DDblPoint scatter = Towards(2 * pi * piece.chance[0]);
    const O2DDblPoint back = Towards(std::atan2(scatter.y + 2 * aside.y / std::max(text.Height(), 1.0),
                                                scatter.x + 2 * aside.x / std::max(text.Width(), 1.0)));
    const double rest = 1 - piece.progress, size = 1 + 1.5 * piece.chance[1] * rest;
    return {piece.InPlace(O2DLtScale(size, size) + Clockwise(6 * pi * (piece.chance[2] - 0.5) * rest)) +
                O2DLtTranslate(back * (GetWayOut(piece, back, true) * rest)),
            FadeInFast(piece)};
}

// --- Near their places -----------------------------------------------------------------------------------------------
TextPose CTextSpinParams::GetPose(const TextPiece& piece) const {
    const double toTurn = GetTurn(GetRevolutions(), GetDirection()) * GetRest(piece);
    return {piece.InPlace(O2DLtScale(piece.progress, piece.progress) + Clockwise(-toTurn))};
}

TextPose CTextSpiralParams::GetPose(const TextPiece& piece) const {
    const double rest = 1 - piece.progress, toTurn = GetTurn(GetRevolutions(), GetDirection()) * rest;
    return {O2DLtTranslate(Towards(-pi / 2 - toTurn) * (GetDistance() * piece.frame.Width() * rest)),
            FadeInFast(piece)};
}

TextPose CTextPopUpParams::GetPose(const TextPiece& piece) const {
    const double height = 1 - GetRest(piece) * (1 - 4 * piece.progress * piece.progress); // shoots a little too far
    return {TextPiece::About({0, piece.baseline}, O2DLtScale(1, height))};
}

TextPose CTextBlindsParams::GetPose(const TextPiece& piece) const {
    const double open = std::sin(pi / 2 * piece.progress);
    return {piece.InPlace(GetOrientation() == Horizontal ? O2DLtScale(1, open) : O2DLtScale(open, 1))};
}

// --- With copies -----------------------------------------------------------------------------------------------------
// Each copy that arrives adds an equal share of the opacity.
std::vector<TextPose> CTextGhostParams::GetPoses(const TextPiece& piece) const {
    const int steps = GetSteps();
    const double delay = 1 - GetOverlap(), now = piece.progress * (1 + delay * (steps - 1));
    const double ofLast = std::max(now - delay * (steps - 1), 0.0);
    std::vector<TextPose> poses{{{}, 0}}; // the first is all that have arrived
    for (int step = 0; step < steps && now > delay * step; ++step) {
        const double done = now - delay * step, size = std::lerp(1.0, GetScale(), (1 - done) * (1 - done));
        if (done >= 1) {
            poses.front().opacity = (step + 1.0) / steps;
        } else {
            poses.push_back({piece.InPlace(O2DLtScale(size, size)), done / (steps - step)});
        }
    }
    for (TextPose& pose : std::span(poses).first(poses.size() - (ofLast > 0))) {
        pose.opacity *= 1 - std::pow(ofLast, 8); // the last one is left alone, or the edges would add up
    }
    return poses;
}

// It arrives from the far end of its smear. Together the copies are as opaque as the piece should be.
std::vector<TextPose> CTextMotionBlurParams::GetPoses(const TextPiece& piece) const {
    constexpr int MostCopies = 12;
    const double length = GetDistance() * (1 - piece.progress);
    const int copies = std::clamp(static_cast<int>(std::ceil(length / 1.5)), 1, MostCopies);
    const double opacity = 1 - std::pow(1 - piece.progress, 1.0 / copies);
    std::vector<TextPose> poses;
    for (int copy = 0; copy < copies; ++copy) {
        poses.push_back(
            {O2DLtTranslate(Towards(GetAngle()) * (-length * piece.pixel * (copy + 0.5) / copies)), opacity});
    }
    return poses;
}

// --- With effects ----------------------------------------------------------------------------------------------------
std::unique_ptr<CLayerEffects> CTextBlurParams::GetEffects(const CLayerEffects* own, double progress) const {
    std::unique_ptr<CLayerEffects> effects = Copy(own);
    auto& blur = static_cast<CBlurredAlphaEffect&>(*effects->GetEffect(Effect::Blur));
    blur.SetRadius(std::hypot(blur.IsOn() ? blur.GetRadius() : 0, GetRadius() * (1 - progress) / effects->GetScale()));
    blur.SetOn(true);
    return effects;
}

TextPose CTextGlowParams::GetPose(const TextPiece& piece) const {
    return {{}, FadeInFast(piece)};
}

// The letters light up in the colour, and cool down to their own.
std::unique_ptr<CLayerEffects> CTextGlowParams::GetEffects(const CLayerEffects* own, double progress) const {
    const std::unique_ptr<CLayerEffects> last = Copy(own);
    CGlowEffect glow(Effect::OuterGlow);
    glow.SetRadius(GetRadius() / last->GetScale());
    glow.SetIntensity(GetIntensity() / 12.5);
    CLayerEffect fill(Effect::ColourFill);
    CLayerEffects first = *last;
    for (CLayerEffect* const effect : {static_cast<CLayerEffect*>(&glow), &fill}) {
        effect->SetOn(true);
        effect->SetPrimaryColour(OrvanGDI::CRGBColour(GetColour()).GetBGR());
        effect->SetPrimaryBlendMode(BlendMode::Normal);
        effect->SetPrimaryOpacity(RoundToInt(255 * std::min(GetIntensity() / 50, 1.0)));
        first.SetEffect(*effect);
    }
    auto effects = std::make_unique<CLayerEffects>();
    effects->SetTween(first, *last, OCInterpolater(progress * progress));
    return effects;
}

// --- Across the frame ------------------------------------------------------------------------------------------------
TextPose CTextScrollParams::GetPose(const TextPiece& piece) const {
    const O2DDblPoint way = GetVector(GetDirection());
    const O2DDblRect text = piece.textBox, frame = piece.frame;
    const O2DDblPoint toMiddle = frame.CenterPoint() - text.CenterPoint();
    const double length =
        (way.x ? frame.Width() + text.Width() : frame.Height() + text.Height()) + 2 * Rim * piece.pixel;
    return {O2DLtTranslate(way * (way.x * toMiddle.x + way.y * toMiddle.y + length * (GetProgress() - 0.5)))};
}

// The plane is hinged at the lower edge of the frame. Lines leave at the upper one, or fade in the distance.
TextPose CTextScrollPerspectiveParams::GetPose(const TextPiece& line) const {
    constexpr double Farthest = 3; // behind the frame, in distances of the eye
    const O2DDblRect frame = line.frame;
    const double height = frame.Height(), eye = height / 2 / std::tan(GetPerspective() / 2);
    const double rise = std::cos(GetSlope()), retreat = std::sin(GetSlope()) / eye; // for each step on the plane
    const double end = 1 / std::max(rise / height - retreat / 2, retreat / Farthest);
    const double hinge = line.textBox.top + GetProgress() * (end + line.textBox.Height()); // what of the text is there
    if (line.box.top > hinge || (line.box.bottom - hinge) * retreat > 0.9) {               // it might be behind the eye
        return {{}, 0};
    }
    const O2DLtPlanar lean = Kernel::CMatrix{1, 0, 0, 0, rise, height / 2, 0, -retreat, 1};
    return {O2DLtTranslate(-frame.CenterPoint().x, -hinge) + lean + O2DLtTranslate(frame.CenterPoint()),
            4 * (1 - (hinge - line.box.bottom) / end)};
}

} // namespace OrvanAV::Animators
