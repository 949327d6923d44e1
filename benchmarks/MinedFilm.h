#pragma once

// The pictures of a file, as the engine reads them.

#include "engine/mining/Mine.h"

#include <benchmark/benchmark.h>

struct Waiter {
    std::atomic<bool> isDone = false;
    static void Take(int, const OrvanAV::CMineRequestTarget&, HRESULT, void* context, OrvanAV::CMineFeedback*) {
        auto& isDone = static_cast<Waiter*>(context)->isDone;
        isDone = true;
        isDone.notify_all();
    }
};

class MinedFilm {
public:
    // The priority is that of a MineRequest.
    explicit MinedFilm(const CString& path, BYTE priority = 0) : m_path(path), m_priority(priority) {
        m_mine->StartUp();
        Waiter waiter;
        int id = 0;
        m_mine->RequestFormats({OrvanAV::CFormatRequestTarget(path), Waiter::Take, &waiter}, id);
        waiter.isDone.wait(false);
        m_info = *m_mine->FetchFormats(id)->GetPrimaryVideo();
    }
    ~MinedFilm() { m_mine->Shutdown(); }

    int CountFrames() const { return m_info.GetSampleCount(); }
    int Ask(int frame, Waiter& waiter) {
        int id = 0;
        m_mine->RequestVideoFrame({{m_path, 0, m_info, frame}, Waiter::Take, &waiter, false, 0, m_priority}, id);
        return id;
    }
    void Fetch(int id, Waiter& waiter) {
        waiter.isDone.wait(false);
        const auto frame = m_mine->FetchVideoFrame(id);
        benchmark::DoNotOptimize(std::as_const(*frame->GetBitmap()).GetBits());
    }
    void Show(int frame) {
        Waiter waiter;
        Fetch(Ask(frame, waiter), waiter);
    }

private:
    const CString m_path;
    const BYTE m_priority;
    const Kernel::CPtr<OrvanAV::CMine> m_mine = new OrvanAV::CMine;
    OrvanAV::CVideoStreamInfo m_info;
};
