#pragma once

// Makes one frame, or one buffer of sound: holds its graph of commands, has their data requested, and pulls until the
// result is there.
//
//   build the graph, Build, Start; Pull while it answers CmdNotReady, waiting for the wake event in between; Stop
//
// All this is done by one thread; data arrives on others.

#include "engine/mining/MineRequest.h"
#include "engine/video/Composite.h"
#include "platform/base/Sync.h"

#include <atomic>

namespace OrvanAV {

class RenderServices;

// How the sources of a graph ask the mine. Each request holds a reference to the context; its callback gives it back.
struct PrefetchDescriptor {
    bool inOrder;
    BYTE priority;
    MineCallback callback;
    Kernel::CRefCount* context;
    std::uint32_t tag; // 0: that of the source
};

class CPipeline : public Kernel::CRefCount {
public:
    CPipeline(RenderServices& engine, Cmd::CDataCache* cache) : m_engine(engine), m_cache(cache) {}
    ~CPipeline() override;

    virtual void Build(bool optimise, bool dump);
    void Start(HANDLE wakeEvent, bool inOrder, BYTE priority, std::uint32_t tag, CHintsMap* hints = nullptr);
    CmdResult Pull();
    void Stop(); // whatever came of it; the graph is gone

    bool IsWoken() const { return m_wakes > 0; }
    bool LacksSource() const { return m_lacksSource; } // a file did not answer in time, or cannot be read
    void Wake();
    DWORD GetLastActivity() const { return m_lastActivity; } // when it was pulled, in the ticks of GetTickCount
    Cmd::CComposite* GetGraph() const { return m_graph; }
    void SetThreadCount(int count);                   // for each command; before Build too
    void DescribeDot(const CString& name = {}) const; // into a file of this name for Graphviz, in the temporary folder

protected:
    RenderServices& m_engine;
    Cmd::CDataCache* const m_cache; // or null
    Kernel::CPtr<Cmd::CComposite> m_graph;
    CTPos m_playbackStart = -1; // when the result is due; -1: it is not played
    int m_threadCount = 1;
    bool m_lacksSource = false;

private:
    static void OnCommandDone(int id, const CMineRequestTarget&, HRESULT result, void* context,
                              CMineFeedback* feedback);
    bool ReplaceFailedSources(const std::vector<int>& requests);

    CCriticalSection m_lock; // guards what follows up to the failed requests
    HANDLE m_wakeEvent = nullptr;
    std::atomic<int> m_wakes = 1; // since the last pull
    std::vector<int> m_failedRequests;

    std::atomic<bool> m_isOfFilm = false;  // and not a small picture of a clip
    std::atomic<bool> m_isGuessed = false; // a source: see MineResult_Guessed
    std::atomic<int> m_pending = 0;        // requests without an answer yet
    std::atomic<DWORD> m_lastActivity = 0;
    CmdResult m_result = CmdNotReady;
};

} // namespace OrvanAV
