#include "engine/effects/FilledSourceParams.h"

#include "engine/text/GDIContext.h"

using OrvanGDI::CFill;

namespace OrvanAV::Sources {

CFilledSourceParams::CFilledSourceParams()
    : m_fill(new OrvanGDI::CFillSolid(RGB(255, 255, 255))), m_transparency(new OrvanGDI::CTransparencyFlat(255)) {}

bool CFilledSourceParams::IsEqual(const CParams& other) const {
    if (!CSourceParams::IsEqual(other)) {
        return false;
    }
    const auto& filled = static_cast<const CFilledSourceParams&>(other);
    return m_fill == filled.m_fill && m_transparency == filled.m_transparency;
}

void CFilledSourceParams::SerializeFills(CArchive& archive) {
    for (Fill* const fill : {&m_fill, &m_transparency}) {
        if (archive.IsStoring()) {
            archive.WriteObject(fill->Get());
        } else {
            *fill = Fill(archive.ReadOwned<CFill>().release());
        }
    }
}

void CFilledSourceParams::TweenFills(const CFilledSourceParams& from, const CFilledSourceParams& to, double progress) {
    const OCInterpolater at(progress);
    for (const auto fill : {&CFilledSourceParams::m_fill, &CFilledSourceParams::m_transparency}) {
        if (from.*fill && to.*fill) {
            this->*fill = Fill((from.*fill)->MakeTween(*(to.*fill), at));
        }
    }
}

bool CFilledSourceParams::CanDoPerspectiveTransform() const {
    return (!m_fill || m_fill->IsSolid()) && (!m_transparency || m_transparency->IsSolid());
}

// --- Outlines --------------------------------------------------------------------------------------------------------
bool COutlineSourceParams::Transform(const O2DLtPlanar& offered, O2DLtPlanar& accepted) {
    if (!offered.IsAffine() && !CanDoPerspectiveTransform()) {
        return false;
    }
    accepted = offered;
    return true;
}

CmdResult RenderOutline(const COutlineSourceParams& params, SourceRenderTarget& target) {
    target.rect &= params.GetSourceRect(nullptr);
    if (target.rect.IsRectEmpty() || !params.GetFill() || !params.GetTrans()) {
        return CmdDone;
    }
    constexpr double Units = COutlineSourceParams::UnitsPerPixel;
    CBrush brush(*params.GetFill(), *params.GetTrans());
    brush.Transform(O2DLtScale(Units, Units).ApplyTo(params.GetBox()), CFill::GetDefaultControlRect());

    CGDIContext context(target.allocator);
    context.SetDevice(target.bitmap);
    context.SetUPI(96 * Units);
    context.PushWorldTransform(O2DLtScale(1 / Units, 1 / Units) + params.GetTakenTransform() +
                               O2DLtTranslate(target.bitmapRect.TopLeft()).GetInverse());
    context.PushBrush(&brush);
    params.Draw(context);
    return CmdDone;
}

} // namespace OrvanAV::Sources
