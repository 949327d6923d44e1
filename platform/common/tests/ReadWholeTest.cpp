#include "platform/common/ReadWhole.h"

#include <gtest/gtest.h>

namespace {

TEST(ReadWhole, SaysWhenTheDiskCannotBeRead) {
    int value = 0;
    CFile file(u"/proc/self/mem", CFile::modeRead); // which opens, and then answers as a scratched disc does
    EXPECT_FALSE(ReadWhole(file, &value, sizeof value));
}

} // namespace
