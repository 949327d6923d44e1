#include "platform/base/MessageQueue.h"

#include "platform/base/Thread.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

// How long the user interface may go without its system: while it waits for something else, and while it is busy.
constexpr auto LongestWait = 50ms;
constexpr auto LongestRound = 10ms;

thread_local MessageQueue* current = nullptr;

// Closes the queue of a thread that ends.
struct Owner {
    std::shared_ptr<MessageQueue> queue;

    ~Owner() {
        if (queue) {
            queue->Close();
        }
        current = nullptr;
    }
};
thread_local Owner owner;

} // namespace

MessageQueue& MessageQueue::Current() {
    if (!current) {
        SetCurrent(std::make_shared<MessageQueue>());
    }
    return *current;
}

void MessageQueue::SetCurrent(std::shared_ptr<MessageQueue> queue) {
    current = queue.get();
    owner.queue = std::move(queue);
}

void MessageQueue::Close() {
    std::deque<std::shared_ptr<Sent>> unanswered;
    {
        const std::lock_guard lock(m_lock);
        m_closed = true;
        m_source = nullptr;
        m_posted.clear();
        m_timers.clear();
        unanswered.swap(m_sent);
    }
    RemoveWindowsOf(*this);
    for (const auto& sent : unanswered) {
        sent->Answer(0);
    }
}

// --- Any thread ----------------------------------------------------------------------------------------------------
void MessageQueue::WakeLocked() {
    m_awake = true;
    m_wakened.notify_one();
    if (m_source) {
        m_source->Wake();
    }
}

void MessageQueue::Wake() {
    const std::lock_guard lock(m_lock);
    WakeLocked();
}

bool MessageQueue::Post(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const std::lock_guard lock(m_lock);
    if (m_closed) {
        return false;
    }
    m_posted.push_back({{window, message, wParam, lParam, GetTickCount(), m_pointer}, nullptr});
    WakeLocked();
    return true;
}

LRESULT MessageQueue::Send(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    MessageQueue& sender = Current();
    const auto sent = std::make_shared<Sent>(window, message, wParam, lParam, sender.shared_from_this());
    {
        const std::lock_guard lock(m_lock);
        if (m_closed) {
            return 0;
        }
        m_sent.push_back(sent);
        WakeLocked();
    }
    for (sender.ServeSent(); !sent->answered; sender.ServeSent()) {
        sender.Sleep(Clock::time_point::max());
    }
    return sent->result;
}

bool MessageQueue::Sent::Answer(LRESULT answer) {
    if (answered) {
        return false;
    }
    result = answer;
    answered = true; // after the result, which the sender reads at once
    sender->Wake();
    return true;
}

UINT_PTR MessageQueue::SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TimerProcedure procedure) {
    const std::chrono::milliseconds period(std::max(milliseconds, 1u));
    const std::lock_guard lock(m_lock);
    if (!window) {
        id = ++m_lastTimerId;
    }
    std::erase_if(m_timers, [&](const Timer& timer) { return timer.window == window && timer.id == id; });
    m_timers.push_back({window, id, period, procedure, Clock::now() + period});
    WakeLocked();
    return id;
}

bool MessageQueue::KillTimer(HWND window, UINT_PTR id) {
    const std::lock_guard lock(m_lock);
    return std::erase_if(m_timers, [&](const Timer& timer) { return timer.window == window && timer.id == id; }) > 0;
}

// --- Sent messages -------------------------------------------------------------------------------------------------
std::shared_ptr<MessageQueue::Sent> MessageQueue::NextSent() {
    const std::lock_guard lock(m_lock);
    if (m_sent.empty()) {
        return nullptr;
    }
    auto sent = std::move(m_sent.front());
    m_sent.pop_front();
    return sent;
}

void MessageQueue::ServeSent() {
    struct Answered { // at the latest when the handler is left, by an exception too
        Sent& sent;
        ~Answered() { sent.Answer(0); }
    };
    while (auto sent = NextSent()) {
        const Answered answered{*sent};
        sent->Answer(Call(sent->window, sent->message, sent->wParam, sent->lParam, sent, nullptr));
    }
}

bool MessageQueue::Reply(LRESULT result) {
    return m_serving && m_serving->Answer(result);
}

LRESULT MessageQueue::CallOwnWindow(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return Call(window, message, wParam, lParam, nullptr, nullptr);
}

LRESULT MessageQueue::Call(HWND window, UINT message, WPARAM wParam, LPARAM lParam, std::shared_ptr<Sent> serving,
                           std::shared_ptr<InputEvent> input) {
    WindowProcedure* const procedure = GetWindowProcedure(window);
    if (!procedure) {
        return 0;
    }
    struct Restore {
        MessageQueue& queue;
        std::shared_ptr<Sent> serving;
        std::shared_ptr<InputEvent> input;
        ~Restore() {
            queue.m_serving = std::move(serving);
            queue.m_input = std::move(input);
        }
    };
    const Restore restore{*this, std::exchange(m_serving, std::move(serving)),
                          std::exchange(m_input, std::move(input))};
    return procedure->WindowMessage(window, message, wParam, lParam);
}

// --- Sleeping ------------------------------------------------------------------------------------------------------
void MessageQueue::Sleep(Clock::time_point until) {
    if (m_source) {
        until = std::min(until, m_collected + LongestWait);
    }
    {
        std::unique_lock lock(m_lock);
        m_wakened.wait_until(lock, until, [&] { return m_awake; });
        m_awake = false;
    }
    if (m_source && Clock::now() >= m_collected + LongestWait) {
        Collect();
    }
}

void MessageQueue::Collect() {
    m_source->Collect();
    m_collected = Clock::now();
}

void MessageQueue::WaitForMessage() {
    if (!m_source) {
        Sleep(NextTimer());
        return;
    }
    m_source->Wait(TimeToNextTimer());
    m_collected = Clock::now();
}

// --- Taking --------------------------------------------------------------------------------------------------------
bool MessageQueue::Filter::Matches(HWND ofWindow, UINT message) const {
    return message == WM_QUIT ||
           ((!window || window == ofWindow) && ((!first && !last) || (first <= message && message <= last)));
}

bool MessageQueue::Take(MSG& message, HWND window, UINT first, UINT last, bool remove) {
    const Filter filter{window, first, last};
    ServeSent();
    if (m_source && Clock::now() >= m_collected + LongestRound) {
        Collect();
    }
    bool found = TakePosted(message, filter, remove);
    if (!found && m_source) {
        Collect();
        ServeSent();
        found = TakePosted(message, filter, remove);
    }
    if (!found) {
        // A window that never finishes painting and a timer that takes longer than its period take turns.
        found = m_paintedLast ? TakeTimer(message, filter, remove) || TakePaint(message, filter)
                              : TakePaint(message, filter) || TakeTimer(message, filter, remove);
        if (found && remove) {
            m_taken = {message, nullptr};
        }
    }
    if (found && remove) {
        m_paintedLast = message.message == WM_PAINT;
        if (hook) {
            hook(message);
        }
    }
    return found;
}

bool MessageQueue::TakePosted(MSG& message, const Filter& filter, bool remove) {
    const std::lock_guard lock(m_lock);
    const auto found = std::find_if(m_posted.begin(), m_posted.end(), [&](const Posted& posted) {
        return filter.Matches(posted.message.hwnd, posted.message.message);
    });
    if (found == m_posted.end()) {
        return false;
    }
    message = found->message;
    if (remove) {
        m_taken = std::move(*found);
        m_posted.erase(found);
    }
    return true;
}

bool MessageQueue::TakePaint(MSG& message, const Filter& filter) {
    MSG paint;
    if (!m_source || !m_source->NextPaint(paint) || !filter.Matches(paint.hwnd, WM_PAINT)) {
        return false;
    }
    message = paint;
    message.pt = m_taken.message.pt; // to ask where the pointer is now would take a visit to the screen's server
    return true;
}

bool MessageQueue::TakeTimer(MSG& message, const Filter& filter, bool remove) {
    const auto now = Clock::now();
    const std::lock_guard lock(m_lock);
    Timer* next = nullptr;
    for (Timer& timer : m_timers) {
        if (timer.due <= now && (!next || timer.due < next->due) && filter.Matches(timer.window, WM_TIMER)) {
            next = &timer;
        }
    }
    if (!next) {
        return false;
    }
    message = {next->window, WM_TIMER, next->id, reinterpret_cast<LPARAM>(next->procedure), GetTickCount(), m_pointer};
    if (remove) {
        next->due = std::max(next->due + next->period, now); // missed ones do not pile up
    }
    return true;
}

bool MessageQueue::HasMessage() {
    const std::lock_guard lock(m_lock);
    const auto now = Clock::now();
    return !m_posted.empty() ||
           std::any_of(m_timers.begin(), m_timers.end(), [&](const Timer& timer) { return timer.due <= now; });
}

Clock::time_point MessageQueue::NextTimer() {
    const std::lock_guard lock(m_lock);
    auto next = Clock::time_point::max();
    for (const Timer& timer : m_timers) {
        next = std::min(next, timer.due);
    }
    return next;
}

// --- Dispatching ---------------------------------------------------------------------------------------------------
LRESULT MessageQueue::Dispatch(const MSG& message) {
    if (message.message == WM_TIMER && message.lParam) {
        reinterpret_cast<TimerProcedure>(message.lParam)(message.hwnd, WM_TIMER, message.wParam, GetTickCount());
        return 0;
    }
    if (!message.hwnd) {
        if (CWinThread* thread = AfxGetThread()) {
            thread->DispatchThreadMessage(message);
        }
        return 0;
    }
    return Call(message.hwnd, message.message, message.wParam, message.lParam, nullptr, InputOf(message));
}

// Null when another loop has taken messages since.
std::shared_ptr<InputEvent> MessageQueue::InputOf(const MSG& message) const {
    const MSG& taken = m_taken.message;
    const bool same = message.hwnd == taken.hwnd && message.message == taken.message &&
                      message.wParam == taken.wParam && message.lParam == taken.lParam && message.time == taken.time;
    return same ? m_taken.input : nullptr;
}

void MessageQueue::PostInput(const MSG& message, std::shared_ptr<InputEvent> input) {
    const std::lock_guard lock(m_lock);
    m_pointer = message.pt;
    if (message.message == WM_MOUSEMOVE && !m_posted.empty()) {
        const MSG& last = m_posted.back().message;
        if (last.message == WM_MOUSEMOVE && last.hwnd == message.hwnd && last.wParam == message.wParam) {
            m_posted.pop_back();
        }
    }
    m_posted.push_back({message, std::move(input)});
}

void MessageQueue::RouteInputAgain(const std::function<bool(MSG&, const std::shared_ptr<InputEvent>&)>& route) {
    std::deque<Posted> waiting; // handlers that help to decide may post
    {
        const std::lock_guard lock(m_lock);
        if (std::none_of(m_posted.begin(), m_posted.end(), [](const Posted& posted) { return posted.input; })) {
            return;
        }
        waiting.swap(m_posted);
    }
    std::erase_if(waiting, [&](Posted& posted) { return posted.input && !route(posted.message, posted.input); });
    const std::lock_guard lock(m_lock);
    m_posted.insert(m_posted.begin(), std::make_move_iterator(waiting.begin()), std::make_move_iterator(waiting.end()));
}

bool MessageQueue::Translate(const MSG& message) {
    if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN) {
        return false;
    }
    std::shared_ptr<InputEvent> input = InputOf(message);
    if (!input || input->text.empty()) {
        return false;
    }
    MSG character = message;
    character.message = message.message == WM_KEYDOWN ? WM_CHAR : WM_SYSCHAR;
    const std::u16string& text = input->text;
    const std::lock_guard lock(m_lock);
    for (auto unit = text.rbegin(); unit != text.rend(); ++unit) {
        character.wParam = *unit;
        m_posted.push_front({character, unit == text.rend() - 1 ? input : nullptr});
    }
    return true;
}

void MessageQueue::RemoveWindow(HWND window) {
    const std::lock_guard lock(m_lock);
    std::erase_if(m_posted, [&](const Posted& posted) { return posted.message.hwnd == window; });
    std::erase_if(m_timers, [&](const Timer& timer) { return timer.window == window; });
}

void MessageQueue::SetSource(MessageSource* source) {
    const std::lock_guard lock(m_lock);
    m_source = source;
}
