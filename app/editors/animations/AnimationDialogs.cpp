// The parameters of the animations of titles.

#include "app/editors/ParamsRows.h"
#include "engine/text/Animators.h"
#include "engine/text/TextZoomFadeParams.h"
#include "platform/drawing/Colour.h"

using namespace OrvanAV::Animators;

namespace {

constexpr NumberRange Strength{0, 100, 1, 0.5, DecimalFormat};

const ChoiceItems Ways{{Label::Down, Direction::Down},
                       {Label::Up, Direction::Up},
                       {Label::Right, Direction::Right},
                       {Label::Left, Direction::Left}};
const ChoiceItems Turns{Label::AntiClockwise, Label::Clockwise};

// The rows that several of them have.
template<class P>
class AnimationRows : public TSimpleParamsDlg<P> {
protected:
    using TSimpleParamsDlg<P>::TSimpleParamsDlg;

    void Unit() {
        this->Choice(Label::Unit, {Label::Character, Label::Word, Label::Line, Label::All}, &P::GetUnit, &P::SetUnit);
    }
    void Way(const ChoiceItems& items) { this->Choice(Label::Direction, items, &P::GetDirection, &P::SetDirection); }
    void Revolutions(double most) {
        this->Slider(Label::Revolutions, {0, most, 1, 0.1, DecimalFormat}, &P::GetRevolutions, &P::SetRevolutions);
    }
    void Roll() { this->Check(Label::RollCharacters, &P::IsRollChars, &P::SetRollChars); }
    auto Randomize() { return this->Button(Label::Randomize, &P::Randomize); }
    void Order() {
        this->Check(Label::RandomOrder, &P::IsRandom, &P::SetRandom);
        Randomize().EnableIf(&P::IsRandom);
    }
};
#define ANIMATION_DIALOG(Name) PARAMS_DIALOG_ON(CText##Name##Dlg, AnimationRows<CText##Name##Params>, NoHelp)

ANIMATION_DIALOG(Fly) {
    Unit();
    Randomize();
}

ANIMATION_DIALOG(ZoomFade) {
    Unit();
    Slider(Label::Scale, {10, 1000, 100, 1, PercentFormat}, &P::GetScale, &P::SetScale);
    Check(Label::CharacterCentredScaling, &P::IsCharCentred, &P::SetCharCentred);
    Order();
}

ANIMATION_DIALOG(Slide) {
    Unit();
    Way(Ways);
    Roll();
}

ANIMATION_DIALOG(Spin) {
    Unit();
    Revolutions(20);
    Way(Turns);
}

ANIMATION_DIALOG(Spiral) {
    Unit();
    Way(Turns);
    Revolutions(10);
    Slider(Label::Distance, {0.1, 50, 100, 0.1, PercentFormat}, &P::GetDistance, &P::SetDistance);
}

ANIMATION_DIALOG(Spring) {}

ANIMATION_DIALOG(Explode) {
    Unit();
    Randomize();
}

ANIMATION_DIALOG(Rain) {
    Way({{Label::Down, Direction::Down}, {Label::Up, Direction::Up}});
    Slider(Label::Density, {0, 100, 100, 1, PercentFormat}, &P::GetDensity, &P::SetDensity);
    Roll();
    Randomize();
}

ANIMATION_DIALOG(Type) {}

ANIMATION_DIALOG(PopUp) {
    Unit();
    Order();
}

ANIMATION_DIALOG(Blinds) {
    Unit();
    Choice(Label::Orientation, {Label::Horizontal, Label::Vertical}, &P::GetOrientation, &P::SetOrientation);
    Order();
}

ANIMATION_DIALOG(Ghost) {
    Unit();
    Slider(Label::Steps, {1, 10, 1, 1, DecimalFormat}, &P::GetSteps, &P::SetSteps);
    Slider(Label::Overlap, {0, 1, 1, 0.05, u"%.2lf"}, &P::GetOverlap, &P::SetOverlap);
    Slider(Label::Scale, {10, 100, 100, 1, PercentFormat}, &P::GetScale, &P::SetScale);
    Order();
}

ANIMATION_DIALOG(Blur) {
    Unit();
    Slider(Label::Blur, Strength, &P::GetRadius, &P::SetRadius);
    Order();
}

ANIMATION_DIALOG(MotionBlur) {
    Unit();
    Slider(Label::Blur, Strength, &P::GetDistance, &P::SetDistance);
    Slider(Label::Angle, RadiansAsDegrees, &P::GetAngle, &P::SetAngle);
    Order();
}

ANIMATION_DIALOG(Glow) {
    const auto getColour = [](const P& p) { return OrvanGDI::CRGBColour(p.GetColour()).GetBGR(); };
    const auto setColour = [](P& p, COLORREF colour) { p.SetColour(OrvanGDI::CRGBColour(colour).GetBGR()); };
    Unit();
    Colour(Label::Colour, getColour, setColour);
    Slider(Label::Intensity, Strength, &P::GetIntensity, &P::SetIntensity);
    Slider(Label::Blur, Strength, &P::GetRadius, &P::SetRadius);
    Order();
}

ANIMATION_DIALOG(Scroll) {
    Way(Ways);
}

ANIMATION_DIALOG(ScrollPerspective) {
    Slider(Label::Slope, {0, 90, Degrees, 1, DecimalFormat}, &P::GetSlope, &P::SetSlope);
    Slider(Label::Perspective, {5, 85, Degrees, 1, DecimalFormat}, &P::GetPerspective, &P::SetPerspective);
}

} // namespace
