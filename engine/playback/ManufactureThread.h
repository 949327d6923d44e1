#pragma once

// Makes the samples of a film, one after another, and puts them into a warehouse: frames, or stretches of sound. It
// begins where the last seek went, and rests at the end of the film until the next one.

#include "engine/description/Record.h"
#include "engine/foundation/TimeTransform.h"
#include "engine/mining/FilmFiles.h"
#include "engine/playback/Warehouse.h"

#include <optional>

namespace OrvanAV {

class CManufactureThread : public CPlayableThread {
public:
    // --- Any thread ---
    void SetPlayTree(Rec::CRecList* tree); // the film, from the next sample on
    Kernel::CPtr<Rec::CRecList> GetPlayTree() const;
    void SetSeekTime(CTPos time);               // during a flush
    void SetFullRange(const CTRange& timeline); // nothing outside is made, unless the seek went there
    CTPos GetNextPlaybackStartPos() const;      // of the sample that is not begun yet
    void Suspend() { m_runs.ResetEvent(); }     // after the sample that is being made
    void Resume() { m_runs.SetEvent(); }
    void GenerateDotFile() { m_dumps = true; } // of the next sample's graph
    void MakeAgainFrom(CTPos playback);        // what was made for later was made for another speed
    void ForgetFiles() { m_files.Forget(); }   // one has changed
    // Where it ended, if the film has been made longer since.
    std::optional<CTPos> GetFormerEnd() const;
    void StartFlush() override;
    void EndFlush() override;

    // --- While it is stopped ---
    void SetWarehouse(CWarehouse* warehouse) { m_warehouse = warehouse; }

    void Go() override;

protected:
    explicit CManufactureThread(CRenderEngine& engine);

    struct Sample {
        CContextPtr<CMediaFrame> frame; // null: the film ends before it
        CTRange playback;
    };
    // The next one. False when nothing came of it: it is left out.
    virtual bool DoSample(Sample& sample) = 0;
    virtual void OnRestart() {}         // what has been begun is of no use any more
    virtual double GetRate() const = 0; // of its units, frames or samples of sound, in a second; under the lock

    // --- Under the lock ---
    bool IsObsolete() const { return m_begun != m_restarts || IsFlushing(); } // there was a seek since it was begun
    CTRange TakeUnits(int count);                                             // the next ones, from the last seek on
    // Shortens a range of playback time to what lies inside the film; false when nothing does. After a seek to a place
    // behind the end there is no end; a film that is made shorter while it plays still has one.
    bool ClipToFilm(CTRange& playback, const CTimeXForm& toTimeline);
    bool WasSoughtAtEnd() const; // of the film, right behind its last picture

    // Until the event is signalled. False when the sample is of no use any more, or that took too long.
    bool WaitForProgress(HANDLE event, DWORD ms) const;
    bool HasPlayTreeChanged() { return m_hasPlayTreeChanged.exchange(false); } // since the last time it was asked
    bool TakeDump() { return m_dumps.exchange(false); }
    FilmFiles& GetFiles() { return m_files; } // of its own thread

    CRenderEngine& m_engine;

    mutable std::recursive_mutex m_lock; // guards what follows, and the settings of subclasses
    std::int64_t m_position = 0;         // of the next sample, in units

private:
    void Restart();
    bool WaitFor(HANDLE event) const; // false: the thread shall end
    void BeginSample();
    bool MakeSample(Sample& sample);
    void Deliver(const Sample& sample);

    CTPos m_seekTime;
    bool m_hasEnd = false; // that has been inside the film
    CTRange m_fullRange;
    std::optional<CTPos> m_end;     // of the film, once the last sample before it has been begun
    std::int64_t m_delivered = 0;   // so many units, without a gap since the last seek
    int m_restarts = 0;             // seeks and starts
    int m_begun = 0;                // the last one when the sample was begun
    CEvent m_obsolete{false, true}; // there was another since: ends every wait
    FilmFiles m_files;

    Kernel::CPtr<CWarehouse> m_warehouse;
    mutable std::mutex m_playTreeLock;
    Kernel::CPtr<Rec::CRecList> m_playTree;
    std::atomic<bool> m_hasPlayTreeChanged = true;
    std::atomic<bool> m_dumps = false;
    CEvent m_runs{true, true};
};

} // namespace OrvanAV
