#pragma once

#include "engine/parameters/Settings.h"
#include "engine/text/TextAnimatorParams.h"

namespace OrvanAV::Animators {

// The pieces fade in while they shrink or grow to their size.
class CTextZoomFadeParams : public WithSettings<CTextZoomFadeParams, CTextAnimatorParams> {
public:
    TextPose GetPose(const TextPiece& piece) const override;

    SETTING(double, Scale, 2, 0.1, 10) // at the beginning
    SWITCH(CharCentred, true)          // about the middle of each piece, else of the text
    STORED(m_Scale, m_CharCentred)
};

} // namespace OrvanAV::Animators
