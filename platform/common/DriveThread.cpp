#include "platform/common/DriveThread.h"

#include <chrono>
#include <future>
#include <thread>
#include <utility>

bool DoForDrive(std::function<void()> work, const std::function<bool(int waited)>& goesOn) {
    constexpr int Step = 100;
    std::packaged_task<void()> task([work = std::move(work)]() mutable { std::exchange(work, nullptr)(); });
    std::future<void> done = task.get_future();
    std::thread(std::move(task)).detach();
    for (int waited = Step; done.wait_for(std::chrono::milliseconds(Step)) != std::future_status::ready;
         waited += Step) {
        if (!goesOn(waited)) {
            return false;
        }
    }
    done.get();
    return true;
}
