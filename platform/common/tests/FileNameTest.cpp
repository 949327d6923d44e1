#include "platform/common/FileName.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"

#include <gtest/gtest.h>

namespace {

TEST(FileName, Parts) {
    struct Case {
        const char16_t *path, *folder, *file, *title, *extension;
    };
    for (const Case& c : {
             Case{u"/films/My film.v2.ksf", u"/films", u"My film.v2.ksf", u"My film.v2", u"ksf"},
             Case{u"C:\\Films\\a.MP4", u"C:/Films", u"a.MP4", u"a", u"MP4"},
             Case{u"..\\clips/a", u"../clips", u"a", u"a", u""},
             Case{u"/a.b/c", u"/a.b", u"c", u"c", u""},
             Case{u"/card/", u"/", u"card", u"card", u""},
             Case{u".hidden", u"", u".hidden", u".hidden", u""},
             Case{u"", u"", u"", u"", u""},
         }) {
        SCOPED_TRACE(CString(c.path).ToUtf8());
        EXPECT_EQ(OCFileName::GetPath(c.path), c.folder);
        EXPECT_EQ(OCFileName::GetFile(c.path), c.file);
        EXPECT_EQ(OCFileName::GetTitle(c.path), c.title);
        EXPECT_EQ(OCFileName::GetExt(c.path), c.extension);
    }
}

TEST(FileName, RelativePathsFindBack) {
    struct Case {
        const char16_t *folder, *path, *relative;
    };
    for (const Case& c : {
             Case{u"/home/u/films", u"/home/u/films/a.mp4", u"a.mp4"},
             Case{u"/home/u/films/", u"/home/u/clips/day 1/a.mp4", u"..\\clips\\day 1\\a.mp4"},
             Case{u"/home/u/films", u"/media/card/a.mp4", u""}, // only the root in common
             Case{u"/home/1/2/3/4", u"/home/a.mp4", u""},       // too far up
             Case{u"", u"/home/a.mp4", u""},
             Case{u"/home/u", u"a.mp4", u""},
         }) {
        SCOPED_TRACE(CString(c.path).ToUtf8());
        const CString relative = OCFileName::GetRelativePath(c.folder, c.path);
        EXPECT_EQ(relative, c.relative);
        if (!relative.IsEmpty()) {
            EXPECT_EQ(OCFileName::Join(c.folder, relative), c.path);
        }
    }
    EXPECT_EQ(OCFileName::Join(u"/films", u"C:\\clips\\a.mp4"), u"C:/clips/a.mp4");
}

TEST(FileName, FilesOnDisk) {
    const CString folder = OCFileName::Join(GetTempPathW(), u"FileNameTest/some/levels");
    ASSERT_TRUE(OCFileName::CreateFolder(folder));
    ASSERT_TRUE(OCFileName::CreateFolder(folder + u"/")); // it is there already

    OCFileName file = OCFileName::Join(folder, u"clip.mp4");
    for (const char16_t* free : {u"clip.mp4", u"clip (1).mp4", u"clip (2).mp4"}) {
        file.MakeUnique();
        EXPECT_EQ(OCFileName::GetFile(file), free);
        CFile(file, CFile::modeCreate | CFile::modeWrite).Close();
        file = OCFileName::Join(folder, u"clip.mp4");
    }
    EXPECT_TRUE(OCFileName::IsSameFileAs(file, folder + u"\\..\\levels\\clip.mp4"));
    EXPECT_FALSE(OCFileName::IsSameFileAs(file, folder + u"/Clip.mp4"));
    EXPECT_EQ(OCFileName::GetName(file), u"clip");

    const CString dotted = folder + u"/Day 1.5";
    ASSERT_TRUE(OCFileName::CreateFolder(dotted));
    EXPECT_EQ(OCFileName::GetName(dotted), u"Day 1.5");
    EXPECT_FALSE(OCFileName::Exists(dotted));

    EXPECT_TRUE(OCFileName::DeleteDirectory(OCFileName::Join(GetTempPathW(), u"FileNameTest")));
    EXPECT_FALSE(OCFileName::ExistsAsDir(folder));
}

} // namespace
