#include "engine/foundation/Gain.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

TEST(Gain, DecibelsFactorsAndFaders) {
    const double silence = CGain::GetMinusInf(), infinity = OCFPExcept::GetInfinityDouble(true);
    const struct {
        double decibels, factor, position;
    } cases[] = {{0, 1, 0}, {silence, 0, -1}, {infinity, infinity, 1}, {-60, 0.001, -0.9}, {60, 1'000, 0.9}};
    for (const auto& [decibels, factor, position] : cases) {
        EXPECT_DOUBLE_EQ(CGain(decibels).GetLinear(), factor);
        EXPECT_DOUBLE_EQ(CGain(decibels).GetFaderPos(), position);
        EXPECT_TRUE(CGain::FromFaderPos(position) == CGain(decibels)) << decibels;
        CGain gain;
        gain.SetLinear(factor);
        EXPECT_TRUE(gain == CGain(decibels)) << decibels;
    }
}

TEST(Gain, SilenceStaysSilence) {
    CGain gain;
    EXPECT_TRUE(gain.IsUnity());
    gain.SetLinear(-1);
    EXPECT_TRUE((gain + CGain(6)).IsMinusInf());
    EXPECT_FALSE(gain == CGain(-1'000));

    CSharedFile file;
    CArchive out(&file, CArchive::store);
    out << &gain;
    out.Close();
    file.SeekToBegin();
    CArchive in(&file, CArchive::load);
    CGain* read = nullptr;
    in >> read;
    const std::unique_ptr<CGain> owner(read);
    EXPECT_TRUE(*read == gain);
}

} // namespace
