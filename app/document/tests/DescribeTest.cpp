#include "app/document/DrawObjects.h"
#include "app/document/Timeline.h"
#include "app/document/Transition.h"
#include "engine/audio/tests/Tones.h"
#include "engine/description/Recorders.h"

#include <gtest/gtest.h>

using namespace OrvanAV;
using namespace Timeline;

namespace {

// What the engine is told of the film's pictures.
DWORD Described(const CKestravaTimeline& timeline) {
    Rec::AV::Video::CRecTree recorder;
    timeline.GetVideoMaster()->RenderVideo(&recorder);
    return recorder.GetRecList()->GetHash();
}

TEST(Timeline, WhatIsMutedOrBesideASoloedClipIsNotSeen) {
    CKestravaTimeline timeline;
    timeline.CreateMasters();
    CreateDefaultTracks(timeline);
    auto* const first = new CDrawSource;
    auto* const second = new CDrawSource;
    first->SetRange(CTRange(CTPos(0), CTPos(Seconds(1))));
    second->SetRange(CTRange(CTPos(0), CTPos(Seconds(2))));
    timeline.GetVideoMaster()->GetChild()->AddChild(first);
    timeline.GetVideoMaster()->GetChild()->AddChild(second);
    const DWORD both = Described(timeline);

    first->SetMuted(true);
    const DWORD onlySecond = Described(timeline);
    EXPECT_NE(onlySecond, both);
    first->SetMuted(false);
    second->SetSoloed(true);
    EXPECT_EQ(Described(timeline), onlySecond);
}

TEST(Timeline, ASoundIsHeardWhereItsFadesMeet) {
    for (const auto& [isInByFactors, isOutByFactors] : {std::pair(false, false), {false, true}, {true, false}}) {
        CAudioFileSource sound;
        sound.SetFile(u"440", 0);
        sound.SetStreamInfo(CAudioStreamInfo(CPCMFormat(Tones::Rate)));
        sound.SetMediaRange(CTRange(0, CTPos(Seconds(1))), false);
        sound.SetRange(CTRange(0, CTPos(Seconds(1))));
        for (const bool isOut : {false, true}) {
            auto& fade = static_cast<CAudioTransition&>(*sound.GetTransition(isOut));
            fade.SetFadeCurve(isOut ? isOutByFactors : isInByFactors);
            fade.SetDuration(CTDur(Seconds(0.5)));
        }
        double loudest = 0;
        for (const Tones::Sample& sample :
             Tones::Render(Tones::Rate / 2 - 500, 1'000, [&](CAudioRenderUser& user) { sound.RenderAudio(&user); })) {
            loudest = std::max(loudest, sample.left);
        }
        EXPECT_GT(loudest, 0.45) << isInByFactors << isOutByFactors;
    }
}

} // namespace
