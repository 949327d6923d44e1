#pragma once

// One poster that has to be made, and how: first a rough picture, then the final one. Whoever renders it calls Render()
// again and again, when the order is ready, until the answer is no longer CmdNotReady.

#include "engine/foundation/RefEvent.h"
#include "engine/servers/PosterCache.h"
#include "engine/servers/PosterFormat.h"
#include "engine/servers/ServerMessages.h"
#include "engine/video/VideoPipeline.h"

namespace OrvanAV {

class CPosterOrder : public Kernel::CRefCount {
public:
    struct Waiter {
        ServerClient client;
        std::int32_t id;
    };

    // A poster of a film. Its times count the units of the stream: frames, or ticks at a variable rate.
    CPosterOrder(RenderServices& engine, Rec::CRecList* film, const CVideoStreamInfo& stream,
                 const PosterFormat& format);
    ~CPosterOrder() override;

    const CPosterKey& GetKey() const { return m_key; }
    CPosterKey GetCacheKey(const CVideoFrame* frame) const; // under which the finished poster is found again
    virtual void Notify(const std::vector<Waiter>& waiters, bool hasFrame) const;

    // --- By whoever renders it ---
    void SetWakeEvent(const Kernel::CPtr<CRefEvent>& event) { m_wakeEvent = event; } // signalled when there is progress
    CmdResult Render(Kernel::CPtr<CVideoFrame>& frame); // CmdNotReady with a frame: this is the rough one
    void ReleasePipeline();                             // it begins again with its pass

    virtual bool IsReady() const; // Render would make progress
    // On a busy computer a file may not answer in time. Its poster would stay black, so it is made anew after a while,
    // at most so often.
    void SetTrials(int count) { m_trialsLeft = count; }

    // --- Also by others ---
    bool IsResting() const { return m_isResting; } // before it tries again
    int GetPass() const { return m_pass; }
    void SkipRoughPass() { m_pass = 1; }
    bool HasPipeline() const { return m_hasPipeline; }
    bool LacksFile() const { return m_lacksFile; } // in what it has rendered last
    DWORD GetLastActivity() const { return m_lastActivity; }

    std::vector<Waiter> m_waiters; // guarded by the server's lock

protected:
    CPosterOrder(RenderServices& engine, std::uint32_t source, const PosterFormat& format);
    // Finds out what has to be known before the first picture.
    virtual CmdResult Prepare() { return CmdDone; }

    RenderServices& m_engine;
    Kernel::CPtr<Rec::CRecList> m_film;
    CVideoStreamInfo m_stream;
    Kernel::CPtr<CRefEvent> m_wakeEvent;

private:
    void StartPipeline();

    const PosterFormat m_format;
    const CPosterKey m_key;
    Kernel::CPtr<CVideoPipeline> m_pipeline; // while a pass is under way
    std::atomic<bool> m_hasPipeline = false;
    std::atomic<int> m_pass = 0;
    std::atomic<bool> m_lacksFile = false;
    int m_trialsLeft = 0;
    std::atomic<bool> m_isResting = false;
    std::atomic<DWORD> m_rest = 0; // milliseconds
    std::atomic<DWORD> m_lastActivity;
};

// A poster of a media file. What the caller knows of its stream may be null; its rotation counts.
class CFilePosterOrder : public CPosterOrder {
public:
    CFilePosterOrder(RenderServices& engine, const CString& path, const CVideoStreamInfo* stream,
                     const PosterFormat& format);
    ~CFilePosterOrder() override;

    void Notify(const std::vector<Waiter>& waiters, bool hasFrame) const override;
    bool IsReady() const override;

protected:
    CmdResult Prepare() override;

private:
    struct Answer : Kernel::CRefCount {
        Kernel::CPtr<CRefEvent> wakeEvent;
        std::atomic<bool> isThere = false;
    };
    void Describe(const CVideoStreamInfo& stream, int index);

    const CString m_path;
    const std::unique_ptr<CVideoStreamInfo> m_callersStream; // or null
    const Kernel::CPtr<Answer> m_answer{new Answer};         // of the mine, about the file's streams
    int m_request = 0;                                       // 0: it has not been asked
};

} // namespace OrvanAV
