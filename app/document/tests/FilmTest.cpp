#include "app/document/VideoObjects.h"
#include "app/document/tests/ExampleFilm.h"
#include "platform/base/Path.h"
#include "platform/common/CompressionFile.h"
#include "platform/common/FileName.h"

#include <gtest/gtest.h>

using namespace OrvanAV;
using namespace Timeline;

namespace {

std::vector<BYTE> ContentOf(const CString& path) {
    OCCompressionFile file;
    file.OpenOrThrow(path, CFile::modeRead);
    std::vector<BYTE> bytes(file.GetLength());
    file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
    return bytes;
}

std::string Joined(const Report& report) {
    std::string all;
    for (const CString& text : report.GetTexts()) {
        all += text.ToUtf8();
    }
    return all;
}

class FilmFiles : public testing::Test {
protected:
    void Write(Film& film, const CString& file) { ASSERT_TRUE(WriteFilm(film, file, report)) << Joined(report); }
    std::unique_ptr<Film> Read(const CString& file) {
        std::unique_ptr<Film> film = ReadFilm(file, report);
        EXPECT_TRUE(film) << Joined(report);
        return film;
    }

    const CString path = GetTempPathW() + u"example.ksf", again = GetTempPathW() + u"again.ksf";
    Report report;
};

TEST_F(FilmFiles, HoldAllOfAFilm) {
    Write(*CreateExampleFilm(), path);
    const std::unique_ptr<Film> film = Read(path);
    ASSERT_TRUE(film);
    Write(*film, again);
    EXPECT_EQ(ContentOf(again), ContentOf(path));

    EXPECT_EQ(film->settingsTemplate, u"HD 25");
    EXPECT_EQ(film->markers.GetAll().size(), 4u);
    const auto& clip = dynamic_cast<CVideoFileSource&>(*film->timeline->GetVideoMaster()->GetChild()->GetChild());
    EXPECT_EQ(clip.GetFileName(), u"/films/sea.mp4");
    EXPECT_EQ(clip.GetMarkers().at(0)->GetName(), u"Waves");
    EXPECT_EQ(film->basket->folders.at(0)->items.size(), 1u);
    EXPECT_EQ(film->timeline->GetLinkIDs().FirstFreeFrom(0), 1);
}

} // namespace
