#include "engine/video/RenderTree.h"

#include "engine/video/RenderContext.h"

namespace OrvanAV {

CRenderTree::CRenderTree(CRenderContext& context, const CTRange& frameRange)
    : m_context(context), m_frameRange(frameRange) {}

void CRenderTree::InitStacks() {
    m_times = GetParent() ? GetParent()->m_times.GetInnermost() : RenderTimes();
    UpdateTransforms();
}

void CRenderTree::PushTimelineTransform(const CTimeXForm& transform) {
    m_times.PushTransform(transform);
    UpdateTransforms();
}

void CRenderTree::PopTimelineTransform() {
    m_times.PopTransform();
    UpdateTransforms();
}

void CRenderTree::UpdateTransforms() {
    m_localToFrame = m_times.GetTransform() + m_context.GetTimelineToFrame();
    m_hasFrameToLocal = m_localToFrame.GetInverse(m_frameToLocal);
}

// Whether the range, clipped as what is pushed now would be, touches the frames.
bool CRenderTree::Needs(const CTimeXForm& toComposite, const CTRange& clip) const {
    CTRange onTimeline = clip;
    (toComposite + m_times.GetTransform()).ApplyMax(onTimeline);
    CTRange frames = onTimeline & m_times.GetClip();
    if (frames.IsEmpty()) {
        return false;
    }
    m_context.GetTimelineToFrame().ApplyMax(frames);
    CTRange matters = GetNeededRange();
    matters.SetLeft(matters.GetLeft() - m_context.GetLongestEcho());
    return frames.Overlaps(matters);
}

Cmd::CPin* CRenderTree::AppendCommand(Cmd::CCmd* command, std::initializer_list<Cmd::CPin*> furtherInputs) {
    Cmd::CPin* const output = m_context.AddCommand(command);
    int index = 0;
    if (m_currentOutput) {
        Cmd::ConnectPins(m_currentOutput, command->GetInputPin(index++));
    }
    for (Cmd::CPin* const pin : furtherInputs) {
        Cmd::ConnectPins(pin, command->GetInputPin(index++));
    }
    return m_currentOutput = output;
}

} // namespace OrvanAV
