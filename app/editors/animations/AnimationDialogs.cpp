// The parameters of the animations of titles.

#include "app/editors/ParamsRows.h"
#include "engine/text/TextZoomFadeParams.h"

using namespace OrvanAV::Animators;

namespace {

PARAMS_DIALOG(CTextZoomFadeDlg, CTextZoomFadeParams, NoHelp) {
    Choice(Label::Unit, {Label::Character, Label::Word, Label::Line, Label::All}, &P::GetUnit, &P::SetUnit);
    Slider(Label::Scale, {10, 1000, 100, 1, PercentFormat}, &P::GetScale, &P::SetScale);
    Check(Label::CharacterCentredScaling, &P::IsCharCentred, &P::SetCharCentred);
    Check(Label::RandomOrder, &P::IsRandom, &P::SetRandom);
    Button(Label::Randomize, &P::Randomize).EnableIf(&P::IsRandom);
}

} // namespace
