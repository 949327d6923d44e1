#include "app/properties/CanvasTools.h"

#include "app/document/Envelope.h"
#include "app/document/Hints.h"
#include "app/preview/PreviewPane.h"
#include "app/preview/VideoObjectGeometry.h"
#include "app/program/MainWindow.h"
#include "app/properties/KeyEdit.h"
#include "app/properties/PictureTexts.h"

namespace {

PreviewPane* GetPreview() {
    return GetPreviewPane();
}

} // namespace

void CanvasTools::SetObjectTool(std::unique_ptr<Tool> tool) {
    m_objectTool = std::move(tool);
    GetPreview()->SetObjectTool(m_objectTool.get(), false);
}

void CanvasTools::SetContextTool(std::unique_ptr<Tool> tool, bool activate) {
    m_contextTool = std::move(tool);
    GetPreview()->SetContextTool(m_contextTool.get(), activate);
}

void CanvasTools::Remove() {
    m_handles = nullptr;
    for (std::unique_ptr<Tool>* tool : {&m_contextTool, &m_objectTool}) {
        if (*tool && GetPreview()) {
            GetPreview()->RetireTool(std::move(*tool));
        }
    }
}

void CanvasTools::OnHint(const HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_AfterChange:
    case Hint_CaretMoved:
    case Hint_Paused:
    case Hint_FormatChanged:
        UpdateTool();
    }
}

VideoObjectGeometry CanvasTools::GetGeometry() const {
    return m_key ? VideoObjectGeometry(*m_object, GetMotionEnvelope(*m_object).GetKeyTime(*m_key))
                 : VideoObjectGeometry::AtCaret(*m_object);
}

void CanvasTools::UpdateTool() {
    if (!m_handles) {
        return;
    }
    const Timeline::CKeyframeEnvelope& motion = GetMotionEnvelope(*m_object);
    if (motion.IsMuted() || (m_key && *m_key >= motion.GetKeyCount())) {
        return m_handles->ClearQuad();
    }
    const VideoObjectGeometry geometry = GetGeometry();
    m_key || geometry.IsShown() ? m_handles->SetQuad(geometry.GetOutline(), geometry.GetCentre())
                                : m_handles->ClearQuad();
}

void CanvasTools::ApplyCanvasTransform(const O2DLtPlanar& change, const O2DDblPoint& centre) {
    const VideoObjectGeometry geometry = GetGeometry();
    const Kernel::CPtr<OrvanAV::CMotionParams> motion = geometry.GetNewMotion(change, centre);
    if (!motion || *motion == *geometry.GetMotion()) {
        return UpdateTool();
    }
    ChangeKey(GetMotionEnvelope(*m_object), m_key, *motion, PictureText::Transform);
}
