#include "app/shell/KestravaApp.h"

int main(int argc, char** argv) {
    CKestravaApp app;
    return AfxWinMain(argc, argv);
}
