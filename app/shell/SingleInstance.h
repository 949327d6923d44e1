#pragma once

// Lets the program run once for each user. Who starts it again finds it brought to the front, with the film that was
// asked for.

#include "platform/base/String.h"

#include <functional>

class OCSingleInstance {
public:
    // False when the program runs already; the file has been handed to it then (empty: none). Nothing is left behind
    // when the process dies. `onAsked` is called whenever another start has handed over its file, on the user-interface
    // thread.
    static bool Create(const CString& programName, const CString& file, std::function<void()> onAsked);
    // The next start shall be a program of its own: this one is about to end.
    static void End();
    // As if another start had handed it over, unless one has done so since.
    static void AskFor(const CString& file);
    // The last one that was handed over. It waits until the program can open it; empty: none.
    static CString TakeAskedFile();
};
