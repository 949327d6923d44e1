#include "platform/common/KnownFiles.h"

#include "platform/base/Path.h"
#include "platform/common/FileName.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <ranges>
#include <set>
#include <thread>
#include <vector>

#include <cerrno>
#include <mntent.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

constexpr auto Patience = 900ms;             // most drives answer in a thousandth of that
constexpr auto PatienceOfWindow = 20ms;      // that has an answer, if an old one, or needs none
constexpr auto PatienceWithWavering = 100ms; // enough for one that answers, also while it is busy
constexpr auto StaysKnown = 1s;
constexpr auto StaysSlow = 200ms;   // much shorter than that, or nobody would ever ask for the others on the drive
constexpr auto StaysSilent = 30s;   // a question may be lost for good, when its drive came back in another way
constexpr auto StaysWavering = 30s; // a loose cable or a weak network seldom fails only once
constexpr auto UntilNext = 100ms;   // a thread waits for another question

using FileIdentity = std::pair<dev_t, ino_t>; // the second is 0 where nothing is

struct Entry {
    KnownFiles::Answer answer; // the last one that came
    FileIdentity identity;
    Clock::time_point since; // it was asked
    CString drive;
    int question = 0; // its number
    bool isAsked = false;
};
struct Question {
    CString path, drive;
    Entry* entry;
    int number;
};

struct Entries {
    std::mutex lock; // guards what follows
    std::condition_variable answered;
    std::map<CString, Entry> all;
    std::map<CString, Clock::time_point> silent;   // drives: since when somebody waits for them in vain
    std::map<CString, Clock::time_point> slow;     // drives: until when windows do not wait for them
    std::map<CString, Clock::time_point> wavering; // drives that were silent: until when windows hardly wait for them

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
    if (error == 0 && CFile::GetStatus(path, answer.status)) {
        identity = {found.st_dev, found.st_ino};
        answer.state = S_ISDIR(found.st_mode) ? KnownFiles::Missing : KnownFiles::There;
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
            if (entries.silent.erase(question.drive) > 0) {
                entries.wavering[question.drive] = Clock::now() + StaysWavering;
            }
            if (entry.question == question.number) {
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

// The lock is held. False when the drive is known to be silent.
bool BeginQuestion(const CString& path, Entry& entry) {
    const auto now = Clock::now();
    if (entry.isAsked && now - entry.since < StaysSilent) {
        return true;
    }
    entry.drive = entry.drive.IsEmpty() || !entries.silent.empty() ? GetDrive(path) : entry.drive;
    if (const auto silent = entries.silent.find(entry.drive);
        silent != entries.silent.end() && now - silent->second < StaysSilent) {
        return false;
    }
    entry.isAsked = true;
    entry.since = now;
    entries.questions.push_back({path, entry.drive, &entry, ++entry.question});
    if (entries.questions.size() > entries.waiting) {
        std::thread(AnswerQuestions).detach();
    } else {
        entries.asked.notify_one();
    }
    return true;
}

// The lock is held.
bool IsAmong(const std::map<CString, Clock::time_point>& drives, const CString& path, Entry& entry) {
    if (!drives.empty() && entry.drive.IsEmpty()) {
        entry.drive = GetDrive(path);
    }
    const auto drive = drives.find(entry.drive);
    return drive != drives.end() && Clock::now() < drive->second;
}
// Where a drive is busy, a window that wants to know of hundreds of files must not wait for each.
bool WaitAsWindow(std::unique_lock<std::mutex>& lock, const CString& path, Entry& entry) {
    const auto longest = IsAmong(entries.wavering, path, entry) ? PatienceWithWavering : PatienceOfWindow;
    const auto isAnswered = [&] { return !entry.isAsked; };
    const auto now = Clock::now(), end = entry.since + Patience;
    const bool hasCome = entries.answered.wait_until(lock, std::min(end, now + longest), isAnswered);
    if (!hasCome && now < end) { // else it is silent
        entries.slow[entry.drive] = Clock::now() + StaysSlow;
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
    mayBeOld = mayBeOld && entry.answer.state != KnownFiles::Silent;
    KnownFiles::Answer silent = entry.answer;
    silent.state = KnownFiles::Silent;
    const bool isBrief = mayBeOld || (IsThreadOfWindows() && IsAmong(entries.wavering, path, entry));
    if (isBrief && IsAmong(entries.slow, path, entry)) {
        return mayBeOld ? entry.answer : silent;
    }
    if (BeginQuestion(path, entry)) {
        const auto end = entry.since + Patience;
        const auto isAnswered = [&] { return !entry.isAsked; };
        if (isBrief ? WaitAsWindow(lock, path, entry) : entries.answered.wait_until(lock, end, isAnswered)) {
            return entry.answer;
        }
        if (isBrief && Clock::now() < end) {
            return mayBeOld ? entry.answer : silent;
        }
        Clock::time_point& since = entries.silent[entry.drive];
        since = std::max(since, entry.since);
    }
    return silent;
}

} // namespace

KnownFiles::Answer KnownFiles::Ask(const CString& path) {
    return Get(path, false);
}
std::optional<KnownFiles::Answer> KnownFiles::Glance(const CString& path) {
    std::unique_lock lock(entries.lock);
    Entry& entry = entries.all[path];
    return !IsAmong(entries.slow, path, entry) && BeginQuestion(path, entry) && WaitAsWindow(lock, path, entry)
               ? std::optional(entry.answer)
               : std::nullopt;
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
        for (const CString& drive : entries.silent | std::views::keys) { // it may have been taken away since
            drives.insert(drive);
        }
    }
    return std::ranges::any_of(drives, IsSilent);
}
