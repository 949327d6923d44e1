#include "app/document/Effects.h"
#include "app/document/EnvelopeGeometry.h"
#include "app/document/Film.h"
#include "app/document/VideoObjects.h"
#include "engine/parameters/MotionParams.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace Timeline {

using namespace OrvanAV;

namespace {

constexpr CTPos Second = TicksPerSecond;

TEST(Envelopes, FollowTheClipThatIsTrimmed) {
    struct Case {
        KeyMode mode;
        double time, after; // when a clip of 10 seconds begins at 2 and ends at 6
    };
    const Case cases[] = {{KeyMode_Absolute, 5, 5},  {KeyMode_Proportional, 5, 4}, {KeyMode_FromStart, 1, 3},
                          {KeyMode_FromStart, 4, 6}, {KeyMode_FromEnd, 9, 5},      {KeyMode_FromEnd, 6, 2}};
    CVideoFileSource clip;
    clip.SetRange({0, 10 * TicksPerSecond});
    CEnvelope& opacity = *clip.GetEnvelopeGroup()->GetEnvelope(0);
    for (const Case& test : cases) {
        opacity.Reset(CTPos(Seconds(test.time)));
        opacity.SetKeyModes(test.mode, clip.GetRange());
        EXPECT_EQ(clip.UpdateRange({2 * TicksPerSecond, 6 * TicksPerSecond}), test.mode != KeyMode_Absolute);
        EXPECT_EQ(opacity.GetKeyTime(0), CTPos(Seconds(test.after))) << test.mode;
    }
    clip.ResetRange();
    EXPECT_EQ(opacity.GetCommonKeyMode(), KeyMode_Absolute);
}

TEST(Envelopes, KeepTheOrderOfTheirKeysWhenTimeIsCutOut) {
    COpacityEnvelope opacity;
    for (const int second : {19, 12, 21}) {
        opacity.GetFunction().AddKey(CTPos(Seconds(second)), 1.0 / second);
    }
    opacity.ShiftKeys(CTPos(Seconds(20)), CTDur(-10 * TicksPerSecond));
    std::vector<CTPos> times;
    for (int key = 0; key < opacity.GetKeyCount(); ++key) {
        times.push_back(opacity.GetKeyTime(key));
    }
    EXPECT_TRUE(std::ranges::is_sorted(times));
    EXPECT_EQ(times.back(), CTPos(Seconds(11)));
    EXPECT_DOUBLE_EQ(opacity.Evaluate(CTPos(Seconds(15))), 1.0 / 21);
}

TEST(Envelopes, KeepTheValuesOfWhatFollowsWhenTimeIsCutOut) {
    const struct {
        std::vector<std::pair<double, double>> keys;
        double before, behind;                                         // when 10 to 20 goes
    } cases[] = {{{{2, 1}, {12, 1}, {13, 0}, {17, 0}, {18, 1}}, 1, 1}, // a fade out and in again
                 {{{2, 1}, {12, 0}, {13, 0.5}}, 0, 0.5},
                 {{{10, 1}, {15, 0}}, 1, 0}, // a step at the cut
                 {{{2, 1}, {20, 1}, {20.001, 0}}, 1, 0},
                 {{{2, 1}, {15, 1}, {20, 0}, {20.001, 1}}, 1, 1}, // up to where something was cut out before
                 {{{2, 1}, {15, 1}, {15, 0}}, 1, 1}};             // of two at one time the first has always counted
    for (const auto& [keys, before, behind] : cases) {
        COpacityEnvelope opacity;
        opacity.RemoveAllKeys();
        for (const auto& [time, value] : keys) {
            opacity.GetFunction().AddKey(CTPos(Seconds(time)), value);
        }
        opacity.ShiftKeys(CTPos(Seconds(20)), CTDur(-10 * TicksPerSecond));
        EXPECT_NEAR(opacity.Evaluate(CTPos(Seconds(9.999))), before, 0.01);
        EXPECT_NEAR(opacity.Evaluate(CTPos(Seconds(10.002))), behind, 0.01);
        EXPECT_NEAR(opacity.Evaluate(CTPos(Seconds(30))), behind, 0.01);
    }
}

TEST(Envelopes, KeepTheirStepsWhenSomethingComesInThere) {
    for (const double first : {9.999, 10.0}) {
        COpacityEnvelope opacity;
        opacity.RemoveAllKeys();
        opacity.GetFunction().AddKey(CTPos(Seconds(first)), 1);
        opacity.GetFunction().AddKey(CTPos(Seconds(first + 0.001)), 0);
        opacity.ShiftKeys(CTPos(Seconds(10)), CTDur(5 * TicksPerSecond));
        EXPECT_DOUBLE_EQ(opacity.Evaluate(CTPos(Seconds(14.9))), 1);
        EXPECT_DOUBLE_EQ(opacity.Evaluate(CTPos(Seconds(15.1))), 0);
    }
}

// In seconds, the one whose keys are older first.
COpacityEnvelope Fade(std::initializer_list<std::pair<KeyMode, double>> fades) {
    COpacityEnvelope opacity;
    opacity.RemoveAllKeys();
    for (const auto& [mode, length] : fades) {
        for (const double value : {0, 1}) {
            C1DKeyVal<double> key;
            key.mode = mode;
            key.offset = value * (mode == KeyMode_FromEnd ? -length : length);
            key.value = value;
            opacity.GetFunction().AddKey(key);
        }
    }
    return opacity;
}

TEST(Envelopes, FadesOfAShortClipLeaveItVisible) {
    COpacityEnvelope opacity = Fade({{KeyMode_FromStart, 1}, {KeyMode_FromEnd, 1}});
    for (const double length : {0.2, 0.8, 1.0, 3.0}) {
        opacity.ApplyKeyModes({0, CTPos(Seconds(length))});
        EXPECT_DOUBLE_EQ(opacity.Evaluate(0), 0);
        EXPECT_DOUBLE_EQ(opacity.Evaluate(CTPos(Seconds(length / 2))), 1);
        EXPECT_DOUBLE_EQ(opacity.Evaluate(CTPos(Seconds(length))), 0);
    }
}

TEST(Envelopes, AClipThatIsShorterThanTheWayToItsOnlyPeakIsVisible) {
    for (const std::pair<KeyMode, KeyMode>& ends :
         {std::pair(KeyMode_FromStart, KeyMode_FromEnd), std::pair(KeyMode_FromEnd, KeyMode_FromStart)}) {
        COpacityEnvelope opacity = Fade({{ends.first, 3}, {ends.second, 0}});
        for (const double length : {0.2, 2.0, 3.0}) {
            opacity.ApplyKeyModes({0, CTPos(Seconds(length))});
            EXPECT_NEAR(opacity.Evaluate(CTPos(Seconds(length / 2))), 0.5, 0.01) << length;
        }
    }
}

TEST(Envelopes, TheShorterFadeStaysWhereTheOtherIsLongerThanTheClip) {
    for (COpacityEnvelope opacity :
         {Fade({{KeyMode_FromStart, 1}, {KeyMode_FromEnd, 3}}), Fade({{KeyMode_FromEnd, 3}, {KeyMode_FromStart, 1}})}) {
        for (const double length : {2.0, 2.9, 3.0}) {
            opacity.ApplyKeyModes({0, CTPos(Seconds(length))});
            EXPECT_NEAR(opacity.Evaluate(0), 0, 0.002) << length;
            EXPECT_NEAR(opacity.Evaluate(CTPos(Seconds(0.5))), 0.5, 0.002) << length;
            EXPECT_NEAR(opacity.Evaluate(Second), 1, 0.002) << length;
            EXPECT_NEAR(opacity.Evaluate(CTPos(Seconds((1 + length) / 2))), 0.5, 0.002) << length;
            EXPECT_NEAR(opacity.Evaluate(CTPos(Seconds(length))), 0, 0.002) << length;
        }
    }
}

TEST(Envelopes, TakeOverKeys) {
    COpacityEnvelope target, source;
    EXPECT_TRUE(target.IsDefault());
    source.RemoveAllKeys();
    source.GetFunction().AddKey(CTPos(Seconds(0.01)), 0.25); // just near enough to the first key
    source.GetFunction().AddKey(Second, 0.5);
    std::vector<int> touched;
    EXPECT_FALSE(target.MergeKeys(CVolumeEnvelope(), true, false));
    EXPECT_TRUE(target.MergeKeys(source, true, true, &touched));
    EXPECT_TRUE(touched.empty() && target.IsDefault());
    EXPECT_TRUE(target.MergeKeys(source, true, false, &touched));
    EXPECT_EQ(touched, (std::vector{0, 1}));
    EXPECT_EQ(target.GetKeyCount(), 2);
    EXPECT_DOUBLE_EQ(target.Evaluate(Second), 0.5);
    EXPECT_EQ(target.FindKeyAt(CTPos(Seconds(1.01))), 1);
    EXPECT_EQ(target.FindKeyAt(CTPos(Seconds(1.01)) + 1), CEnvelope::NoKey);
    EXPECT_EQ(target.FindNearestKey(CTPos(Seconds(9))), 1);
}

TEST(Envelopes, AreHitWhereTheyAreDrawn) {
    CVideoFileSource clip;
    clip.SetRange({0, 10 * TicksPerSecond});
    clip.SetTimeMap({1, CDouble128(TicksPerSecond)});
    const EnvelopeGeometry row(clip, CSize(1000, 24), CTimeXForm(100.0 / TicksPerSecond, 0)); // 100 pixels a second
    EXPECT_EQ(row.ValueToY(1), 2);
    EXPECT_EQ(row.ValueToY(0), 22);
    EXPECT_EQ(row.XToPos(300), 2 * TicksPerSecond);

    auto& opacity = dynamic_cast<COpacityEnvelope&>(*clip.GetEnvelopeGroup()->GetEnvelope(0));
    opacity.GetFunction().AddKey(2 * TicksPerSecond, 0);
    EXPECT_EQ(opacity.HitTestKey(302, 20, row), 1);
    EXPECT_EQ(opacity.HitTestKey(302, 10, row), CEnvelope::NoKey);
    EXPECT_TRUE(opacity.HitTestCurve(200, 12, row)) << "half way between both keys";
    EXPECT_FALSE(opacity.HitTestCurve(200, 16, row));

    const CEnvelope& motion = *clip.GetEnvelopeGroup()->GetEnvelope(2);
    EXPECT_EQ(motion.HitTestKey(98, 23, row), 0);
    EXPECT_EQ(motion.HitTestKey(98, 24, row), CEnvelope::NoKey);
}

TEST(Effects, HaveNamesOfTheirOwn) {
    const std::pair<std::vector<const char16_t*>, const char16_t*> cases[] = {
        {{}, u"Blur"},
        {{u"Blur", u"Blur (3)"}, u"Blur (2)"},
        {{u"Blur (1)"}, u"Blur (2)"},
        {{u"Blur (2)", u"Blurred"}, u"Blur"},
    };
    for (const auto& [names, expected] : cases) {
        CVideoEffectGroup2 group;
        auto inner = std::make_unique<CVideoEffectGroup2>();
        for (const char16_t* name : names) {
            inner->AddEffect(std::make_unique<CVideoEffect2>(nullptr, nullptr, name));
        }
        group.AddEffect(std::move(inner));
        EXPECT_EQ(group.CreateEffectName(u"Blur"), expected);
    }
}

TEST(Values, AreShownAsTexts) {
    const OpacityEnvMapper opacity;
    const InversePanEnvMapper pan;
    const MuteVideoEnvMapper shown;
    const MuteAudioEnvMapper heard;
    const VolumeEnvMapper volume;
    const LinearEnvMapper linear(0, 4);
    const std::tuple<const EnvMapper&, double, double, const char16_t*> cases[] = {
        {opacity, 0.5, 0.5, u"50.0%"}, {pan, -0.5, 0.75, u"50% Left"}, {pan, 0, 0.5, u"Centre"},
        {shown, 1, 1, u"Enabled"},     {heard, -1, 0, u"Mute"},        {volume, -1, 0, u"-Inf"},
        {linear, 1, 0.25, u"1.000"},
    };
    for (const auto& [mapper, value, height, text] : cases) {
        EXPECT_EQ(mapper.Format(value), text);
        EXPECT_DOUBLE_EQ(mapper.ToNormal(value), height);
        EXPECT_DOUBLE_EQ(mapper.FromNormal(height), value);
    }
    EXPECT_EQ(volume.Format(0), u"0.0 dB");
    EXPECT_EQ(shown.FromNormal(0.49), 0);
    EXPECT_EQ(heard.FromNormal(0.2), -1);
}

} // namespace

} // namespace Timeline
