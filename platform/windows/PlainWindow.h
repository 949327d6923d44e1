#pragma once

// An empty window of the program, until the window classes stand.
int ShowPlainWindow(int argc, char** argv);
