#include "app/document/DrawObjects.h"
#include "app/document/Timeline.h"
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

} // namespace
