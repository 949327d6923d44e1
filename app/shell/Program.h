#pragma once

// Runs the editor until its window closes; answers the process's exit code.
int RunKestrava(int argc, char** argv);
