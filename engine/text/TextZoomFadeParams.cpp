#include "engine/text/TextZoomFadeParams.h"

namespace OrvanAV::Animators {

namespace {

const Persist::Class<CTextZoomFadeParams> enteredTextZoomFadeParams{"class OrvanAV::Animators::CTextZoomFadeParams",
                                                                    "CTextZoomFadeParams"};

} // namespace

TextPose CTextZoomFadeParams::GetPose(const TextPiece& piece) const {
    const O2DDblPoint middle = (IsCharCentred() ? piece.box : O2DDblRect(piece.textBox)).CenterPoint();
    const double scale = std::lerp(GetScale(), 1.0, piece.progress);
    return {TextPiece::About(middle, O2DLtScale(scale, scale)), piece.progress};
}

} // namespace OrvanAV::Animators
