#include "platform/base/Registry.h"
#include "platform/base/File.h"
#include "platform/base/MachineSettings.h"
#include "platform/base/Path.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <functional>
#include <sys/wait.h>
#include <unistd.h>

namespace {

using testing::ElementsAre;

const RegistryKey Top(RegistryArea::User, u"Software\\Test");

CString SettingsFile() {
    return GetSpecialFolder(CSIDL_APPDATA) + u"/Orvan/Settings";
}

// Starts the test program again for one part of a test, which ends as the editor does: by leaving main().
class Registry : public testing::Test {
protected:
    static void SetUpTestSuite() { DeleteFileW(SettingsFile()); }

    static void InAnotherProcess(const std::function<void()>& work) {
        const pid_t child = fork();
        if (child == 0) {
            work();
            std::exit(HasFailure());
        }
        int result = -1;
        waitpid(child, &result, 0);
        EXPECT_EQ(result, 0);
    }
};

TEST_F(Registry, WhatOneProcessSetsTheNextReads) {
    const std::vector<BYTE> placement = {44, 0, 255};
    const CString text = u"C:\\Films \"a\" = [1]\n\u00DC\U0001F3AC" + CString(char16_t(0xDCFC));
    InAnotherProcess([&] {
        const RegistryKey key = Top[u"FilterMap\\{1}"];
        key.Set(u"Text", text);
        key.Set(u"Time", std::int64_t{1} << 40);
        key.Set(u"Prompt", DWORD(-1));
        key.Set(u"", u"own");
        key.Set(u"Placement", placement);
        key.Set(u"Yes", true);
        Top[u"Empty"].Create();
    });
    InAnotherProcess([&] {
        const RegistryKey key = Top[u"FILTERMAP\\{1}"];
        CString value;
        EXPECT_TRUE(key.Get(u"text", value));
        EXPECT_EQ(value, text);
        std::int64_t time = 0;
        EXPECT_TRUE(key.Get(u"Time", time));
        EXPECT_EQ(time, std::int64_t{1} << 40);
        int prompt = 0;
        EXPECT_TRUE(key.Get(u"Prompt", prompt));
        EXPECT_EQ(prompt, -1);
        EXPECT_TRUE(key.Get(u"", value));
        EXPECT_EQ(value, u"own");
        std::vector<BYTE> bytes;
        EXPECT_TRUE(key.Get(u"Placement", bytes));
        EXPECT_EQ(bytes, placement);
        bool yes = false;
        EXPECT_TRUE(key.Get(u"Yes", yes) && yes);
        EXPECT_FALSE(key.Get(u"Yes", value)); // a number is no text
        EXPECT_EQ(value, u"own");
        EXPECT_TRUE(Top[u"Empty"].Exists());
    });
}

TEST_F(Registry, ProgramsThatRunTogetherKeepEachOthersSettings) {
    Top.Set(u"Mine", 1);
    InAnotherProcess([] { Top.Set(u"Theirs", 2); });
    RegistryKey::WriteNow();
    int value = 0;
    EXPECT_TRUE(Top.Get(u"Theirs", value));
    EXPECT_EQ(value, 2);
    InAnotherProcess([] {
        int value = 0;
        EXPECT_TRUE(Top.Get(u"Mine", value));
    });
}

TEST_F(Registry, NamesAreListedInOrderAndDeleted) {
    const RegistryKey key = Top[u"List"];
    for (const char16_t* name : {u"10", u"b", u"2", u"A", u"1"}) {
        key[name].Create();
    }
    EXPECT_THAT(key.KeyNames(), ElementsAre(u"1", u"2", u"10", u"A", u"b"));
    EXPECT_FALSE(key.Delete(false));
    EXPECT_TRUE(key[u"2"].Delete(false));
    EXPECT_FALSE(key[u"2"].Exists());
    EXPECT_TRUE(key.Delete());
    EXPECT_FALSE(key[u"A"].Exists());
    key.Set(u"Value", 1);
    EXPECT_TRUE(key.DeleteValue(u"Value"));
    EXPECT_FALSE(key.DeleteValue(u"Value"));
}

TEST_F(Registry, DamagedFileIsReadAsFarAsItGoesAndKept) {
    RegistryKey::WriteNow();
    const std::string damaged =
        "Settings 1\n[Software\\\\Test]\n\"Good\" = 7\n\"Bad\n\xFF\xFE\n\"Also good\" = \"x\"\n";
    CFile file(SettingsFile(), CFile::modeCreate | CFile::modeWrite);
    file.Write(damaged.data(), static_cast<UINT>(damaged.size()));
    file.Close();
    Top.Set(u"New", 1);
    RegistryKey::WriteNow();
    EXPECT_THAT(Top.ValueNames(), ElementsAre(u"Also good", u"Good", u"New"));
    CFileStatus status;
    ASSERT_TRUE(CFile::GetStatus(SettingsFile() + u".damaged", status));
    EXPECT_EQ(status.m_size, damaged.size());
}

TEST_F(Registry, WhatCannotBeWrittenIsSaidAndWrittenLater) {
    const CString folder = GetSpecialFolder(CSIDL_APPDATA) + u"/Orvan", aside = folder + u".aside";
    ASSERT_TRUE(RegistryKey::WriteNow());
    std::filesystem::remove_all(ToNative(aside));
    ASSERT_TRUE(MoveFileW(folder, aside));
    CFile(folder, CFile::modeCreate | CFile::modeWrite); // no folder can be made
    Top.Set(u"Late", 1);
    EXPECT_FALSE(RegistryKey::WriteNow());
    DeleteFileW(folder);
    EXPECT_TRUE(RegistryKey::WriteNow()); // unless it has tried again by itself
}

TEST_F(Registry, TheAdministratorsValuesGoOverThoseOfTheProgram) {
    const CString folder = GetTempPathW();
    for (const auto& [name, value] : {std::pair(u"first", "1"), {u"second", "2\n\"Other\" = 2"}}) {
        CreateFolder(folder + name + u"/Orvan");
        const std::string text = std::string("Settings 1\n[Software\\\\Test]\n\"Value\" = ") + value;
        CFile(folder + name + u"/Orvan/Settings", CFile::modeCreate | CFile::modeWrite)
            .Write(text.data(), static_cast<UINT>(text.size()));
    }
    const RegistryKey machine(RegistryArea::Machine, u"Software\\Test");
    machine.Set(u"Value", 0);
    setenv("XDG_CONFIG_DIRS", ToNative(folder + u"first:" + folder + u"second").c_str(), 1);
    LoadMachineSettings();
    int value = 0, other = 0;
    EXPECT_TRUE(machine.Get(u"Value", value) && machine.Get(u"Other", other));
    EXPECT_EQ(value, 1);
    EXPECT_EQ(other, 2);
}

} // namespace
