#include "app/properties/CanvasTools.h"

#include "app/document/Envelope.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/Selections.h"
#include "app/preview/PreviewPane.h"
#include "app/preview/TextObjectTool.h"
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
    case Hint_CaretMoved:
        if (m_handles && !VideoObjectGeometry::AtCaret(*m_object).IsShown()) {
            EndTextEditing(); // the words would lie over another picture
        }
        [[fallthrough]];
    case Hint_AfterChange:
    case Hint_Paused:
    case Hint_FormatChanged:
        UpdateTool();
    }
}

std::optional<int> CanvasTools::GetEditedKey() const {
    return m_key && !VideoObjectGeometry::AtCaret(*m_object).IsShown() ? m_key : std::nullopt;
}

VideoObjectGeometry CanvasTools::GetGeometry() const {
    const std::optional<int> key = GetEditedKey();
    return key ? VideoObjectGeometry(*m_object, GetMotionEnvelope(*m_object).GetKeyTime(*key))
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
    if (GetEditedKey() || geometry.IsShown()) {
        m_handles->SetQuad(geometry.GetOutline(), geometry.GetCentre());
    } else {
        m_handles->ClearQuad();
    }
}

void CanvasTools::ApplyCanvasTransform(const O2DLtPlanar& change, const O2DDblPoint& centre) {
    const VideoObjectGeometry geometry = GetGeometry();
    const Kernel::CPtr<OrvanAV::CMotionParams> motion = geometry.GetNewMotion(change, centre);
    if (!motion || *motion == *geometry.GetMotion()) {
        return UpdateTool();
    }
    Timeline::CKeyframeEnvelope& envelope = GetMotionEnvelope(*m_object);
    const std::optional<int> key = GetEditedKey();
    ChangeKey(envelope, key, *motion, PictureText::Transform);
    if (m_key && !key) { // the rows beside the picture go on with what was dragged
        const EnvelopeSelection changed(envelope);
        HintObject selectAtCaret(Hint_AttributeSelected, &changed);
        GetOpenDocument()->SendHint(selectAtCaret);
    }
}
