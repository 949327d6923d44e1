#include "engine/text/TextZoomFadeParams.h"

namespace OrvanAV::Animators {

namespace {

const Persist::Class<CTextZoomFadeParams> entered{"class OrvanAV::Animators::CTextZoomFadeParams",
                                                  "CTextZoomFadeParams"};

} // namespace

TextPose CTextZoomFadeParams::GetPose(const TextPiece& piece) const {
    const O2DLtTranslate toMiddle((IsCharCentred() ? piece.box : O2DDblRect(piece.textBox)).CenterPoint());
    const double scale = std::lerp(GetScale(), 1.0, piece.progress);
    return {toMiddle.GetInverse() + O2DLtScale(scale, scale) + toMiddle, piece.progress};
}

} // namespace OrvanAV::Animators
