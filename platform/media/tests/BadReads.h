#pragma once

// A bad place on a disk: while this lives, reading one file between these bytes fails. Or a slow disk: other threads
// than the test's get nothing from there meanwhile. For one source of a test program.

#include "platform/base/Path.h"

#include <atomic>
#include <cerrno>
#include <fcntl.h>
#include <mutex>
#include <set>
#include <shared_mutex>
#include <string>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>

class BadReads {
public:
    enum Kind { Fail, HoldUpOthers };
    BadReads(const CString& path, std::uintmax_t from, std::uintmax_t to, Kind kind = Fail)
        : m_path(ToNative(path)), m_from(static_cast<off_t>(from)), m_to(static_cast<off_t>(to)), m_kind(kind) {
        current = this;
    }
    ~BadReads() {
        current = nullptr;
        const std::unique_lock untilNobodyLooksAtIt(lock);
    }
    BadReads(const BadReads&) = delete;
    BadReads& operator=(const BadReads&) = delete;

    static bool Meet(int file, std::size_t size) {
        const std::shared_lock looks(lock);
        const BadReads* const bad = current;
        char name[4096];
        const ssize_t length = bad ? readlink(("/proc/self/fd/" + std::to_string(file)).c_str(), name, sizeof name) : 0;
        const off_t place = length > 0 && bad->m_path == std::string_view(name, static_cast<std::size_t>(length))
                                ? lseek(file, 0, SEEK_CUR)
                                : -1;
        const bool isMet = place >= 0 && place < bad->m_to && place + static_cast<off_t>(size) > bad->m_from;
        if (!isMet || bad->m_kind == Fail) {
            return isMet;
        }
        const bool isOther = bad->m_thread != std::this_thread::get_id();
        while (isOther && current == bad) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return false;
    }

private:
    static inline std::atomic<const BadReads*> current = nullptr;
    static inline std::shared_mutex lock; // shared by who looks at it
    const std::string m_path;
    const off_t m_from, m_to;
    const Kind m_kind;
    const std::thread::id m_thread = std::this_thread::get_id();
};

// While this lives, all disks are like shares that GNOME has opened: what was read can't be written any more, and no
// file gets room within itself.
class ReadOnlyOnceRead {
public:
    ReadOnlyOnceRead() { current = this; }
    ~ReadOnlyOnceRead() { current = nullptr; }
    ReadOnlyOnceRead(const ReadOnlyOnceRead&) = delete;

    static bool IsOn() { return current != nullptr; }
    static void Read(int file) {
        Visit(file, [](auto& files, ino_t number) { return files.insert(number).second; });
    }
    static bool Refuses(int file) {
        return Visit(file, [](auto& files, ino_t number) { return files.contains(number); });
    }

private:
    static bool Visit(int file, bool (*visit)(std::set<ino_t>& files, ino_t number)) {
        struct stat status {};
        ReadOnlyOnceRead* const share = current;
        if (!share || fstat(file, &status) != 0 || !S_ISREG(status.st_mode)) {
            return false;
        }
        const std::lock_guard lock(share->m_lock);
        return visit(share->m_files, status.st_ino);
    }

    static inline std::atomic<ReadOnlyOnceRead*> current = nullptr;
    std::mutex m_lock;
    std::set<ino_t> m_files;
};

// In the place of the system's own, for all libraries of the program.
extern "C" ssize_t read(int file, void* buffer, std::size_t size) {
    if (BadReads::Meet(file, size)) {
        errno = EIO;
        return -1;
    }
    ReadOnlyOnceRead::Read(file);
    return syscall(SYS_read, file, buffer, size);
}
extern "C" ssize_t write(int file, const void* buffer, std::size_t size) {
    if (ReadOnlyOnceRead::Refuses(file)) {
        errno = EIO;
        return -1;
    }
    return syscall(SYS_write, file, buffer, size);
}
extern "C" int fallocate(int file, int mode, off_t start, off_t size) {
    if (ReadOnlyOnceRead::IsOn()) {
        errno = EOPNOTSUPP;
        return -1;
    }
    return static_cast<int>(syscall(SYS_fallocate, file, mode, start, size));
}
