#pragma once

// Where a clip's picture sits in the frame, how large it is, how far turned and how it lies in space. Kept in parts
// that blend well between keys and fit every size of frame; the renderer uses them as one transform.

#include "engine/parameters/ParamsEnvelope.h"

namespace OrvanAV {

class CMotionParams : public CParams {
public:
    // Parts of the frame's width and height: how far the picture is moved, and around what it is turned and scaled.
    double GetPosX() const { return m_position.GetX(); }
    double GetPosY() const { return m_position.GetY(); }
    double GetCentreX() const { return m_centre.GetX(); }
    double GetCentreY() const { return m_centre.GetY(); }
    void SetPosX(double x) { m_position.SetX(x); }
    void SetPosY(double y) { m_position.SetY(y); }
    void SetCentreX(double x) { m_centre.SetX(x); }
    void SetCentreY(double y) { m_centre.SetY(y); }

    double GetRotation() const { return m_rotation.GetRadians(); } // several turns are kept
    void SetRotation(double radians) { m_rotation.SetFromRadians(radians); }
    const O2DLtGeneral& GetS() const { return m_scale; } // scale and shear
    void SetS(const O2DLtGeneral& scale) { m_scale = scale; }
    const O2DLtPlanar& GetP() const { return m_perspective; }
    void SetP(const O2DLtPlanar& perspective) { m_perspective = perspective; }
    bool IsClip() const { return m_clip; } // whether what leaves the moved frame is cut off
    void SetClip(bool clip) { m_clip = clip; }

    // The whole transform of a frame of this format, in square pixels.
    void GetComposed(O2DLtPlanar& result, const CDIBFormat& format) const;
    // Everything but the clip flag from such a transform. The rotation becomes the one nearest to the previous angle,
    // when there is one.
    static constexpr double NoRotation = 1e300;
    void SetComposed(const O2DLtPlanar& composed, const O2DDblPoint& centre, const CDIBFormat& format,
                     double previousRotation);

    // A scale factor as a fraction, both parts at least 1 or -1.
    static void Rationalize(double value, double& numerator, double& denominator);

    CMotionParams* Clone() const override { return new CMotionParams(*this); }
    CParams* TweenParams(double progress, const CParams* other) const override;
    CParamsTarget* CreateTarget() const override { return nullptr; }
    bool IsEqual(const CParams& other) const override;
    void Serialize(CArchive& archive) override;

private:
    O2DLtTranslate m_position;
    O2DLtTranslate m_centre{0.5, 0.5};
    O2DLtRotate m_rotation;
    O2DLtGeneral m_scale;
    O2DLtPlanar m_perspective;
    bool m_clip = false;
};

extern template class CParamsEnvelope<CMotionParams, CParamsTarget>;

} // namespace OrvanAV
