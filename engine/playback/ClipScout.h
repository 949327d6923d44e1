#pragma once

// An export reads each clip once, from its start to its end. The scout goes ahead of it and has the next clip opened
// and its first picture decoded, so that the encoder does not wait at a cut; and it has the files closed that the
// export has left behind, so that a long film needs no more memory than a short one.

#include "engine/video/VideoPipeline.h"
#include "platform/common/WorkerThread.h"

namespace OrvanAV {

class CRenderEngine;

class ClipScout : OCWorkerThread {
public:
    // All calls are of the thread that makes the frames.
    ClipScout(CRenderEngine& engine, Rec::CRecList* film, const CVideoPipeline::FrameSettings& settings,
              std::int64_t firstFrame);
    ~ClipScout() override;

    void OnFrameBegun(std::int64_t frame);
    void OnFrameDone(const CVideoPipeline& pipeline);

private:
    using Sources = std::vector<MediaSource>;

    void Go() override;
    bool WaitForExport(std::int64_t frame); // until it has begun this one; false: the scout shall end
    Sources GetSources(std::int64_t frame) const;
    void Prepare(const Sources& sources) const;

    CRenderEngine& m_engine;
    const Kernel::CPtr<Rec::CRecList> m_film;
    const CVideoPipeline::FrameSettings m_settings;
    std::atomic<std::int64_t> m_begun;       // by the export
    std::atomic<std::int64_t> m_awaited = 0; // by the scout
    CEvent m_hasArrived;
    Sources m_lastDone;
};

} // namespace OrvanAV
