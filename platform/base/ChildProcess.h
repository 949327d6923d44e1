#pragma once

// A program that does a part of our work. It is started by its name and a list of arguments, never through a shell, so
// that no name or path can become a command.
//
//   CChildProcess child;
//   if (!child.Start({"genisoimage", {"-o", image, folder}})) ...    the program is missing
//   while (!child.Wait(100, showLine)) {
//       if (cancelled) child.Stop();
//   }
//   if (child.GetExitCode() != 0) ...
//
// One thread at a time, but Read may run on another than the rest.

#include "platform/base/String.h"

#include <functional>
#include <vector>

struct ChildCommand {
    std::string program; // found along the PATH
    std::vector<std::string> arguments;
    CString folder = {}; // its working folder; empty: ours
    CString input = {};  // a file that it reads as its standard input; empty: it reads nothing
    CString output = {}; // a file that gets its standard output
    bool isRead = false; // its standard output is data for Read()
};

class CChildProcess {
public:
    CChildProcess() = default;
    ~CChildProcess(); // a program that still runs is stopped
    CChildProcess(const CChildProcess&) = delete;
    CChildProcess& operator=(const CChildProcess&) = delete;

    bool Start(const ChildCommand& command); // false: the program or one of the files can't be opened
    // Hands over what the program says, line by line; also its standard output, unless that is data. True once it has
    // ended and has said everything.
    bool Wait(DWORD ms, const std::function<void(const CString&)>& onLine = {});
    // Waits for data. Fewer bytes than asked for only at the end.
    std::size_t Read(void* buffer, std::size_t size);
    void Stop(); // asks it to end, with its own children, and after two seconds ends it

    bool IsRunning() const { return m_process > 0; }
    int GetExitCode() const { return m_exitCode; } // -1: it was ended by a signal, or has not ended

private:
    bool HandOver(const std::function<void(const CString&)>& onLine); // false: there is no more to come
    void Reap();
    void Close();

    int m_process = 0;
    int m_ended = -1;   // readable once the process has ended
    int m_says = -1;    // its lines
    int m_data = -1;    // its standard output, when we read it
    std::string m_line; // begun, not ended
    int m_exitCode = -1;
};
