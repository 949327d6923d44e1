#include "engine/playback/AudioPipeline.h"

#include "engine/audio/AudioRenderTree.h"
#include "engine/foundation/RenderServices.h"

namespace OrvanAV {

void CAudioPipeline::BuildGraph(const CTRange& samples, const Rec::CRecList& film, const Settings& settings) {
    using namespace Cmd::Audio;
    CAudioRenderContext context(m_engine);
    context.SetFormat(settings.format);
    context.SetUsingProxies(settings.quality.useProxies);
    context.SetFrameToTimeline(settings.toTimeline);
    context.SetMetering(settings.isMetering);
    context.SetFiles(settings.files);
    context.SetLevelsBefore(settings.levelsBefore, settings.hasFilmChanged);
    context.Begin(samples);
    film.Replay(context.GetRoot());
    context.End();

    auto* const last = new CTerminateCmd;
    last->m_range = samples;
    last->m_format = settings.format;
    m_graph = context.GetGraph();
    m_graph->AddOutput(context.AddCommand(last, {context.AddMeter(context.GetOutputPin(), samples, CMeter::Master)}));
}

Kernel::CPtr<CAudioFrame> CAudioPipeline::GetResult() const {
    const auto* const data = dynamic_cast<const Cmd::Audio::CAudioData*>(m_graph->GetOutputPin(0)->GetData());
    return data ? data->GetFrame() : nullptr;
}

} // namespace OrvanAV
