// The parameters of the transitions. The cross-fade has none.

#include "app/editors/ParamsRows.h"
#include "engine/transitions/Transitions.h"
#include "platform/drawing/Colour.h"

using namespace OrvanAV::Compositors;

namespace {

constexpr NumberRange WholePercent{0, 100, 100, 1, WholeFormat};
constexpr NumberRange Halves(double least, double most) {
    return {least, most, 1, 0.5, DecimalFormat};
}
constexpr NumberRange Tenths(double least, double most) {
    return {least, most, 1, 0.1, DecimalFormat};
}
constexpr NumberRange Whole(double least, double most) {
    return {least, most, 1, 1, WholeFormat};
}

const ChoiceItems WipeDirections{Label::Down, Label::Up, Label::Right, Label::Left};
const ChoiceItems MoveDirections{Label::PushUp, Label::PushDown, Label::PushLeft, Label::PushRight};
const ChoiceItems Turns{Label::AntiClockwise, Label::Clockwise};
const ChoiceItems Alignments{Label::Centre, Label::TopLeft, Label::TopRight, Label::BottomLeft, Label::BottomRight};

// The rows that several of them have.
template<class P>
class TransitionRows : public TSimpleParamsDlg<P> {
protected:
    using TSimpleParamsDlg<P>::TSimpleParamsDlg;

    void Angle() { this->Slider(Label::Angle, RadiansAsDegrees, &P::GetAngle, &P::SetAngle); }
    void Feather() { this->Slider(Label::Feather, Halves(0, 100), &P::GetFeather, &P::SetFeather); }
    void Reverse() { this->Check(Label::Reverse, &P::IsReverse, &P::SetReverse); }
    void Revolutions() { this->Slider(Label::Revolutions, Tenths(0, 20), &P::GetRevolutions, &P::SetRevolutions); }
    void Direction(const ChoiceItems& items, UINT label = Label::Direction) {
        this->Choice(label, items, &P::GetDirection, &P::SetDirection);
    }
    void Blocks() {
        this->Slider(Label::Rows, Whole(1, 100), &P::GetRows, &P::SetRows);
        this->Slider(Label::Columns, Whole(1, 100), &P::GetColumns, &P::SetColumns);
        Feather();
    }
    void Lighting() {
        this->Section(Label::Lighting, u"ShowProperties Lighting");
        this->Slider(Label::SpecularLight, WholePercent, &P::GetSpecular, &P::SetSpecular);
        this->Slider(Label::AmbientLight, WholePercent, &P::GetAmbient, &P::SetAmbient);
    }
};
#define TRANSITION_DIALOG(Class, Params, helpTopic) PARAMS_DIALOG_ON(Class, TransitionRows<Params>, helpTopic)

// --- Wipes -----------------------------------------------------------------------------------------------------------
TRANSITION_DIALOG(CLinearWipeDlg, CLinearWipeParams, 30) {
    Angle();
    Feather();
}

TRANSITION_DIALOG(CClockWipeDlg, CClockWipeParams, 22) {
    Choice(Label::Direction, Turns, &P::IsClockwise, &P::SetClockwise);
    Feather();
}

TRANSITION_DIALOG(CIrisDlg, CIrisParams, 29) {
    const auto getShape = [](const P& p) { return 2 * p.GetShape() + p.IsConstrain(); };
    const auto setShape = [](P& p, int item) {
        p.SetShape(item < 2 ? P::Rectangle : P::Ellipse);
        p.SetConstrain(item % 2);
    };
    Choice(Label::Shape, {Label::Rectangle, Label::Square, Label::Ellipse, Label::Circle}, getShape, setShape);
    Slider(Label::RepeatX, Whole(1, 10), &P::GetRepeatX, &P::SetRepeatX);
    Slider(Label::RepeatY, Whole(1, 10), &P::GetRepeatY, &P::SetRepeatY);
    Reverse();
    Feather();
}

TRANSITION_DIALOG(CBlindsDlg, CBlindsParams, 62) {
    Slider(Label::NumberOfBlinds, Halves(0, 50), &P::GetBlindCount, &P::SetBlindCount);
    Angle();
    Feather();
}

TRANSITION_DIALOG(CBandsDlg, CBandsParams, 61) {
    Slider(Label::NumberOfBands, Halves(0, 50), &P::GetBandCount, &P::SetBandCount);
    Angle();
    Feather();
}

// --- Block wipes -----------------------------------------------------------------------------------------------------
TRANSITION_DIALOG(CRandomBlocksDlg, CRandomBlocksParams, 64) {
    Blocks();
}

TRANSITION_DIALOG(CSpiralBlocksDlg, CSpiralBlocksParams, 65) {
    Direction({Label::AntiClockwiseIn, Label::AntiClockwiseOut, Label::ClockwiseIn, Label::ClockwiseOut});
    Blocks();
}

TRANSITION_DIALOG(CZigZagBlocksDlg, CZigZagBlocksParams, 66) {
    Direction(WipeDirections);
    Blocks();
}

TRANSITION_DIALOG(CCheckerBoardDlg, CCheckerBoardParams, 63) {
    Direction(WipeDirections);
    Blocks();
}

// --- Fades -----------------------------------------------------------------------------------------------------------
TRANSITION_DIALOG(CCrossBlurDlg, CBlurFadeParams, 26) {
    Slider(Label::Blur, Halves(0, 100), &P::GetSigma, &P::SetSigma);
}

TRANSITION_DIALOG(CColourFadeDlg, CColourFadeParams, 25) {
    const auto getColour = [](const P& p) { return OrvanGDI::CRGBColour(p.GetColour() & 0xFFFFFF).GetBGR(); };
    const auto setColour = [](P& p, COLORREF rgb) {
        p.SetColour((p.GetColour() & 0xFF000000) | OrvanGDI::CRGBColour(rgb).GetBGR());
    };
    const auto getOpacity = [](const P& p) { return p.GetColour() >> 24; };
    const auto setOpacity = [](P& p, DWORD opacity) { p.SetColour(opacity << 24 | (p.GetColour() & 0xFFFFFF)); };
    Colour(Label::Colour, getColour, setColour);
    Slider(Label::Opacity, Whole(0, 255), getOpacity, setOpacity);
}

// --- Moves -----------------------------------------------------------------------------------------------------------
TRANSITION_DIALOG(CPushDlg, CPushParams, 31) {
    Direction(MoveDirections, Label::PushDirection);
}

TRANSITION_DIALOG(CSlideDlg, CSlideParams, 32) {
    Angle();
    Reverse();
}

TRANSITION_DIALOG(CSqueezeDlg, CSqueezeParams, 34) {
    Direction(MoveDirections, Label::PushDirection);
    Check(Label::SqueezeAClip, &P::IsSqueezeA, &P::SetSqueezeA);
}

TRANSITION_DIALOG(CSpinDlg, CSpinParams, 35) {
    Choice(Label::Alignment, Alignments, &P::GetAlignment, &P::SetAlignment);
    Revolutions();
    Direction(Turns);
    Reverse();
}

TRANSITION_DIALOG(CSpiralDlg, CSpiralParams, 33) {
    Choice(Label::Alignment, {Label::LeftEdge, Label::TopEdge, Label::RightEdge, Label::BottomEdge}, &P::GetAlignment,
           &P::SetAlignment);
    Direction(Turns);
    Revolutions();
    Slider(Label::InitialZoom, FractionAsPercent, &P::GetInitialScale, &P::SetInitialScale);
    Reverse();
}

TRANSITION_DIALOG(CCrossZoomDlg, CCrossZoomParams, 28) {
    Choice(Label::ApplyEffectTo, {Label::AClipOnly, Label::BClipOnly, Label::BothClips}, &P::GetApplyTo,
           &P::SetApplyTo);
    Slider(Label::FadeExtent, FractionAsPercent, &P::GetFadeExtent, &P::SetFadeExtent);
    Choice(Label::AlignmentForAClip, Alignments, &P::GetAlignmentDst, &P::SetAlignmentDst);
    Choice(Label::AlignmentForBClip, Alignments, &P::GetAlignmentSrc, &P::SetAlignmentSrc);
    Slider(Label::MaximumZoom, Halves(1, 100), &P::GetInitialScale, &P::SetInitialScale);
}

// --- Space moves -----------------------------------------------------------------------------------------------------
TRANSITION_DIALOG(CPageRollDlg, CPageRollParams, 59) {
    Angle();
    Slider(Label::Radius, {0.1, 30, 100, 0.1, PercentFormat}, &P::GetRadius, &P::SetRadius);
    Slider(Label::Perspective, Tenths(10, 90), &P::GetPerspective, &P::SetPerspective);
    Check(Label::PagePeel, &P::IsPagePeel, &P::SetPagePeel);
    Reverse();
}

TRANSITION_DIALOG(C3DBlindsDlg, C3DBlindsParams, 56) {
    Direction(WipeDirections);
    Slider(Label::NumberOfBlinds, Whole(1, 50), &P::GetBlindCount, &P::SetBlindCount);
    Slider(Label::ExtraSpins, Whole(0, 10), &P::GetSpins, &P::SetSpins);
    Slider(Label::Stagger, WholePercent, &P::GetStagger, &P::SetStagger);
    Lighting();
}

TRANSITION_DIALOG(C3DSwapDlg, C3DSwapParams, 60) {
    Lighting();
}

TRANSITION_DIALOG(CFlipDlg, CFlipParams, 57) {
    Lighting();
}

TRANSITION_DIALOG(CFlyInOutDlg, CFlyInOutParams, 58) {
    constexpr NumberRange EitherSide{-100, 100, 100, 1, WholeFormat};
    Check(Label::Reverse, &P::GetDirection, &P::SetDirection);
    Section(Label::Position, u"ShowProperties Position");
    Slider(Label::FarXPosition, EitherSide, &P::GetPositionX, &P::SetPositionX);
    Slider(Label::FarYPosition, EitherSide, &P::GetPositionY, &P::SetPositionY);
    Slider(Label::FarZPosition, WholePercent, &P::GetPositionZ, &P::SetPositionZ);
    Section(Label::Rotation, u"ShowProperties Rotation");
    Slider(Label::XRotations, Tenths(-10, 10), &P::GetRotationsX, &P::SetRotationsX);
    Slider(Label::YRotations, Tenths(-10, 10), &P::GetRotationsY, &P::SetRotationsY);
    Slider(Label::ZRotations, Tenths(-10, 10), &P::GetRotationsZ, &P::SetRotationsZ);
    Lighting();
}

} // namespace
