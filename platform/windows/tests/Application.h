#pragma once

#include <QApplication>

// The one application object of this test program; text and controls need it.
inline void NeedApplication() {
    static int count = 1;
    static char name[] = "tests";
    static char* arguments[] = {name, nullptr};
    static auto* const application = new QApplication(count, arguments);
    (void)application;
}
