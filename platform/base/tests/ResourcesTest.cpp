#include "platform/base/Resources.h"

#include <gtest/gtest.h>

TEST(Resources, ANumberThatIsTakenTwiceStopsTheProgramAndNamesBothRows) {
    static constexpr Resources::Text first[] = {{1, u"Copy"}}, second[] = {{1, u"Move"}};
    Resources::AddRows(first);
    EXPECT_DEATH(Resources::AddRows(second), "number 1 is taken twice: by the text \"Copy\" and by the text \"Move\"");
}
