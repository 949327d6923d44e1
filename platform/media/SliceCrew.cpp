#include "platform/media/SliceCrew.h"

#include <chrono>

namespace {

// Until the number is another. Falling asleep and being woken take longer than most of these waits.
void WaitForChange(const std::atomic<int>& number, int now) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::microseconds Awake(200);
    for (const Clock::time_point end = Clock::now() + Awake; number == now && Clock::now() < end;) {
    }
    number.wait(now);
}

} // namespace

SliceCrew::SliceCrew(int helpers) {
    for (int i = 0; i < helpers; ++i) {
        m_helpers.emplace_back([this] { Help(); });
    }
}

SliceCrew::~SliceCrew() {
    m_left = -1;
    m_left.notify_all();
}

void SliceCrew::Run(int count, const std::function<void(int)>& work) {
    m_work = &work;
    m_unfinished = count;
    m_left = count;
    m_left.notify_all();
    TakeSlices();
    while (const int unfinished = m_unfinished) {
        WaitForChange(m_unfinished, unfinished);
    }
}

void SliceCrew::Help() {
    while (m_left >= 0) {
        TakeSlices();
        WaitForChange(m_left, 0);
    }
}

void SliceCrew::TakeSlices() {
    for (int left = m_left; left > 0;) {
        if (m_left.compare_exchange_weak(left, left - 1)) {
            (*m_work)(left - 1);
            if (--m_unfinished == 0) {
                m_unfinished.notify_one();
            }
            left = m_left;
        }
    }
}
