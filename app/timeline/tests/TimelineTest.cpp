// The timeline in the running program: its rows and clips follow the film.

#include "app/document/KestravaDoc.h"
#include "app/program/MainWindow.h"
#include "app/shell/tests/RunningProgram.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/TimelineControl.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

class TimelineWindow : public RunningProgram {
protected:
    TimelineWindow() {
        for (const double start : {0.0, 4.0}) {
            auto* const clip = new CDrawSource;
            clip->SetRange(CTRange(CTPos(0), CTPos(Seconds(2))));
            clip->SetTimeMap(CTimeXForm(1, CDouble128(CTPos(Seconds(start)).GetSamples())));
            track.AddChild(clip);
            clips.push_back(clip);
        }
        film.SendHint(Hint_AfterChange);
        control.ZoomToRange({CTPos(0), CTPos(Seconds(10))});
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
    TimelineUI::Control& control = *GetTimelineControl();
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

} // namespace
