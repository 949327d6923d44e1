#include "platform/windows/AskUser.h"

#include "platform/base/Thread.h"
#include "platform/base/WindowMessages.h"

#include <atomic>

namespace {

struct Question {
    const std::function<void()> ask, close;
    CEvent answered{false, true};
};

constexpr UINT AskMessage = WM_APP;
constexpr UINT CloseMessage = WM_APP + 1;

std::atomic<HWND> asker = nullptr;

bool Post(UINT message, const std::shared_ptr<Question>& question) {
    auto sent = std::make_unique<std::shared_ptr<Question>>(question);
    if (!PostMessage(asker, message, 0, reinterpret_cast<LPARAM>(sent.get()))) {
        return false;
    }
    sent.release(); // the receiver deletes it
    return true;
}

} // namespace

UserAsker::UserAsker() {
    asker = AddWindow(*this);
}
UserAsker::~UserAsker() {
    RemoveWindow(asker.exchange(nullptr));
}

LRESULT UserAsker::WindowMessage(HWND, UINT message, WPARAM, LPARAM lParam) {
    const std::unique_ptr<std::shared_ptr<Question>> question(reinterpret_cast<std::shared_ptr<Question>*>(lParam));
    if (message == AskMessage) {
        (*question)->ask();
        (*question)->answered.SetEvent();
    } else {
        (*question)->close();
    }
    return 0;
}

bool AskUser(std::function<void()> ask, std::function<void()> close) {
    if (IsOwnThread(asker)) {
        return ask(), true;
    }
    const auto question = std::make_shared<Question>(std::move(ask), std::move(close));
    if (!Post(AskMessage, question)) {
        return false;
    }
    const CWinThread* const thread = AfxGetThread();
    const HANDLE exit = thread ? thread->GetExitEvent() : nullptr;
    const HANDLE handles[] = {question->answered, exit};
    if (WaitForMultipleObjects(exit ? 2 : 1, handles, INFINITE) == WAIT_OBJECT_0) {
        return true;
    }
    Post(CloseMessage, question);
    return false;
}
