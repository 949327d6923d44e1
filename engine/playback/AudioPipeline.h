#pragma once

#include "engine/description/Record.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/foundation/RenderOptions.h"
#include "engine/video/Pipeline.h"

namespace OrvanAV {

class FilmFiles;
struct LevelsAtEnd;

// Makes one buffer of a film's sound: BuildGraph, then as any pipeline.
class CAudioPipeline : public CPipeline {
public:
    struct Settings {
        CTimeXForm toTimeline; // from samples
        CPCMFormat format;     // of the buffer
        CAVQuality::Audio quality;
        bool isMetering = false; // how loud it is goes into the engine's cache of levels
        FilmFiles* files = nullptr;
        LevelsAtEnd* levelsBefore = nullptr;
        bool hasFilmChanged = false; // since then
    };

    explicit CAudioPipeline(RenderServices& engine) : CPipeline(engine, nullptr) {}

    void BuildGraph(const CTRange& samples, const Rec::CRecList& film, const Settings& settings);
    Kernel::CPtr<CAudioFrame> GetResult() const; // after CmdDone
};

} // namespace OrvanAV
