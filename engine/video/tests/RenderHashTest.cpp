#include "engine/effects/ColourParams.h"
#include "engine/effects/filters/FilterParams.h"
#include "engine/parameters/CropParams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/parameters/NumberEnvelope.h"
#include "engine/video/VideoHash.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

constexpr double Rate = 25;

CVideoStreamInfo GetStream() {
    CVideoStreamInfo stream;
    stream.SetFrameRate(Rate);
    stream.SetSampleCount(1000);
    return stream;
}

// A clip of 10 seconds, as the timeline describes it. Each field changes what it shows.
struct Clip {
    CTPos start = 0;
    const char16_t* file = u"a.mpg";
    double skipped = 0; // seconds of the file before it begins
    double speed = 1;
    double opacity = 1;
    double fadeTo = 1; // opacity at its end
    OrvanAV::LayerBlend mode = LayerBlend_Normal;
    SizeMode size = SizeMode_Fit;
    double turned = 0;
    double fileEnd = 40; // seconds
    ULONGLONG fileSize = 0;
    CEffectParams* effect = nullptr;

    void Describe(CVideoRenderUser& user) const {
        CVideoStreamInfo stream = GetStream();
        stream.SetFileVersion({FILETIME(), fileSize});
        CNodeEnvelope<double> fade(1);
        fade.AddKey(0, opacity);
        fade.AddKey(Seconds(10), fadeTo);
        CMotionParams motion;
        motion.SetRotation(turned);
        CParamsEnvelope<CMotionParams, CParamsTarget> motions(&motion);

        user.PushTimelineTransform(CTimeXForm(1, start.GetSamples()));
        user.PushClipRange(CTRange(Seconds(0), Seconds(10)));
        user.PushBlendMode(mode);
        user.PushOpacityEnvelope(&fade);
        user.PushMotionEnvelope(&motions);
        CVideoEffectUser* const effects = user.CreateEffectsComposite();
        if (effect) {
            const CParamsEnvelope<CEffectParams, CEffectOp> envelope(effect);
            effects->AddEffect(&envelope, 0, nullptr);
        }
        user.PushEffects(effect ? effects : nullptr);
        user.PushSizeMode(size);
        user.PushTimelineTransform(CTimeXForm(1 / speed, CTPos(Seconds(-skipped / speed)).GetSamples()));
        user.PushSamplingRate(Rate);
        user.Compose(file, 0, 0, Seconds(fileEnd), false, &stream, 7, false);
        user.PopSamplingRate();
        user.PopTimelineTransform();
        user.PopSizeMode();
        user.PopEffects();
        user.ReleaseEffectsComposite(effects);
        user.PopMotionEnvelope();
        user.PopOpacityEnvelope();
        user.PopBlendMode();
        user.PopClipRange();
        user.PopTimelineTransform();
    }
};

HashItem GetHash(const Clip& clip, double from = 2, double to = 4) {
    CVideoHashComposite film(GetStream());
    clip.Describe(film);
    HashItem item{};
    const CTDur start(clip.start.GetSamples());
    EXPECT_TRUE(film.GetSegmentHash(CTRange(CTPos(Seconds(from)) + start, CTPos(Seconds(to)) + start), item));
    return item;
}

} // namespace

TEST(RenderHash, MovedClipsAreRecognised) {
    const HashItem here = GetHash({}), there = GetHash({.start = Seconds(25)});
    EXPECT_EQ(here.hash, there.hash);
    EXPECT_EQ(there.origin - here.origin, CTDur(Seconds(25)));
    // A trimmed start leaves the rest as it was.
    EXPECT_EQ(GetHash({.skipped = 3}, 2, 4).hash, here.hash);
}

TEST(RenderHash, IsTheSameInEveryRun) {
    EXPECT_EQ(GetHash({.fadeTo = 0, .turned = 1}).hash, 1619542744u);
}

TEST(RenderHash, WhatChangesThePictureChangesTheHash) {
    std::set<std::uint32_t> hashes{GetHash({}).hash};
    const Clip changes[] = {
        {.file = u"b.mpg"},      {.speed = 2},  {.opacity = 0.5}, {.fadeTo = 0}, {.mode = LayerBlend_Screen},
        {.size = SizeMode_Fill}, {.turned = 1}, {.fileSize = 1}};
    for (const Clip& clip : changes) {
        EXPECT_TRUE(hashes.insert(GetHash(clip).hash).second) << &clip - changes;
    }
}

TEST(RenderHash, AFileIsTheSameBeforeItIsDescribedAnew) {
    std::ofstream("recording.mpg") << "12345";
    const Clip clip{.file = u"recording.mpg"}, described{.file = u"recording.mpg", .fileSize = 5};
    EXPECT_EQ(GetHash(clip).hash, GetHash(described).hash);
}

TEST(RenderHash, OfShapesEachCountsAndAnEmptyTrackDoesNot) {
    const auto hash = [](std::initializer_list<DWORD> colours, bool hasEmptyTrack) {
        CVideoHashComposite film(GetStream());
        for (const DWORD colour : colours) {
            Sources::CColourParams params;
            params.SetARGB(colour);
            const CParamsEnvelope<CSourceParams, CSourceOp> envelope(&params);
            film.BeginComposite(nullptr)->ComposeProcedural(&envelope, nullptr);
            film.EndComposite();
        }
        if (hasEmptyTrack) {
            film.BeginComposite(nullptr);
            film.EndComposite();
        }
        HashItem item{};
        EXPECT_TRUE(film.GetSegmentHash(CTRange(0, Seconds(1)), item));
        return item.hash;
    };
    constexpr DWORD Red = 0xFFFF0000, Green = 0x8000FF00, Blue = 0x800000FF;
    EXPECT_NE(hash({Red, Green}, false), hash({Red, Blue}, false));
    EXPECT_EQ(hash({Red, Green}, false), hash({Red, Green}, true));
}

// Clips that show the same frames of a file at the same times, but are not alike at their ends.
TEST(RenderHash, WhatAnEffectSeesOfItsClipCounts) {
    const Kernel::CPtr<CEffectParams> blur(new Effects::CGaussianBlurParams), noise(new Effects::CNoiseParams),
        trail(new Effects::CMotionBlurParams);
    const auto isSame = [](const Clip& a, double fromA, const Clip& b, double fromB) {
        return GetHash(a, fromA, fromA + 2).hash == GetHash(b, fromB, fromB + 2).hash;
    };
    // The start is cut off, and times within the clip begin anew.
    EXPECT_TRUE(isSame({.effect = blur}, 1, {.skipped = 1, .effect = blur}, 0));
    EXPECT_FALSE(isSame({.effect = noise}, 1, {.skipped = 1, .effect = noise}, 0)) << "the grain differs";
    EXPECT_FALSE(isSame({.effect = trail}, 1, {.skipped = 1, .effect = trail}, 0)) << "there are no frames before";
    EXPECT_TRUE(isSame({.effect = trail}, 2, {.skipped = 1, .effect = trail}, 1));
    // The file ends with the clip, or goes on: it shows where frames are blended.
    EXPECT_TRUE(isSame({}, 8, {.fileEnd = 10}, 8));
    EXPECT_FALSE(isSame({.speed = 0.25}, 8, {.speed = 0.25, .fileEnd = 2.5}, 8));
}

TEST(RenderHash, FilmsAreCutWhereSomethingHappens) {
    CVideoHashComposite film(GetStream());
    Clip{.start = Seconds(5)}.Describe(film);
    Clip{.start = Seconds(8), .file = u"b.mpg"}.Describe(film);
    std::set<CTPos> times;
    film.CollectKeyTimes(times);
    for (const double second : {5.0, 8.0, 15.0, 18.0}) {
        EXPECT_TRUE(times.contains(CTPos(Seconds(second)))) << second;
    }
    int one = 0, both = 0;
    film.CountOperations(CTRange(Seconds(5), Seconds(8)), one);
    film.CountOperations(CTRange(Seconds(8), Seconds(15)), both);
    EXPECT_EQ(one, 1);
    EXPECT_EQ(both, 2);
    HashItem item;
    EXPECT_FALSE(film.GetSegmentHash(CTRange(Seconds(20), Seconds(30)), item));
}

TEST(RenderHash, FindsTheFileThatNeedsNoRendering) {
    const auto isSingle = [](const Clip& clip, SingleSourceInfo& info) {
        CVideoHashComposite film(GetStream());
        clip.Describe(film);
        return film.GetSingleSource(CTRange(Seconds(0), Seconds(10)), info);
    };
    SingleSourceInfo info;
    EXPECT_TRUE(isSingle({.skipped = 3}, info));
    EXPECT_EQ(info.path, u"a.mpg");
    EXPECT_EQ(info.mediaOffset, CTPos(Seconds(-3)));
    for (const Clip& clip :
         {Clip{.opacity = 0.5}, Clip{.mode = LayerBlend_Screen}, Clip{.turned = 1}, Clip{.speed = 0.5}}) {
        SingleSourceInfo changed;
        EXPECT_FALSE(isSingle(clip, changed));
    }
}

// Every edit hashes the whole film again.
TEST(RenderHash, ManyClips) {
    CVideoHashComposite film(GetStream());
    for (int i = 0; i < 5000; ++i) {
        Clip{.start = Seconds(i * 10)}.Describe(film);
    }
    std::set<std::uint32_t> hashes;
    for (int i = 0; i < 5000; ++i) {
        HashItem item;
        ASSERT_TRUE(film.GetSegmentHash(CTRange(Seconds(i * 10), Seconds(i * 10 + 10)), item));
        hashes.insert(item.hash);
    }
    EXPECT_EQ(hashes.size(), 1u);
}
