#include "platform/base/Messages.h"

#include "platform/base/MessageQueue.h"
#include "platform/base/Wait.h"
#include "platform/base/WindowMessages.h"

#include <shared_mutex>
#include <unordered_map>
#include <utility>

namespace {

// All windows of the program. Never destroyed: threads may still post while it ends.
struct Windows {
    struct Entry {
        std::shared_ptr<MessageQueue> queue; // of its thread
        WindowProcedure* procedure;
    };
    std::shared_mutex lock; // guards what follows
    std::unordered_map<HWND, Entry> entries;
    std::uintptr_t last = 0x10000; // smaller numbers have meanings of their own where windows are ordered
};
Windows& AllWindows() {
    static auto* const windows = new Windows;
    return *windows;
}

std::shared_ptr<MessageQueue> QueueOf(HWND window) {
    Windows& all = AllWindows();
    const std::shared_lock lock(all.lock);
    const auto found = all.entries.find(window);
    return found == all.entries.end() ? nullptr : found->second.queue;
}

} // namespace

// --- Windows -------------------------------------------------------------------------------------------------------
HWND AddWindow(WindowProcedure& procedure) {
    auto queue = MessageQueue::Current().shared_from_this();
    Windows& all = AllWindows();
    const std::lock_guard lock(all.lock);
    const HWND window = reinterpret_cast<HWND>(++all.last);
    all.entries.emplace(window, Windows::Entry{std::move(queue), &procedure});
    return window;
}

void RemoveWindow(HWND window) {
    Windows& all = AllWindows();
    {
        const std::lock_guard lock(all.lock);
        all.entries.erase(window);
    }
    MessageQueue::Current().RemoveWindow(window);
}

void RemoveWindowsOf(const MessageQueue& queue) {
    Windows& all = AllWindows();
    const std::lock_guard lock(all.lock);
    std::erase_if(all.entries, [&](const auto& entry) { return entry.second.queue.get() == &queue; });
}

WindowProcedure* GetWindowProcedure(HWND window) {
    Windows& all = AllWindows();
    const std::shared_lock lock(all.lock);
    const auto found = all.entries.find(window);
    return found == all.entries.end() ? nullptr : found->second.procedure;
}

bool IsWindow(HWND window) {
    return QueueOf(window) != nullptr;
}

bool IsOwnThread(HWND window) {
    return QueueOf(window).get() == &MessageQueue::Current();
}

// --- Posting and sending -------------------------------------------------------------------------------------------
bool PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto queue = QueueOf(window);
    return queue && queue->Post(window, message, wParam, lParam);
}

void PostQuitMessage(int result) {
    MessageQueue::Current().Post(nullptr, WM_QUIT, static_cast<WPARAM>(result), 0);
}

LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto queue = QueueOf(window);
    if (!queue) {
        return 0;
    }
    return queue.get() == &MessageQueue::Current() ? queue->CallOwnWindow(window, message, wParam, lParam)
                                                   : queue->Send(window, message, wParam, lParam);
}

bool ReplyMessage(LRESULT result) {
    return MessageQueue::Current().Reply(result);
}

// --- The calling thread's queue ------------------------------------------------------------------------------------
bool PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    return MessageQueue::Current().Take(*message, window, first, last, remove == PM_REMOVE);
}

bool GetMessage(MSG* message, HWND window, UINT first, UINT last) {
    MessageQueue& queue = MessageQueue::Current();
    while (!queue.Take(*message, window, first, last)) {
        queue.WaitForMessage();
    }
    return message->message != WM_QUIT;
}

void WaitMessage() {
    MessageQueue& queue = MessageQueue::Current();
    for (MSG message; !queue.Take(message, nullptr, 0, 0, false);) {
        queue.WaitForMessage();
    }
}

bool TranslateMessage(const MSG* message) {
    return MessageQueue::Current().Translate(*message);
}

LRESULT DispatchMessage(const MSG* message) {
    return MessageQueue::Current().Dispatch(*message);
}

void DispatchWaitingMessages() {
    MessageQueue& queue = MessageQueue::Current();
    for (MSG message; queue.Take(message);) {
        if (message.message == WM_QUIT) { // meant for the loop further out
            PostQuitMessage(static_cast<int>(message.wParam));
            return;
        }
        queue.Translate(message);
        queue.Dispatch(message);
    }
}

DWORD GetMessagePos() {
    const POINT place = MessageQueue::Current().Taken().pt;
    return MakeLong(place.x, place.y);
}

DWORD GetMessageTime() {
    return MessageQueue::Current().Taken().time;
}

MessageHook SetMessageHook(MessageHook hook) {
    return std::exchange(MessageQueue::Current().hook, hook);
}

// --- Timers --------------------------------------------------------------------------------------------------------
UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TimerProcedure procedure) {
    if (!window) {
        return MessageQueue::Current().SetTimer(window, id, milliseconds, procedure);
    }
    const auto queue = QueueOf(window);
    return queue ? queue->SetTimer(window, id, milliseconds, procedure) : 0;
}

bool KillTimer(HWND window, UINT_PTR id) {
    if (!window) {
        return MessageQueue::Current().KillTimer(window, id);
    }
    const auto queue = QueueOf(window);
    return queue && queue->KillTimer(window, id);
}

DWORD TimeToNextTimer() {
    const auto next = MessageQueue::Current().NextTimer();
    if (next == Clock::time_point::max()) {
        return INFINITE;
    }
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(next - Clock::now()).count();
    return left > 0 ? static_cast<DWORD>(left) : 0;
}

// --- Input and painting --------------------------------------------------------------------------------------------
void PostInput(HWND window, UINT message, WPARAM wParam, LPARAM lParam, POINT screen,
               std::shared_ptr<InputEvent> event) {
    MessageQueue::Current().PostInput({window, message, wParam, lParam, GetTickCount(), screen}, std::move(event));
}

std::shared_ptr<InputEvent> CurrentInput() {
    return MessageQueue::Current().Input();
}
std::shared_ptr<InputEvent> LastInput() {
    return MessageQueue::Current().TakenInput();
}

void SetMessageSource(MessageSource* source) {
    MessageQueue::Current().SetSource(source);
}

MessageSource* GetMessageSource() {
    return MessageQueue::Current().Source();
}
