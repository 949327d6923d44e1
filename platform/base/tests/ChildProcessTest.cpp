#include "platform/base/ChildProcess.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/base/Wait.h"

#include <gtest/gtest.h>

namespace {

std::vector<CString> RunToEnd(CChildProcess& child, const ChildCommand& command) {
    std::vector<CString> lines;
    EXPECT_TRUE(child.Start(command));
    while (!child.Wait(INFINITE, [&lines](const CString& line) { lines.push_back(line); })) {
    }
    return lines;
}

TEST(ChildProcess, SaysLinesAndHowItEnded) {
    CChildProcess child;
    EXPECT_EQ(RunToEnd(child, {"printf", {"1 %%\\r2 %%\\n\\nlast"}}), (std::vector<CString>{u"1 %", u"2 %", u"last"}));
    EXPECT_EQ(child.GetExitCode(), 0);
    EXPECT_EQ(RunToEnd(child, {"sh", {"-c", "echo reason >&2; exit 3"}}), std::vector<CString>{u"reason"});
    EXPECT_EQ(child.GetExitCode(), 3);
    EXPECT_EQ(RunToEnd(child, {"echo", {"$(id)|id;id"}}), std::vector<CString>{u"$(id)|id;id"}); // nothing is a command
    EXPECT_FALSE(child.Start({"no-such-program", {}}));
}

TEST(ChildProcess, DataIsKeptApart) {
    const CString file = GetTempFileNameW(GetTempPathW(), u"kid");
    CChildProcess child;
    RunToEnd(child, {.program = "seq", .arguments = {"20000"}, .output = file});

    ASSERT_TRUE(
        child.Start({.program = "sh", .arguments = {"-c", "echo read >&2; cat"}, .input = file, .isRead = true}));
    std::string data(200'000, '\0');
    data.resize(child.Read(data.data(), data.size()));
    EXPECT_EQ(data.size(), 108'894u);
    EXPECT_TRUE(data.ends_with("\n20000\n"));
    std::vector<CString> lines;
    while (!child.Wait(INFINITE, [&lines](const CString& line) { lines.push_back(line); })) {
    }
    EXPECT_EQ(lines, std::vector<CString>{u"read"});
    DeleteFileW(file);
}

TEST(ChildProcess, StopsWithItsOwnChildren) {
    CChildProcess child;
    ASSERT_TRUE(child.Start({.program = "sh", .arguments = {"-c", "sleep 100; echo went on"}, .isRead = true}));
    EXPECT_FALSE(child.Wait(10));
    const DWORD begin = GetTickCount();
    child.Stop();
    char byte = 0;
    EXPECT_EQ(child.Read(&byte, 1), 0u);        // nobody holds the pipe any more
    EXPECT_LT(GetTickCount() - begin, 50'000u); // it was not waited for
    EXPECT_EQ(child.GetExitCode(), -1);
}

} // namespace
