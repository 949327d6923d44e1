#include "app/shell/SingleInstance.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

TEST(SingleInstance, StartsBesideAProgramThatKeepsItsNameAndIsSilent) {
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t first = fork();
    if (first == 0) {
        const bool isAlone = OCSingleInstance::Create(u"SingleInstanceTest", {}, [] {});
        [[maybe_unused]] const ssize_t told = write(ready[1], &isAlone, 1);
        pause();
    }
    bool isAlone = false;
    ASSERT_EQ(read(ready[0], &isAlone, 1), 1);
    EXPECT_TRUE(isAlone);
    for (int i = 0; i < 2; ++i) { // though its user-interface thread is busy
        EXPECT_FALSE(OCSingleInstance::Create(u"SingleInstanceTest", {}, [] {}));
    }
    for (const char* const folder : {"XDG_DATA_HOME", "XDG_CACHE_HOME"}) { // with the other one in common
        const std::string before = getenv(folder);
        setenv(folder, (before + "/other").c_str(), 1);
        EXPECT_FALSE(OCSingleInstance::Create(u"SingleInstanceTest", {}, [] {})) << folder;
        setenv(folder, before.c_str(), 1);
    }
    kill(first, SIGSTOP);
    waitpid(first, nullptr, WUNTRACED);
    EXPECT_TRUE(OCSingleInstance::Create(u"SingleInstanceTest", {}, [] {}));
    OCSingleInstance::End();
    kill(first, SIGKILL);
    waitpid(first, nullptr, 0);
}
