#include "engine/effects/TextParams.h"

#include "engine/foundation/StreamInfo.h"
#include "engine/text/TextAttributes.h"
#include "engine/text/TextRenderer.h"
#include "platform/common/ArchiveHelpers.h"
#include "platform/story/Commands.h"

namespace OrvanAV::Sources {

namespace {

const Persist::Class<CTextParams> enteredTextParams{"class OrvanAV::Sources::CTextParams", "CTextParams"};

// Finds what cannot be drawn through every transform.
class CVStoryAttChecker : public CTextVisitor {
public:
    void VisitRun(const Story::CLinePart&, const Story::GlyphRange&, const Story::CGlyphAtts& atts) override {
        const CBrush brush = GetTextBrush(atts, {});
        hasEffects |= GetTextEffects(atts) != nullptr;
        blocksPerspective |=
            hasEffects || Varies(brush.GetFill()) || Varies(brush.GetTrans()) || !GetTextPen(atts, {}).IsNull();
    }

    bool blocksPerspective = false;
    bool hasEffects = false;

private:
    static bool Varies(const OrvanGDI::CFill* fill) { return fill && !fill->IsSolid() && !fill->IsNone(); }
};

} // namespace

const CLayerEffects& CTextParams::CData::GetLayerEffects() const {
    static const CLayerEffects none;
    return m_effects ? *m_effects : none;
}

bool CTextParams::CData::operator==(const CData& other) const {
    return m_scroll == other.m_scroll && m_alignH == other.m_alignH && m_alignV == other.m_alignV &&
           m_alignPoint == other.m_alignPoint;
}

// --- The text ------------------------------------------------------------------------------------------------------
CTextParams::CTextParams(const CTextParams& other)
    : CSourceParams(other), m_column(other.m_column ? other.m_column->GetSharable() : nullptr),
      m_extraScale(other.m_extraScale), m_data(other.m_data) {}

CTextColumn* CTextParams::GetWritableColumn() {
    m_column = m_column ? m_column->GetWritable() : CTextColumn::NewWritable(CTextManager::GetMainManager());
    return m_column;
}

void CTextParams::SetText(const CString& text, int points) {
    Story::CSelection& selection = *GetWritableColumn()->GetLayout()->GetSelection();
    Story::CCmdApplyGlyphDelta({Story::GlyphInt::Size, points * 1000}).Do(selection);
    Story::CCmdInsertText(text).Do(selection);
}

// --- Its place -----------------------------------------------------------------------------------------------------
O2DLtScale CTextParams::GetLogToDevScale() const {
    const double scale = 96.0 / (m_column ? m_column->GetDpi() : CTextManager::DefaultDpi);
    return O2DLtScale(scale, scale) + m_extraScale;
}

O2DLtGeneral CTextParams::GetTextTransform(const CSize* frame) const {
    const CSize size = frame ? *frame : GetProjectSize();
    return O2DLtTranslate(-O2DDblRect(GetTextBox()).CenterPoint().x, 0) + GetLogToDevScale() +
           O2DLtTranslate(size.cx / 2.0, size.cy / 2.0);
}

CRect CTextParams::GetTextRect() const {
    return m_column ? GetFullTransform().ApplyToMaxRect(GetTextBox()) : CRect();
}

O2DDblPoint CTextParams::GetLogTextCentre() const {
    const O2DDblPoint centre = GetTextTransform().ApplyTo(O2DDblRect(GetTextBox()).CenterPoint());
    return {centre.x / GetProjectSize().cx, centre.y / GetProjectSize().cy};
}

bool CTextParams::GetAlignPoints(O2DDblPoint& anchor, O2DDblPoint& framePoint, bool scrolling) const {
    if (!m_column) {
        return false;
    }
    const auto fraction = [](int align) { return align == 0 ? 0.0 : align == 2 ? 1.0 : 0.5; };
    anchor = {fraction(m_data.GetAlignH()), fraction(m_data.GetAlignV())};
    framePoint = m_data.GetAlignPoint();
    if (scrolling && (m_data.IsHorzScroll() || m_data.IsVertScroll())) {
        const bool backwards = m_data.GetScroll() == Scroll_Up || m_data.GetScroll() == Scroll_Left;
        double O2DDblPoint::*const along = m_data.IsHorzScroll() ? &O2DDblPoint::x : &O2DDblPoint::y;
        framePoint.*along = backwards ? 1 - GetProgress() : GetProgress();
        anchor.*along = 1 - framePoint.*along;
    }
    return true;
}

O2DLtGeneral CTextParams::ConvertAlignment() const {
    O2DLtGeneral aligned;
    if (O2DDblPoint anchor, point; GetAlignPoints(anchor, point, false)) {
        const O2DDblRect box = GetTextBox();
        aligned = O2DLtTranslate(-box.left - box.Width() * anchor.x, -box.top - box.Height() * anchor.y) +
                  GetLogToDevScale() + O2DLtTranslate(point.x * GetProjectSize().cx, point.y * GetProjectSize().cy);
    }
    return GetTextTransform().GetInverse() + aligned;
}

bool CTextParams::Transform(const O2DLtPlanar& offered, O2DLtPlanar& accepted) {
    CVStoryAttChecker checker;
    if (m_column) {
        checker.VisitColumn(*m_column->GetColumn());
    }
    if (checker.blocksPerspective && !offered.IsAffine()) {
        return false;
    }
    accepted = checker.hasEffects ? O2DLtPlanar(O2DLtGeneral(offered).GetScale()) : offered;
    return true;
}

bool CTextParams::Scale(double x, double y) {
    m_extraScale += O2DLtScale(x, y);
    return true;
}

CRect CTextParams::GetSourceRect(const CAnimatorParams* animator) const {
    CTextSourceOp operation;
    if (!SetIntoTarget(&operation)) {
        return {};
    }
    if (animator) {
        animator->SetIntoTarget(&operation);
    }
    return operation.GetDrawnRect();
}

// --- As a parameter set --------------------------------------------------------------------------------------------
CTextParams* CTextParams::TweenParams(double progress, const CParams* other) const {
    const auto* const next = dynamic_cast<const CTextParams*>(other);
    if (!next) {
        return nullptr;
    }
    const O2DDblPoint from = GetLogTextCentre(), to = next->GetLogTextCentre();
    CTextParams* const between = Clone();
    between->m_data.SetAlignH(CData::AlignH_Centre);
    between->m_data.SetAlignV(CData::AlignV_Middle);
    between->m_data.SetAlignPoint({TweenNumber(from.x, to.x, progress), TweenNumber(from.y, to.y, progress)});
    return between;
}

CParamsTarget* CTextParams::CreateTarget() const {
    return new CTextSourceOp;
}

bool CTextParams::SetIntoTarget(CParamsTarget* target) const {
    auto* const operation = dynamic_cast<CTextSourceOp*>(target);
    if (!operation || !m_column) {
        return false;
    }
    operation->m_column = m_column;
    operation->m_textTransform = GetTextTransform();
    operation->m_sourceTransform = GetSourceTransform();
    operation->m_accepted = GetTakenTransform();
    operation->m_frameRect = CRect(CPoint(), GetProjectSize());
    operation->m_animator = nullptr; // comes next, if there is one
    return true;
}

bool CTextParams::IsEqual(const CParams& other) const {
    if (!CSourceParams::IsEqual(other)) {
        return false;
    }
    const auto& text = static_cast<const CTextParams&>(other);
    return m_data == text.m_data && m_extraScale.GetMatrix() == text.m_extraScale.GetMatrix() &&
           m_column.Get() == text.m_column.Get();
}

void CTextParams::Serialize(CArchive& archive) {
    std::int32_t schema = 15;
    OCFF::SerializeSchema(archive, schema);
    CSourceParams::Serialize(archive);
    OCFF::SerializeAs<std::int32_t>(archive, m_data.m_scroll);
    if (schema >= 13) {
        OCFF::SerializeAs<std::int32_t>(archive, m_data.m_alignH);
        OCFF::SerializeAs<std::int32_t>(archive, m_data.m_alignV);
        m_data.m_alignPoint.Serialize(archive);
    }
    if (schema >= 12) {
        m_extraScale.Serialize(archive);
    } else {
        O2DLtPlanar().Serialize(archive);
    }
    if (schema == 10) {
        CDIBFormat().Serialize(archive);
    }
    OCFF::Serialize(archive, m_column);
    if (schema == 14) {
        const auto effects = std::make_shared<CLayerEffects>();
        effects->Serialize(archive);
        m_data.m_effects = effects;
    }
}

} // namespace OrvanAV::Sources
