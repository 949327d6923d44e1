#include "engine/transitions/Transitions.h"

namespace OrvanAV::Compositors {

namespace {

#define ENTER(Name) const Persist::Class<Name> entered##Name{"class OrvanAV::Compositors::" #Name, #Name};
ENTER(CLinearWipeParams)
ENTER(CClockWipeParams)
ENTER(CIrisParams)
ENTER(CBlindsParams)
ENTER(CBandsParams)
ENTER(CRandomBlocksParams)
ENTER(CSpiralBlocksParams)
ENTER(CZigZagBlocksParams)
ENTER(CCheckerBoardParams)
ENTER(CBlurFadeParams)
ENTER(CColourFadeParams)
ENTER(CCrossZoomParams)
ENTER(CPushParams)
ENTER(CSlideParams)
ENTER(CSqueezeParams)
ENTER(CSpinParams)
ENTER(CSpiralParams)
ENTER(CPageRollParams)
ENTER(C3DBlindsParams)
ENTER(C3DSwapParams)
ENTER(CFlipParams)
ENTER(CFlyInOutParams)

} // namespace

} // namespace OrvanAV::Compositors
