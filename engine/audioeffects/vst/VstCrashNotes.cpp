#include "engine/audioeffects/vst/VstCrashNotes.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

namespace OrvanAV::VstCrashNotes {

namespace {

// Memory that is a file: what was written stays, however the process ends.
constexpr std::size_t NoteSize = 256, NoteCount = 64;
using Note = char[NoteSize];

std::atomic<Note*> notes;
std::atomic<bool> isTaken[NoteCount];

// Each thread that calls plug-ins has a note of its own.
struct OwnNote {
    OwnNote() {
        while (number < NoteCount && isTaken[number].exchange(true)) {
            ++number;
        }
    }
    ~OwnNote() {
        if (number < NoteCount) {
            isTaken[number] = false;
        }
    }
    std::size_t number = 0;
};

char* TakeNote() {
    Note* const all = notes;
    if (!all) {
        return nullptr;
    }
    thread_local const OwnNote own;
    return own.number < NoteCount && !*all[own.number] ? all[own.number] : nullptr;
}

} // namespace

std::vector<std::string> Open(const std::string& path) {
    std::vector<std::string> left;
    const int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0) {
        return left;
    }
    // Writing into a hole of the file would end the program when the disk is full.
    void* const memory = posix_fallocate(file, 0, NoteSize * NoteCount) == 0
                             ? mmap(nullptr, NoteSize * NoteCount, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0)
                             : MAP_FAILED;
    close(file);
    if (memory == MAP_FAILED) {
        return left;
    }
    auto* const all = static_cast<Note*>(memory);
    for (std::size_t i = 0; i < NoteCount; ++i) {
        if (*all[i]) {
            left.emplace_back(all[i], strnlen(all[i], NoteSize));
            std::memset(all[i], 0, NoteSize);
        }
    }
    notes = all; // an older one stays mapped: a thread may be writing there
    return left;
}

Calling::Calling(const std::string& name) : m_note(TakeNote()) {
    if (m_note) {
        const std::size_t length = std::min(name.size(), NoteSize - 1);
        std::memcpy(m_note, name.data(), length);
        m_note[length] = 0;
    }
}

Calling::~Calling() {
    if (m_note) {
        *m_note = 0;
    }
}

} // namespace OrvanAV::VstCrashNotes
