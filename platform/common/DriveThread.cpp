#include "platform/common/DriveThread.h"

#include <chrono>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <thread>
#include <utility>

struct DriveThread::Shared {
    std::mutex lock; // guards what follows
    std::condition_variable hasChanged;
    std::function<void()> work;
    bool isBusy = false;
    bool isOver = false;

    void Run() {
        std::unique_lock guard(lock);
        while (hasChanged.wait(guard, [this] { return work || isOver; }), work) {
            std::function<void()> current = std::exchange(work, nullptr);
            guard.unlock();
            current();
            current = nullptr;
            guard.lock();
            isBusy = false;
            hasChanged.notify_all();
        }
    }
    void End() {
        const std::lock_guard guard(lock);
        isOver = true;
        hasChanged.notify_all();
    }
};

DriveThread::~DriveThread() {
    if (m_shared) {
        m_shared->End();
    }
}

bool DriveThread::Do(std::function<void()> work, const std::function<bool(int waited)>& goesOn) {
    constexpr int Step = 100;
    if (!m_shared) {
        m_shared = std::make_shared<Shared>();
        std::thread([shared = m_shared] { shared->Run(); }).detach();
    }
    const auto thrown = std::make_shared<std::exception_ptr>();
    std::unique_lock guard(m_shared->lock);
    m_shared->work = [thrown, work = std::move(work)] {
        try {
            work();
        } catch (...) {
            *thrown = std::current_exception();
        }
    };
    m_shared->isBusy = true;
    m_shared->hasChanged.notify_all();
    const auto isDone = [this] { return !m_shared->isBusy; };
    for (int waited = Step; !m_shared->hasChanged.wait_for(guard, std::chrono::milliseconds(Step), isDone);
         waited += Step) {
        if (!goesOn(waited)) {
            guard.unlock();
            m_shared->End();
            m_shared = nullptr; // the next work gets another thread
            return false;
        }
    }
    if (*thrown) {
        std::rethrow_exception(*thrown);
    }
    return true;
}
