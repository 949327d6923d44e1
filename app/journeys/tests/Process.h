#pragma once

// Another program, which ends with this object, and with the test's process however that ends.

#include <optional>
#include <string>
#include <sys/types.h>
#include <vector>

class Process {
public:
    using Words = std::vector<std::string>;

    // The environment is the test's own, with these "NAME=value" changed; a name alone is taken out.
    enum Complaints { Shown, Hidden };
    Process(const Words& command, const Words& environment, Complaints complaints = Shown);
    ~Process();
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    std::string ReadLine(); // of its output; waits for it. Empty at the end
    std::string ReadAll();
    std::optional<int> GetExitCode(); // none while it runs; minus the signal that ended it
    void Terminate() const;           // as a desktop does whose session ends
    void Kill();                      // without a chance to tidy up

private:
    pid_t m_id = -1;
    int m_output = -1;
    std::optional<int> m_exitCode;
};
