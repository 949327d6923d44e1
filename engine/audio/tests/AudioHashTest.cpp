#include "engine/audio/AudioHash.h"

#include "engine/foundation/Gain.h"
#include "engine/parameters/NumberEnvelope.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

// A clip of 10 seconds on a track, as the timeline describes it.
struct Clip {
    double start = 0;
    double speed = 1;
    double decibels = 0;
    bool inverted = false;
    double fadeTo = 1; // its volume at its end
    double pan = 0;
    int panMode = 0;

    std::unique_ptr<CAudioHashComposite> Describe() const {
        const CAudioStreamInfo stream(CPCMFormat(48'000, 16, 2));
        CVolumeEnvelope<double> fade(1, false);
        fade.AddKey(0, 1);
        fade.AddKey(Seconds(10), fadeTo);
        auto film = std::make_unique<CAudioHashComposite>(stream);
        film->PushGain(CGain(decibels));
        CAudioRenderUser& track = *film->BeginComposite(nullptr);
        track.PushTimelineTransform(CTimeXForm(1, CTPos(Seconds(start)).GetSamples()));
        track.PushClipRange(CTRange(Seconds(0), Seconds(10)));
        track.PushInvert(inverted);
        track.PushVolumeEnvelope(&fade);
        track.PushPanMode(panMode);
        track.PushStereoPan(pan);
        track.PushTimelineTransform(CTimeXForm(1 / speed, 0));
        track.Compose(u"a.wav", 0, 0, Seconds(40), false, &stream, 7, false);
        return film;
    }
    CTRange GetPart() const { return {CTPos(Seconds(start + 2)), CTPos(Seconds(start + 4))}; }
    std::uint32_t GetHash() const {
        HashItem item{};
        EXPECT_TRUE(Describe()->GetSegmentHash(GetPart(), item));
        return item.hash;
    }
};

} // namespace

TEST(AudioHash, AMovedClipIsStillItsFileAndNothingElse) {
    const Clip moved{.start = 25};
    EXPECT_EQ(moved.GetHash(), Clip().GetHash());
    SingleSourceInfo info;
    ASSERT_TRUE(moved.Describe()->GetSingleSource(moved.GetPart(), info));
    EXPECT_TRUE(info.path == u"a.wav");
    EXPECT_EQ(info.mediaOffset, CTPos(Seconds(25)));
}

TEST(AudioHash, WhatChangesTheSoundCounts) {
    std::set<std::uint32_t> hashes{Clip().GetHash()};
    const Clip changes[] = {{.speed = 2},  {.decibels = -3}, {.inverted = true},
                            {.fadeTo = 0}, {.pan = 1},       {.panMode = 7}};
    for (const Clip& clip : changes) {
        SingleSourceInfo info;
        EXPECT_TRUE(hashes.insert(clip.GetHash()).second) << &clip - changes;
        EXPECT_FALSE(clip.Describe()->GetSingleSource(clip.GetPart(), info)) << &clip - changes;
    }
}
