#include "app/shell/Program.h"

#include "platform/windows/PlainWindow.h"

int RunKestrava(int argc, char** argv) {
    return ShowPlainWindow(argc, argv);
}
