#include "engine/mining/LateFiles.h"

#include "engine/foundation/RefEvent.h"
#include "engine/mining/Mine.h"
#include "platform/common/KnownFiles.h"

#include <chrono>
#include <map>
#include <mutex>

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
    void Forget() const { mine->RevokeFormatRequest(request); }
};

Question Ask(CMine& mine, const CString& path) {
    const MineCallback signal = [](int, const CMineRequestTarget&, HRESULT, void* context, CMineFeedback*) {
        Receive<CRefEvent>(context)->SetEvent();
    };
    Question question{&mine, new CRefEvent(true)};
    mine.RequestFormats({CFormatRequestTarget(path), signal, GiveTo(question.answered)}, question.request);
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
        return false;
    }
    const Question question = Ask(mine, path);
    if (!WaitFor(question, path, Clock::now() + std::chrono::milliseconds(milliseconds))) {
        AddLate(path, question);
        return false;
    }
    const Kernel::CPtr<CMediaFileStreamsInfo> found = mine.FetchFormats(question.request);
    if (found) {
        streams = found;
    }
    return found != nullptr;
}

void LateFiles::AskForAll(CMine& mine, const std::set<CString>& paths, int milliseconds) {
    std::map<CString, Question> questions;
    for (const CString& path : paths) {
        if (!IsAsked(path)) {
            questions.emplace(path, Ask(mine, path));
        }
    }
    const auto patience = std::chrono::milliseconds(milliseconds);
    auto end = Clock::now() + patience;
    for (const auto& [path, question] : questions) {
        const bool isWaitedFor = !question.IsAnswered();
        if (WaitFor(question, path, end)) {
            question.Forget(); // it is known now
            end = isWaitedFor ? Clock::now() + patience : end;
        } else {
            AddLate(path, question);
        }
    }
}

bool LateFiles::IsLate(const CString& path) {
    return IsAsked(path) || KnownFiles::Recall(path).state == KnownFiles::Silent;
}

std::set<CString> LateFiles::TakeAnswered() {
    std::set<CString> paths;
    const std::lock_guard lock(late.lock);
    std::erase_if(late.questions, [&](const auto& entry) {
        const auto& [path, question] = entry;
        if (!question.IsAnswered()) {
            return false;
        }
        question.Forget();
        paths.insert(path);
        return true;
    });
    return paths;
}

} // namespace OrvanAV
