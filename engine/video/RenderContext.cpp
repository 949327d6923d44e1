#include "engine/video/RenderContext.h"

#include "engine/foundation/RenderServices.h"
#include "engine/mining/FilmFiles.h"
#include "engine/video/RenderTree.h"
#include "platform/common/KnownFiles.h"

namespace OrvanAV {

CRenderContext::CRenderContext(RenderServices& engine) : m_engine(engine), m_graph(new Cmd::CComposite) {}

void CRenderContext::SetFrameToTimeline(const CTimeXForm& transform) {
    m_frameToTimeline = transform;
    m_timelineToFrame = transform.GetInverse();
}

bool CRenderContext::GetFileFormats(Kernel::CPtr<CMediaFileStreamsInfo>& streams, const CString& path) const {
    const bool isKnown = m_files ? m_files->Get(streams, path) : m_engine.GetFileFormats(streams, path, 30'000);
    m_lacksFile = m_lacksFile || (!isKnown && !m_files && !KnownFiles::IsMissing(path));
    return isKnown;
}

Cmd::CPin* CRenderContext::AddCommand(Cmd::CCmd* command, std::initializer_list<Cmd::CPin*> inputs) {
    m_graph->AddCommand(command);
    int index = 0;
    for (Cmd::CPin* const pin : inputs) {
        Cmd::ConnectPins(command->GetInputPin(index++), pin);
    }
    return command->GetOutputPin(0);
}

void CRenderContext::EnsureOutput() {
    m_outputPin = GetRenderTree() ? GetRenderTree()->GetCurrentOutput() : nullptr;
    if (!m_outputPin) {
        m_outputPin = AddCommand(CreateNullSource());
    }
}

} // namespace OrvanAV
