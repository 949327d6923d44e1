#include "platform/base/Collections.h"
#include "platform/base/Archive.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

namespace {

TEST(Collections, StringArraysAreStoredWithBothSizesOfCount) {
    for (const int count : {0, 2, 0xFFFE, 0xFFFF, 0x10001}) {
        CStringArray texts;
        texts.SetSize(count);
        if (count) {
            texts.SetAt(count - 1, u"last");
        }
        CSharedFile file;
        CArchive writer(&file, CArchive::store);
        texts.Serialize(writer);
        writer.Close();
        file.SeekToBegin();
        CArchive reader(&file, CArchive::load);
        CStringArray read;
        read.Add(u"forgotten");
        read.Serialize(reader);
        ASSERT_EQ(read.GetSize(), count);
        EXPECT_TRUE(!count || read[count - 1] == u"last");
        EXPECT_EQ(reader.Read(&read, 1), 0u);
    }
}

TEST(Collections, WrongIndexThrows) {
    CArray<int> numbers;
    numbers.Add(1);
    for (const int wrong : {-1, 1}) {
        EXPECT_THROW(
            try { numbers[wrong] = 2; } catch (CInvalidArgException* error) {
                error->Delete();
                throw 0;
            },
            int);
    }
}

} // namespace
