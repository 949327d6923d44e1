#include "engine/effects/QuickShapeParams.h"

#include "engine/text/GDIContext.h"
#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV::Sources {

namespace {

const Persist::Class<CQuickShapeParams> enteredQuickShapeParams{"class OrvanAV::Sources::CQuickShapeParams",
                                                                "CQuickShapeParams"};

class CQuickShapeSourceOp : public TSourceOp<CQuickShapeParams> {
    CmdResult RenderSource(SourceRenderTarget& target) override {
        return m_params ? RenderOutline(*m_params, target) : CmdDone;
    }
};

bool IsSameShape(const O2DQuickShape* a, const O2DQuickShape* b) {
    if (!a || !b) {
        return a == b;
    }
    bool same = a->GetType() == b->GetType();
    for (int i = 0; same && i < a->GetNumParameters(); ++i) {
        same = a->GetParameter(i) == b->GetParameter(i);
    }
    return same;
}

} // namespace

void CQuickShapeParams::SetType(int type) {
    const O2DQuickShape* const shape = O2DQuickShapesLibrary::Instance().GetQuickShape(type);
    if (shape && (!m_shape || m_shape->GetType() != shape->GetType())) {
        m_shape = *shape;
    }
}

CRect CQuickShapeParams::GetBox() const {
    const CSize frame = GetProjectSize();
    if (m_projectAspect) {
        return {CPoint(), frame};
    }
    const int side = std::min(frame.cx, frame.cy);
    return {CPoint((frame.cx - side + 1) / 2, (frame.cy - side + 1) / 2), CSize(side, side)};
}

void CQuickShapeParams::Draw(CGDIContext& context) const {
    if (m_shape) {
        context.PolyCurve(m_shape->GetOutline(O2DLtScale(UnitsPerPixel, UnitsPerPixel).ApplyTo(O2DDblRect(GetBox()))));
    }
}

CQuickShapeParams* CQuickShapeParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CQuickShapeParams*>(other);
    if (!to) {
        return nullptr;
    }
    auto* const between = new CQuickShapeParams;
    between->TweenFills(*this, *to, progress);
    between->m_shape = m_shape;
    between->m_scaleX = TweenNumber(m_scaleX, to->m_scaleX, progress);
    between->m_scaleY = TweenNumber(m_scaleY, to->m_scaleY, progress);
    between->m_projectAspect = m_projectAspect;
    const bool sameType = m_shape && to->m_shape && m_shape->GetType() == to->m_shape->GetType();
    for (int i = 0; sameType && i < m_shape->GetNumParameters(); ++i) {
        O2DQuickShapeParam handle = m_shape->GetParameter(i);
        handle.SetValue(
            OCInterpolater(progress).Interpolate(handle.GetValue(), to->m_shape->GetParameter(i).GetValue()));
        between->m_shape->SetParameter(i, handle);
    }
    return between;
}

CParamsTarget* CQuickShapeParams::CreateTarget() const {
    return new CQuickShapeSourceOp;
}

bool CQuickShapeParams::SetIntoTarget(CParamsTarget* target) const {
    return CQuickShapeSourceOp::Give(*this, target);
}

bool CQuickShapeParams::IsEqual(const CParams& other) const {
    if (!COutlineSourceParams::IsEqual(other)) {
        return false;
    }
    const auto& shape = static_cast<const CQuickShapeParams&>(other);
    constexpr double Tolerance = 1e-6;
    return m_projectAspect == shape.m_projectAspect && m_shapeScale.IsAlmostEqual(shape.m_shapeScale, Tolerance) &&
           std::abs(m_scaleX - shape.m_scaleX) <= Tolerance && std::abs(m_scaleY - shape.m_scaleY) <= Tolerance &&
           IsSameShape(GetQuickShape(), shape.GetQuickShape());
}

void CQuickShapeParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CSourceParams::Serialize(archive);
    m_shapeScale.Serialize(archive);
    if (archive.IsStoring()) {
        archive.WriteObject(GetQuickShape());
    } else {
        const std::unique_ptr<O2DQuickShape> shape = archive.ReadOwned<O2DQuickShape>();
        m_shape = shape ? std::optional(*shape) : std::nullopt;
    }
    SerializeFills(archive);
    OCFF::Serialize(archive, m_scaleX);
    OCFF::Serialize(archive, m_scaleY);
    OCFF::Serialize(archive, m_projectAspect);
}

} // namespace OrvanAV::Sources
