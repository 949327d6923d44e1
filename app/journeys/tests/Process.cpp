#include "app/journeys/tests/Process.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>

namespace {

std::vector<char*> Pointers(const Process::Words& words) {
    std::vector<char*> pointers;
    for (const std::string& word : words) {
        pointers.push_back(const_cast<char*>(word.c_str()));
    }
    pointers.push_back(nullptr);
    return pointers;
}

Process::Words ChangedEnvironment(const Process::Words& changes) {
    Process::Words all;
    for (char** variable = environ; *variable; ++variable) {
        all.emplace_back(*variable);
    }
    for (const std::string& change : changes) {
        const std::size_t equals = change.find('=');
        std::erase_if(all, [&](const std::string& old) { return old.starts_with(change.substr(0, equals) + '='); });
        if (equals != change.npos) {
            all.push_back(change);
        }
    }
    return all;
}

} // namespace

Process::Process(const Words& command, const Words& environment, Complaints complaints) {
    const Words variables = ChangedEnvironment(environment);
    const std::vector<char*> arguments = Pointers(command), variablePointers = Pointers(variables);
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0 || (m_id = fork()) < 0) {
        throw std::runtime_error("cannot start " + command.front());
    }
    if (m_id == 0) {
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        dup2(ends[1], STDOUT_FILENO);
        if (complaints == Hidden) {
            dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);
        }
        execvpe(arguments.front(), arguments.data(), variablePointers.data());
        _exit(127);
    }
    close(ends[1]);
    m_output = ends[0];
}

Process::~Process() {
    if (!GetExitCode()) {
        kill(m_id, SIGTERM);
    }
    for (int waited = 0; !GetExitCode() && waited < 1000; ++waited) {
        usleep(5000);
    }
    Kill();
    close(m_output);
}

std::string Process::ReadLine() {
    std::string line;
    for (char letter; read(m_output, &letter, 1) == 1 && letter != '\n';) {
        line += letter;
    }
    return line;
}

std::string Process::ReadAll() {
    std::string text;
    char buffer[4096];
    for (ssize_t size; (size = read(m_output, buffer, sizeof buffer)) > 0;) {
        text.append(buffer, static_cast<std::size_t>(size));
    }
    return text;
}

std::optional<int> Process::GetExitCode() {
    if (int status = 0; !m_exitCode && waitpid(m_id, &status, WNOHANG) == m_id) {
        m_exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
    }
    return m_exitCode;
}

void Process::Terminate() const {
    kill(m_id, SIGTERM);
}

void Process::Kill() {
    if (!GetExitCode()) {
        kill(m_id, SIGKILL);
        waitpid(m_id, nullptr, 0);
        m_exitCode = -SIGKILL;
    }
}
