#include "platform/windows/SessionEnd.h"

#include "platform/windows/QtPump.h"
#include "platform/windows/WinApp.h"
#include "platform/windows/Wnd.h"

#include <QGuiApplication>
#include <QSessionManager>
#include <QSocketNotifier>

#include <csignal>
#include <sys/eventfd.h>
#include <unistd.h>

namespace {

int signalFile = -1; // the handler can do no more than write to it
volatile std::sig_atomic_t lastSignal = 0;

void OnSignal(int signal) {
    lastSignal = signal;
    std::signal(signal, SIG_DFL); // the next one ends the process, whatever it does
    const std::uint64_t one = 1;
    [[maybe_unused]] const auto bytes = write(signalFile, &one, sizeof one);
}

// False when the window refused.
bool EndSession(bool canWait) {
    const SignalHandler handler;
    const CWnd* const mainWindow = AfxGetMainWnd();
    const HWND window = mainWindow ? mainWindow->m_hWnd : nullptr;
    const bool agreed = SendMessage(window, WM_QUERYENDSESSION, 0, canWait ? 0 : ENDSESSION_CRITICAL) != 0;
    SendMessage(window, WM_ENDSESSION, agreed);
    return agreed;
}

} // namespace

struct SessionEnd::Notifier : QSocketNotifier {
    Notifier() : QSocketNotifier(signalFile, Read) {
        connect(this, &QSocketNotifier::activated, this, [] {
            std::uint64_t count;
            [[maybe_unused]] const auto bytes = read(signalFile, &count, sizeof count);
            if (AfxGetApp() && AfxGetApp()->IsRunning()) {
                EndSession(false);
            } else { // nothing is open yet
                std::raise(lastSignal);
            }
        });
    }
};

SessionEnd::SessionEnd() {
    signalFile = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    m_signals = std::make_unique<Notifier>();
    for (const int signal : {SIGTERM, SIGHUP, SIGINT}) {
        std::signal(signal, OnSignal);
    }
    const auto commit = [](QSessionManager& manager) {
        if (EndSession(true)) {
            return;
        }
        if (manager.allowsInteraction()) {
            manager.cancel();
        } else {
            EndSession(false);
        }
    };
    QObject::connect(qApp, &QGuiApplication::commitDataRequest, m_signals.get(), commit, Qt::DirectConnection);
}

SessionEnd::~SessionEnd() {
    for (const int signal : {SIGTERM, SIGHUP, SIGINT}) {
        std::signal(signal, SIG_DFL);
    }
    m_signals.reset();
    close(signalFile);
}
