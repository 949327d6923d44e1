#include "engine/parameters/NumberEnvelope.h"
#include "engine/parameters/ParamsEnvelope.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

#include <functional>

namespace OrvanAV {
namespace {

using Numbers = CNodeEnvelope<double>;

Numbers Ramp(KeyInterpolation interpolation) { // from 0 at 0 to 10 at 100
    Numbers envelope(7);
    envelope.AddKey(100, 10);
    envelope.AddKey(0, 0, interpolation);
    envelope.AddKey(100, 99); // a second one at the same time never counts
    return envelope;
}

std::string Text(const CEnvelope<double>& envelope) { // time:value/curve
    std::string text;
    for (const auto& key : dynamic_cast<const Numbers&>(envelope).GetKeys()) {
        text += std::to_string(key.time.GetSamples()) + ":" + std::to_string(std::lround(key.value)) + "/" +
                std::to_string(key.interpolation) + " ";
    }
    return text;
}

TEST(Envelope, FollowsTheCurveOfTheEarlierKey) {
    struct Case {
        KeyInterpolation kind;
        double before, atStart, between, after;
    };
    for (const Case& test :
         {Case{KeyInterpolation_Linear, 0, 0, 5, 10}, Case{KeyInterpolation_Jump, 0, 10, 10, 10},
          Case{KeyInterpolation_Hold, 0, 0, 0, 10}, Case{KeyInterpolation_QuadraticSlow, 0, 0, 2.5, 10}}) {
        const Numbers envelope = Ramp(test.kind);
        EXPECT_EQ(envelope.Evaluate(-1), test.before);
        EXPECT_EQ(envelope.Evaluate(0), test.atStart);
        EXPECT_EQ(envelope.Evaluate(50), test.between);
        EXPECT_EQ(envelope.Evaluate(100), test.after);
        EXPECT_EQ(envelope.Evaluate(200), test.after);
    }
    EXPECT_EQ(Numbers(7).Evaluate(3), 7);
}

TEST(Envelope, MapsTimesAndKeepsEachSegmentsCurve) {
    Numbers envelope = Ramp(KeyInterpolation_QuadraticSlow);
    envelope.TransformTimes(CTimeXForm(-1, 0));
    EXPECT_EQ(Text(envelope), "0:0/2 -100:10/3 ");
    EXPECT_EQ(envelope.Evaluate(-50), 7.5);

    Numbers steps;
    for (const int time : {300, 0, 100, 200, 400}) {
        steps.AddKey(time, time / 100);
    }
    const CTimeXForm later(1, 1000);
    EXPECT_EQ(Text(*steps.ExtractRange(later, CTRange(150, 250))), "1100:1/2 1200:2/2 1300:3/2 ");
    EXPECT_EQ(Text(*steps.ExtractRange(later, CTRange(-20, -10))), "1000:0/2 ");
    EXPECT_EQ(Text(*steps.ExtractRange(later, CTRange(500, 600))), "1400:4/2 ");
    EXPECT_EQ(Text(*Numbers().ExtractRange(later, CTRange(0, 1))), "");
}

TEST(Envelope, KnowsWhereItIsConstant) {
    const auto constant = [](const Numbers& envelope, CTPos from, CTPos to) {
        double value = -1;
        return envelope.IsConstantOver(CTRange(from, to), value) ? value : -1;
    };
    EXPECT_EQ(constant(Ramp(KeyInterpolation_Hold), 0, 50), 0);
    EXPECT_EQ(constant(Ramp(KeyInterpolation_Hold), 0, 100), -1);
    EXPECT_EQ(constant(Ramp(KeyInterpolation_Linear), 0, 50), -1);
    EXPECT_EQ(constant(Ramp(KeyInterpolation_Jump), 0, 50), 10);
    EXPECT_EQ(constant(Ramp(KeyInterpolation_Linear), -20, -10), 0);
    EXPECT_EQ(constant(Ramp(KeyInterpolation_Linear), 100, 300), 10);
    EXPECT_EQ(constant(Numbers(7), 0, 50), 7);

    Numbers same;
    same.AddKey(5, 3);
    same.AddKey(9, 3.0000005);
    same.Simplify();
    EXPECT_EQ(Text(same), "0:3/1 ");
}

TEST(Envelope, KeysKeepTheirPlaceInTheRangeOfTheirOwner) {
    constexpr std::int64_t Second = TicksPerSecond;
    struct Case {
        KeyMode mode;
        std::int64_t time; // of a key at 3 s, when the range 1 s to 5 s becomes 2 s to 10 s
    };
    for (const Case& test : {Case{KeyMode_Absolute, 3 * Second}, Case{KeyMode_Proportional, 6 * Second},
                             Case{KeyMode_FromStart, 4 * Second}, Case{KeyMode_FromEnd, 8 * Second}}) {
        KeyPlace key;
        key.time = 3 * Second;
        key.SetMode(test.mode, CTRange(Second, 5 * Second));
        EXPECT_EQ(key.ApplyMode(CTRange(2 * Second, 10 * Second)), test.mode != KeyMode_Absolute);
        EXPECT_EQ(key.time, test.time);
    }
}

// --- Parameter sets ------------------------------------------------------------------------------------------------
class Weather : public CVideoParams {
public:
    explicit Weather(double warmth = 0) : warmth(warmth) {}
    Weather* Clone() const override { return new Weather(*this); }
    CParamsTarget* CreateTarget() const override { return nullptr; }
    CParams* TweenParams(double progress, const CParams* other) const override {
        const auto* const to = dynamic_cast<const Weather*>(other);
        return to && tweens ? new Weather(TweenNumber(warmth, to->warmth, progress)) : nullptr;
    }
    void Serialize(CArchive& archive) override {
        CVideoParams::Serialize(archive);
        OCFF::Serialize(archive, warmth);
    }
    bool Scale(double) override { return true; }
    bool Scale(double, double) override { return false; }

    double warmth;
    static inline bool tweens = true;
};
const Persist::Class<Weather> enteredWeather{"class Test::Weather", "Weather"};

using Sets = CParamsEnvelope<CParams, CParamsTarget>;

double WarmthAt(const CEnvelope<CParams*>& envelope, CTPos time) {
    const Kernel::CPtr<CParams> params = envelope.Evaluate(time);
    return dynamic_cast<const Weather&>(*params).warmth;
}

Sets YearOfWeather() {
    const Kernel::CPtr<CParams> none = new Weather(-1);
    Sets envelope(none);
    for (const int time : {0, 100}) {
        Sets::Key key;
        key.time = time;
        key.value = new Weather(time / 10.0);
        envelope.AddKey(key);
    }
    return envelope;
}

TEST(ParamsEnvelope, GivesNewSetsBetweenTheKeys) {
    const Sets envelope = YearOfWeather();
    EXPECT_EQ(WarmthAt(envelope, 50), 5);
    EXPECT_EQ(WarmthAt(envelope, 100), 10);
    const Kernel::CPtr<CParams> first = envelope.Evaluate(0);
    EXPECT_NE(first.Get(), envelope.GetKey(0).value.Get());
    EXPECT_NE(envelope.Clone()->GetKeyCount(), 0);
    EXPECT_EQ(WarmthAt(*envelope.ExtractRange({}, CTRange(0, 0)), 0), 0);
    Weather::tweens = false;
    EXPECT_EQ(WarmthAt(envelope, 50), 0); // rather the earlier one than none
    Weather::tweens = true;
}

TEST(ParamsEnvelope, IsStoredWithItsSets) {
    CSharedFile file;
    CArchive writer(&file, CArchive::store);
    const Sets year = YearOfWeather();
    writer << &year;
    writer.Close();
    const auto load = [&] {
        file.SeekToBegin();
        CArchive reader(&file, CArchive::load);
        CEnvelope<CParams*>* envelope = nullptr;
        reader >> envelope;
        return std::unique_ptr<CEnvelope<CParams*>>(envelope);
    };
    EXPECT_EQ(WarmthAt(*load(), 50), 5);

    const Sets without; // such a record is refused
    file.SetLength(0);
    file.SeekToBegin();
    CArchive second(&file, CArchive::store);
    second << &without;
    second.Close();
    EXPECT_THROW(load(), CArchiveException*);
}

TEST(Params, TakeOverWhatTheyCanScale) {
    Weather weather;
    for (const auto& [x, y, both] : {std::array{1.5, 0.9, 0.9}, std::array{0.5, 1.5, 1.5}}) {
        O2DLtPlanar accepted;
        EXPECT_TRUE(weather.DoTransform(O2DLtScale(x, y), accepted));
        EXPECT_TRUE(accepted.IsAlmostEqual(O2DLtScale(both, both), 1e-9));
    }
    EXPECT_EQ(weather.GetScaledProjectRect(), CRect(0, 0, 1037, 778)); // 0.9 * 1.5 of 768 x 576
    O2DLtPlanar accepted;
    EXPECT_FALSE(weather.DoTransform(Kernel::CMatrix{1, 0, 0, 0, 1, 0, 0.1, 0, 1}, accepted));
    EXPECT_EQ(TweenNumber(0, 1e300, 0.5), 1e100);
}

} // namespace
} // namespace OrvanAV
