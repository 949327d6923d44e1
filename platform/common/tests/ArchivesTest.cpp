#include "platform/common/CompressionFile.h"
#include "platform/common/HashArchive.h"

#include <gtest/gtest.h>

#include <fstream>
#include <random>

namespace {

const CString Path = u"film.ksf";

std::string Content(std::size_t size) { // neither all the same nor all noise
    std::mt19937 random(1);
    std::string content;
    while (content.size() < size) {
        content += "clip " + std::to_string(random() % 1000);
    }
    return content;
}

template<class File>
void Write(const std::string& content) {
    File file;
    ASSERT_TRUE(file.Open(Path, CFile::modeCreate | CFile::modeWrite));
    file.Write(content.data(), static_cast<UINT>(content.size()));
    file.Close();
}

std::string ReadAll(CFile& file) {
    std::string content(file.GetLength(), ' ');
    EXPECT_EQ(file.Read(content.data(), static_cast<UINT>(content.size())), content.size());
    char more = 0;
    EXPECT_EQ(file.Read(&more, 1), 0u);
    return content;
}

TEST(CompressionFile, ReadsWhatItWroteAndPlainFiles) {
    for (const std::size_t size : {1, 1000, 3'000'000}) {
        for (const bool compressed : {true, false}) {
            const std::string content = Content(size);
            if (compressed) {
                Write<OCCompressionFile>(content);
            } else {
                Write<CFile>(content);
            }
            OCCompressionFile file;
            ASSERT_TRUE(file.Open(Path, CFile::modeRead));
            EXPECT_EQ(ReadAll(file), content);
            file.Seek(-1, CFile::end);
            char last = 0;
            EXPECT_EQ(file.Read(&last, 1), 1u);
            EXPECT_EQ(last, content.back());
            EXPECT_EQ(file.GetPosition(), content.size());
        }
    }
}

TEST(CompressionFile, RefusesDamagedFiles) {
    Write<OCCompressionFile>(Content(100'000));
    std::ifstream stored("film.ksf", std::ios::binary);
    const std::string whole((std::istreambuf_iterator<char>(stored)), {});
    for (std::size_t place = 10; place < whole.size(); place += 997) {
        std::string changed = whole;
        changed[place] ^= 0x10;
        for (const std::string& damaged : {changed, whole.substr(0, place)}) {
            Write<CFile>(damaged);
            OCCompressionFile file;
            CFileException error;
            EXPECT_FALSE(file.Open(Path, CFile::modeRead, &error)) << place;
            EXPECT_EQ(error.m_cause, CFileException::invalidFile);
        }
    }
}

TEST(CompressionFile, KeepsTheOldFileUntilItIsClosed) {
    Write<OCCompressionFile>("old");
    {
        OCCompressionFile file;
        ASSERT_TRUE(file.Open(Path, CFile::modeCreate | CFile::modeWrite));
        file.Write("new", 3);
    }
    Write<OCCompressionFile>(""); // closed without a byte
    OCCompressionFile file;
    ASSERT_TRUE(file.Open(Path, CFile::modeRead));
    EXPECT_EQ(ReadAll(file), "old");
}

TEST(HashArchive, GivesTheSameHashForEver) {
    CArchive* const archive = OCHashArchiveOpen();
    *archive << std::int32_t{7} << CString(u"film");
    EXPECT_EQ(OCHashArchiveClose(archive), 661019959u);
    EXPECT_EQ(~OCCRC32::DataCRC32("6789", 4, OCCRC32::DataCRC32("12345", 5)), 0xCBF43926u);
}

} // namespace
