#include "app/shell/SingleInstance.h"

#include "platform/base/Messages.h"
#include "platform/base/Path.h"
#include "platform/base/Thread.h"
#include "platform/base/WindowMessages.h"
#include "platform/windows/ChoiceBox.h"
#include "platform/windows/WinApp.h"
#include "platform/windows/Wnd.h"

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <chrono>
#include <memory>
#include <poll.h>
#include <thread>
#include <utility>

namespace {

// A name that belongs to the process and not to a file system: it is free again when the process ends, however it does.
// Programs of different homes may run side by side.
struct Address : sockaddr_un {
    Address(const CString& programName, const CString& home, int number) : sockaddr_un{} {
        sun_family = AF_UNIX;
        const std::string name = ToNative(programName) + '-' +
                                 std::to_string(std::hash<std::string>()(ToNative(home))) +
                                 (number ? '-' + std::to_string(number) : "");
        name.copy(sun_path + 1, sizeof sun_path - 1);
    }
    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(this); }
};

bool IsSameUser(int connection) {
    ucred peer{};
    socklen_t size = sizeof peer;
    return getsockopt(connection, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == getuid();
}

enum class Owner { User, SomebodyElse, Silent };

// Tells the program that has the name which file to open, if it is the user's. One that has crashed may keep the name
// while a share holds up one of its threads, but it doesn't answer.
Owner HandOver(const Address& address, const CString& file, std::chrono::milliseconds patience) {
    const int connection = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    Owner owner = connect(connection, address.Get(), sizeof address) != 0 ? Owner::Silent
                  : IsSameUser(connection)                                ? Owner::User
                                                                          : Owner::SomebodyElse;
    if (owner == Owner::User) {
        const std::string path = ToNative(file);
        [[maybe_unused]] const ssize_t sent = send(connection, path.data(), path.size(), MSG_NOSIGNAL);
        shutdown(connection, SHUT_WR);
        pollfd answer{connection, POLLIN, 0};
        char heard = 0;
        if (poll(&answer, 1, static_cast<int>(patience.count())) != 1 || recv(connection, &heard, 1, 0) != 1) {
            owner = Owner::Silent;
        }
    }
    close(connection);
    return owner;
}

// Both are of the user-interface thread.
CString askedFile;
std::function<void()> onFileAsked;

void ComeToFront(const CString& file) {
    if (!file.IsEmpty()) {
        askedFile = file;
        onFileAsked();
    }
    if (CWnd* const window = AfxGetMainWnd()) {
        window->SetForegroundWindow();
    } else {
        BringMessagesToFront(); // the program asks something before it starts
    }
}

std::string ReadAll(int connection) {
    std::string text;
    char buffer[4096];
    for (ssize_t read; (read = recv(connection, buffer, sizeof buffer, 0)) > 0;) {
        text.append(buffer, static_cast<std::size_t>(read));
    }
    return text;
}

// On the user-interface thread, which may be busy: the next program that starts gets its answer all the same.
class Visitor final : public WindowProcedure {
public:
    explicit Visitor(int door) : listener(door) {}
    void Show(const CString& file) const {
        PostMessage(m_handle, WM_APP, 0, reinterpret_cast<LPARAM>(new CString(file)));
    }

    const int listener;

private:
    LRESULT WindowMessage(HWND, UINT, WPARAM, LPARAM file) override {
        ComeToFront(*std::unique_ptr<CString>(reinterpret_cast<CString*>(file)));
        return 0;
    }

    const HWND m_handle = AddWindow(*this);
};

std::array<int, 2> listeners{-1, -1};

UINT Listen(void* data) {
    const auto& visitor = *static_cast<const Visitor*>(data);
    const int listener = visitor.listener;
    for (int connection; (connection = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0; close(connection)) {
        if (IsSameUser(connection)) {
            const CString file = FromNative(ReadAll(connection));
            [[maybe_unused]] const ssize_t answered = send(connection, "", 1, MSG_NOSIGNAL);
            visitor.Show(file);
        }
    }
    close(listener);
    return 0;
}

} // namespace

bool OCSingleInstance::Create(const CString& programName, const CString& file, std::function<void()> onAsked) {
    onFileAsked = std::move(onAsked);
    // Who shares either folder with a program that runs would take its unsaved film: the second is that of older ones.
    const std::array homes{GetSpecialFolder(CSIDL_LOCAL_APPDATA), GetTempPathW()};
    for (int& listener : listeners) {
        listener = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    }
    // Who is silent may be starting or ending. Or he keeps the name from others: nobody waits for him.
    constexpr std::chrono::seconds Patience(1);
    auto end = std::chrono::steady_clock::now() + Patience;
    int number = 0;
    for (std::size_t i = 0; i < homes.size();) {
        const Address address(programName, homes[i], number);
        if (bind(listeners[i], address.Get(), sizeof address) == 0 || errno != EADDRINUSE) {
            ++i;
            continue;
        }
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
        const Owner owner = HandOver(address, file, std::max(left, std::chrono::milliseconds()));
        if (owner == Owner::User) {
            for (int& listener : listeners) {
                close(std::exchange(listener, -1));
            }
            return false;
        }
        if (owner == Owner::Silent && std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        } else {
            ++number;
            end = std::chrono::steady_clock::now() + Patience;
        }
    }
    for (const int listener : listeners) {
        if (listen(listener, 4) == 0) {
            AfxBeginThread(&Listen, new Visitor(listener)); // which hears of files until the process ends
        }
    }
    return true;
}

void OCSingleInstance::End() {
    for (const int listener : listeners) {
        shutdown(listener, SHUT_RDWR); // its thread gives the name back
    }
}

void OCSingleInstance::AskFor(const CString& file) {
    if (askedFile.IsEmpty()) {
        askedFile = file;
    }
}

CString OCSingleInstance::TakeAskedFile() {
    return std::exchange(askedFile, {});
}
