// Media, presets and rows are dragged onto the timeline.

#include "app/document/DrawObjects.h"
#include "app/document/Effects.h"
#include "app/edits/Selected.h"
#include "app/edits/Tracks.h"
#include "app/timeline/Header.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/tools/SourceDragDropSession.h"
#include "app/timeline/tools/tests/MouseOnTimeline.h"
#include "platform/windows/Input.h"
#include "ui/program/AppAttributesMgr.h"

#include <gmock/gmock.h>

using namespace OrvanAV;
using namespace Timeline;
using namespace TestInput;

namespace {

class Dropping : public MouseOnTimeline {
protected:
    static bool DragOver(DragDropSession& session, CPoint screen) {
        SetCursorPos(screen.x, screen.y);
        HandleMessages();
        Move(screen + CSize(1, 0)); // only a real move tells which keys are held
        Move(screen);
        return session.DragOver();
    }
    static SourceDragDropSession NewMedia() {
        CSource *const picture = NewClip(true, 0), *const tone = NewClip(false, 0);
        picture->SetLinkID(0);
        tone->SetLinkID(0);
        return {SourceSelection(*tone), SourceSelection(*picture)};
    }
    CTrack* AddSoundTrack() {
        auto* const track = new CAudioTrack;
        sound->GetParent()->AddChild(track);
        Changed();
        return track;
    }
};

TEST_F(Dropping, MediaLandWhereTheirFramesWereAsOneStep) {
    SourceDragDropSession session = NewMedia();
    EXPECT_FALSE(DragOver(session, At(upper, 3) - CSize(0, 200)));
    EXPECT_EQ(Status(), "Add media; Drag onto the timeline");
    EXPECT_FALSE(session.Drop());
    EXPECT_TRUE(DragOver(session, At(upper, 12.12)));
    EXPECT_THAT(Status(), testing::StartsWith("Add media to timeline: Start 0:00:12/00, End 0:00:16/00; Hold shift"));
    EXPECT_TRUE(session.Drop());
    EXPECT_EQ(Show(), "1-5:2 8-12:2 12-16:2 | | 8-12:2 12-16:2");
    EXPECT_EQ(UndoSteps().size(), 1u);
    const SourceSelection& linked = *GetSelectedClips(true);
    EXPECT_EQ(linked.GetCount(), 2);
    EXPECT_FALSE(linked.Contains(b));
}

TEST_F(Dropping, SoundGoesToTheTrackThatIsLinkedOrToTheFirst) {
    AddSoundTrack()->AddChild(s);
    Changed();
    for (const CTrack* track : {upper, lower}) {
        SourceDragDropSession session = NewMedia();
        DragOver(session, At(track, 14));
        session.Drop();
    }
    EXPECT_EQ(Show(), "1-5:2 8-12:2 14-18:2 | 14-18:2 | 14-18:2 | 8-12:2 14-18:2");
}

TEST_F(Dropping, WhatIsDroppedBelowTheRowsHidesNothing) {
    SourceDragDropSession song(SourceSelection(*NewClip(false, 0)), {});
    EXPECT_TRUE(DragOver(song, At(sound, 0.1, 1.2)));
    EXPECT_TRUE(song.Drop());
    EXPECT_EQ(Show(), "1-5:2 8-12:2 | | 8-12:2 | 0-4:2");
    EXPECT_EQ(UndoSteps().size(), 1u);
    Document().Undo();
    HandleMessages();

    lower->AddChild(NewClip(true, 2));
    Changed();
    SourceDragDropSession film = NewMedia();
    EXPECT_TRUE(DragOver(film, At(sound, 0.1, 1.2)));
    film.Drop();
    EXPECT_EQ(Show(), "0-4:2 | 1-5:2 8-12:2 | 2-6:2 | 0-4:2 | 8-12:2");
    EXPECT_EQ(UndoSteps().size(), 1u);
}

TEST_F(Dropping, OthersDoNotFadeForAsLongAsTheyLieUnderIt) {
    SourceDragDropSession song(SourceSelection(*NewClip(false, 0)), {});
    DragOver(song, At(sound, 9));
    song.Drop();
    EXPECT_EQ(Show(), "1-5:2 8-12:2 | | 9-13:2 | 8-12:2");
    Document().Undo();
    HandleMessages();

    SourceDragDropSession film = NewMedia();
    DragOver(film, At(sound, 2)); // there is room for the sound, but not for the picture
    film.Drop();
    EXPECT_EQ(Show(), "2-6:2 | 1-5:2 8-12:2 | | 2-6:2 | 8-12:2");
}

TEST_F(Dropping, PicturesLandBesideTheCaptionsAndTearNothing) {
    lower->SetName(GetTrackName(NamedTrack::Captions));
    auto* const caption = new CDrawSource;
    caption->SetRange({0, 2 * TicksPerSecond});
    caption->SetTimeMap({1, 9 * TicksPerSecond});
    caption->SetLinkID(b->GetLinkID());
    lower->AddChild(caption);
    Changed();
    GetAppAttributesMgr().Set(u"Rippling", true);
    SourceDragDropSession film = NewMedia();
    EXPECT_TRUE(DragOver(film, At(lower, 10)));
    film.Drop();
    GetAppAttributesMgr().Set(u"Rippling", false);
    EXPECT_EQ(Show(), "10-14:2 | 1-5:2 8-12:2 | 9-11 | 10-14:2 | 8-12:2");
    EXPECT_EQ(UndoSteps().size(), 1u);
}

TEST_F(Dropping, ShiftKeepsTheFirstTrack) {
    const CTrack* const second = AddSoundTrack();
    Hold(VK_SHIFT);
    SourceDragDropSession both = NewMedia();
    DragOver(both, At(lower, 2));
    DragOver(both, At(second, 2, 0.2));
    both.Drop();
    SourceDragDropSession one = NewMedia();
    DragOver(one, At(lower, 14));
    one.Drop();
    EXPECT_EQ(Show(), "1-5:2 8-12:2 | 2-6:2 14-18:2 | 8-12:2 | 2-6:2");
    EXPECT_EQ(Selected().at(0)->GetLinkID(), CSource::NotLinked);
}

TEST_F(Dropping, PresetsLandOnWhatSuitsThem) {
    CVideoTransition wipe(nullptr, u"Wipe", a->GetInTransition()->GetEnvelope());
    wipe.SetDuration(CTDur(Seconds(1)));
    NormalDragDropSession transition(std::make_unique<CGalleryToken>(TransitionSelection(wipe)));
    EXPECT_FALSE(DragOver(transition, At(upper, 3)));
    EXPECT_FALSE(DragOver(transition, At(sound, 8.4)));
    EXPECT_TRUE(DragOver(transition, At(upper, 4.6)));
    EXPECT_TRUE(transition.Drop());
    EXPECT_EQ(a->GetOutTransition()->GetName(), u"Wipe");

    CVideoEffectGroup2 group;
    NormalDragDropSession effect(std::make_unique<CGalleryToken>(EffectGroupSelection(group)));
    EXPECT_FALSE(DragOver(effect, At(upper, 6.4)));
    EXPECT_TRUE(DragOver(effect, At(upper, 10)));
    effect.Drop();
    EXPECT_EQ(b->GetMediaObject()->GetEffectGroup()->GetChildCount(), 1);
}

TEST_F(Dropping, TracksMoveAmongTheHeadersOrAreCopied) {
    const auto dragBelow = [&](CTrack& track, const CTimeObject* other) {
        const TimelineUI::Header& header = *control.FindObjectController(other)->GetHeader();
        NormalDragDropSession session(std::make_unique<CSelectionToken>(TrackSelection(track), 1));
        return DragOver(session, header.LocalToScreen({100, header.GetRect().Height() - 8})) && session.Drop();
    };
    EXPECT_FALSE(dragBelow(*upper, sound));
    Hold(VK_CONTROL);
    EXPECT_TRUE(dragBelow(*sound, sound)); // over a slider
    Hold(VK_CONTROL, false);
    EXPECT_TRUE(dragBelow(*upper, lower));
    EXPECT_EQ(Show(), "| 1-5:2 8-12:2 | 8-12:2 | 8-12:2");
}

} // namespace
