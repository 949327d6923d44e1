#include "platform/common/KnownFiles.h"

#include "platform/base/Path.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <filesystem>
#include <map>
#include <mutex>
#include <system_error>
#include <thread>
#include <utility>

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

constexpr auto patience = 1'500ms;     // with a file that was never silent; most answer in a thousandth of that
constexpr auto patienceAgain = 250ms;  // with one that is known: it may have changed since
constexpr auto patienceBesides = 20ms; // while others are silent, which may be on the same drive
constexpr auto staysKnown = 1s;
constexpr auto untilNext = 100ms; // a thread waits for another question

struct Entry {
    KnownFiles::Answer answer;
    Clock::time_point since; // it was asked
    bool isAsked = false;
    bool isSilent = false;  // somebody has waited in vain
    bool hasFailed = false; // the drive answers, but only with an error
};

struct Entries {
    std::mutex lock; // guards what follows
    std::condition_variable answered;
    std::map<CString, Entry> all;
    int silent = 0;

    std::condition_variable asked;
    std::deque<std::pair<CString, Entry*>> questions; // not more than there are threads that wait for them
    std::size_t waiting = 0;
};
// Never destroyed: who asks a silent drive may hang beyond main().
auto& entries = *new Entries;

// The file may be there all the same.
bool DoesDriveFail(const CString& path) {
    constexpr std::errc ofPath[] = {std::errc::no_such_file_or_directory, std::errc::not_a_directory,
                                    std::errc::permission_denied, std::errc::filename_too_long,
                                    std::errc::too_many_symbolic_link_levels};
    std::error_code error;
    static_cast<void>(std::filesystem::status(ToNative(path), error));
    return error && std::ranges::none_of(ofPath, [&](std::errc reason) { return error == reason; });
}

void AskDrive(const CString& path, Entry& entry) {
    KnownFiles::Answer answer;
    const bool exists = CFile::GetStatus(path, answer.status) && !(answer.status.m_attribute & CFileStatus::directory);
    const bool hasFailed = !exists && DoesDriveFail(path);
    answer.state = exists ? KnownFiles::There : KnownFiles::Missing;
    const std::lock_guard lock(entries.lock);
    entry.hasFailed = hasFailed;
    if (!hasFailed) {
        entry.answer = answer;
    }
    entry.isAsked = false;
    entries.silent -= std::exchange(entry.isSilent, false);
    entries.answered.notify_all();
}

// On a thread that is lost only when a drive does not answer: a film asks for hundreds of files in a moment.
void AnswerQuestions() {
    std::unique_lock lock(entries.lock);
    do {
        while (!entries.questions.empty()) {
            const auto [path, entry] = entries.questions.front();
            entries.questions.pop_front();
            lock.unlock();
            AskDrive(path, *entry);
            lock.lock();
        }
        ++entries.waiting;
        entries.asked.wait_for(lock, untilNext, [] { return !entries.questions.empty(); });
        --entries.waiting;
    } while (!entries.questions.empty());
}

KnownFiles::Answer Get(const CString& path, Clock::duration mayBeOld) {
    std::unique_lock lock(entries.lock);
    Entry& entry = entries.all[path];
    const auto now = Clock::now();
    const bool isKnown = entry.answer.state != KnownFiles::Silent;
    if (!entry.isAsked && now - entry.since < mayBeOld) {
        return entry.answer;
    }
    if (!entry.isAsked) {
        entry.isAsked = true;
        entry.since = now;
        entries.questions.emplace_back(path, &entry);
        if (entries.questions.size() > entries.waiting) {
            std::thread(AnswerQuestions).detach();
        } else {
            entries.asked.notify_one();
        }
    }
    const auto end = entry.since + (entries.silent > 0 ? patienceBesides : isKnown ? patienceAgain : patience);
    if (!entries.answered.wait_until(lock, end, [&] { return !entry.isAsked; })) {
        entries.silent += !std::exchange(entry.isSilent, true);
    }
    return entry.answer;
}

} // namespace

KnownFiles::Answer KnownFiles::Ask(const CString& path) {
    return Get(path, 0s);
}
KnownFiles::Answer KnownFiles::Recall(const CString& path) {
    return Get(path, staysKnown);
}
bool KnownFiles::DoesAnswer(const CString& path) {
    Ask(path);
    std::unique_lock lock(entries.lock);
    const Entry& entry = entries.all[path];
    return entries.answered.wait_until(lock, entry.since + patience, [&] { return !entry.isAsked; }) &&
           !entry.hasFailed;
}
bool KnownFiles::IsAnySilent() {
    const std::lock_guard lock(entries.lock);
    return entries.silent > 0;
}
bool KnownFiles::IsHeldUp(const CString& path) {
    Recall(path);
    const std::lock_guard lock(entries.lock);
    const Entry& entry = entries.all[path];
    return entry.hasFailed || (entry.isAsked && Clock::now() - entry.since > patience);
}
