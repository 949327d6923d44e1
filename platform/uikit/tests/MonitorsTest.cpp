#include "platform/uikit/Monitors.h"

#include <gtest/gtest.h>

namespace {

TEST(Monitors, WindowsThatAreTooLargeAreCutBelowTheirCaption) {
    const CRect work = OUIEnumDisplayMonitors().front().work;
    const CRect large(work.left + 50, work.top + 50, work.right + 50, work.bottom + 50);
    const CRect cut = OUIFitWindowIntoMonitor(large);
    EXPECT_GT(cut.top, work.top);
    EXPECT_EQ(cut, CRect(work.left, cut.top, work.right, work.bottom));

    const CRect small(work.left + 50, work.top - 50, work.left + 150, work.top + 50);
    EXPECT_EQ(OUIFitWindowIntoMonitor(small), CRect(small.left, cut.top, small.right, cut.top + small.Height()));
}

} // namespace
