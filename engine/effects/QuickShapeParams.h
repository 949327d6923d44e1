#pragma once

#include "engine/effects/FilledSourceParams.h"
#include "platform/geometry/QuickShape.h"

#include <optional>

namespace OrvanAV::Sources {

// One of the ready-made shapes, in the middle of the frame and as large as it fits.
class CQuickShapeParams : public COutlineSourceParams {
public:
    const O2DQuickShape* GetQuickShape() const { return m_shape ? &*m_shape : nullptr; } // null: nothing is drawn
    O2DQuickShape* GetQuickShape() { return m_shape ? &*m_shape : nullptr; }
    void ReplaceQuickShape(const O2DQuickShape& shape) { m_shape = shape; }
    void SetType(int type); // another one starts with its default values

    bool IsProjectAspect() const { return m_projectAspect; } // it is stretched over the frame; else it is square
    void SetProjectAspect(bool stretch) { m_projectAspect = stretch; }
    // Films keep these; they change nothing in the picture.
    double GetScaleX() const { return m_scaleX; }
    double GetScaleY() const { return m_scaleY; }
    void SetScaleX(double scale) { m_scaleX = scale; }
    void SetScaleY(double scale) { m_scaleY = scale; }

    CRect GetBox() const override;
    void Draw(CGDIContext& context) const override;

    CQuickShapeParams* Clone() const override { return new CQuickShapeParams(*this); }
    CQuickShapeParams* TweenParams(double progress, const CParams* other) const override;
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool IsEqual(const CParams& other) const override;
    void Serialize(CArchive& archive) override;

private:
    O2DLtScale m_shapeScale; // as the two below
    std::optional<O2DQuickShape> m_shape{std::in_place, 1};
    double m_scaleX = 1, m_scaleY = 1;
    bool m_projectAspect = false;
};

} // namespace OrvanAV::Sources
