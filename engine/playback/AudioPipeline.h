#pragma once

#include "engine/description/Record.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/playback/Pipeline.h"
#include "engine/playback/RenderOptions.h"

namespace OrvanAV {

// Makes one buffer of a film's sound: BuildGraph, then as any pipeline.
class CAudioPipeline : public CPipeline {
public:
    struct Settings {
        CTimeXForm toTimeline; // from samples
        CPCMFormat format;     // of the buffer
        CAVQuality::Audio quality;
        bool isMetering = false; // how loud it is goes into the engine's cache of levels
    };

    explicit CAudioPipeline(RenderServices& engine) : CPipeline(engine, nullptr) {}

    void BuildGraph(const CTRange& samples, const Rec::CRecList& film, const Settings& settings);
    Kernel::CPtr<CAudioFrame> GetResult() const; // after CmdDone
};

} // namespace OrvanAV
