#include "app/shell/KestravaApp.h"

#include <cerrno>
#include <cstdlib>
#include <malloc.h>
#include <sys/prctl.h>
#include <unistd.h>

int main(int argc, char** argv) {
    // Threads that share the pixels of a picture shall sleep until the next one, not spin; and the heap shall come in
    // large pages, since each small one costs a visit to the system. Libraries look at this only while a program is
    // loaded, so it is loaded again.
    if (!std::getenv("OMP_WAIT_POLICY") && setenv("OMP_WAIT_POLICY", "passive", 1) == 0) {
        setenv("GLIBC_TUNABLES", "glibc.malloc.hugetlb=1", 0);
        execv("/proc/self/exe", argv);
    }
    prctl(PR_SET_NAME, program_invocation_short_name); // or lists of processes say "exe"
    mallopt(M_ARENA_MAX, 4); // or what is free lies scattered over dozens, one for nearly each thread
    CKestravaApp app;
    return AfxWinMain(argc, argv);
}
