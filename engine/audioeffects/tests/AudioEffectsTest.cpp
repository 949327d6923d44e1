#include "engine/audio/tests/Tones.h"
#include "engine/audioeffects/Channels.h"
#include "engine/audioeffects/Dynamics.h"
#include "engine/audioeffects/Filters.h"
#include "engine/audioeffects/PitchShifter.h"
#include "engine/audioeffects/Reverb.h"
#include "engine/parameters/NumberEnvelope.h"
#include "engine/parameters/tests/Sets.h"

#include <complex>
#include <optional>

namespace OrvanAV::Effects::Audio {
namespace {

using namespace Tones;
using Effect = Kernel::CPtr<CAudioEffectParams>;
using Keys = std::vector<Effect>; // half a second apart
using Sound = std::vector<Sample>;

#define EFFECT(Name, ...) Effect(Make<C##Name##Params>([&]([[maybe_unused]] auto& p) { __VA_ARGS__; }))

// Half a second of a tone, then as much silence. The effects are those of a track, or of the clip.
enum Owner { OfTrack, OfClip };
Sound Hear(const char16_t* tone, const std::vector<Keys>& effects, std::optional<double> mix = 1,
           Owner owner = OfTrack) {
    return Render(0, Rate, [&](CAudioRenderUser& user) {
        const CTRange clip(CTPos(0), CTPos(Seconds(0.5)));
        const CNodeEnvelope<double> mixes(mix.value_or(0));
        CAudioEffectUser* const group = user.CreateEffectsComposite();
        group->PushMixEnvelope(mix ? &mixes : nullptr);
        for (std::uint32_t id = 0; const Keys& keys : effects) {
            CAudioEffectEnvelope envelope(keys.front());
            for (CAudioEffectEnvelope::Key key; const Effect& params : keys) {
                key.value = params;
                envelope.AddKey(key);
                key.time += CTDur(Seconds(0.5));
            }
            group->AddEffect(&envelope, ++id);
        }
        group->PopMixEnvelope();
        if (owner == OfClip) {
            user.PushClipRange(clip);
        }
        user.PushEffects(group);
        user.PushClipRange(clip);
        user.Compose(tone, 0, 0, clip.GetRight(), false, nullptr, 0, false);
        user.PopClipRange();
        if (owner == OfTrack) {
            Place(user, 0, u"0");
        }
        user.PopEffects();
        if (owner == OfClip) {
            user.PopClipRange();
        }
        user.ReleaseEffectsComposite(group);
    });
}

// In decibels above the tone's left channel, for a tenth of a second.
double Level(const Sound& sound, double from = 0.4, double Sample::*channel = &Sample::left) {
    double power = 0;
    for (int i = 0; i < Rate / 10; ++i) {
        power += std::pow(sound[static_cast<int>(from * Rate) + i].*channel, 2) / (Rate / 10);
    }
    return std::max(10 * std::log10(power / 0.125), -60.0);
}

void Band(auto& params, double low, double high) {
    params.SetLowFrequency(low);
    params.SetHighFrequency(high);
}

TEST(AudioEffects, FiltersChangeTonesByTheirPitch) {
    const double six = dB20ToFaderPosSafe(6);
    const std::pair<Effect, std::array<double, 3>> cases[] = {
        {EFFECT(LowPass, p.SetFrequency(1500)), {0, 0, -60}},
        {EFFECT(LowPass, p.SetFrequency(1000)), {0, -3, -60}},
        {EFFECT(HighPass, p.SetFrequency(1000)), {-60, -3, 0}},
        {EFFECT(HighPass, p.SetFrequency(90'000)), {-60, -60, -60}},
        {EFFECT(BandPass, Band(p, 300, 3000)), {-60, 0, -60}},
        {EFFECT(BandReject, Band(p, 300, 4000)), {0, -60, 0}},
        {EFFECT(Bass, p.SetGain(six), p.SetFrequency(1000)), {6, 3, 0}},
        {EFFECT(Treble, p.SetGain(-six), p.SetFrequency(1000)), {0, -3, -6}},
        {EFFECT(Bass, p.SetGain(-1), p.SetFrequency(1000)), {-60, -30, -0.2}},
    };
    for (const auto& [effect, levels] : cases) {
        for (int i = 0; const char16_t* tone : {u"20", u"1000", u"12000"}) {
            EXPECT_NEAR(Level(Hear(tone, {{effect}})), levels[i], 0.2) << typeid(*effect).name() << i;
            ++i;
        }
    }
}

// What a filter makes of a tone of some radians a sample: how much louder it is, and how much later.
std::complex<double> Answer(const std::vector<double>& a, const std::vector<double>& b, double tone) {
    std::complex<double> above = 0, below = 1;
    for (std::size_t i = 0; i < a.size(); ++i) {
        above += a[i] * std::polar(1.0, -tone * double(i));
        below -= b[i] * std::polar(1.0, -tone * double(i));
    }
    return above / below;
}

TEST(AudioEffects, TwoPolynomialsAreTheSameFilterAsItsStages) {
    const std::pair<Kernel::CPtr<CRecursiveFilterParams>, std::size_t> cases[] = {
        {Make<CLowPassParams>([](auto& p) { p.SetFrequency(3000); }), 7},
        {Make<CHighPassParams>([](auto& p) { p.SetFrequency(3000); }), 7},
        {Make<CBandPassParams>([](auto& p) { Band(p, 2000, 9000); }), 13},
        {Make<CBandRejectParams>([](auto& p) { Band(p, 2000, 9000); }), 13},
        {Make<CBandRejectParams>([](auto& p) { Band(p, 0, 90'000); }), 1}, // nothing is left
        {Make<CBassParams>([](auto& p) { p.SetGain(0.5); }), 3},
    };
    for (const auto& [params, length] : cases) {
        const Polynomials whole = params->GetCoefficients(Rate);
        EXPECT_EQ(whole.a.size(), length);
        EXPECT_EQ(whole.b.size(), length);
        EXPECT_EQ(whole.b.front(), 0);
        for (const double tone : {0.1, 0.5, 1.0, 2.5}) {
            std::complex<double> sum = 0;
            for (const Stages& stages : params->GetFilterStages(Rate)) {
                std::complex<double> chain = 1;
                for (const auto& [a0, a1, a2, b1, b2] : stages) {
                    chain *= Answer({a0, a1, a2}, {0, b1, b2}, tone);
                }
                sum += chain;
            }
            EXPECT_LT(std::abs(Answer(whole.a, whole.b, tone) - sum), 1e-6) << typeid(*params).name() << tone;
        }
    }
    EXPECT_EQ(CLowPassParams().GetCoefficients(44'100).a, std::vector{1.0}); // lets all pass
}

TEST(AudioEffects, AFilterThatSweepsDoesNotClick) {
    const double steepest = 0.5 * 2 * std::numbers::pi * 200 / Rate; // of the tone
    for (const Keys& keys : {Keys{EFFECT(LowPass, p.SetFrequency(30'000)), EFFECT(LowPass, p.SetFrequency(100))},
                             Keys{EFFECT(HighPass), EFFECT(HighPass, p.SetFrequency(400))}}) {
        const Sound sound = Hear(u"200", {keys});
        for (int i = 1; i < Rate / 2; ++i) {
            ASSERT_LT(std::abs(sound[i].left - sound[i - 1].left), 1.3 * steepest) << i;
        }
        EXPECT_LT(Level(sound, 0.45), Level(sound, 0.1) - 15);
    }
}

// The settings are read once for each buffer: each would begin with a tick.
TEST(AudioEffects, SettingsThatChangeDoNotTick) {
    for (const Keys& keys :
         {Keys{EFFECT(Reverb, p.SetMix(0), p.SetSize(0)), EFFECT(Reverb, p.SetPreDelay(50))},
          Keys{EFFECT(Compressor, p.SetRatio(1)), EFFECT(Compressor, p.SetRatio(1), p.SetMakeUp(12))}}) {
        const Sound sound = Hear(u"200", {keys});
        for (int i = 2; i < Rate / 2; ++i) {
            ASSERT_LT(std::abs(sound[i].left - 2 * sound[i - 1].left + sound[i - 2].left), 0.003)
                << typeid(*keys.front()).name() << i;
        }
    }
}

TEST(AudioEffects, WhatBeginsInTheMiddleSoundsAsIfItHadAlwaysRun) {
    for (const Effect& effect : {EFFECT(Bass, p.SetGain(dB20ToFaderPosSafe(12)), p.SetFrequency(100)),
                                 EFFECT(Compressor, p.SetThreshold(-60), p.SetAttack(5), p.SetMakeUp(24))}) {
        const auto hear = [&](int first, int count) {
            return Render(first, count, [&](CAudioRenderUser& user) {
                const CAudioEffectEnvelope envelope(effect);
                CAudioEffectUser* const group = user.CreateEffectsComposite();
                group->AddEffect(&envelope, 1);
                user.PushEffects(group);
                Place(user, 0, u"60");
                user.PopEffects();
                user.ReleaseEffectsComposite(group);
            });
        };
        const Sound all = hear(0, 22'000), end = hear(20'000, 2'000);
        for (int i = 0; i < 2'000; ++i) {
            ASSERT_NEAR(end[i].left, all[20'000 + i].left, 5e-3) << typeid(*effect).name() << i;
        }
    }
}

TEST(AudioEffects, ChannelsAreWeighed) {
    const struct {
        Effect effect;
        double left, right; // of the left input, which is twice the right one
        double mix = 1;
    } cases[] = {
        {EFFECT(ChannelVolume, p.SetLeft(-0.5), p.SetRight(0.5)), 0.125, 4},
        {EFFECT(Pan, p.SetPan(-1)), 1.5, 0},
        {EFFECT(FillLeft), 0.5, 0.5},
        {EFFECT(FillRight), 1, 1},
        {EFFECT(SwapChannels), 0.5, 1},
        {EFFECT(InvertPhase), -1, -0.5},
        {EFFECT(InvertPhase), 0.5, 0.25, 0.25},
    };
    for (const auto& [effect, left, right, mix] : cases) {
        const Sample heard = Hear(u"440", {{effect}}, mix)[1234];
        EXPECT_NEAR(heard.left, left * ToneAt(440, 1234), 1e-5) << typeid(*effect).name();
        EXPECT_NEAR(heard.right, right * ToneAt(440, 1234), 1e-5) << typeid(*effect).name();
    }
}

TEST(AudioEffects, AMixIsOfTheWholeGroup) {
    const Sound sound = Hear(u"440", {{EFFECT(InvertPhase)}, {EFFECT(SwapChannels)}}, 0.5);
    EXPECT_NEAR(sound[1234].left, (1 - 0.5) / 2 * ToneAt(440, 1234), 1e-5);
}

TEST(AudioEffects, AreHeardWholeWithoutAMix) {
    const Sound sound = Hear(u"440", {{EFFECT(InvertPhase)}}, std::nullopt);
    EXPECT_NEAR(sound[1234].left, -ToneAt(440, 1234), 1e-5);
}

// The peaks of both channels together are at -8 dB.
TEST(AudioEffects, DynamicsActOnlyBeyondTheThreshold) {
    const auto level = [](const Effect& effect) { return Level(Hear(u"440", {{effect}})); };
    EXPECT_NEAR(level(EFFECT(Compressor, p.SetAttack(0), p.SetRatio(4), p.SetMakeUp(2))), -7, 0.1);
    EXPECT_NEAR(level(EFFECT(Compressor, p.SetThreshold(-7))), 0, 0.01);
    EXPECT_NEAR(level(EFFECT(Expander, p.SetThreshold(-40))), 0, 0.1);
    EXPECT_NEAR(level(EFFECT(Expander, p.SetThreshold(0), p.SetAttack(0), p.SetRelease(0))), -9.3, 0.1);
}

TEST(AudioEffects, AnExpanderOpensInItsTimeAfterSilence) {
    const Effect expander = EFFECT(Expander, p.SetThreshold(-40), p.SetRelease(100));
    const Sound sound = Render(0, 2 * Rate, [&](CAudioRenderUser& user) {
        const CAudioEffectEnvelope envelope(expander);
        CAudioEffectUser* const group = user.CreateEffectsComposite();
        group->AddEffect(&envelope, 1);
        user.PushEffects(group);
        user.PushClipRange(CTRange(CTPos(0), CTPos(Seconds(2))));
        Place(user, 1, u"440");
        user.PopClipRange();
        user.PopEffects();
        user.ReleaseEffectsComposite(group);
    });
    EXPECT_NEAR(Level(sound, 1.4), 0, 2);
}

TEST(AudioEffects, AReverbDiesAwayInItsTimeAlsoBeforeAFilter) {
    const Effect reverb = EFFECT(Reverb, p.SetReverbTime(2000));
    const Sound alone = Hear(u"440", {{reverb}}),
                filtered = Hear(u"440", {{reverb}, {EFFECT(HighPass, p.SetFrequency(50))}});
    EXPECT_NEAR(Level(alone, 0.6) - Level(alone, 0.9), 9, 4);
    EXPECT_GT(Level(alone, 0.6, &Sample::right), -40);
    EXPECT_NEAR(Level(filtered, 0.9), Level(alone, 0.9), 0.2);
}

// Else it would be cut off when the next buffer begins, with a click.
TEST(AudioEffects, WhatTheyRememberIsHeardWhenTheSoundHasEnded) {
    for (const Effect& effect : {EFFECT(Reverb, p.SetReverbTime(300)), EFFECT(HighPass, p.SetFrequency(60)),
                                 EFFECT(BandReject, Band(p, 40, 90))}) {
        const Sound ofClip = Hear(u"70", {{effect}}, 1, OfClip), goesOn = Hear(u"70", {{effect}});
        for (int i = 0; i < Rate; ++i) {
            ASSERT_NEAR(ofClip[i].left, goesOn[i].left, 1e-4) << typeid(*effect).name() << i;
        }
    }
}

TEST(AudioEffects, AShiftedToneKeepsItsPlaceAndItsLoudness) {
    for (const double semitones : {-12.0, -5.0, 0.5, 7.0, 12.0}) {
        SCOPED_TRACE(semitones);
        const Effect shifter = EFFECT(PitchShifter, p.SetSemitones(semitones));
        const Sound sound = Hear(u"440", {{EFFECT(HighPass, p.SetFrequency(50))}, {shifter}}, 1, OfClip);
        int rises = 0;
        for (int i = Rate / 10; i < Rate * 4 / 10; ++i) {
            rises += sound[i - 1].left < 0 && sound[i].left >= 0;
        }
        EXPECT_NEAR(rises, 0.3 * 440 * std::exp2(semitones / 12), 1);
        for (const double from : {0.01, 0.2, 0.39}) {
            EXPECT_NEAR(Level(sound, from), 0, 1) << from;
        }
        EXPECT_LT(Level(sound, 0.55), -40);
        EXPECT_TRUE(*StoreAndLoad(*shifter) == *shifter);
    }
}

TEST(AudioEffects, AShiftedToneIsMixedWithTheWholeOriginal) {
    for (const Owner owner : {OfTrack, OfClip}) {
        const Sound sound = Hear(u"440", {{EFFECT(InvertPhase)}, {EFFECT(PitchShifter, p.SetSemitones(7))}}, 0, owner);
        for (int i = 0; i < Rate; ++i) {
            ASSERT_NEAR(sound[i].left, i < Rate / 2 ? ToneAt(440, i) : 0, 1e-5) << owner << i;
        }
    }
}

TEST(AudioEffects, TheirStoredFormsStay) {
    ExpectStored(TEST_DATA "/first-forms.bin",
                 {EFFECT(ChannelVolume, p.SetLeft(0.1), p.SetRight(0.2)), EFFECT(Pan, p.SetPan(0.3)), EFFECT(FillLeft),
                  EFFECT(FillRight), EFFECT(SwapChannels), EFFECT(InvertPhase), EFFECT(LowPass, p.SetFrequency(1)),
                  EFFECT(HighPass, p.SetFrequency(2)), EFFECT(BandPass, Band(p, 3, 4)),
                  EFFECT(BandReject, Band(p, 5, 6)), EFFECT(Bass, p.SetGain(0.1)), EFFECT(Treble, p.SetGain(0.2)),
                  EFFECT(Compressor, p.SetMakeUp(3)), EFFECT(Expander, p.SetRatio(3)), EFFECT(Reverb, p.SetSize(0.2))});
}

} // namespace
} // namespace OrvanAV::Effects::Audio
