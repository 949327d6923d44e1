#include "engine/audio/tests/Tones.h"
#include "engine/description/Recorders.h"
#include "engine/parameters/NumberEnvelope.h"
#include "engine/playback/AudioPipeline.h"

using namespace OrvanAV;
using namespace OrvanAV::Tones;

namespace {

TEST(AudioRender, ClipsAddUpFromTheirStarts) {
    const auto samples = Render(Rate - 100, 3'000, [](CAudioRenderUser& user) {
        Place(user, 0, u"440");
        Place(user, 1, u"1000");
    });
    for (int i = 0; i < 3'000; ++i) {
        const double expected = ToneAt(440, Rate - 100 + i) + (i >= 100 ? ToneAt(1000, i - 100) : 0);
        ASSERT_NEAR(samples[i].left, expected, 1e-5) << i;
        ASSERT_NEAR(samples[i].right, expected / 2, 1e-5) << i;
    }
}

TEST(AudioRender, OtherSpeedsRunWithoutAStepBetweenBuffers) {
    for (const double speed : {0.5, 1.5, 0.9187}) {
        const auto samples = Render(20'000, 4'000, [&](CAudioRenderUser& user) { Place(user, 0, u"440", speed); });
        for (int i = 0; i < 4'000; ++i) {
            ASSERT_NEAR(samples[i].left, ToneAt(440 * speed, 20'000 + i), 0.004) << speed << ' ' << i;
        }
    }
}

TEST(AudioRender, LevelsOfClipTrackAndFilm) {
    CVolumeEnvelope<double> fade(1, false);
    fade.AddKey(0, 0.0);
    fade.AddKey(CTPos(Seconds(1)), 1.0);
    const auto samples = Render(Rate / 2, 200, [&](CAudioRenderUser& user) {
        user.PushGain(CGain(-20));
        CAudioRenderUser* const track = user.BeginComposite(nullptr);
        track->PushInvert(true);
        track->PushVolumeEnvelope(&fade);
        track->PushPanMode(0);
        track->PushStereoPan(1);
        Place(*track, 0, u"440");
        track->PopStereoPan();
        track->PopPanMode();
        track->PopVolumeEnvelope();
        track->PopInvert();
        track->EndComposite(0);
        user.PopGain();
    });
    for (int i = 0; i < 200; ++i) {
        const double level = -0.1 * (Rate / 2.0 + i) / Rate; // all of it on the right, half way through the fade
        ASSERT_NEAR(samples[i].left, 0, 1e-6);
        ASSERT_NEAR(samples[i].right, level * ToneAt(440, Rate / 2.0 + i) * 1.5, 1e-4) << i;
    }
}

TEST(AudioRender, ASourceRepeats) { // samples 100 to 1,100 of the file, again and again
    const auto samples = Render(900, 1'500, [](CAudioRenderUser& user) {
        user.PushTimelineTransform(CTimeXForm(GetScaleToStandard(Rate), 0)); // times are samples
        user.Compose(u"440", 0, 100, 1'100, true, nullptr, 0, true);
        user.PopTimelineTransform();
    });
    for (int i = 0; i < 1'500; ++i) {
        ASSERT_NEAR(samples[i].left, ToneAt(440, 100 + (900 + i) % 1'000), 1e-5) << i;
    }
}

TEST(AudioRender, ASourceRepeatsWithoutATickAtEverySpeed) { // ten waves, from a peak on and where they are steepest
    for (const int start : {125, 100}) {
        for (const double speed : {0.5, 0.75, 0.91875, 1.3, 3.0, -0.91875}) {
            const auto samples = Render(0, 5'000, [=](CAudioRenderUser& user) {
                user.PushTimelineTransform(CTimeXForm(GetScaleToStandard(Rate) / speed, 0));
                user.Compose(u"480", 0, start, start + 1'000, true, nullptr, 0, true);
                user.PopTimelineTransform();
            });
            for (int i = 0; i < 5'000; ++i) {
                ASSERT_NEAR(samples[i].left, ToneAt(480, start + i * speed), 0.02) << start << ' ' << speed << ' ' << i;
            }
        }
    }
}

// Songs of 44.1 kHz in a film of 48.
TEST(AudioRender, HighTonesBringNoFalseOnes) {
    constexpr double Speed = 0.91875;
    for (const auto& [file, tone] : {std::pair(u"8707.4829932", 8'000), std::pair(u"17414.9659864", 16'000)}) {
        double power = 0;
        const auto samples = Render(10'000, 4'000, [&](CAudioRenderUser& user) { Place(user, 0, file, Speed); });
        for (int i = 0; i < 4'000; ++i) {
            power += std::pow(samples[i].left - ToneAt(tone, 10'000 + i), 2) / 4'000;
        }
        EXPECT_LT(10 * std::log10(power / 0.125), -49) << tone;
    }
}

// At this rate few cuts fall on a whole sample.
TEST(AudioRender, ACutIsNotHeard) {
    constexpr double Frames = 29.97;
    const CTPos start = FrameStart(1, Frames);
    for (const double speed : {1.0, 0.73, 1.21}) {
        const auto inFile = [&](int frame) {
            return CTPos(static_cast<std::int64_t>(FrameStart(frame, Frames).GetSamples() * speed));
        };
        const auto samples = Render(0, Rate, [&](CAudioRenderUser& user) {
            for (int frame = 0; frame < 35; frame += 7) {
                const CTPos left = inFile(frame), right = inFile(frame + 7);
                const CTPos place = start + CTDur(FrameStart(frame, Frames));
                user.PushTimelineTransform(CTimeXForm(1 / speed, CDouble128(place.GetSamples())));
                user.PushClipRange(CTRange(0, CTPos(right - left)));
                user.Compose(u"440", 0, left, right, false, nullptr, 0, false);
                user.PopClipRange();
                user.PopTimelineTransform();
            }
        });
        const double tolerance = speed == 1 ? 1e-4 : 0.03; // there it lies between samples
        for (int i = 1'602; i < Rate; ++i) {
            ASSERT_NEAR(samples[i].left, ToneAt(440 * speed, i - 1'602), tolerance) << speed << ' ' << i;
        }
    }
}

TEST(AudioRender, AChangedLevelIsReachedWithoutAStep) {
    double gain = 0;
    const auto samples = Render(0, 5'000, [&](CAudioRenderUser& user) {
        user.PushGain(CGain(gain -= 6)); // for each buffer another
        Place(user, 0, u"100");
        user.PopGain();
    });
    for (int i = 1; i < 5'000; ++i) {
        ASSERT_LT(std::abs(samples[i].left - samples[i - 1].left), 0.01) << i;
    }
    EXPECT_NEAR(samples[4'900].left, ToneAt(100, 4'900) * std::pow(10, -30 / 20.0), 1e-3);
}

// Whoever speaks on one side only is heard.
TEST(AudioRender, MonoIsTheMeanOfBothChannels) {
    ToneEngine engine;
    Rec::AV::Audio::CRecTree film;
    Place(film, 0, u"440");
    CAudioPipeline::Settings settings;
    settings.toTimeline = CTimeXForm(GetScaleToStandard(Rate), 0);
    settings.format = CPCMFormat(Rate, 16, 1);
    const Kernel::CPtr<CAudioPipeline> pipeline(new CAudioPipeline(engine));
    pipeline->BuildGraph(CTRange(0, 1'000), *film.GetRecList(), settings);
    pipeline->Build(false, false);
    pipeline->Start(nullptr, false, 2, 0);
    ASSERT_EQ(pipeline->Pull(), CmdDone);
    const CAudioBuffer& mono = *pipeline->GetResult()->GetBuffer();
    EXPECT_EQ(mono.GetChannelCount(), 1);
    EXPECT_NEAR(*mono.GetData16i(0, 30), ToneAt(440, 30) * 0.75 * 32'768, 2);
}

TEST(ChannelMatrix, PanModes) {
    struct Row {
        double position;
        int mode;
        ChannelMatrix expected;
    };
    const double minus3 = std::pow(10, -3 / 20.0);
    const Row rows[] = {{0, 0, {1, 0, 0, 1}},  {0, 2, {minus3, 0, 0, minus3}}, {1, 0, {0, 0, 1, 1}},
                        {1, 4, {0, 1, 0, 1}},  {-1, 1, {1, 0, 0, 0}},          {0.3, 7, {0, 1, 1, 0}},
                        {0.3, 5, {0, 1, 0, 1}}};
    for (const Row& row : rows) {
        const ChannelMatrix m = PanMatrix(row.position, row.mode);
        EXPECT_NEAR(m.leftFromLeft, row.expected.leftFromLeft, 1e-9) << row.mode;
        EXPECT_NEAR(m.leftFromRight, row.expected.leftFromRight, 1e-9) << row.mode;
        EXPECT_NEAR(m.rightFromLeft, row.expected.rightFromLeft, 1e-9) << row.mode;
        EXPECT_NEAR(m.rightFromRight, row.expected.rightFromRight, 1e-9) << row.mode;
    }
    EXPECT_NEAR(FaderGain(0.5), 8, 1e-9);
    EXPECT_LT(FaderGain(1), 1'001);
}

} // namespace
