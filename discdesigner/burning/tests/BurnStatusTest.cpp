#include "discdesigner/burning/BurnStatus.h"

#include <gtest/gtest.h>

using namespace OrvanBurnAS;

namespace {

struct MadeUpJob : BurnProject {
    MadeUpJob() : BurnProject(true) {}
    using BurnProject::GenericError;
    using BurnProject::SetState;
};

TEST(BurnStatus, SaysWhatTheJobDoes) {
    using enum BurnProject::State;
    MadeUpJob job;
    const struct {
        BurnProject::State state;
        const char16_t* text;
    } cases[] = {{Idle, u"Idle"},           {ExportingStages, u"Exporting"}, {ExportCancelled, u"Cancelling"},
                 {Rendering, u"Rendering"}, {Burning, u"Writing"},           {Erasing, u"Erasing disc"}};
    for (const auto& [state, text] : cases) {
        job.SetState(state);
        EXPECT_EQ(DescribeAction(job), text);
    }
    job.GenericError(BurnProject::ErrorCode::BurnError);
    EXPECT_EQ(DescribeAction(job), u"Failed - Disc writing");
    EXPECT_EQ(DescribeTimeLeft(job), u"Unknown");
    job.SetState(ExportCancelled);
    job.GenericError(BurnProject::ErrorCode::ExportError);
    EXPECT_EQ(DescribeAction(job), u"Cancelled") << "that is no failure";
    job.SetState(Burning);
    job.GenericError(BurnProject::ErrorCode::BurnComplete);
    EXPECT_EQ(DescribeAction(job), u"Finished");
    EXPECT_EQ(DescribeTimeLeft(job), u"00:00:00");
    job.SetDiscImageWrite(BurnProject::DiscImageType::ISO, u"/films/holiday.iso"); // of a Video CD
    EXPECT_GE(DescribeAction(job).Find(u"\"holiday.cue\""), 0);
}

TEST(BurnStatus, SaysWhatCanBeDoneWithTheDisc) {
    const CMediaInfo blank{.kind = CMediaInfo::DVD, .isBlank = true, .suitsDVD = true};
    const CMediaInfo used{.kind = CMediaInfo::DVD, .isErasable = true, .suitsDVD = true};
    const CMediaInfo full{.kind = CMediaInfo::DVD, .suitsDVD = true};
    const struct {
        CMediaInfo disc;
        std::optional<bool> wantsDVD;
        const char16_t* text;
    } cases[] = {
        {{}, true, u"No disc, please insert a blank/re-writable DVD"},
        {{}, {}, u"No disc, please insert a blank/re-writable disc"},
        {blank, true, u"Disc ready"},
        {blank, {}, u"Disc ready"},
        {blank, false, u"Wrong disc, please insert a blank/re-writable CD"},
        {used, true, u"Non empty DVD, press erase to prepare for write"},
        {used, {}, u"Non empty disc, press erase to prepare for write"},
        {full, true, u"DVD full, please insert a blank/re-writable DVD"},
    };
    for (const auto& [disc, wantsDVD, text] : cases) {
        EXPECT_EQ(DescribeDisc(disc, wantsDVD), text);
    }
}

} // namespace
