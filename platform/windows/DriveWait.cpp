#include "platform/windows/DriveWait.h"

#include "platform/base/Translation.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/ChoiceBox.h"
#include "platform/windows/MessageBox.h"

#include <chrono>
#include <future>
#include <thread>

bool IsOnSilentDrive(const CString& path, UINT text) {
    const bool isSilent = KnownFiles::IsSilent(path);
    if (isSilent) {
        CString pattern, message;
        pattern.LoadStringW(text);
        message.FormatMessage(pattern, path.Mid(path.ReverseFind(u'/') + 1));
        AfxMessageBox(message, MB_ICONEXCLAMATION);
    }
    return isSilent;
}

bool WaitForDrive(std::function<void()> work, const CString& why, const std::function<void()>& onDelay) {
    constexpr std::chrono::milliseconds Moment(700);
    std::packaged_task<void()> task(std::move(work));
    std::future<void> end = task.get_future();
    std::thread(std::move(task)).detach();
    const auto isDone = [&end](std::chrono::milliseconds wait = {}) {
        return end.wait_for(wait) == std::future_status::ready;
    };
    if (!isDone(Moment)) {
        if (onDelay) {
            onDelay();
        }
        ChoiceBox box;
        box.text = why;
        box.icon = MB_ICONINFORMATION;
        box.buttons = {Translated(u"&Stop Waiting")};
        box.escapeButton = 0;
        box.isOver = [&] { return isDone(); };
        box.Show();
    }
    if (!isDone()) {
        return false;
    }
    end.get(); // throws what the work has thrown
    return true;
}
