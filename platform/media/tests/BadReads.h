#pragma once

// A bad place on a disk: while this lives, reading one file between these bytes fails. Or a slow disk: other threads
// than the test's get nothing from there meanwhile. For one source of a test program.

#include "platform/base/Path.h"

#include <atomic>
#include <cerrno>
#include <string>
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
    ~BadReads() { current = nullptr; }
    BadReads(const BadReads&) = delete;
    BadReads& operator=(const BadReads&) = delete;

    static bool Meet(int file, std::size_t size) {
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
    const std::string m_path;
    const off_t m_from, m_to;
    const Kind m_kind;
    const std::thread::id m_thread = std::this_thread::get_id();
};

// In the place of the system's own, for all libraries of the program.
extern "C" ssize_t read(int file, void* buffer, std::size_t size) {
    if (BadReads::Meet(file, size)) {
        errno = EIO;
        return -1;
    }
    return syscall(SYS_read, file, buffer, size);
}
