// The timeline in the running program: its rows and clips follow the film, and the mouse edits it.

#include "app/document/KestravaDoc.h"
#include "app/shell/KestravaView.h"
#include "app/shell/tests/RunningProgram.h"
#include "app/timeline/ClipDrag.h"
#include "app/timeline/ObjectController.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

class TimelineWindow : public RunningProgram {
protected:
    TimelineWindow() {
        for (const double start : {0.0, 4.0}) {
            auto* const clip = new CDrawSource;
            clip->SetRange(CTRange(CTPos(0), CTPos(2.0)));
            clip->SetTimeMap(CTimeXForm(1, CDouble128(CTPos(start).GetSamples())));
            track.AddChild(clip);
            clips.push_back(clip);
        }
        film.SendHint(Hint_AfterChange);
        control.ZoomToRange({CTPos(0), CTPos(10.0)});
    }
    const CTimeObject* ParentOf(const CTimeObject* object) const {
        const auto* const controller = control.FindObjectController(object);
        return controller ? &static_cast<const TimelineUI::ObjectController*>(controller->GetParent())->GetTimeObject()
                          : nullptr;
    }

    static CKestravaDoc& NewFilm() {
        GetOpenDocument()->OnNewDocument();
        return *GetOpenDocument();
    }
    CKestravaDoc& film = NewFilm();
    CTimeObject& track = *film.GetTimeline()->GetVideoMaster()->GetChild();
    TimelineUI::Control& control = *GetKestravaView()->GetTimelineControl();
    std::vector<CDrawSource*> clips;
};

TEST_F(TimelineWindow, FollowsClipsToOtherTracks) {
    auto* const other = new CVideoTrack;
    film.GetTimeline()->GetVideoMaster()->AddChild(other);
    other->AddChild(clips[0]); // as many rows as before, but not the same
    film.SendHint(Hint_AfterChange);
    EXPECT_EQ(ParentOf(clips[0]), other);
    EXPECT_EQ(ParentOf(clips[1]), &track);
    delete clips[1];
    film.SendHint(Hint_AfterChange);
    EXPECT_EQ(ParentOf(clips[1]), nullptr);
}

TEST_F(TimelineWindow, ADraggedClipLocksIntoItsNeighbourAsOneStep) {
    TimelineUI::ClipDrag drag(control, SourceSelection(*clips[1]), *clips[1], TimelineUI::ClipDrag::Body,
                              control.TimeToX(CTPos(5.0)));
    drag.Move(control.TimeToX(CTPos(4.0)), nullptr);
    drag.Move(control.TimeToX(CTPos(3.0)) + 2, nullptr);
    drag.Finish();
    EXPECT_EQ(clips[1]->GetTimelineRange().GetLeft(), clips[0]->GetTimelineRange().GetRight());
    EXPECT_EQ(film.GetCmdStack().UndoSize(), 1);
    film.Undo();
    EXPECT_EQ(clips[1]->GetTimelineRange().GetLeft(), CTPos(4.0));
}

// The undo key works during a drag. The drag must not take back the step before as well.
TEST_F(TimelineWindow, ADragLeavesTheFilmAloneOnceItWasUndone) {
    const auto drag = [&](double to, bool undone) {
        TimelineUI::ClipDrag drag(control, SourceSelection(*clips[1]), *clips[1], TimelineUI::ClipDrag::Body,
                                  control.TimeToX(CTPos(5.0)));
        drag.Move(control.TimeToX(CTPos(to)), nullptr);
        if (undone) {
            film.Undo();
            drag.Move(control.TimeToX(CTPos(to + 1)), nullptr);
        }
        drag.Finish();
    };
    drag(6, false);
    const CTPos start = clips[1]->GetTimelineRange().GetLeft();
    EXPECT_NE(start, CTPos(4.0));
    drag(7, true);
    EXPECT_EQ(clips[1]->GetTimelineRange().GetLeft(), start);
    EXPECT_EQ(film.GetCmdStack().UndoSize(), 1);
}

} // namespace
