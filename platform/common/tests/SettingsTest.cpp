#include "platform/base/File.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/AppUserFile.h"
#include "platform/common/AttributesMgr.h"
#include "platform/common/FileName.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <sys/wait.h>
#include <unistd.h>

namespace {

class Settings : public OCAttributesMgr {
public:
    CString GetSection() const override { return u"Attributes"; }

protected:
    void RegisterKeys() override {
        AddKey(KeyInt{u"Snap Pixels", 5});
        AddKey(KeyInt{u"TV Safe Colour", static_cast<int>(0x80FF0000)});
        AddKey(KeyLongLong{u"Image Duration", 44'100'000'000});
        AddKey(KeyString{u"Crop Dialog Size", u"300, 400"});
    }
};

class SettingsTest : public testing::Test {
protected:
    SettingsTest() {
        OCAppRegistry::Instance().Initialise(u"Orvan", u"SettingsTest", u"1.0");
        Registry().DeleteKey(u"Attributes");
    }
    static OCRegistry& Registry() { return *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User); }
};

TEST_F(SettingsTest, SurviveARestart) {
    RegistryKey::WriteNow();
    const pid_t earlierRun = fork();
    if (earlierRun == 0) {
        Settings settings;
        settings.LoadDefaultConfiguration();
        settings.Set(u"Snap Pixels", 8);
        settings.Set(u"Image Duration", 8'820'000'000 * 7);
        settings.Set(u"Crop Dialog Size", u"\u00E4 | 100%\n");
        settings.Set(u"Last Run Build", 12); // known to nobody before
        std::exit(0);
    }
    waitpid(earlierRun, nullptr, 0);
    Registry().Set(u"Other", u"Change", true);
    RegistryKey::WriteNow(); // takes in what the other process has stored

    Settings settings;
    settings.LoadDefaultConfiguration();
    EXPECT_EQ(settings.GetInt(u"Snap Pixels", 0), 8);
    EXPECT_EQ(settings.GetLongLong(u"Image Duration", 0), 8'820'000'000 * 7);
    EXPECT_EQ(settings.GetString(u"Crop Dialog Size", u""), u"\u00E4 | 100%\n");
    EXPECT_EQ(settings.GetInt(u"Last Run Build", 0), 12);
    EXPECT_EQ(static_cast<DWORD>(settings.GetInt(u"TV Safe Colour", 0)), 0x80FF0000); // never changed
}

TEST_F(SettingsTest, UnknownAndUnsavedOnes) {
    Settings settings;
    settings.SaveConfiguration(u"Attributes"); // nothing has been loaded: what is stored stays
    EXPECT_FALSE(Registry().KeyExists(u"Attributes"));

    settings.LoadDefaultConfiguration();
    int value = 7;
    EXPECT_FALSE(settings.Get(u"AutoTransitions", value));
    EXPECT_EQ(value, 7);
    EXPECT_TRUE(settings.GetBool(u"AutoTransitions", true));
    EXPECT_FALSE(settings.Toggle(u"AutoTransitions", true));
    EXPECT_FALSE(settings.GetBool(u"AutoTransitions", true));
}

TEST_F(SettingsTest, UserFilesBeginAsInstalled) {
    OCAppUserFile files;
    const CString installed = OCFileName::Join(OCFileName::GetCSIDL(0), u"installed");
    files.InitInstance(installed, u"Orvan\\SettingsTest\\1.0");
    OCFileName::DeleteDirectory(files.GetRoot());
    OCFileName::CreateFolder(installed + u"/Settings");
    CFile(installed + u"/Settings/Effects", CFile::modeCreate | CFile::modeWrite).Write("12345", 5);

    CString path;
    ASSERT_TRUE(files.GetUserRegFile(u"Settings", u"Effects", path));
    EXPECT_EQ(CFile(path, CFile::modeRead).GetLength(), 5u);
    CFile(path, CFile::modeCreate | CFile::modeWrite).Write("1", 1);
    ASSERT_TRUE(files.GetUserRegFile(u"Settings", u"Effects", path));
    EXPECT_EQ(CFile(path, CFile::modeRead).GetLength(), 1u);
    EXPECT_TRUE(files.CopyOriginalRegFile(u"Settings", u"Effects"));
    EXPECT_EQ(CFile(path, CFile::modeRead).GetLength(), 5u);

    ASSERT_TRUE(files.GetUserRegFile(u"Settings", u"ExportCache", path)); // none came with the program
    EXPECT_FALSE(OCFileName::Exists(path));
}

} // namespace
