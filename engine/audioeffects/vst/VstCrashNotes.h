#pragma once

// Which plug-ins are being called at this moment, written where it outlives the program. When one of them ends it, the
// next start finds the name here and leaves that plug-in alone.

#include <string>
#include <vector>

namespace OrvanAV::VstCrashNotes {

// Begins to keep the notes in a file. Answers the names that the last program left there.
std::vector<std::string> Open(const std::string& path);

// Around each call; the name is not copied when there are no notes. Any thread.
class Calling {
public:
    explicit Calling(const std::string& name);
    ~Calling();
    Calling(const Calling&) = delete;
    Calling& operator=(const Calling&) = delete;

private:
    char* const m_note; // null: nobody keeps notes, or this thread is within a call already
};

} // namespace OrvanAV::VstCrashNotes
