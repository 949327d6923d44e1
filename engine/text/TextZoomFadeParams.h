#pragma once

#include "engine/text/TextAnimatorParams.h"

namespace OrvanAV::Animators {

// The pieces fade in while they shrink or grow to their size.
class CTextZoomFadeParams : public CTextAnimatorParams {
public:
    double GetScale() const { return m_scale; } // at the beginning
    void SetScale(double scale) { m_scale = scale >= 0.1 ? std::min(scale, 10.0) : 0.1; }
    bool IsCharCentred() const { return m_charCentred; } // about the middle of each piece, else of the text
    void SetCharCentred(bool centred) { m_charCentred = centred; }

    TextPose GetPose(const TextPiece& piece) const override;

    CTextZoomFadeParams* Clone() const override { return new CTextZoomFadeParams(*this); }
    CTextZoomFadeParams* TweenParams(double progress, const CParams* other) const override;
    bool IsEqual(const CParams& other) const override;
    void Serialize(CArchive& archive) override;

private:
    double m_scale = 2;
    bool m_charCentred = true;
};

} // namespace OrvanAV::Animators
