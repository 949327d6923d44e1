#include "engine/effects/TimeCodeParams.h"

#include "engine/foundation/TimeText.h"
#include "engine/text/GDIContext.h"
#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV::Sources {

namespace {

const Persist::Class<CTimeCodeParams> enteredTimeCodeParams{"class OrvanAV::Sources::CTimeCodeParams",
                                                            "CTimeCodeParams"};

constexpr int LetterHeight = 48; // pixels
constexpr int Margin = 12;

class CTimeCodeSourceOp : public TSourceOp<CTimeCodeParams> {
    CmdResult RenderSource(SourceRenderTarget& target) override {
        return m_params ? RenderOutline(*m_params, target) : CmdDone;
    }
};

// On a baseline at the frame's very top nothing of it would be seen.
void DrawLine(CGDIContext& context, const CString& text, int unitsPerPixel) {
    context.PushAlignment(TextAlign_Left | TextAlign_Baseline);
    context.PushFont(u"Arial", LetterHeight * unitsPerPixel);
    context.TextOutW(O2DDblPoint(Margin, LetterHeight) * unitsPerPixel, text);
    context.PopFont();
    context.PopAlignment();
}

} // namespace

CString CTimeCodeParams::GetText() const {
    return FormatTPos(m_time, 3);
}

// Measured with a last digit that is wide, so that it stays the same while the time runs.
CRect CTimeCodeParams::GetBox() const {
    const CString text = GetText();
    const CBrush brush(RGB(0, 0, 0));
    CBBoxContext measure(false);
    measure.PushBrush(&brush);
    DrawLine(measure, text.Left(text.GetLength() - 1) + u"0", 1);
    return {0, 0, measure.GetBBox().right + Margin, LetterHeight + Margin};
}

void CTimeCodeParams::Draw(CGDIContext& context) const {
    DrawLine(context, GetText(), UnitsPerPixel);
}

CTimeCodeParams* CTimeCodeParams::TweenAbsolute(const CTPos& position) const {
    CTimeCodeParams* const now = Clone();
    now->m_time = position;
    return now;
}

CParamsTarget* CTimeCodeParams::CreateTarget() const {
    return new CTimeCodeSourceOp;
}

bool CTimeCodeParams::SetIntoTarget(CParamsTarget* target) const {
    return CTimeCodeSourceOp::Give(*this, target);
}

bool CTimeCodeParams::IsEqual(const CParams& other) const {
    return COutlineSourceParams::IsEqual(other) && m_time == static_cast<const CTimeCodeParams&>(other).m_time;
}

void CTimeCodeParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CSourceParams::Serialize(archive);
    SerializeFills(archive);
    OCFF::Serialize(archive, m_time);
}

} // namespace OrvanAV::Sources
