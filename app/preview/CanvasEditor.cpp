#include "app/preview/CanvasEditor.h"

#include "app/document/EnvelopeKinds.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/KeyframeCmds.h"
#include "app/edits/SelectionHolder.h"
#include "app/preview/NewTextObjectTool.h"
#include "app/preview/PreviewPane.h"
#include "app/preview/TextObjectTool.h"
#include "app/preview/VideoObjectGeometry.h"
#include "app/shell/Shell.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr UINT TransformText = 348;

// Each drag is a step of its own.
class DragParamsCmd : public ParamsCmd {
public:
    using ParamsCmd::ParamsCmd;
    bool CanMerge(OCCmd*) const override { return false; }
};

// Its sound may be selected with it.
CVideoSource* GetOnlyVideoClip(const Selection* selection) {
    const auto* const clips = dynamic_cast<const SourceSelection*>(selection);
    CVideoSource* found = nullptr;
    for (int i = 0; clips && i < clips->GetCount(); ++i) {
        if (auto* const clip = dynamic_cast<CVideoSource*>(clips->GetAt(i)); clip && std::exchange(found, clip)) {
            return nullptr;
        }
    }
    return found;
}

VideoObjectGeometry GetGeometry(const CVideoObject& object, std::optional<int> key) {
    return key ? VideoObjectGeometry(object, GetMotionEnvelope(object).GetKeyTime(*key))
               : VideoObjectGeometry::AtCaret(object);
}

} // namespace

void CanvasEditor::OnHint(const HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_DocumentEmptied:
        return RemoveTools();
    case Hint_BeforeSelectionChange:
    case Hint_BeforePlay: // the engine gets the text as it is now
        return EndTextEditing();
    case Hint_SelectionChanged:
        return MakeTools(SelectionHolder::Current()->Get());
    case Hint_AfterChange:
    case Hint_AfterKeyChange:
    case Hint_CaretMoved:
    case Hint_Paused:
    case Hint_FormatChanged:
        return UpdateTool();
    }
}

// --- The tools -------------------------------------------------------------------------------------------------------
template<class Handles, class... Arguments>
std::unique_ptr<Tool> CanvasEditor::MakeHandles(CVideoObject& object, Arguments&... arguments) {
    auto tool = std::make_unique<Handles>(static_cast<CMotionToolClient&>(*this), arguments...);
    m_handles = tool.get();
    m_object = &object;
    return tool;
}

void CanvasEditor::MakeTools(const Selection* selection) {
    RemoveTools();
    const auto* const texts = dynamic_cast<const DrawObjectSelection*>(selection);
    const auto* const keys = dynamic_cast<const KeyframeSelection*>(selection);
    CVideoSource* const clip = GetOnlyVideoClip(selection);

    if (CDrawObject* const text = texts ? texts->GetSingle() : nullptr) {
        auto* const letters = dynamic_cast<CTextObject*>(text);
        m_objectTool = letters ? MakeHandles<CTextObjectTool>(*text, *letters, m_pane.GetTitlePreview())
                               : MakeHandles<CDrawObjectTool>(*text, *text);
        m_contextTool = text->GetDrawSource() ? std::make_unique<CNewTextObjectTool>(*text->GetDrawSource()) : nullptr;
    } else if (auto* const title = dynamic_cast<CDrawSource*>(clip)) {
        m_objectTool = std::make_unique<CDrawSourceTool>(*title);
        m_contextTool = std::make_unique<CNewTextObjectTool>(*title);
    } else if (clip) {
        m_objectTool = MakeHandles<CClipTool>(*clip, *clip);
    } else if (keys && keys->GetCount() == 1 && dynamic_cast<CMotionEnvelope*>(keys->GetEnvelope())) {
        if (auto* const object = dynamic_cast<CVideoObject*>(keys->GetEnvelope()->GetMediaObject())) {
            m_contextTool = MakeHandles<CMotionTool>(*object);
            m_key = keys->GetAt(0);
        }
    }
    UpdateTool();
    m_pane.SetObjectTool(m_objectTool.get(), false);
    m_pane.SetContextTool(m_contextTool.get(), m_key.has_value());
}

void CanvasEditor::RemoveTools() {
    if (m_contextTool) {
        m_pane.SetContextTool(nullptr, false);
        m_retired.push_back(std::move(m_contextTool));
    }
    if (m_objectTool) {
        m_pane.SetObjectTool(nullptr, false);
        m_retired.push_back(std::move(m_objectTool));
    }
    m_handles = nullptr;
    m_object = nullptr;
    m_key.reset();
}

void CanvasEditor::UpdateTool() {
    if (!m_handles) {
        return;
    }
    const CKeyframeEnvelope& motion = GetMotionEnvelope(*m_object);
    if (motion.IsMuted() || (m_key && *m_key >= motion.GetKeyCount())) {
        return m_handles->ClearQuad();
    }
    const VideoObjectGeometry geometry = GetGeometry(*m_object, m_key);
    m_key || geometry.IsShown() ? m_handles->SetQuad(geometry.GetOutline(), geometry.GetCentre())
                                : m_handles->ClearQuad();
}

// --- The edit --------------------------------------------------------------------------------------------------------
// An object that stands still keeps its one key. One that moves gets a key at the caret.
void CanvasEditor::ApplyCanvasTransform(const O2DLtPlanar& change, const O2DDblPoint& centre) {
    const VideoObjectGeometry geometry = GetGeometry(*m_object, m_key);
    const Kernel::CPtr<CMotionParams> motion = geometry.GetNewMotion(change, centre);
    if (!motion || *motion == *geometry.GetMotion()) {
        return UpdateTool();
    }
    CKeyframeEnvelope& envelope = GetMotionEnvelope(*m_object);
    int key = m_key ? *m_key : envelope.GetKeyCount() == 1 ? 0 : envelope.FindKeyAt(geometry.GetPosition());
    CCmdSession session(GetOpenDocument(), LoadResourceString(TransformText));
    if (key == Timeline::CEnvelope::NoKey) {
        const Kernel::CPtr<AddKeyframeCmd> add = new AddKeyframeCmd(envelope, geometry.GetPosition());
        session.Do(add);
        key = add->GetAddedKey();
    }
    session.Do(new DragParamsCmd(KeyframeSelection(&envelope, {key}), *motion));
}
