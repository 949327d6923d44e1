#include "engine/mining/LateFiles.h"

#include "engine/foundation/RefEvent.h"
#include "engine/mining/Mine.h"
#include "platform/common/KnownFiles.h"
#include "platform/media/ReadingOrder.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <mutex>
#include <ranges>
#include <vector>

namespace OrvanAV {

namespace {

using Clock = std::chrono::steady_clock;

// It stays open when nobody waits for its answer any longer.
struct Question {
    Kernel::CPtr<CMine> mine;
    Kernel::CPtr<CRefEvent> answered;
    int request = 0;

    bool IsAnswered(DWORD milliseconds = 0) const {
        return WaitForSingleObject(*answered, milliseconds) == WAIT_OBJECT_0;
    }
    Kernel::CPtr<CMediaFileStreamsInfo> Fetch() const { return mine->FetchFormats(request); }
    void Forget() const { mine->RevokeFormatRequest(request); }
};

Question Ask(CMine& mine, const CFormatRequestTarget& file, ReadingOrder::Rank rank) {
    const MineCallback signal = [](int, const CMineRequestTarget&, HRESULT, void* context, CMineFeedback*) {
        Receive<CRefEvent>(context)->SetEvent();
    };
    Question question{&mine, new CRefEvent(true)};
    mine.RequestFormats({.target = file, .callback = signal, .context = GiveTo(question.answered), .priority = rank},
                        question.request);
    return question;
}

struct Late {
    std::mutex lock; // guards the questions
    std::map<CString, Question> questions;
};
// Never destroyed: a mine may live as long as the process.
auto& late = *new Late;

bool IsAsked(const CString& path) {
    const std::lock_guard lock(late.lock);
    const auto found = late.questions.find(path);
    return found != late.questions.end() && !found->second.IsAnswered();
}

void AddLate(const CString& path, const Question& question) {
    const std::lock_guard lock(late.lock);
    if (!late.questions.try_emplace(path, question).second) {
        question.Forget(); // another thread has waited as well
    }
}

// Only as long as the drive answers: it may fall silent in between.
bool WaitFor(const Question& question, const CString& path, Clock::time_point end) {
    constexpr DWORD BetweenLooks = 200; // milliseconds
    bool isAnswered = question.IsAnswered();
    while (!isAnswered && Clock::now() < end && !KnownFiles::IsSilent(path)) {
        isAnswered = question.IsAnswered(BetweenLooks);
    }
    return isAnswered;
}

} // namespace

bool LateFiles::GetFormats(CMine& mine, const CString& path, int milliseconds,
                           Kernel::CPtr<CMediaFileStreamsInfo>& streams) {
    if (IsAsked(path)) {
        Ask(mine, CFormatRequestTarget(path), ReadingOrder::Usual).Forget(); // it is wanted now, and so comes first
        return false;
    }
    const Question question = Ask(mine, CFormatRequestTarget(path), ReadingOrder::Film);
    if (!WaitFor(question, path, Clock::now() + std::chrono::milliseconds(milliseconds))) {
        AddLate(path, question);
        return false;
    }
    const Kernel::CPtr<CMediaFileStreamsInfo> found = question.Fetch();
    if (found) {
        streams = found;
    }
    return found != nullptr;
}

LateFiles::Answers LateFiles::AskForAll(CMine& mine, const std::set<CString>& paths, int milliseconds) {
    KnownFiles::AskForAll(paths);
    std::map<CString, Question> questions;
    for (const CString& path : paths) {
        if (!IsAsked(path)) {
            const auto [state, file] = KnownFiles::Recall(path);
            const CFormatRequestTarget target = state == KnownFiles::Silent
                                                    ? CFormatRequestTarget(path)
                                                    : CFormatRequestTarget(path, FileVersion(file));
            questions.emplace(path, Ask(mine, target, ReadingOrder::NotInSight));
        }
    }
    const auto end = Clock::now() + std::chrono::milliseconds(milliseconds);
    Answers answers;
    for (const auto& [path, question] : questions) {
        if (WaitFor(question, path, end)) {
            answers[path] = question.Fetch();
        } else {
            AddLate(path, question);
        }
    }
    return answers;
}

bool LateFiles::IsLate(const CString& path) {
    return IsAsked(path) || KnownFiles::Recall(path).state == KnownFiles::Silent;
}

bool LateFiles::IsBeingRead(const CString& path) {
    return IsAsked(path) && KnownFiles::Recall(path).state == KnownFiles::There;
}

bool LateFiles::IsAnyBeingRead() {
    std::vector<CString> asked;
    {
        const std::lock_guard lock(late.lock);
        std::ranges::copy(late.questions | std::views::keys, std::back_inserter(asked));
    }
    return std::ranges::any_of(asked, IsBeingRead);
}

LateFiles::Answers LateFiles::TakeAnswered() {
    Answers answers;
    const std::lock_guard lock(late.lock);
    std::erase_if(late.questions, [&](const auto& entry) {
        const auto& [path, question] = entry;
        const bool isAnswered = question.IsAnswered();
        if (isAnswered) {
            answers[path] = question.Fetch();
        }
        return isAnswered;
    });
    return answers;
}

} // namespace OrvanAV
