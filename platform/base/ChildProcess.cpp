#include "platform/base/ChildProcess.h"

#include "platform/base/Path.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

extern "C" { // the header does not say so itself
#include <sys/pidfd.h>
}

namespace {

void CloseEnd(int& file) {
    if (file >= 0) {
        close(std::exchange(file, -1));
    }
}

struct Pipe {
    Pipe() { isOpen = pipe2(ends, O_CLOEXEC) == 0; }
    ~Pipe() {
        CloseEnd(ends[0]);
        CloseEnd(ends[1]);
    }
    int ends[2] = {-1, -1};
    bool isOpen;
};

// Our own, but with messages in one language: some of them are read.
std::vector<std::string> MakeEnvironment() {
    std::vector<std::string> variables;
    for (char** variable = environ; *variable; ++variable) {
        if (!std::string_view(*variable).starts_with("LC_") && !std::string_view(*variable).starts_with("LANG")) {
            variables.emplace_back(*variable);
        }
    }
    variables.emplace_back("LC_ALL=C.UTF-8");
    return variables;
}

std::vector<char*> AsArray(std::vector<std::string>& texts) {
    std::vector<char*> array;
    for (std::string& text : texts) {
        array.push_back(text.data());
    }
    array.push_back(nullptr);
    return array;
}

int Spawn(const ChildCommand& command, int says, int data) {
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    const std::string folder = ToNative(command.folder), input = ToNative(command.input),
                      output = ToNative(command.output);
    posix_spawn_file_actions_addopen(&files, 0, input.empty() ? "/dev/null" : input.c_str(), O_RDONLY, 0);
    if (!output.empty()) {
        posix_spawn_file_actions_addopen(&files, 1, output.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0666);
    } else {
        posix_spawn_file_actions_adddup2(&files, data >= 0 ? data : says, 1);
    }
    posix_spawn_file_actions_adddup2(&files, says, 2);
    posix_spawn_file_actions_addclosefrom_np(&files, 3);
    if (!folder.empty()) {
        posix_spawn_file_actions_addchdir_np(&files, folder.c_str());
    }

    // A group of its own, so that its children end with it; and the usual answer to a broken pipe.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t usual, none;
    sigemptyset(&usual);
    sigaddset(&usual, SIGPIPE);
    sigemptyset(&none);
    posix_spawnattr_setsigdefault(&attributes, &usual);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setpgroup(&attributes, 0);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK);

    std::vector<std::string> arguments = command.arguments, environment = MakeEnvironment();
    arguments.insert(arguments.begin(), command.program);
    pid_t process = 0;
    const int error = posix_spawnp(&process, command.program.c_str(), &files, &attributes, AsArray(arguments).data(),
                                   AsArray(environment).data());
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return error ? 0 : process;
}

} // namespace

CChildProcess::~CChildProcess() {
    Stop();
    Close();
}

bool CChildProcess::Start(const ChildCommand& command) {
    Stop();
    Close();
    m_exitCode = -1;
    m_line.clear();
    Pipe says, data;
    if (!says.isOpen || !data.isOpen) {
        return false;
    }
    m_process = Spawn(command, says.ends[1], command.isRead ? data.ends[1] : -1);
    if (!m_process) {
        return false;
    }
    m_ended = pidfd_open(m_process, 0);
    m_says = std::exchange(says.ends[0], -1);
    if (command.isRead) {
        m_data = std::exchange(data.ends[0], -1);
    }
    return true;
}

bool CChildProcess::Wait(DWORD ms, const std::function<void(const CString&)>& onLine) {
    if (!IsRunning()) {
        return true;
    }
    pollfd files[] = {{m_ended, POLLIN, 0}, {m_says, POLLIN, 0}}; // one that is closed (-1) is passed over
    poll(files, 2, static_cast<int>(std::min<DWORD>(ms, INT32_MAX)));
    if (files[1].revents && !HandOver(onLine)) {
        CloseEnd(m_says);
    }
    if (!files[0].revents) {
        return false;
    }
    // What it left in the pipe; not what a child of its own, still alive, may say later.
    for (pollfd rest{m_says, POLLIN, 0}; m_says >= 0 && poll(&rest, 1, 0) > 0 && HandOver(onLine);) {
    }
    if (!m_line.empty() && onLine) {
        onLine(CString::FromUtf8(m_line));
    }
    Reap();
    return true;
}

// Lines end with "\n", those that replace each other with "\r".
bool CChildProcess::HandOver(const std::function<void(const CString&)>& onLine) {
    char buffer[4096];
    const ssize_t count = read(m_says, buffer, sizeof buffer);
    if (count <= 0) {
        return count < 0 && errno == EINTR;
    }
    for (const char character : std::string_view(buffer, static_cast<std::size_t>(count))) {
        if (character != '\n' && character != '\r') {
            m_line += character;
        } else if (!m_line.empty()) {
            if (onLine) {
                onLine(CString::FromUtf8(m_line));
            }
            m_line.clear();
        }
    }
    return true;
}

std::size_t CChildProcess::Read(void* buffer, std::size_t size) {
    std::size_t done = 0;
    while (done < size) {
        const ssize_t count = read(m_data, static_cast<char*>(buffer) + done, size - done);
        if (count > 0) {
            done += static_cast<std::size_t>(count);
        } else if (count == 0 || errno != EINTR) {
            break;
        }
    }
    return done;
}

void CChildProcess::Stop() {
    if (!IsRunning()) {
        return;
    }
    kill(-m_process, SIGTERM);
    pollfd ended{m_ended, POLLIN, 0};
    if (poll(&ended, 1, 2000) <= 0) {
        kill(-m_process, SIGKILL);
    }
    Reap();
}

void CChildProcess::Reap() {
    int status = 0;
    while (waitpid(m_process, &status, 0) < 0 && errno == EINTR) {
    }
    m_exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    m_process = 0;
    CloseEnd(m_ended);
    CloseEnd(m_says);
}

void CChildProcess::Close() {
    CloseEnd(m_data); // only now: a Read on another thread may still be at it
}
