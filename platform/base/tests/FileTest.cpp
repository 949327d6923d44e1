#include "platform/base/File.h"
#include "platform/base/FileFind.h"
#include "platform/base/LaterFlush.h"
#include "platform/base/Path.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <csignal>
#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <fstream>
#include <future>
#include <random>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

// In the place of the system's own: a drive that goes while its folders are listed.
static bool isDriveGone = false;
extern "C" dirent* readdir(DIR* folder) {
    static auto* const real = reinterpret_cast<dirent* (*)(DIR*)>(dlsym(RTLD_NEXT, "readdir"));
    errno = isDriveGone ? EIO : errno;
    return isDriveGone ? nullptr : real(folder);
}

// And one that takes what is in files, but not their names.
static bool areNamesRefused = false;
extern "C" int fsync(int file) {
    static auto* const real = reinterpret_cast<int (*)(int)>(dlsym(RTLD_NEXT, "fsync"));
    struct stat status {};
    const bool isRefused = areNamesRefused && fstat(file, &status) == 0 && S_ISDIR(status.st_mode);
    errno = isRefused ? EIO : errno;
    return isRefused ? -1 : real(file);
}

// And one whose files may be in use elsewhere.
static bool isReplacingRefused = false;
extern "C" int rename(const char* from, const char* to) {
    static auto* const real = reinterpret_cast<int (*)(const char*, const char*)>(dlsym(RTLD_NEXT, "rename"));
    errno = isReplacingRefused ? EACCES : errno;
    return isReplacingRefused ? -1 : real(from, to);
}

namespace {

// A folder of its own for each test, removed with its contents.
class Files : public testing::Test {
protected:
    Files() {
        std::string name = ToNative(GetTempPathW()) + "XXXXXX";
        m_folder = FromNative(mkdtemp(name.data())) + u"/";
    }
    ~Files() override {
        for (const CString& name : Names()) {
            DeleteFileW(m_folder + name);
        }
        EXPECT_TRUE(RemoveDirectoryW(m_folder));
    }

    std::vector<CString> Names() const {
        std::vector<CString> names;
        CFileFind find;
        for (bool more = find.FindFile(m_folder + u"*.*"); more;) {
            more = find.FindNextFile();
            names.push_back(find.GetFileName());
        }
        return names;
    }
    static void Write(CFile& file, std::string_view text) { file.Write(text.data(), static_cast<UINT>(text.size())); }
    static void Save(const CString& path, std::string_view text) {
        CReplaceFile file;
        file.OpenOrThrow(path, CFile::modeCreate | CFile::modeWrite);
        Write(file, text);
        file.Close();
    }
    static std::string Content(const CString& path) {
        CFile file(path, CFile::modeRead);
        std::string text(file.GetLength(), '\0');
        file.Read(text.data(), static_cast<UINT>(text.size()));
        return text;
    }

    CString m_folder;
};

TEST_F(Files, SaveKilledAtAnyMomentLeavesOldOrNew) {
    const CString film = m_folder + u"film.ksf";
    const auto version = [](int number) { return std::string(200'000, static_cast<char>('a' + number % 26)); };
    Save(film, version(0));
    std::mt19937 random(1);
    int last = 0, replaced = 0;
    for (int i = 0; i < 30 || replaced < 3; ++i) { // a busy disk saves slowly
        const pid_t saver = fork();
        if (saver == 0) {
            for (int number = last + 1;; ++number) {
                Save(film, version(number));
            }
        }
        usleep(random() % 10'000);
        kill(saver, SIGKILL);
        waitpid(saver, nullptr, 0);
        const std::string now = Content(film);
        ASSERT_EQ(now, std::string(200'000, now[0])) << "half a film";
        replaced += now[0] != static_cast<char>('a' + last % 26);
        last = now[0] - 'a';
    }
    Save(film, "last");
    EXPECT_EQ(Names().size(), 1u); // nothing is left behind
}

TEST_F(Files, SaveThatFailsLeavesTheOldFile) {
    const CString film = m_folder + u"film.ksf";
    Save(film, "old");

    { // no room
        rlimit all{};
        getrlimit(RLIMIT_FSIZE, &all);
        const rlimit little{1000, all.rlim_max};
        const auto before = std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &little);
        try {
            Save(film, std::string(5000, 'x'));
            ADD_FAILURE() << "saved more than there was room for";
        } catch (CFileException* error) {
            EXPECT_EQ(error->m_cause, CFileException::diskFull);
            error->Delete();
        }
        setrlimit(RLIMIT_FSIZE, &all);
        std::signal(SIGXFSZ, before);
    }
    { // given up, or nothing written
        CReplaceFile file;
        file.OpenOrThrow(film, CFile::modeCreate | CFile::modeWrite);
        Write(file, "new");
        file.Abort();
        file.OpenOrThrow(film, CFile::modeCreate | CFile::modeWrite);
        file.Close();
        file.OpenOrThrow(film, CFile::modeCreate | CFile::modeWrite);
        Write(file, "new");
    }
    EXPECT_EQ(Content(film), "old");
    EXPECT_EQ(Names().size(), 1u);
}

TEST_F(Files, FoldersThatCannotBeListedAreAnError) {
    Save(m_folder + u"film.ksf", "x");
    CFileFind find;
    isDriveGone = true;
    EXPECT_FALSE(FlushFolder(m_folder));
    EXPECT_FALSE(find.FindFile(m_folder + u"*"));
    isDriveGone = false;
    EXPECT_TRUE(find.HasFailed());
    EXPECT_TRUE(FlushFolder(m_folder));
}

TEST_F(Files, SaveSaysWhenOnlyTheNameMayGetLost) {
    const CString path = m_folder + u"film.ksf", copy = m_folder + u"copy.ksf";
    Save(path, "new");
    areNamesRefused = true;
    EXPECT_FALSE(CopyFileEx(path, copy));
    const int reason = errno;
    areNamesRefused = false;
    EXPECT_EQ(Content(copy), "new");
    CString text;
    CFileException(CFileException::CauseOf(reason), copy, reason).GetErrorMessage(text);
    EXPECT_GE(text.Find(u"was written"), 0);
}

TEST_F(Files, LongWorkIsKeptBesideAFileThatMayNotBeReplaced) {
    const CString path = m_folder + u"film.mp4";
    Save(path, "old");
    isReplacingRefused = true;
    try {
        const LongWork work;
        Save(path, "new");
        ADD_FAILURE() << "the old file is in use";
    } catch (CFileException* const error) {
        EXPECT_EQ(error->m_strFileName, m_folder + u"film (1).mp4");
        error->Delete();
    }
    isReplacingRefused = false;
    EXPECT_EQ(Content(path), "old");
    EXPECT_EQ(Content(m_folder + u"film (1).mp4"), "new");
}

TEST_F(Files, SaveGoesWithItsFolder) {
    const CString before = m_folder + u"before", after = m_folder + u"after";
    CreateFolder(before);
    CReplaceFile file;
    file.OpenOrThrow(before + u"/film.mp4", CFile::modeCreate | CFile::modeWrite);
    Write(file, "new");
    ASSERT_TRUE(MoveFileW(before, after));
    file.Close();
    EXPECT_EQ(file.GetFilePath(), after + u"/film.mp4");
    EXPECT_EQ(Content(file.GetFilePath()), "new");
    DeleteFileW(file.GetFilePath());
    RemoveDirectoryW(after);
}

TEST_F(Files, SaveFindsAFolderThatWasDeletedAndMadeAnew) {
    const CString folder = m_folder + u"films";
    CreateFolder(folder);
    CReplaceFile file;
    file.OpenOrThrow(folder + u"/film.mp4", CFile::modeCreate | CFile::modeWrite);
    Write(file, "new");
    if (!RemoveDirectoryW(folder)) {
        GTEST_SKIP() << "this disk has no files without a name";
    }
    CreateFolder(folder);
    file.Close();
    EXPECT_EQ(Content(folder + u"/film.mp4"), "new");
    DeleteFileW(file.GetFilePath());
    RemoveDirectoryW(folder);
}

// As file servers do for somebody who has it open.
TEST_F(Files, OpenWaitsForAFileThatIsHeldForAMoment) {
    const CString path = m_folder + u"film.ksf";
    Save(path, "x");
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t holder = fork();
    if (holder == 0) { // who is told by a signal that somebody waits, and ends by it
        const int file = open(ToNative(path).c_str(), O_RDWR);
        const bool isHeld = fcntl(file, F_SETLEASE, F_WRLCK) == 0;
        const bool isTold = ::write(ready[1], &isHeld, 1) == 1;
        while (isHeld && isTold) {
            pause();
        }
        _exit(0);
    }
    bool isHeld = false;
    const bool isTold = ::read(ready[0], &isHeld, 1) == 1;
    const bool isOpened = CFile().Open(path, CFile::modeRead);
    kill(holder, SIGKILL);
    waitpid(holder, nullptr, 0);
    if (!isTold || !isHeld) {
        GTEST_SKIP() << "this disk can't hold files";
    }
    EXPECT_TRUE(isOpened);
}

// As the pictures of a film are, by several threads.
TEST_F(Files, SaveAtOnceKeepsFilesApartWhoseLongNamesBeginAlike) {
    constexpr int Count = 400;
    const auto getPath = [this](int number) {
        return m_folder + CString(u'x', 60) + FromNative(std::to_string(number)) + u".png";
    };
    std::vector<std::future<void>> threads;
    for (int first = 0; first < 8; ++first) {
        threads.push_back(std::async(std::launch::async, [=] {
            for (int number = first; number < Count; number += 8) {
                Save(getPath(number), std::to_string(number));
            }
        }));
    }
    for (std::future<void>& thread : threads) {
        thread.get();
    }
    for (int number = 0; number < Count; ++number) {
        ASSERT_EQ(Content(getPath(number)), std::to_string(number));
    }
}

TEST_F(Files, SaveWithoutANameOrAFolderIsRefused) {
    for (const CString& path : {CString(), m_folder + u"gone/film.ksf"}) {
        CReplaceFile file;
        CFileException error;
        EXPECT_FALSE(file.Open(path, CFile::modeCreate | CFile::modeWrite, &error));
        EXPECT_EQ(error.m_cause, CFileException::fileNotFound);
        EXPECT_EQ(error.m_strFileName, path.IsEmpty() ? CString() : m_folder + u"gone");
    }
}

TEST_F(Files, SaveFollowsLinksAndKeepsTheMode) {
    const CString film = m_folder + u"film.ksf", link = m_folder + u"link.ksf";
    Save(film, "old");
    chmod(ToNative(film).c_str(), 0640);
    ASSERT_EQ(symlink("film.ksf", ToNative(link).c_str()), 0);
    Save(link, "new");
    EXPECT_EQ(Content(film), "new");
    struct stat status {};
    ASSERT_EQ(lstat(ToNative(link).c_str(), &status), 0);
    EXPECT_TRUE(S_ISLNK(status.st_mode));
    ASSERT_EQ(stat(ToNative(film).c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0640u);
}

TEST_F(Files, LinksOfOthersLeadNowhereWhereEverybodyWrites) {
    if (geteuid() != 0) {
        GTEST_SKIP() << "only root can give a link to somebody else";
    }
    const CString film = m_folder + u"film.ksf", link = m_folder + u"link.ksf";
    Save(film, "old");
    ASSERT_EQ(symlink("film.ksf", ToNative(link).c_str()), 0);
    ASSERT_EQ(lchown(ToNative(link).c_str(), 12345, 12345), 0);
    Save(link, "of a colleague");
    ASSERT_EQ(chown(ToNative(m_folder).c_str(), 54321, 54321) | chmod(ToNative(m_folder).c_str(), 01777), 0);
    CReplaceFile file;
    if (file.Open(link, CFile::modeCreate | CFile::modeWrite)) {
        Write(file, "of an enemy");
        file.Close();
    }
    EXPECT_EQ(Content(film), "of a colleague");
}

TEST_F(Files, NobodyWaitsForTheOtherEndOfAPipe) {
    const CString pipe = m_folder + u"lock";
    ASSERT_EQ(mkfifo(ToNative(pipe).c_str(), 0666), 0);
    for (const UINT mode : {CFile::modeRead, CFile::modeWrite, CFile::modeReadWrite}) {
        EXPECT_FALSE(CFile().Open(pipe, mode | CFile::shareExclusive));
    }
}

TEST_F(Files, NamesComeBackAsTheyAre) {
    for (const char* name : {"Über 🎬.mp4", "old\xFCname.avi", "back\\slash.wav"}) {
        const std::string native = ToNative(m_folder) + name;
        std::ofstream(native) << "x";
        EXPECT_EQ(ToNative(FromNative(native)), native);
        EXPECT_EQ(Content(FromNative(native)), "x");
    }
    EXPECT_EQ(Names().size(), 3u);
    CString windows = m_folder + u"Über 🎬.mp4";
    windows.Replace(u'/', u'\\');
    EXPECT_EQ(Content(windows), "x");
}

TEST_F(Files, PatternsKnowOnlyStarsAndQuestionMarks) {
    for (const char16_t* const name : {u"film[0].mpg", u"film[12].mpg", u"film0.mpg"}) {
        Save(m_folder + name, "x");
    }
    CFileFind find;
    int count = 0;
    for (bool more = find.FindFile(m_folder + u"film[*].mpg"); more; ++count) {
        more = find.FindNextFile();
    }
    EXPECT_EQ(count, 2);
}

TEST_F(Files, SharingIsRefusedWhereAsked) {
    const CString path = m_folder + u"log.txt";
    CFile first(path, CFile::modeCreate | CFile::modeReadWrite | CFile::shareExclusive);
    Write(first, "kept");
    CFile second;
    CFileException error;
    EXPECT_FALSE(second.Open(path, CFile::modeCreate | CFile::modeWrite | CFile::shareExclusive, &error));
    EXPECT_EQ(error.m_cause, CFileException::sharingViolation);
    EXPECT_EQ(first.GetLength(), 4u); // the refused one has not emptied it
    first.Close();
    CFile reader(path, CFile::modeRead | CFile::shareDenyWrite);
    EXPECT_TRUE(second.Open(path, CFile::modeRead | CFile::shareDenyWrite));
}

TEST_F(Files, TextIsReadAndWrittenByTheLine) {
    CStdioFile file;
    file.OpenOrThrow(m_folder + u"log.txt", CFile::modeCreate | CFile::modeReadWrite);
    file.WriteString(u"Ünit\n" + CString(u'x', 3000) + u"\n");
    file.CFile::Write("caf\xE9", 4);
    EXPECT_EQ(Content(file.GetFilePath()).substr(0, 7), "Ünit\r\n");
    file.SeekToBegin();
    CString line;
    ASSERT_TRUE(file.ReadString(line));
    EXPECT_EQ(line, u"Ünit");
    ASSERT_TRUE(file.ReadString(line));
    EXPECT_EQ(line.GetLength(), 3000);
    ASSERT_TRUE(file.ReadString(line));
    EXPECT_EQ(line, u"café");
    EXPECT_FALSE(file.ReadString(line));
}

TEST_F(Files, CopyReportsAndCanBeStopped) {
    const CString from = m_folder + u"clip.avi", to = m_folder + u"copy.avi";
    Save(from, std::string(3'000'000, 'x'));
    const auto stopHalfway = [](ULONGLONG done, ULONGLONG total, void*) { return done < total / 2; };
    EXPECT_FALSE(CopyFileEx(from, to, stopHalfway));
    EXPECT_EQ(errno, ECANCELED);
    EXPECT_EQ(Names().size(), 1u);
    EXPECT_TRUE(CopyFileEx(from, to));
    EXPECT_EQ(Content(to), Content(from));
    EXPECT_FALSE(MoveFileW(from, to));
    EXPECT_EQ(errno, EEXIST);
}

TEST(SharedFile, PassesItsMemoryOn) {
    CSharedFile file;
    file.Write("abcdef", 6);
    file.Seek(2, CFile::begin);
    file.Write("X", 1);
    const HGLOBAL memory = file.Detach();
    EXPECT_EQ(file.Detach(), nullptr);
    CSharedFile other;
    other.SetHandle(memory);
    char text[10] = {};
    EXPECT_EQ(other.Read(text, sizeof(text)), 6u);
    EXPECT_STREQ(text, "abXdef");
}

// Settings are written when nearly everything else is gone.
TEST(ReplaceFile, WorksUntilTheVeryEndOfTheProgram) {
    const CString path = GetTempPathW() + u"last words";
    DeleteFileW(path);
    EXPECT_EXIT(
        {
            std::atexit([] {
                CReplaceFile file;
                file.Open(GetTempPathW() + u"last words", CFile::modeCreate | CFile::modeWrite);
                file.Write("bye", 3);
                file.Close();
            });
            { const LaterFlush later(GetTempPathW()); }
            std::exit(0);
        },
        testing::ExitedWithCode(0), "");
    CFileStatus status;
    EXPECT_TRUE(CFile::GetStatus(path, status));
}

} // namespace
