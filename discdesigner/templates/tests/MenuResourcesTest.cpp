#include "discdesigner/templates/MenuResources.h"
#include "discdesigner/templates/XmlFiles.h"
#include "discdesigner/templates/XmlValues.h"
#include "platform/common/FileName.h"
#include "platform/common/tests/SilentDrive.h"
#include "platform/drawing/FilterManager.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

void Write(const std::string& path, const char* text) {
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    std::ofstream(path) << text;
}

TEST(XmlObjectDir, FoldersAndArchives) {
    std::filesystem::remove_all("colours");
    Write("colours/b.xml", "<XmlColour Name='Blue' Colour='0,0,255'/>");
    Write("colours/a.xml", "<XmlObjectCollection Name='Warm'><XmlColour Name='Red'/></XmlObjectCollection>");
    Write("colours/notes.txt", "<XmlColour Name='Green'/>");
    Write("colours/broken.xml", "<XmlColour");
    Write("colours/more/c.xml", "<XmlColour Name='blue'/>");
    const CString here = CString::FromUtf8(std::filesystem::current_path().string());
    const XmlObjectDir folder(here + u"/colours", {here, u"$Here"});
    ASSERT_TRUE(folder.WriteArchive(u"colours.axml"));
    const auto archive = XmlObjectDir::ReadArchive(u"colours.axml", {u"/elsewhere", u"$Here"});
    ASSERT_TRUE(archive);
    EXPECT_EQ(archive->GetChildFromIndex(0)->GetLiteralDir(), u"/elsewhere/colours/more");
    for (const XmlObjectDir* const dir : {&folder, static_cast<const XmlObjectDir*>(archive.get())}) {
        ASSERT_EQ(dir->GetNumObjects(), 2);
        EXPECT_EQ(dir->GetObjectFromIndex(0)->GetName(), u"Warm") << "in the order of the files";
        EXPECT_EQ(dir->GetObjects(true).size(), 3u);
        EXPECT_EQ(dir->GetObjectFromName<XmlColour>(u"BLUE")->GetColour(), RGB(0, 0, 255));
        EXPECT_TRUE(dir->GetObjectFromName<XmlColour>(u"red"));
        EXPECT_FALSE(dir->GetObjectFromName(u"Green"));
    }
    EXPECT_EQ(folder.GetLiteralDirContents(here + u"/colours/more/"), folder.GetChildFromIndex(0));
    EXPECT_FALSE(XmlObjectDir::ReadArchive(u"colours/b.xml", {}));
}

TEST(SyncBitmapCache, LargePicturesAndMasks) {
    OrvanGDI::CLtBitmap picture(4196, 10, 32);
    picture.Clear(0xFFFFFFFF);
    picture.Clear(0xFF000000, CRect(0, 0, 2098, 10));
    ASSERT_TRUE(OrvanGDI::FilterManager().Save(picture, u"half.png"));
    SyncBitmapCache cache;
    const SyncBitmapCache::Picture half = cache.GetPicture(u"half.png");
    ASSERT_TRUE(half.bitmap);
    EXPECT_EQ(half.size, CSize(4196, 10));
    EXPECT_EQ(half.bitmap->Size(), CSize(2098, 5));
    EXPECT_EQ(cache.GetPicture(u"half.png").bitmap.Get(), half.bitmap.Get());
    const auto mask = cache.GetMask(u"half.png").bitmap;
    EXPECT_EQ(mask->GetBits(CPoint(100, 2))[3], 255);
    EXPECT_EQ(mask->GetBits(CPoint(2000, 2))[3], 0);
    EXPECT_FALSE(cache.GetPicture(u"missing.png").bitmap);

    // The user's own may change.
    EXPECT_EQ(cache.GetUserPicture(u"half.png").size, CSize(4196, 10));
    ASSERT_TRUE(OrvanGDI::FilterManager().Save(OrvanGDI::CLtBitmap(8, 8, 32), u"half.png"));
    EXPECT_EQ(cache.GetUserPicture(u"half.png").size, CSize(8, 8));
    std::filesystem::create_directories("asleep");
    std::filesystem::copy_file("half.png", "asleep/half.png", std::filesystem::copy_options::overwrite_existing);
    ASSERT_TRUE(cache.GetUserPicture(u"asleep/half.png").bitmap);
    const SilentDrive drive("asleep");
    EXPECT_TRUE(cache.GetUserPicture(u"asleep/half.png").bitmap);
}

} // namespace
