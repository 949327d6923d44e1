#include "platform/common/FileHunter.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

namespace {

class Hunter : public OCFileHunter {
public:
    CString answer;
    bool refuse = false;
    int asked = 0;

protected:
    CString Ask(const CString&, const CString&, bool& noToAll) override {
        ++asked;
        noToAll = refuse;
        return answer;
    }
};

TEST(FileHunter, OneAnswerFindsTheRestOfAMovedFolder) {
    const CString now = GetTempPathW() + u"FileHunterTest/new";
    for (const char16_t* folder : {u"/day 1", u"/day 2"}) {
        OCFileName::CreateFolder(now + folder);
        CFile(now + folder + u"/a.mp4", CFile::modeCreate | CFile::modeWrite).Close();
    }
    Hunter hunter;
    hunter.answer = now + u"/day 1/a.mp4";
    EXPECT_EQ(hunter.LocateFile(u"/gone/day 1/a.mp4", u""), now + u"/day 1/a.mp4");
    EXPECT_EQ(hunter.LocateFile(u"\\gone\\day 2\\a.mp4", u""), now + u"/day 2/a.mp4");
    EXPECT_EQ(hunter.asked, 1);
    for (int clip = 0; clip < 2; ++clip) { // its picture, its sound
        EXPECT_EQ(hunter.LocateFile(u"/gone/old name.mp4", u""), hunter.answer);
        EXPECT_EQ(hunter.asked, 2);
    }

    hunter.answer = u"";
    hunter.refuse = true;
    EXPECT_EQ(hunter.LocateFile(u"/gone/day 3/a.mp4", u""), u"/gone/day 3/a.mp4");
    EXPECT_EQ(hunter.LocateFile(u"/gone/day 4/a.mp4", u""), u"/gone/day 4/a.mp4");
    EXPECT_EQ(hunter.asked, 3) << "no to all";
    hunter.SetNoToAll(false);
    hunter.LocateFile(u"/gone/day 4/a.mp4", u"");
    EXPECT_EQ(hunter.asked, 4);
    OCFileName::DeleteDirectory(GetTempPathW() + u"FileHunterTest");
}

TEST(FileHunter, ARenamedFolderIsFoundByTheTimeOfItsFiles) {
    const CString place = GetTempPathW() + u"RenamedFolderTest";
    CFileStatus file;
    auto written = std::filesystem::file_time_type::clock::now();
    for (const char16_t* folder : {u"/another trip", u"/our trip"}) { // a camera's files have the same names everywhere
        OCFileName::CreateFolder(place + folder + u"/DCIM");
        const CString path = place + folder + u"/DCIM/1.mp4";
        CFile(path, CFile::modeCreate | CFile::modeWrite).Close();
        std::filesystem::last_write_time(ToNative(path), written -= std::chrono::hours(1));
        CFile::GetStatus(path, file);
    }
    CFile(place + u"/our trip/2.mp4", CFile::modeCreate | CFile::modeWrite).Close();
    Hunter hunter;
    EXPECT_EQ(hunter.LocateFile(place + u"/trip/DCIM/1.mp4", u"", file.m_mtime), place + u"/our trip/DCIM/1.mp4");
    EXPECT_EQ(hunter.LocateFile(place + u"/trip/2.mp4", u""), place + u"/our trip/2.mp4") << "it is known by now";
    EXPECT_EQ(hunter.asked, 0);
    OCFileName::DeleteDirectory(place);
}

TEST(FileHunter, AFolderWithACopyOfOneFileIsNotTakenForTheOthers) {
    const CString place = GetTempPathW() + u"CopyOfOneFileTest";
    const auto now = std::filesystem::file_time_type::clock::now();
    CFileStatus first, second;
    for (const char16_t* folder : {u"/album", u"/our trip", u"/other album"}) { // folders are listed in any order
        const bool isOurs = folder == std::u16string_view(u"/our trip");
        const auto create = [&](const char16_t* name, std::chrono::hours age, CFileStatus& file) {
            const CString path = place + folder + name;
            CFile(path, CFile::modeCreate | CFile::modeWrite).Close();
            std::filesystem::last_write_time(ToNative(path), now - age);
            CFileStatus other;
            CFile::GetStatus(path, isOurs ? file : other);
        };
        OCFileName::CreateFolder(place + folder);
        create(u"/1.mp4", std::chrono::hours(1), first);
        create(u"/2.mp4", std::chrono::hours(isOurs ? 2 : 3), second);
    }
    Hunter hunter;
    hunter.LocateFile(place + u"/trip/1.mp4", u"", first.m_mtime);
    EXPECT_EQ(hunter.LocateFile(place + u"/trip/2.mp4", u"", second.m_mtime), place + u"/our trip/2.mp4");
    OCFileName::DeleteDirectory(place);
}

TEST(FileHunter, FilesOfOneTimeAreToldApartByWhatTheyHold) {
    const CString place = GetTempPathW() + u"FilesOfOneTimeTest";
    CFileStatus file;
    const auto unpacked = std::filesystem::file_time_type::clock::now();
    for (const char16_t* folder : {u"/a party", u"/our trip", u"/parents"}) {
        OCFileName::CreateFolder(place + folder);
        const CString path = place + folder + u"/1.mp4";
        CFile(path, CFile::modeCreate | CFile::modeWrite)
            .Write(folder, folder[1] == 'o'   ? 8
                           : folder[1] == 'a' ? 6
                                              : 4);
        std::filesystem::last_write_time(ToNative(path), unpacked);
        CFile::GetStatus(path, file);
    }
    const CString gone = place + u"/trip/1.mp4";
    Hunter hunter;
    hunter.refuse = true;
    EXPECT_EQ(hunter.LocateFile(gone, u"", file.m_mtime), gone) << "nobody can tell";
    struct : Hunter {
        bool MayBe(const CString&, const CString& candidate) override { return candidate.Find(u"our trip") > 0; }
    } knowing;
    EXPECT_EQ(knowing.LocateFile(gone, u"", file.m_mtime), place + u"/our trip/1.mp4");
    OCFileName::DeleteDirectory(place);
}

TEST(FileHunter, FilesThatWereSentWithTheFilmAreFoundBesideIt) {
    const CString film = GetTempPathW() + u"FilesBesideFilmTest";
    OCFileName::CreateFolder(film + u"/Photos");
    for (const char16_t* name : {u"/sea.mp4", u"/Photos/1.jpg"}) {
        CFile(film + name, CFile::modeCreate | CFile::modeWrite).Close();
    }
    CFileStatus file;
    CFile::GetStatus(film + u"/sea.mp4", file);
    Hunter hunter;
    hunter.SetFilmFolder(film);
    EXPECT_EQ(hunter.LocateFile(u"/gone/Videos/sea.mp4", u"", file.m_mtime), film + u"/sea.mp4");
    EXPECT_EQ(hunter.LocateFile(u"/gone/Photos/1.jpg", u"", file.m_mtime), film + u"/Photos/1.jpg");
    EXPECT_EQ(hunter.asked, 0);
    hunter.LocateFile(u"/gone/Music/sea.mp4", u"", CTime(1).GetFileTime());
    EXPECT_EQ(hunter.asked, 1) << "it is another one";
    OCFileName::DeleteDirectory(film);
}

} // namespace
