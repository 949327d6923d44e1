// The pixels and the values of each filter by itself.

#include "engine/effects/filters/FilterParams.h"
#include "engine/effects/filters/tests/Examples.h"
#include "engine/parameters/tests/Sets.h"

#include <gtest/gtest.h>

#include <set>

namespace OrvanAV::Effects {
namespace {

using Colours = std::function<DWORD(int x, int y)>;

// What an effect makes of a picture in a film of 100 x 100.
class Filtered {
public:
    Filtered(const Kernel::CPtr<CEffectParams>& params, const Colours& colours, const CRect& picture = {0, 0, 100, 100},
             PixelFormat format = PixelFormat::Bgra32) {
        const Kernel::CPtr<CBitmap> bitmap = new CBitmap;
        bitmap->CreateEx(picture.Width() + 5, picture.Height() + 3, format, true, false);
        bitmap->Clear(0xFFFF00FF); // beside the picture: never to be seen
        const Kernel::CPtr<CVideoFrame> input = new CVideoFrame;
        input->SetBitmap(bitmap);
        input->SetLogicalRect(picture);
        input->SetValidRect(CRect(CPoint(2, 1), picture.Size()));
        for (int y = picture.top; y < picture.bottom; ++y) {
            for (int x = picture.left; x < picture.right; ++x) {
                const DWORD pixel = colours(x, y);
                std::memcpy(bitmap->GetBits(input->ToBitmap({x, y, x, y}).TopLeft()), &pixel,
                            bitmap->GetBytesPerPixel());
            }
        }
        params->SetDIBFormat(CDIBFormat(CSize(100, 100)));
        const Kernel::CPtr<CParamsTarget> op = params->CreateTarget();
        EXPECT_TRUE(params->SetIntoTarget(op));
        const CRect wanted = params->GetAffectedRect(picture) & CRect(0, 0, 100, 100);
        EXPECT_EQ(dynamic_cast<CEffectOp&>(*op).Apply(m_frame, *input, nullptr, wanted), CmdDone);
    }
    DWORD At(int x, int y) const { return GetPixel(*m_frame, x, y); }
    CRect Covered() const { return m_frame->GetLogicalRect(); }

private:
    Kernel::CPtr<CVideoFrame> m_frame;
};

constexpr DWORD Grey(int level) {
    return 0xFF000000 | static_cast<DWORD>(level) * 0x010101;
}
Colours All(DWORD pixel) {
    return [=](int, int) { return pixel; };
}
Colours Edge(DWORD left, DWORD right) {
    return [=](int x, int) { return x < 50 ? left : right; };
}

TEST(Filters, ABlurSoftensOnlyTheEdgesWithinTheFrame) {
    const auto blur = Make<CGaussianBlurParams>([](auto& p) { p.SetBlur(3); });
    for (const PixelFormat format : {PixelFormat::Bgr24, PixelFormat::Bgr32, PixelFormat::Bgra32}) {
        const Filtered inset(blur, All(Grey(200)), {20, 0, 80, 60}, format);
        EXPECT_EQ(inset.Covered(), CRect(11, 0, 89, 69));
        EXPECT_EQ(inset.At(50, 0), Grey(200));
        EXPECT_NEAR(Alpha(inset.At(19, 0)), 111, 3);
        EXPECT_NEAR(Red(inset.At(19, 0)), 200, 1); // it fades, but does not darken
        const Filtered fitted(blur, All(Grey(200)), {20, 0, 80, 100}, format);
        EXPECT_EQ(fitted.Covered(), CRect(20, 0, 80, 100));
        EXPECT_EQ(fitted.At(20, 50), Grey(200));
    }
    EXPECT_EQ(Filtered(blur, Edge(0, Grey(200)), {20, 0, 80, 100}).Covered(), CRect(11, 0, 89, 100)); // as credits
}

TEST(Filters, AnUnsharpMaskLeavesSmallChangesOut) {
    const auto sharpened = [](double amount, double threshold) {
        const auto mask = Make<CUnsharpMaskParams>([](auto& p) { p.SetBlur(2); });
        mask->SetAmount(amount);
        mask->SetThreshold(threshold);
        const Filtered edge(mask, Edge(0x80323232, 0x80969696));
        EXPECT_EQ(edge.At(99, 0), 0x80969696);
        return std::pair(Red(edge.At(49, 5)) - 50, Red(edge.At(50, 5)) - 150);
    };
    EXPECT_EQ(sharpened(1, 0), std::pair(-40, 40));
    EXPECT_EQ(sharpened(1, 0.1), std::pair(-14, 14));
    EXPECT_EQ(sharpened(0.5, 0.1), std::pair(0, 0));
    EXPECT_EQ(sharpened(5, 0), std::pair(-50, 105));
}

TEST(Filters, WhatIsBrightGlows) {
    const auto glow = Make<CDiffuseGlowParams>([](auto& p) { p.SetColour(RGB(255, 255, 0)); });
    EXPECT_EQ(Filtered(glow, All(Grey(85))).At(0, 0), Grey(85));
    EXPECT_EQ(Filtered(glow, All(0x80C8C8C8)).At(0, 0), 0x80FAFA14); // 230 of 255
    const Filtered edge(glow, Edge(Grey(0), Grey(255)), {10, 10, 90, 90});
    EXPECT_EQ(edge.Covered(), CRect(10, 10, 90, 90));
    EXPECT_GT(Red(edge.At(48, 10)), 30);
    EXPECT_EQ(edge.At(40, 10), Grey(0));
}

TEST(Filters, AReliefIsTheDifferenceOfNeighbours) {
    const auto emboss = Make<CEmbossParams>([](auto& p) { p.SetAngle(0), p.SetDepth(4); });
    EXPECT_EQ(emboss->GetRequiredRect({10, 10, 20, 20}), CRect(8, 10, 22, 20));
    const Filtered edge(emboss, Edge(Grey(100), Grey(28)), {30, 30, 70, 70});
    for (const auto& [x, level] : {std::pair{30, 100}, {32, 128}, {48, 56}, {51, 56}, {52, 128}, {68, 228}}) {
        EXPECT_EQ(edge.At(x, 30), Grey(level)) << x;
    }
    emboss->SetAngle(90); // lit from above
    emboss->SetBlendSource(50);
    const Filtered mixed(emboss, [](int, int y) { return Grey(y < 50 ? 100 : 20); });
    EXPECT_EQ(mixed.At(0, 50), Grey((208 + 20) / 2));
}

// What was keyed out is still green, and programs that draw leave white or black where nothing is.
TEST(Filters, ColoursOfWhatIsTransparentNeverShow) {
    for (const Example& example : MakeExamples()) {
        if (example.name == "motion-blur") { // which the renderer makes
            continue;
        }
        const Filtered white(example.params, Edge(0x00FFFFFF, Grey(100))),
            green(example.params, Edge(0x0000FF00, Grey(100)));
        for (int x = 0; x < 100; ++x) {
            const DWORD a = white.At(x, 50), b = green.At(x, 50);
            EXPECT_TRUE(a == b || (a | b) >> 24 == 0) << example.name << " at " << x;
        }
    }
}

TEST(Filters, AMosaicHasACellInTheMiddleOfTheFrame) {
    const auto mosaic = Make<CMosaicParams>([](auto& p) { p.SetYSize(4); });
    const Filtered ramp(mosaic, [](int x, int) { return Grey(2 * x); });
    for (const auto& [x, level] : {std::pair{0, 4}, {4, 4}, {44, 79}, {45, 99}, {54, 99}, {99, 194}}) {
        EXPECT_EQ(ramp.At(x, 7), Grey(level)) << x;
    }
    EXPECT_EQ(Filtered(mosaic, Edge(0x0000FF00, 0xFF102030)).At(46, 0), 0x80102030); // keyed out, green stays away
}

TEST(Filters, GrainFollowsItsSeedAndItsTime) {
    const auto noise = Make<CNoiseParams>([](auto& p) { p.SetPercentage(24.5), p.SetSeed(7); });
    noise->SetObjectTime(CTPos(Seconds(0.1)));
    const Filtered grain(noise, All(0x40808080), {30, 20, 100, 100});
    std::uint32_t state = 107;
    for (int i = 0; i < 100 * 100; ++i) {
        state = state * 1664525 + 1013904223;
        const int level = 128 + ((static_cast<int>(state >> 16 & 0x1FF) - 255) * 64 >> 8);
        if (grain.Covered().PtInRect({i % 100, i / 100})) {
            ASSERT_EQ(grain.At(i % 100, i / 100), Grey(level) & 0x40FFFFFF) << i;
        }
    }
}

TEST(Filters, AFrameCoversWhatLiesOutsideItsRectangle) {
    const auto frame = Make<CFrameParams>([](auto& p) { p.SetFrameRect({0.1, 0.1, 0.9, 0.9}), p.SetARGB(0x80FF0000); });
    const Filtered framed(frame, All(Grey(0)), {2, 1, 99, 50}, PixelFormat::Bgr32);
    EXPECT_EQ(framed.At(9, 20), 0xFF800000);
    EXPECT_EQ(framed.At(10, 10), Grey(0));
    EXPECT_EQ(framed.At(0, 0), 0x80FF0000);
    EXPECT_EQ(framed.At(89, 89), 0u);
    EXPECT_EQ(framed.At(90, 89), 0x80FF0000);
}

TEST(Filters, EachDamageOfAnOldFilmShowsByItself) {
    const struct {
        void (COldFilmParams::*set)(double);
        int least, most; // pixels that change in a frame, on average
    } damages[] = {{&COldFilmParams::SetNoise, 9700, 10000},    {&COldFilmParams::SetSplotches, 50, 400},
                   {&COldFilmParams::SetScratches, 300, 800},   {&COldFilmParams::SetColourize, 10000, 10000},
                   {&COldFilmParams::SetFlashing, 9000, 10000}, {&COldFilmParams::SetJitter, 20, 200}};
    for (const auto& [set, least, most] : damages) {
        const auto film = Make<COldFilmParams>([](auto& p) { p.SetSeed(1); });
        EXPECT_TRUE(film->IsIdentity());
        (*film.*set)(1);
        int changed = 0;
        for (int i = 0; i < 40; ++i) {
            film->SetObjectTime(CTPos(Seconds(i * 4.13 - 70)));
            const Filtered frame(film, All(Grey(100)), {0, 0, 100, 100}, PixelFormat::Bgr24);
            for (int at = 0; at < 100 * 100; ++at) {
                changed += frame.At(at % 100, at / 100) != Grey(100);
            }
        }
        EXPECT_GE(changed / 40, least);
        EXPECT_LE(changed / 40, most);
    }
}

TEST(Filters, AScratchLastsFromFrameToFrame) {
    const auto film = Make<COldFilmParams>([](auto& p) { p.SetSeed(3), p.SetScratches(0.25); });
    int last = -1, jumps = 0;
    for (int i = 0; i < 20 * 25; ++i) { // over the place where another layer begins
        film->SetObjectTime(CTPos(Seconds(i / 25.0)));
        const Filtered frame(film, All(Grey(0)), {0, 0, 100, 1});
        int x = 0;
        while (x < 100 && frame.At(x, 0) == Grey(0)) {
            ++x;
        }
        jumps += std::abs(x - std::exchange(last, x)) > 1;
    }
    EXPECT_GT(jumps, 1);
    EXPECT_LT(jumps, 14); // each lives three seconds or more
}

TEST(Filters, AShadowFallsBesideThePicture) {
    const Filtered shaded(MakeLayerEffects({Effect::OuterShadow}), All(Grey(200)), {30, 30, 60, 60},
                          PixelFormat::Bgr24);
    EXPECT_EQ(shaded.At(30, 30), Grey(200));
    EXPECT_NEAR(Alpha(shaded.At(61, 50)), 152, 5);
    EXPECT_LT(Alpha(shaded.At(28, 50)), 5);
    const Filtered feathered(MakeLayerEffects({Effect::Source}), All(Grey(200)), {0, 0, 100, 100}, PixelFormat::Bgr32);
    EXPECT_LT(Alpha(feathered.At(0, 50)), 60);
    EXPECT_EQ(feathered.At(50, 50), Grey(200));
}

// --- Values --------------------------------------------------------------------------------------------------------
TEST(Filters, WhatWasStoredOnceIsStillRead) {
    std::vector<Kernel::CPtr<CParams>> sets;
    for (const Example& example : MakeExamples()) {
        sets.push_back(example.params);
    }
    ExpectStored(TEST_DATA "/first-forms.bin", sets);
}

template<class Params>
Kernel::CPtr<Params> Between(double progress, void (*first)(Params&), void (*second)(Params&)) {
    return static_cast<Params*>(Make<Params>(first)->TweenParams(progress, Make<Params>(second)));
}

TEST(Filters, BetweenTwoKeys) {
    const auto glow = Between<CDiffuseGlowParams>(
        0.5, [](auto& p) { p.SetThreshold(0), p.SetColour(0); }, [](auto& p) { p.SetThreshold(255); });
    EXPECT_EQ(glow->GetThreshold(), 128);
    EXPECT_EQ(glow->GetColour(), RGB(128, 128, 128));
    const auto noise = Between<CNoiseParams>(
        0.75, [](auto& p) { p.SetPercentage(10), p.SetSeed(5); }, [](auto& p) { p.SetPercentage(20); });
    EXPECT_EQ(noise->GetPercentage(), 18);
    EXPECT_EQ(noise->GetSeed(), 5u);
    const auto film = Between<COldFilmParams>(
        0.75, [](auto& p) { p.SetSeed(5); }, [](auto& p) { p.SetJitter(1); });
    EXPECT_EQ(film->GetJitter(), 0.75);
    EXPECT_EQ(film->GetSeed(), 5u);
    const auto blur = Between<CMotionBlurParams>(
        0.5, [](auto&) {}, [](auto& p) { p.SetFrames(8); });
    EXPECT_EQ(blur->GetFrames(), 6);
}

TEST(Filters, NoTwoSetsBeginWithOneSeed) {
    std::set<std::uint32_t> seeds;
    for (int i = 0; i < 100; ++i) {
        seeds.insert({COldFilmParams().GetSeed(), CNoiseParams().GetSeed()});
    }
    EXPECT_EQ(seeds.size(), 200u);
}

} // namespace
} // namespace OrvanAV::Effects
