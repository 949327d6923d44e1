#include "engine/playback/ManufactureThread.h"

#include "engine/playback/RenderEngine.h"

#include <cmath>

namespace OrvanAV {

CManufactureThread::CManufactureThread(CRenderEngine& engine)
    : CPlayableThread(&engine), m_engine(engine),
      m_files(engine, GetExitEvent(), m_obsolete, [&engine] { engine.Refresh(); }), m_playTree(new Rec::CRecList) {
    m_fullRange.SetFull();
}

void CManufactureThread::SetPlayTree(Rec::CRecList* tree) {
    const std::lock_guard lock(m_playTreeLock);
    m_playTree = tree;
    m_hasPlayTreeChanged = true;
}

Kernel::CPtr<Rec::CRecList> CManufactureThread::GetPlayTree() const {
    const std::lock_guard lock(m_playTreeLock);
    return m_playTree;
}

void CManufactureThread::SetSeekTime(CTPos time) {
    const std::lock_guard lock(m_lock);
    m_seekTime = time;
    m_hasEnd = false;
}

// Pictures are made further ahead than sound. Those behind a new end would wait for it, and the film would never end.
void CManufactureThread::SetFullRange(const CTRange& timeline) {
    CTRange before = timeline;
    {
        const std::lock_guard lock(m_lock);
        std::swap(m_fullRange, before);
    }
    if (timeline.GetRight() >= before.GetRight()) {
        return;
    }
    if (const std::optional<CTPos> end = m_engine.FindArrival(timeline.GetRight())) {
        MakeAgainFrom(*end);
    }
}

CTPos CManufactureThread::GetNextPlaybackStartPos() const {
    const std::lock_guard lock(m_lock);
    CTPos start = m_position;
    start.SetToStandardRate(GetRate());
    return start;
}

// A sample is stored under the lock: once a flush has begun, none of before comes into the warehouse any more. One that
// was begun during the flush may still show the old film.
void CManufactureThread::StartFlush() {
    const std::lock_guard lock(m_lock);
    CPlayable::StartFlush();
    Restart();
}

void CManufactureThread::EndFlush() {
    const std::lock_guard lock(m_lock);
    Restart();
    CPlayable::EndFlush();
}

void CManufactureThread::Restart() {
    m_position = m_delivered = 0;
    m_end = {};
    ++m_restarts;
    m_obsolete.SetEvent();
}

// What is under way is lost, also where it is for an earlier time, and has to be begun again.
void CManufactureThread::MakeAgainFrom(CTPos playback) {
    const std::lock_guard lock(m_lock);
    const auto first = static_cast<std::int64_t>(std::ceil(playback.GetSeconds() * GetRate() - 1e-6));
    if (m_position > first && !IsFlushing()) {
        m_position = m_delivered = std::min(first, m_delivered);
        m_end = {};
        ++m_restarts;
        m_obsolete.SetEvent();
        m_warehouse->DropFrom(playback);
    }
}

CTRange CManufactureThread::TakeUnits(int count) {
    const CTPos first = m_position;
    return {first, CTPos(m_position += count)};
}

std::optional<CTPos> CManufactureThread::GetFormerEnd() const {
    const std::lock_guard lock(m_lock);
    return m_end && *m_end < m_fullRange.GetRight() ? m_end : std::nullopt;
}

bool CManufactureThread::ClipToFilm(CTRange& playback, const CTimeXForm& toTimeline) {
    const bool backwards = toTimeline.GetScale() < 0;
    const CTPos end = backwards ? m_fullRange.GetLeft() : m_fullRange.GetRight();
    const auto isBefore = [=](CTPos position) { return backwards ? position > end : position < end; };
    m_hasEnd = m_hasEnd || (backwards ? m_seekTime >= end : m_seekTime < end);
    if (!m_hasEnd) {
        return true;
    }
    if (!isBefore(toTimeline.ApplyTo(playback.GetLeft(), Round_Nearest))) {
        m_end = m_fullRange.GetRight();
        return false;
    }
    if (!isBefore(toTimeline.ApplyTo(playback.GetRight(), Round_Nearest))) {
        playback.SetRight(toTimeline.GetInverse().ApplyTo(end, Round_Nearest));
    }
    return true;
}

bool CManufactureThread::WasSoughtAtEnd() const {
    const double behind = (m_seekTime - m_fullRange.GetRight()).GetSeconds() * GetRate(); // it may end between frames
    return m_fullRange.GetRight() > 0 && behind >= -0.5 && behind < 1;
}

bool CManufactureThread::WaitFor(HANDLE event) const {
    const HANDLE events[] = {GetExitEvent(), event};
    return WaitForMultipleObjects(2, events, INFINITE) == WAIT_OBJECT_0 + 1;
}

bool CManufactureThread::WaitForProgress(HANDLE event, DWORD ms) const {
    const HANDLE events[] = {GetExitEvent(), m_obsolete, event};
    return WaitForMultipleObjects(3, events, ms) == WAIT_OBJECT_0 + 2;
}

void CManufactureThread::Go() {
    m_files.SetPatience(m_engine.IsExportMode() ? INFINITE : 5'000);
    {
        const std::lock_guard lock(m_lock);
        Restart();
    }
    while (WaitFor(m_runs) && WaitFor(GetNotFlushingEvent())) {
        BeginSample();
        Sample sample;
        if (MakeSample(sample)) {
            Deliver(sample);
        }
    }
}

void CManufactureThread::BeginSample() {
    {
        const std::lock_guard lock(m_lock);
        if (m_begun == m_restarts) {
            return;
        }
        m_begun = m_restarts;
        m_obsolete.ResetEvent();
    }
    OnRestart();
}

// One range that cannot be made must not end the film.
bool CManufactureThread::MakeSample(Sample& sample) {
    try {
        return DoSample(sample);
    } catch (const std::exception&) {
        return false;
    }
}

// Waits for room. After the end of the film, and when the warehouse takes nothing, it rests until the next seek.
void CManufactureThread::Deliver(const Sample& sample) {
    if (WaitForProgress(m_warehouse->GetSpaceEvent(), INFINITE)) {
        const std::lock_guard lock(m_lock);
        if (IsObsolete()) {
            return;
        }
        if (m_warehouse->TryStoreFrame(sample.frame, sample.playback) && sample.frame) {
            m_delivered = std::llround(sample.playback.GetRight().GetSeconds() * GetRate());
            return;
        }
    }
    WaitFor(m_obsolete);
}

} // namespace OrvanAV
