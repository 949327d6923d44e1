#include "engine/playback/ClipScout.h"

#include "engine/mining/Mine.h"
#include "engine/playback/RenderEngine.h"

#include <algorithm>
#include <utility>

namespace OrvanAV {

namespace {

constexpr int Reach = 250; // frames; the fastest export needs longer for them than a file needs to be opened
constexpr int Stride = 10; // shorter clips may be overlooked

// Of each clip of these that is not among the others, the first.
std::vector<MediaSource> ClipsNotIn(const std::vector<MediaSource>& others, const std::vector<MediaSource>& these) {
    std::vector<MediaSource> found;
    for (const MediaSource& source : these) {
        const auto isSameClip = [&](const MediaSource& other) {
            return other.tag == source.tag && other.stream == source.stream && other.fileName == source.fileName;
        };
        if (std::ranges::none_of(others, isSameClip) && std::ranges::none_of(found, isSameClip)) {
            found.push_back(source);
        }
    }
    return found;
}

} // namespace

ClipScout::ClipScout(CRenderEngine& engine, Rec::CRecList* film, const CVideoPipeline::FrameSettings& settings,
                     std::int64_t firstFrame)
    : m_engine(engine), m_film(film), m_settings(settings), m_begun(firstFrame) {
    Start();
}

ClipScout::~ClipScout() {
    Abort();
    WaitUntilFinished();
}

void ClipScout::OnFrameBegun(std::int64_t frame) {
    m_begun = frame;
    if (frame >= m_awaited) {
        m_hasArrived.SetEvent();
    }
}

void ClipScout::OnFrameDone(const CVideoPipeline& pipeline) {
    for (const MediaSource& ended : ClipsNotIn(pipeline.GetSources(), m_lastDone)) {
        m_engine.GetMine()->CloseStream(ended.GetRequestTarget(), ended.tag);
    }
    m_lastDone = pipeline.GetSources();
}

void ClipScout::Go() {
    std::int64_t frame = m_begun;
    Sources known = GetSources(frame);
    while (WaitForExport(frame + Stride - Reach)) {
        if (frame < m_begun) { // overtaken
            frame = m_begun;
            known = GetSources(frame);
        }
        if (Sources ahead = GetSources(frame + Stride); ClipsNotIn(known, ahead).empty()) {
            frame += Stride;
            known = std::move(ahead);
            continue;
        }
        Sources entering;
        for (int i = 0; i < Stride && entering.empty(); ++i) {
            const Sources before = std::exchange(known, GetSources(++frame));
            entering = ClipsNotIn(before, known);
        }
        if (frame > m_begun) { // or their readers would be called back
            Prepare(entering);
        }
        WaitForExport(frame); // one at a time: each open file costs memory
    }
}

bool ClipScout::WaitForExport(std::int64_t frame) {
    m_awaited = frame;
    const HANDLE events[] = {GetExitEvent(), m_hasArrived};
    while (m_begun < frame && WaitForMultipleObjects(2, events, INFINITE) != WAIT_OBJECT_0) {
    }
    return !IsAborted();
}

ClipScout::Sources ClipScout::GetSources(std::int64_t frame) const {
    const Kernel::CPtr<CVideoPipeline> pipeline(new CVideoPipeline(m_engine, nullptr));
    pipeline->BuildNodeTree(frame, *m_film, m_settings);
    pipeline->Build(true, false);
    return pipeline->GetSources();
}

// The pictures themselves are not kept: their readers have them.
void ClipScout::Prepare(const Sources& sources) const {
    const auto onAnswer = [](int, const CMineRequestTarget&, HRESULT, void* answered, CMineFeedback*) {
        static_cast<CEvent*>(answered)->SetEvent();
    };
    CMine& mine = *m_engine.GetMine();
    for (const MediaSource& source : sources) {
        CEvent answered;
        int id = 0;
        mine.RequestVideoFrame({source.GetRequestTarget(), onAnswer, &answered, source.inOrder, source.tag}, id);
        const HANDLE events[] = {GetExitEvent(), answered};
        WaitForMultipleObjects(2, events, INFINITE);
        mine.RevokeVideoRequest(id);
    }
}

} // namespace OrvanAV
