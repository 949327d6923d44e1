#include "discdesigner/templates/DocSize.h"

#include "discdesigner/burning/DiscSizes.h"
#include "platform/base/Archive.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

constexpr double NarrowNtsc = 10.0 / 11, WidePal = 118.0 / 81;

TEST(DocSize, FormatOfAFrame) {
    EXPECT_EQ(DocSize(720, 480, NarrowNtsc, 29.97), DocSize(DocSize::NTSC_DVD));
    const DocSize square(640, 480, 1, 29.97);
    EXPECT_EQ(square.GetType(), DocSize::Unknown);
    EXPECT_EQ(square.GetDim(), CSize(720, 480));

    const struct {
        int height;
        double frameRate, pixelAspectRatio;
        DocSize::Type nearest;
    } cases[] = {
        {528, 29.97, WidePal, DocSize::PAL_DVD_WIDESCREEN}, // as far from 480 lines as from 576
        {1080, 25, 1, DocSize::PAL_DVD},
        {240, 29.97, 40.0 / 33, DocSize::NTSC_VCD}, // no wide Video CD
        {480, 24, 1.2, DocSize::NTSC_DVD_WIDESCREEN},
    };
    for (const auto& [height, frameRate, shape, nearest] : cases) {
        bool exact = true;
        EXPECT_EQ(DocSize::MatchSize(700, height, shape, frameRate, exact).GetType(), nearest) << height;
        EXPECT_FALSE(exact);
    }
}

TEST(DocSize, PixelShapesSnapToUsualOnes) {
    EXPECT_EQ(DocSize::MatchAspect(1, 0.001), 1.0);
    EXPECT_EQ(DocSize::MatchAspect(1.3334, 0.001), 4.0 / 3);
    EXPECT_EQ(DocSize::MatchAspect(1.092593, 0.001), 59.0 / 54);
    EXPECT_EQ(DocSize::MatchAspect(1.5, 0.001), std::nullopt);
}

TEST(DocSize, WideVideoCdIsWrittenNarrow) {
    DocSize size(DocSize::PAL_VCD_WIDESCREEN);
    EXPECT_FALSE(size.ValidBurnType());
    EXPECT_TRUE(size.ValidateBurnType());
    EXPECT_EQ(size, DocSize(DocSize::PAL_VCD));
    EXPECT_FALSE(DocSize().ValidateBurnType());
}

TEST(DocSize, PagesOfTheOtherStandardLoseTheirSides) {
    const DocSize ntsc(DocSize::NTSC_DVD), pal(DocSize::PAL_DVD);
    EXPECT_EQ(ntsc.GetLayoutSafeLogicalRect(pal), CRect(375, 0, 589'875, 432'000));
    EXPECT_EQ(pal.GetLayoutSafeLogicalRect(ntsc), CRect());
    EXPECT_EQ(pal.GetLayoutSafeLogicalRect(pal), CRect(0, 0, 590'250, 432'000));
    EXPECT_EQ(pal.GetLayoutSafeLogicalRect(DocSize(DocSize::PAL_DVD_WIDESCREEN)), CRect());
}

TEST(DiscSizes, AVideoCdOf80MinutesHoldsThem) {
    constexpr ULONGLONG Disc = 360'000 * 2048, Estimate = 900'000'000; // of the MPEG file, which has a fixed rate
    const auto minutes = [](double number) { return OrvanAV::CTDur(OrvanAV::Seconds(60 * number)); };
    EXPECT_LT(EstimateFilmSize(DocSize(DocSize::PAL_VCD), Estimate, minutes(79.5)), Disc);
    EXPECT_GT(EstimateFilmSize(DocSize(DocSize::PAL_VCD), Estimate, minutes(80.5)), Disc);
    EXPECT_GT(EstimateFilmSize(DocSize(DocSize::PAL_DVD), Estimate, minutes(1)), Estimate);
}

TEST(DocSize, Stored) {
    const DocSize wide(DocSize::PAL_DVD_WIDESCREEN);
    CSharedFile file;
    CArchive storing(&file, CArchive::store);
    storing << &wide;
    storing.Close();
    file.SeekToBegin();
    CArchive loading(&file, CArchive::load);
    DocSize* read = nullptr;
    loading >> read;
    const std::unique_ptr<DocSize> owned(read);
    ASSERT_TRUE(owned);
    EXPECT_EQ(*owned, wide);
}

} // namespace
