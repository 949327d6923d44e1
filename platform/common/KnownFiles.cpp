#include "platform/common/KnownFiles.h"

#include "platform/base/Path.h"
#include "platform/common/FileName.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <utility>
#include <vector>

#include <cerrno>
#include <mntent.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

constexpr auto Patience = 900ms;             // most drives answer in a thousandth of that
constexpr auto PatienceWithBusy = 5s;        // that give data meanwhile, or other answers
constexpr auto PatienceOfWindow = 5ms;       // that has an answer, if an old one, or needs none
constexpr auto PatienceWithWavering = 100ms; // enough for one that answers, also while it is busy
constexpr auto StaysKnown = 1s;
constexpr auto StaysSlow = 200ms;
constexpr auto StaysSilent = 30s;   // a question may be lost for good, when its drive came back in another way
constexpr auto StaysWavering = 30s; // a loose cable or a weak network seldom fails only once
constexpr auto UntilNext = 100ms;   // a thread waits for another question
constexpr int MostAtOnce = 32;      // questions to a drive, where nobody waits for each

using FileIdentity = std::pair<dev_t, ino_t>; // the second is 0 where nothing is

struct Drive {
    Clock::time_point silentSince; // somebody waits for it in vain; 0: it answers
    Clock::time_point slowUntil;   // windows do not wait for it
    Clock::time_point waverUntil;  // was silent lately: windows wait only shortly for it
    Clock::time_point lastSign;    // an answer, or data
    int open = 0;                  // questions that it has not answered yet

    bool IsSilent() const { return silentSince != Clock::time_point(); }
    bool IsSlow() const { return Clock::now() < slowUntil; }
    bool IsWavering() const { return Clock::now() < waverUntil; }
    void GiveSign() {
        lastSign = Clock::now();
        waverUntil = IsSilent() ? lastSign + StaysWavering : waverUntil;
        silentSince = {};
    }
};
struct Entry {
    KnownFiles::Answer answer; // the last one that came
    FileIdentity identity;
    Clock::time_point since; // it was asked
    Clock::time_point lastData;
    Drive* drive = nullptr; // once it matters
    int question = 0;       // its number
    bool isAsked = false;
};
struct Question {
    CString path;
    Drive* drive;
    Entry* entry;
    int number;
};

struct Entries {
    std::mutex lock; // guards what follows
    std::condition_variable answered;
    std::map<CString, Entry> all;
    std::map<CString, Drive> drives;

    std::condition_variable asked;
    std::deque<Question> questions; // not more than there are threads that wait for them
    std::size_t waiting = 0;
};
// Never destroyed: who asks a silent drive may hang beyond main().
auto& entries = *new Entries;

// Networks, and what is plugged in. From other disks links may lead to these, and must not take all of a disk along.
bool IsApart(const mntent& mount) {
    const auto begins = [](std::string_view text, std::initializer_list<std::string_view> starts) {
        return std::ranges::any_of(starts, [=](std::string_view start) { return text.starts_with(start); });
    };
    return begins(mount.mnt_type, {"nfs", "cifs", "smb", "fuse", "9p", "ceph"}) ||
           begins(mount.mnt_dir, {"/media/", "/run/media/", "/mnt/"});
}

std::vector<std::string> ListDrivesApart() {
    std::vector<std::string> folders;
    const std::unique_ptr<FILE, int (*)(FILE*)> mounts(setmntent("/proc/self/mounts", "r"), endmntent);
    mntent mount{};
    for (char text[8'192]; mounts && getmntent_r(mounts.get(), &mount, text, sizeof text);) {
        if (IsApart(mount)) {
            folders.emplace_back(mount.mnt_dir);
        }
    }
    return folders;
}

// Without a look at it. Where that does not tell, the folder stands for the drive.
CString GetDrive(const CString& path) {
    const std::string native = ToNative(FullPath(path));
    std::string drive;
    for (const std::string& folder : ListDrivesApart()) {
        const bool holdsIt =
            native.starts_with(folder) && (native.size() == folder.size() || native[folder.size()] == '/');
        if (holdsIt && folder.size() > drive.size()) {
            drive = folder;
        }
    }
    return drive.empty() ? OCFileName::GetPath(FullPath(path)) : FromNative(drive);
}

KnownFiles::Answer AskDrive(const CString& path, FileIdentity& identity) {
    KnownFiles::Answer answer;
    struct stat found {};
    const int error = stat(ToNative(path).c_str(), &found) == 0 ? 0 : errno;
    if (error == 0) {
        const bool isFolder = S_ISDIR(found.st_mode);
        identity = {found.st_dev, found.st_ino};
        answer.state = isFolder ? KnownFiles::Missing : KnownFiles::There;
        answer.status.m_size = static_cast<ULONGLONG>(found.st_size);
        answer.status.m_attribute = isFolder ? CFileStatus::directory : CFileStatus::normal;
        answer.status.m_mtime = CTime::FileTimeOf(found.st_mtim.tv_sec, found.st_mtim.tv_nsec);
    } else if (CFileException::CauseOf(error) != CFileException::hardIO) {
        answer.state = KnownFiles::Missing;
    }
    return answer;
}

// On a thread that is lost only when a drive does not answer: a film asks for hundreds of files in a moment.
void AnswerQuestions() {
    std::unique_lock lock(entries.lock);
    do {
        while (!entries.questions.empty()) {
            const Question question = entries.questions.front();
            Entry& entry = *question.entry;
            entries.questions.pop_front();
            lock.unlock();
            FileIdentity identity;
            const KnownFiles::Answer answer = AskDrive(question.path, identity);
            lock.lock();
            question.drive->GiveSign();
            if (entry.question == question.number) {
                --question.drive->open;
                entry.isAsked = false;
                entry.answer.state = answer.state;
                if (answer.state != KnownFiles::Silent) {
                    entry.answer = answer;
                    entry.identity = identity;
                }
                entries.answered.notify_all();
            }
        }
        ++entries.waiting;
        entries.asked.wait_for(lock, UntilNext, [] { return !entries.questions.empty(); });
        --entries.waiting;
    } while (!entries.questions.empty());
}

// --- The lock is held ------------------------------------------------------------------------------------------------
bool IsAnyKnownSilent() {
    return std::ranges::any_of(entries.drives, [](const auto& drive) { return drive.second.IsSilent(); });
}

Drive& FindDrive(const CString& path, Entry& entry) {
    if (!entry.drive || (!entry.isAsked && IsAnyKnownSilent())) { // it may be another one by now
        entry.drive = &entries.drives[GetDrive(path)];
    }
    return *entry.drive;
}

// False when the drive is known to be silent.
bool BeginQuestion(const CString& path, Entry& entry) {
    const auto now = Clock::now();
    if (entry.isAsked && now - entry.since < StaysSilent) {
        return true;
    }
    if (std::exchange(entry.isAsked, false)) { // that one was lost
        --entry.drive->open;
    }
    Drive& drive = FindDrive(path, entry);
    if (drive.IsSilent() && now - drive.silentSince < StaysSilent) {
        return false;
    }
    ++drive.open;
    entry.isAsked = true;
    entry.since = now;
    entries.questions.push_back({path, &drive, &entry, ++entry.question});
    if (entries.questions.size() > entries.waiting) {
        std::thread(AnswerQuestions).detach();
    } else {
        entries.asked.notify_one();
    }
    return true;
}

// Until when an answer may still come.
Clock::time_point GetEnd(const Entry& entry) {
    return std::max(entry.since, std::min(entry.drive->lastSign, entry.since + PatienceWithBusy)) + Patience;
}
bool WaitForAnswer(std::unique_lock<std::mutex>& lock, const Entry& entry) {
    while (entry.isAsked && Clock::now() < GetEnd(entry)) {
        entries.answered.wait_until(lock, GetEnd(entry));
    }
    if (entry.isAsked) {
        entry.drive->silentSince = std::max(entry.drive->silentSince, entry.since);
    }
    return !entry.isAsked;
}
// Where a drive is busy, a window that wants to know of hundreds of files must not wait for each.
bool WaitAsWindow(std::unique_lock<std::mutex>& lock, const Entry& entry) {
    const auto end = Clock::now() + (entry.drive->IsWavering() ? PatienceWithWavering : PatienceOfWindow);
    if (end > GetEnd(entry)) {
        return WaitForAnswer(lock, entry);
    }
    const bool hasCome = entries.answered.wait_until(lock, end, [&] { return !entry.isAsked; });
    if (!hasCome) {
        entry.drive->slowUntil = Clock::now() + StaysSlow;
    }
    return hasCome;
}

bool IsThreadOfWindows() {
    return gettid() == getpid(); // the first of the process
}

KnownFiles::Answer Get(const CString& path, bool mayBeOld) {
    std::unique_lock lock(entries.lock);
    Entry& entry = entries.all[path];
    if (mayBeOld && !entry.isAsked && Clock::now() - entry.since < StaysKnown) {
        return entry.answer;
    }
    const Drive& drive = FindDrive(path, entry);
    mayBeOld = mayBeOld && entry.answer.state != KnownFiles::Silent;
    const bool isBrief = mayBeOld || (IsThreadOfWindows() && drive.IsWavering());
    const bool isWaitedFor = !isBrief || !drive.IsSlow();
    if ((isWaitedFor || drive.open < MostAtOnce) && BeginQuestion(path, entry) && isWaitedFor &&
        (isBrief ? WaitAsWindow(lock, entry) : WaitForAnswer(lock, entry))) {
        return entry.answer;
    }
    KnownFiles::Answer answer = entry.answer;
    answer.state = mayBeOld && !drive.IsSilent() ? answer.state : KnownFiles::Silent;
    return answer;
}

} // namespace

KnownFiles::Answer KnownFiles::Ask(const CString& path) {
    return Get(path, false);
}
std::optional<KnownFiles::Answer> KnownFiles::Glance(const CString& path) {
    std::unique_lock lock(entries.lock);
    Entry& entry = entries.all[path];
    const bool isKnown = !FindDrive(path, entry).IsSlow() && BeginQuestion(path, entry) && WaitAsWindow(lock, entry);
    return isKnown ? std::optional(entry.answer) : std::nullopt;
}
KnownFiles::Answer KnownFiles::Recall(const CString& path) {
    return Get(path, true);
}
bool KnownFiles::AreSame(const CString& a, const CString& b) {
    Recall(a);
    Recall(b);
    const std::lock_guard lock(entries.lock);
    const FileIdentity& identity = entries.all[a].identity;
    return identity.second != 0 && identity == entries.all[b].identity;
}
bool KnownFiles::IsAnySilent() {
    std::set<CString> drives;
    for (const std::string& drive : ListDrivesApart()) {
        drives.insert(FromNative(drive));
    }
    {
        const std::lock_guard lock(entries.lock);
        for (const auto& [drive, known] : entries.drives) {
            if (known.IsSilent()) { // it may have been taken away since
                drives.insert(drive);
            }
        }
    }
    return std::ranges::any_of(drives, IsSilent);
}

void KnownFiles::AskForAll(const std::set<CString>& paths) {
    std::unique_lock lock(entries.lock);
    std::vector<Entry*> asked;
    std::size_t awaited = 0;
    const auto waitForNext = [&] { WaitForAnswer(lock, *asked[awaited++]); };
    for (const CString& path : paths) {
        if (Entry& entry = entries.all[path]; BeginQuestion(path, entry)) {
            asked.push_back(&entry);
        }
        if (asked.size() - awaited == MostAtOnce) {
            waitForNext();
        }
    }
    while (awaited < asked.size()) {
        waitForNext();
    }
    for (Entry* const entry : asked) { // of thousands, the first would be too old by now for who recalls them next
        entry->since = entry->isAsked ? entry->since : Clock::now();
    }
}

void KnownFiles::NoteData(const CString& path) {
    const std::lock_guard lock(entries.lock);
    Entry& entry = entries.all[path];
    entry.lastData = Clock::now();
    FindDrive(path, entry).GiveSign();
}
std::chrono::steady_clock::time_point KnownFiles::GetLastData(const CString& path) {
    const std::lock_guard lock(entries.lock);
    return entries.all[path].lastData;
}
