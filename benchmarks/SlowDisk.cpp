// Files in a folder named "slow-disk" come with 80 MB a second, as from the disks and cards that people have. For a
// program that links it, and for others by LD_PRELOAD.

#include <chrono>
#include <mutex>
#include <string>
#include <string_view>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;

constexpr double BytesPerSecond = 80e6;
std::mutex diskLock; // guards what follows
Clock::time_point isFree;
std::int64_t bytesRead = 0;

bool IsOnSlowDisk(int file) {
    char path[4096];
    const ssize_t length = readlink(("/proc/self/fd/" + std::to_string(file)).c_str(), path, sizeof path);
    return length > 0 &&
           std::string_view(path, static_cast<std::size_t>(length)).find("/slow-disk/") != std::string_view::npos;
}

void WaitForDisk(ssize_t bytes) {
    const std::chrono::duration<double> needed(static_cast<double>(bytes) / BytesPerSecond);
    std::unique_lock lock(diskLock);
    isFree = std::max(isFree, Clock::now()) + std::chrono::duration_cast<Clock::duration>(needed);
    const Clock::time_point end = isFree;
    bytesRead += bytes;
    lock.unlock();
    std::this_thread::sleep_until(end);
}

} // namespace

std::int64_t CountBytesFromSlowDisk() {
    const std::lock_guard lock(diskLock);
    return bytesRead;
}

extern "C" ssize_t read(int file, void* buffer, std::size_t size) {
    const ssize_t bytes = syscall(SYS_read, file, buffer, size);
    if (bytes > 0 && IsOnSlowDisk(file)) {
        WaitForDisk(bytes);
    }
    return bytes;
}
