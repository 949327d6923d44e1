#include "app/shell/Program.h"

int main(int argc, char** argv) {
    return RunKestrava(argc, argv);
}
