#include "engine/text/AnimatorValues.h"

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

} // namespace

} // namespace OrvanAV::Animators
