#include "platform/base/Thread.h"

#include "platform/base/BackgroundThreads.h"
#include "platform/base/MessageQueue.h"

#include <cassert>
#include <cxxabi.h>
#include <pthread.h>
#include <string>
#include <sys/resource.h>
#include <thread>
#include <typeinfo>
#include <unistd.h>
#include <utility>

IMPLEMENT_DYNAMIC(CWinThread, CCmdTarget)

struct CWinThread::Runs {
    std::mutex lock; // guards the numbers and the queue
    std::condition_variable oneEnded;
    int begun = 0;
    int ended = 0;
    std::shared_ptr<MessageQueue> queue; // of the newest run
    const HANDLE idle = CreateEventW(true, true);

    ~Runs() { CloseHandle(idle); }
};

namespace {

thread_local CWinThread* currentThread = nullptr;
thread_local bool standsBehind = false; // see RunBehindOthers

// What debuggers and process lists show: the class, without namespaces.
void NameThreadAfter(const std::type_info& type) {
    const std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                          &std::free);
    std::string name = readable ? readable.get() : type.name();
    name.erase(0, name.rfind(':') + 1);
    pthread_setname_np(pthread_self(), name.substr(0, 15).c_str());
}

bool ApplyPriority(int systemId, int priority) {
    const int nice = priority >= THREAD_PRIORITY_TIME_CRITICAL ? -15 : priority * -5;
    return setpriority(PRIO_PROCESS, static_cast<id_t>(systemId), nice) == 0;
}

void StandBehind() {
    constexpr int Nice = 10; // threads of the media library, which are none of ours, inherit this
    standsBehind = true;
    setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), Nice);
}

} // namespace

void RunBehindOthers(const std::function<void()>& work) {
    std::thread([&] {
        StandBehind();
        work();
    }).join();
}

CWinThread::CWinThread() : m_runs(std::make_shared<Runs>()) {}

CWinThread::~CWinThread() {
    assert(currentThread == this || WaitForSingleObject(m_runs->idle, 0) == WAIT_OBJECT_0);
    if (currentThread == this) {
        currentThread = nullptr;
    }
}

bool CWinThread::CreateThread() {
    const auto queue = std::make_shared<MessageQueue>();
    const std::lock_guard lock(m_runs->lock);
    const int before = m_runs->begun;
    try {
        std::thread([this, runs = m_runs, queue, before, behind = standsBehind] {
            {
                std::unique_lock turn(runs->lock);
                runs->oneEnded.wait(turn, [&] { return runs->ended == before; });
            }
            MessageQueue::SetCurrent(queue);
            if (behind) {
                StandBehind();
            }
            RunThread(); // the object may be gone after it
            queue->Close();
            const std::lock_guard end(runs->lock);
            ++runs->ended;
            runs->oneEnded.notify_all();
            if (runs->ended == runs->begun) {
                SetEvent(runs->idle);
            }
        }).detach();
    } catch (const std::system_error&) { // no more threads
        return false;
    }
    ++m_runs->begun;
    m_runs->queue = queue;
    ResetEvent(m_runs->idle);
    if (!m_hThread) {
        m_hThread = m_runs->idle;
    }
    return true;
}

void CWinThread::RunThread() {
    currentThread = this;
    NameThreadAfter(typeid(*this));
    m_systemId = gettid();
    if (m_priority != THREAD_PRIORITY_NORMAL && !standsBehind) {
        ApplyPriority(m_systemId, m_priority);
    }
    if (InitInstance()) {
        Run();
    } else {
        ExitInstance();
    }
    m_systemId = 0;
    if (m_bAutoDelete) {
        delete this;
    }
    currentThread = nullptr;
}

void CWinThread::AttachToCurrentThread() {
    const std::lock_guard lock(m_runs->lock);
    m_runs->queue = MessageQueue::Current().shared_from_this();
    m_systemId = gettid();
    currentThread = this;
}

int CWinThread::Run() {
    MSG message;
    for (bool idle = true;;) {
        for (int count = 0; idle && !PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE); ++count) {
            idle = OnIdle(count);
        }
        if (!GetMessage(&message, nullptr, 0, 0)) {
            m_exitCode = static_cast<int>(message.wParam);
            return ExitInstance();
        }
        if (message.message != WM_KICKIDLE && !AfxPreTranslateMessage(&message)) {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
        idle = IsIdleMessage(&message) || idle;
    }
}

// Painting changes nothing that buttons show, and some desktops repeat a mouse move without any movement.
bool CWinThread::IsIdleMessage(MSG* message) {
    if (message->message == WM_MOUSEMOVE) {
        const POINT before = std::exchange(m_lastMouse, message->pt);
        return before.x != message->pt.x || before.y != message->pt.y;
    }
    return message->message != WM_PAINT;
}

bool CWinThread::PostThreadMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    std::shared_ptr<MessageQueue> queue;
    {
        const std::lock_guard lock(m_runs->lock);
        queue = m_runs->queue;
    }
    return queue && queue->Post(nullptr, message, wParam, lParam);
}

void CWinThread::DispatchThreadMessage(const MSG& message) {
    if (const MessageEntry* entry = FindMessage(message.message)) {
        entry->call(*this, message.message, message.wParam, message.lParam);
    }
}

bool CWinThread::SetThreadPriority(int priority) {
    m_priority = priority; // a starting thread stores its id first, then reads this
    const int systemId = m_systemId;
    return !systemId || ApplyPriority(systemId, priority);
}

CWinThread* AfxGetThread() {
    return currentThread;
}

bool AfxPreTranslateMessage(MSG* message) {
    return currentThread && currentThread->PreTranslateMessage(message);
}

bool AfxBeginThread(UINT (*function)(void*), void* parameter, int priority) {
    class Worker : public CWinThread {
    public:
        Worker(UINT (*function)(void*), void* parameter) : m_function(function), m_parameter(parameter) {}
        bool InitInstance() override { return m_function(m_parameter), false; }

    private:
        UINT (*m_function)(void*);
        void* m_parameter;
    };
    auto worker = std::make_unique<Worker>(function, parameter);
    worker->SetThreadPriority(priority);
    if (!worker->CreateThread()) {
        return false;
    }
    worker.release(); // the thread deletes it
    return true;
}
