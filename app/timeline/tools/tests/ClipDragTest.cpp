// Clips are moved, trimmed, stretched and slipped.

#include "app/document/DrawObjects.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/Tracks.h"
#include "app/timeline/ControllerVisitor.h"
#include "app/timeline/FileSourceStrip.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/tools/tests/MouseOnTimeline.h"
#include "engine/playback/RenderEngine.h"
#include "platform/windows/Input.h"

#include <gmock/gmock.h>

using namespace OrvanAV;
using namespace Timeline;
using namespace TestInput;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ClipDrag : public MouseOnTimeline {
protected:
    struct Case {
        const char* what;
        CPoint from, to;
        const char* film;
        const char* step;
        int key = 0; // goes down when the drag has begun
    };

    // Each is tried with Escape, then for good, and is then undone.
    void Check(const std::vector<Case>& cases) {
        const std::string before = Store();
        for (const Case& test : cases) {
            SCOPED_TRACE(test.what);
            for (const bool cancelled : {true, false}) {
                Grab(test.from, test.to);
                if (test.key) {
                    Hold(test.key);
                }
                if (cancelled) {
                    Key(VK_ESCAPE);
                    Move(test.to + CSize(20, 0));
                    EXPECT_TRUE(Store() == before && UndoSteps().empty());
                }
                Release();
                if (test.key) {
                    Hold(test.key, false);
                }
            }
            EXPECT_EQ(Show(), test.film);
            EXPECT_THAT(UndoSteps(), ElementsAre(test.step));
            Document().Undo();
            EXPECT_TRUE(Store() == before);
        }
    }

    TimelineUI::Strip& OpenWholeFile(const CSource& clip) {
        OpenRows(clip, TimelineUI::AttributeType::ClipRows);
        return *TimelineUI::FindRow(*control.FindObjectController(&clip), [](const TimelineUI::Controller& row) {
                    return dynamic_cast<TimelineUI::FileSourceStrip*>(row.GetStrip()) != nullptr;
                })->GetStrip();
    }

    const CSize inside{1, 0};
};

constexpr auto Moved = "Move \"clip\"", Trimmed = "Trim \"clip\"", Stretched = "Stretch \"clip\"";

TEST_F(ClipDrag, Moves) {
    const CPoint inA = At(upper, 3), inB = At(upper, 10);
    Check({
        {"in time", inA, At(upper, 3.6), "1.6-5.6:2 8-12:2 | | 8-12:2", Moved},
        {"with its sound", inB, At(upper, 12), "1-5:2 10-14:2 | | 10-14:2", "Move Clips"},
        {"locks into its neighbour", inB, At(upper, 7.12), "1-5:2 5-9:2 | | 5-9:2", "Move Clips"},
        {"and into the usual overlap", inB, At(upper, 5.92), "1-5:2 4-8:2 | | 4-8:2", "Move Clips"},
        {"but not with Alt", inB, At(upper, 7.12), "1-5:2 5.12-9.12:2 | | 5.12-9.12:2", "Move Clips", VK_MENU},
        {"not before 0", inA, At(upper, 1), "0-4:2 8-12:2 | | 8-12:2", Moved},
        {"to another track, but not its sound", inB, At(lower, 11), "1-5:2 | 9-13:2 | 9-13:2",
         "Change Parent Track of \"clip\""},
        {"with Shift only there", inA, At(lower, 6), "8-12:2 | 1-5:2 | 8-12:2", "Change Parent Track of \"clip\"",
         VK_SHIFT},
    });
}

TEST_F(ClipDrag, LocksIntoTheCutsOfOtherTracks) {
    lower->AddChild(NewClip(true, 6));
    Changed();
    Check({{"moved", At(upper, 3), At(upper, 3.92), "2-6:2 8-12:2 | 6-10:2 | 8-12:2", Moved},
           {"trimmed", At(upper, 4.96), At(upper, 5.88), "1-6:2 8-12:2 | 6-10:2 | 8-12:2", Trimmed}});
}

TEST_F(ClipDrag, APictureThatIsLaidOverAnotherDoesNotSilenceIt) {
    sound->AddChild(NewClip(false, 1));
    Changed();
    Check({{"its sound gets a track", At(upper, 10), At(lower, 4), "1-5:2 | 2-6:2 | 2-6:2 | 1-5:2", "Change track"}});
}

TEST_F(ClipDrag, ACutawayThatMovesAlongItsTrackDoesNotSilenceTheFilm) {
    for (const int start : {0, 4}) {
        const std::int32_t link = Document().GetTimeline()->GetLinkIDs().Allocate();
        for (CTrack* const track : {lower, sound}) {
            CSource* const clip = NewClip(track == lower, start);
            clip->SetLinkID(link);
            track->AddChild(clip);
        }
    }
    Changed();
    Check({{"its sound gets a track", At(upper, 10), At(upper, 8), "1-5:2 6-10:2 | 0-4:2 4-8:2 | 6-10:2 | 0-4:2 4-8:2",
            "Change Parent Track of \"clip\""}});
}

TEST_F(ClipDrag, PicturesStayOnFramesWhenTheirSoundIsDragged) {
    s->Transform({1, TicksPerSecond / 100}, true);
    Changed();
    Drag(At(sound, 10), At(sound, 11.2));
    EXPECT_EQ(b->GetTimelineRange().GetLeft(), CTPos(Seconds(9.2)));
}

TEST_F(ClipDrag, ACaptionThatLeavesItsClipIsOnItsOwn) {
    lower->SetName(GetTrackName(NamedTrack::Captions));
    auto* const caption = new CDrawSource;
    caption->SetRange({0, 2 * TicksPerSecond});
    caption->SetTimeMap({1, 9 * TicksPerSecond});
    caption->SetLinkID(b->GetLinkID());
    lower->AddChild(caption);
    Changed();
    Drag(At(lower, 10), At(lower, 9.6));
    EXPECT_EQ(caption->GetLinkID(), b->GetLinkID());
    Drag(At(lower, 9.6), At(lower, 4));
    EXPECT_EQ(caption->GetLinkID(), CSource::NotLinked);
    EXPECT_EQ(b->GetTimelineRange().GetLeft(), CTPos(Seconds(8)));
    Document().Undo();
    EXPECT_EQ(caption->GetLinkID(), b->GetLinkID());
}

TEST_F(ClipDrag, TrimsAndStretches) {
    const CPoint start = At(upper, 1) + inside, end = At(upper, 5) - inside, startOfB = At(upper, 8) + inside;
    Check({
        {"start", start, At(upper, 2) + inside, "2-5:3 8-12:2 | | 8-12:2", Trimmed},
        {"end", end, At(upper, 6) - inside, "1-6:2 8-12:2 | | 8-12:2", Trimmed},
        {"from just outside", At(upper, 5.08), At(upper, 4.08), "1-4:2 8-12:2 | | 8-12:2", Trimmed},
        {"up to the end of the file", end, At(upper, 14), "1-11:2 8-12:2 | | 8-12:2", Trimmed},
        {"back to its start", startOfB, At(upper, 3), "1-5:2 6-12:0 | | 6-12:0", "Trim Selection"},
        {"not before 0", start, At(upper, 0) - CSize(40, 0), "0-5:1 8-12:2 | | 8-12:2", Trimmed},
        {"never to nothing", end, At(upper, 0.4), "1-1.04:2 8-12:2 | | 8-12:2", Trimmed},
        {"Ctrl stretches", end, At(upper, 3) - inside, "1-3:2x2 8-12:2 | | 8-12:2", Stretched, VK_CONTROL},
        {"the start about the end", start, At(upper, 0) - CSize(40, 0), "0-5:2x0.8 8-12:2 | | 8-12:2", Stretched,
         VK_CONTROL},
        {"until a frame is left", end, At(upper, 0.4), "1-1.04:2x100 8-12:2 | | 8-12:2", Stretched, VK_CONTROL},
    });
}

TEST_F(ClipDrag, AClipBeginsOnAFrameThoughItsFileDoesNot) {
    a->SetTimeMap({1 / 1.5, 3 * TicksPerSecond}); // the file begins 1.33 s before the clip
    Changed();
    Drag(At(upper, 3) + inside, At(upper, 0.4) + inside);
    EXPECT_EQ(a->GetTimelineRange().GetLeft(), CTPos(Seconds(1.68)));
}

TEST_F(ClipDrag, SlipsInTheRowOfTheWholeFile) {
    const TimelineUI::Strip& file = OpenWholeFile(*a);
    Check({
        {"slip", At(file, 3), At(file, 4), "1-5:1 8-12:2 | | 8-12:2", "Slip \"clip\""},
        {"up to the start of the file", At(file, 3), At(file, 9), "1-5:0 8-12:2 | | 8-12:2", "Slip \"clip\""},
        {"an edge trims", At(file, 1), At(file, 2), "2-5:3 8-12:2 | | 8-12:2", Trimmed},
    });
    dynamic_cast<CFileSource*>(a)->SetRepeatMode(CFileSource::RepeatLoop);
    constexpr auto InOut = "Change In / Out Points of \"clip\"";
    Check({
        {"a loop keeps its length", At(file, 1), At(file, 2), "1-5:3 8-12:2 | | 8-12:2", InOut},
        {"and 10 ms of its media", At(file, 1), At(file, 7), "1-5:5.99 8-12:2 | | 8-12:2", InOut},
        {"it locks into whole rounds", At(upper, 5) - inside, At(upper, 13.08), "1-13:2 8-12:2 | | 8-12:2",
         "Change Start / End Times of \"clip\""},
    });
}

TEST_F(ClipDrag, SeveralClipsMoveAndStretchTogether) {
    Drag(At(lower, 14), At(upper, 2));
    Check({
        {"move", At(upper, 3), At(lower, 4), "| 2-6:2 9-13:2 | 9-13:2", "Change track"},
        {"stretch", At(upper, 5) - inside, At(upper, 3) - inside, "1-3:2x2 4.5-6.5:2x2 | | 4.5-6.5:2x2", "Move Clips"},
    });
}

TEST_F(ClipDrag, WhatFollowsRipplesAtTheRelease) {
    SetSetting(u"Rippling", true);
    Check({
        {"end", At(upper, 5) - inside, At(upper, 4) - inside, "1-4:2 7-11:2 | | 7-11:2", Trimmed},
        {"start", At(upper, 1) + inside, At(upper, 2) + inside, "1-4:3 7-11:2 | | 7-11:2", Trimmed},
        {"move", At(upper, 3), At(upper, 4), "2-6:2 9-13:2 | | 9-13:2", Moved},
    });
}

TEST_F(ClipDrag, WhatIsDroppedOnALongClipLiesOnIt) {
    SetSetting(u"Rippling", true);
    CSource* const scene = NewClip(true, 0);
    scene->SetRange({0, CTPos(Seconds(10))});
    lower->AddChild(scene);
    lower->AddChild(NewClip(true, 10));
    Changed();
    Check({{"and cuts nothing", At(lower, 12), At(lower, 5), "1-5:2 8-12:2 | 0-10:2 3-7:2 | 8-12:2", Moved}});
}

TEST_F(ClipDrag, EndsAtTheCaretAlsoWhileALongFilmIsSeen) {
    control.ZoomToRange({CTPos(0), CTPos(Seconds(100))});
    Document().Seek(CTPos(Seconds(1.2)));
    Drag(At(upper, 5) - inside, At(upper, 1.2));
    EXPECT_EQ(a->GetTimelineEnd(), CTPos(Seconds(1.2)));
}

TEST_F(ClipDrag, ShowsTheEditWithItsCrossFadeAndSaysWhatItIs) {
    Grab(At(upper, 10), At(upper, 5));
    EXPECT_EQ(Show(), "1-5:2 3-7:2 | | 3-7:2");
    EXPECT_EQ(b->GetInTransition()->GetDuration(), CTDur(Seconds(2)));
    EXPECT_EQ(Status(), "Move selection: Start 0:00:03/00, End 0:00:07/00, Delta -0:00:05/00");
    Move(At(upper, 10)); // back where it was
    Release();
    EXPECT_EQ(b->GetInTransition()->GetDuration(), 0);
    EXPECT_THAT(UndoSteps(), IsEmpty());
    EXPECT_FALSE(Document().IsModified());
}

TEST_F(ClipDrag, ThePreviewShowsADraggedEdgeAndAClickPutsTheCaretThere) {
    Document().Seek(CTPos(Seconds(9)));
    Grab(At(upper, 5) - inside, At(upper, 3) - inside);
    EXPECT_EQ(Document().GetCaret(), CTPos(Seconds(2.96)));
    EXPECT_EQ(control.GetCaretPos(), CTPos(Seconds(9)));
    Release();
    EXPECT_EQ(Document().GetCaret(), CTPos(Seconds(9)));
    Click(At(upper, 2));
    EXPECT_EQ(Document().GetCaret(), CTPos(Seconds(9)));
    Click(At(upper, 1) + inside);
    EXPECT_EQ(Document().GetCaret(), CTPos(Seconds(1)));
}

TEST_F(ClipDrag, KeysThatEditDoNothingMeanwhile) {
    Drag(At(upper, 3), At(upper, 3.6));
    Grab(At(upper, 10), At(upper, 11));
    Key('Z', {VK_CONTROL});
    Key(VK_DELETE);
    Click(At(upper, 11), VK_RBUTTON);
    Move(At(upper, 12));
    Release();
    EXPECT_EQ(Show(), "1.6-5.6:2 10-14:2 | | 10-14:2");
    EXPECT_EQ(UndoSteps().size(), 2u);
}

TEST_F(ClipDrag, IsCancelledByWhatCannotBeHeldOff) {
    const std::string before = Store();
    const std::function<void()> disturbances[] = {
        [] { ReleaseCapture(); },
        [] { SelectionHolder::Current()->Select(nullptr); },
        [] { Document().Redo(), Document().Undo(); },
    };
    Drag(At(upper, 3), At(upper, 4));
    Document().Undo();
    for (const auto& disturb : disturbances) {
        Grab(At(upper, 10), At(upper, 11));
        disturb();
        Move(At(upper, 12));
        Release();
        EXPECT_TRUE(Store() == before);
        EXPECT_EQ(Document().GetCmdStack().RedoSize(), 1);
    }
}

TEST_F(ClipDrag, GoesOnWhenTheFilmStartsToPlay) {
    Grab(At(upper, 10), At(upper, 11));
    Key(VK_SPACE);
    EXPECT_TRUE(WaitUntil([] { return GetRenderEngine()->IsPlaying(); }));
    Move(At(upper, 12));
    Release();
    EXPECT_EQ(Show(), "1-5:2 10-14:2 | | 10-14:2");
    Press(ID_STOP);
}

TEST_F(ClipDrag, EndsWithItsFilm) {
    Grab(At(upper, 5) - inside, At(upper, 3));
    NewFilm();
    Move(GetCursorPos() + CSize(20, 0));
    Release();
    EXPECT_FALSE(Document().IsCaretSaved());
    EXPECT_THAT(UndoSteps(), IsEmpty());
}

TEST_F(ClipDrag, ScrollsAtTheEdge) {
    const double lastSeen = control.GetVisibleRange().GetRight().GetSeconds();
    SetCursorPos(At(upper, lastSeen).x + 10, At(upper, 0).y); // first: each step of scrolling asks for it
    Grab(At(upper, 3), At(upper, lastSeen) + CSize(10, 0));
    EXPECT_TRUE(WaitUntil([&] { return a->GetTimelineRange().GetLeft() > CTPos(Seconds(lastSeen)); }));
    Release();
}

} // namespace
