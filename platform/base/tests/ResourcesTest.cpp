#include "platform/base/Resources.h"

#include <gtest/gtest.h>

TEST(Resources, ANumberThatIsTakenTwiceStopsTheProgramAndNamesBothRows) {
    static constexpr Resources::Text First[] = {{1, u"Copy"}}, Second[] = {{1, u"Move"}};
    Resources::AddRows(First);
    EXPECT_DEATH(Resources::AddRows(Second), "number 1 is taken twice: by the text \"Copy\" and by the text \"Move\"");
}
