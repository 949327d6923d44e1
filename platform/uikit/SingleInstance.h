#pragma once

// Lets the program run once for each user. Who starts it again finds it brought to the front, with the film that was
// asked for.

#include "platform/base/String.h"

class OCSingleInstance {
public:
    // False when the program runs already; the file has been handed to it then (empty: none). Nothing is left behind
    // when the process dies.
    static bool Create(const CString& programName, const CString& file);
    // The film that somebody has asked for since, while the program was still starting; empty: none.
    static CString TakeEarlyFile();
};
