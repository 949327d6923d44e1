#include "engine/mining/FilmFiles.h"

#include "engine/foundation/RefEvent.h"
#include "engine/foundation/RenderServices.h"
#include "engine/mining/Mine.h"
#include "platform/media/ReadingOrder.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <utility>

namespace OrvanAV {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

constexpr auto ToSee = 50ms; // whether a file that is known has changed; most answer in a thousandth of that
constexpr auto StaysKnown = 1s;

} // namespace

class FilmFiles::File : public CRefEvent { // signalled while there is an answer
public:
    File(CMine* mine, std::function<void()> onLateAnswer)
        : CRefEvent(true), m_mine(mine), m_onLateAnswer(std::move(onLateAnswer)) {}

    // How long it is since the file was asked.
    Clock::duration AskAgain(const CString& path) {
        const std::lock_guard lock(m_lock);
        if (!m_isAsked && (!m_streams || Clock::now() - m_since > StaysKnown)) {
            m_isAsked = true;
            m_since = Clock::now();
            ResetEvent();
            std::thread([self = Kernel::CPtr<File>(this), path] { // already the time of the file comes from its drive
                int id = 0;
                self->m_mine->RequestFormats({.target = CFormatRequestTarget(path),
                                              .callback = OnAnswer,
                                              .context = GiveTo(self),
                                              .priority = ReadingOrder::Film},
                                             id);
            })
                .detach();
        }
        return Clock::now() - m_since;
    }

    bool IsKnown() const {
        const std::lock_guard lock(m_lock);
        return m_isKnown;
    }
    bool IsUnreadable() const {
        const std::lock_guard lock(m_lock);
        return m_isUnreadable;
    }
    Kernel::CPtr<CMediaFileStreamsInfo> GetStreams() {
        const std::lock_guard lock(m_lock);
        m_isMissed = !m_isKnown;
        return m_streams;
    }
    void Forget() { // its film
        const std::lock_guard lock(m_lock);
        m_onLateAnswer = nullptr;
    }

private:
    static void OnAnswer(int id, const CMineRequestTarget&, HRESULT result, void* context, CMineFeedback*) {
        const Kernel::CPtr<File> self = Receive<File>(context);
        const Kernel::CPtr<CMediaFileStreamsInfo> streams = self->m_mine->FetchFormats(id);
        const std::lock_guard lock(self->m_lock);
        self->m_streams = streams;
        self->m_isUnreadable = result == MineResult_Unreadable;
        self->m_isKnown = true;
        self->m_isAsked = false;
        self->SetEvent();
        if (std::exchange(self->m_isMissed, false) && self->m_onLateAnswer) {
            self->m_onLateAnswer();
        }
    }

    const Kernel::CPtr<CMine> m_mine;
    mutable std::mutex m_lock; // guards what follows
    std::function<void()> m_onLateAnswer;
    Kernel::CPtr<CMediaFileStreamsInfo> m_streams; // null: it cannot be read
    Clock::time_point m_since;
    bool m_isUnreadable = false; // for its drive
    bool m_isKnown = false;
    bool m_isAsked = false;
    bool m_isMissed = false; // somebody could not wait
};

FilmFiles::FilmFiles(RenderServices& engine, HANDLE exit, HANDLE obsolete, std::function<void()> onLateAnswer)
    : m_engine(engine), m_exit(exit), m_obsolete(obsolete), m_onLateAnswer(std::move(onLateAnswer)) {}

FilmFiles::~FilmFiles() {
    for (const auto& [path, file] : m_files) {
        file->Forget();
    }
}

bool FilmFiles::Get(Kernel::CPtr<CMediaFileStreamsInfo>& streams, const CString& path) {
    if (m_forgets.exchange(false)) {
        for (const auto& [known, file] : m_files) {
            file->Forget();
        }
        m_files.clear();
    }
    Kernel::CPtr<File>& file = m_files[path];
    if (!file) {
        file = new File(m_engine.GetMine(), m_onLateAnswer);
    }
    const Clock::duration asked = file->AskAgain(path);
    const Clock::duration patience = file->IsKnown() ? ToSee : std::chrono::milliseconds(m_patience);
    const HANDLE events[] = {m_exit, m_obsolete, *file};
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(std::max(patience - asked, Clock::duration()));
    const bool isSilent = WaitForMultipleObjects(3, events, static_cast<DWORD>(left.count())) == WAIT_TIMEOUT;
    if (file->IsUnreadable() || (isSilent && !file->IsKnown())) {
        m_engine.OnUnreadableFile(path, MineResult_Unreadable);
    }
    streams = file->GetStreams();
    return streams != nullptr;
}

} // namespace OrvanAV
