#include "app/preview/NewTextObjectTool.h"

#include "app/document/DrawObjects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/MadeSources.h"
#include "app/document/TextResources.h"
#include "app/edits/InsertCmds.h"
#include "app/edits/Selected.h"
#include "app/preview/TextObjectTool.h"
#include "app/preview/VideoObjectGeometry.h"
#include "engine/text/GDIContext.h"
#include "engine/text/TextColumn.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"

using namespace Timeline;

void AddTextObject(CDrawSource& title, const CString& text, int points, const O2DDblPoint& at) {
    EndTextEditing();
    const VideoObjectGeometry geometry = VideoObjectGeometry::AtCaret(title);
    const O2DDblPoint inTitle = geometry.GetTransform().GetInverse().ApplyTo(at);
    const Kernel::CPtr motion = new OrvanAV::CMotionParams;
    motion->SetComposed(O2DLtTranslate(inTitle - geometry.GetFrameRect().CenterPoint()), {}, geometry.GetFormat(),
                        motion->NoRotation);
    motion->SetCentreX(0.5);
    motion->SetCentreY(0.5);
    const std::unique_ptr<CTextObject> object = CreateTextObject(text, points);
    GetMotionEnvelope(*object).SetKeyParams(0, *motion);

    const Kernel::CPtr insert = new InsertTimeObjectCmd(DrawObjectSelection(*object), false, &title);
    if (ExecuteCmd(insert, GetOpenDocument())) {
        SelectAndNotify(insert->CreateResultSelection());
        StartTextEditing(true);
    }
}

UINT CNewTextObjectTool::GetTooltipId() const {
    return Text_NewTextTool;
}

bool CNewTextObjectTool::OnSetCursor() {
    SetCursor(LoadCursorW(m_dragging ? Cursor_SizeNewText : Cursor_NewText));
    return true;
}

void CNewTextObjectTool::OnLButtonDown(UINT flags, CPoint point) {
    Tool::OnLButtonDown(flags, point);
    m_dragging = true;
    OnSetCursor();
}

void CNewTextObjectTool::OnMouseMove(UINT flags, CPoint point) {
    Tool::OnMouseMove(flags, point);
    if (m_dragging) {
        InvalidateFeedback();
    }
}

void CNewTextObjectTool::CancelDrag() {
    if (std::exchange(m_dragging, false)) {
        InvalidateFeedback();
    }
}

void CNewTextObjectTool::OnLButtonUp(UINT, CPoint point) {
    if (!m_dragging) {
        return;
    }
    CancelDrag();
    const O2DLtGeneral toProject = m_owner->GetDeviceToProject(true);
    const int height = point.y - m_down.y; // a hand that clicks moves a little too
    const int points =
        height < GetSystemMetrics(SM_CYDRAG) ? NewTextPoints : RoundToInt(height * toProject.GetM22() * 72 / 96);
    AddTextObject(m_title, {}, points, toProject.ApplyTo(O2DDblPoint((m_down.x + point.x) / 2.0, point.y)));
}

// A letter as large as the text will be.
void CNewTextObjectTool::DrawFeedback(CDC* dc) {
    if (!m_dragging || m_current.y <= m_down.y) {
        return;
    }
    const Story::CGlyphAtts style = OrvanAV::CTextManager::GetMainManager()->GetStoryRoot().GetStyleSheet();
    const OrvanAV::CBrush dark(OrvanGDI::CFillSolid(RGB(0, 0, 0)), OrvanGDI::CTransparencyFlat(110));
    const OrvanAV::CPen light(1, RGB(255, 255, 255));
    OrvanAV::CScreenContext context(*dc);
    context.PushBrush(&dark);
    context.PushPen(&light);
    context.PushFont(style.Get(Story::GlyphString::Face), m_current.y - m_down.y);
    context.PushAlignment(OrvanAV::TextAlign_Centre | OrvanAV::TextAlign_Baseline);
    context.TextOutW({(m_down.x + m_current.x) / 2.0, static_cast<double>(m_current.y)}, u"A");
    context.BlendToDevice(*dc);
}
