#include "app/document/AudioObjects.h"
#include "app/document/DrawObjects.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/shell/DefaultTransition.h"
#include "app/shell/MainFrame.h"
#include "app/shell/tests/OpenFilm.h"
#include "engine/effects/ColourParams.h"
#include "platform/uikit/RenameEdit.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"

#include <gtest/gtest.h>

using namespace OrvanAV;
using namespace Timeline;

namespace {

// Two clips of four seconds, end to end.
class EditMenu : public OpenFilm {
protected:
    EditMenu() {
        const Sources::CColourParams colour;
        for (const int start : {0, 4}) {
            auto* const clip = new CVideoProcSource(CKeyframeEnvelope(nullptr, &colour, u"ColourSource"));
            clip->SetRange({0, 4 * TicksPerSecond});
            clip->SetTimeMap({1, start * TicksPerSecond});
            VideoTrack().AddChild(clip);
        }
    }
    static CSource& FirstClip() { return dynamic_cast<CSource&>(*VideoTrack().GetChild()); }
};

TEST_F(EditMenu, ActsOnWhatIsSelected) {
    struct Step {
        UINT command;
        int clips;
    };
    const Step steps[] = {{ID_EDIT_SELECT_ALL, 2}, {ID_EDIT_COPY, 2},  {ID_EDIT_DELETE, 0}, {ID_EDIT_UNDO, 2},
                          {ID_EDIT_REDO, 0},       {ID_EDIT_PASTE, 2}, {ID_EDIT_PASTE, 4},  {ID_EDIT_SELECT_ALL, 4},
                          {ID_EDIT_CUT, 0},        {ID_EDIT_PASTE, 4}, {ID_EDIT_UNDO, 0},   {ID_EDIT_UNDO, 4}};
    GetAppAttributesMgr().Set(u"Move Caret When Pasting", true); // or what comes next would get a track of its own
    for (const Step& step : steps) {
        Press(step.command);
        EXPECT_EQ(VideoTrack().GetChildCount(), step.clips) << step.command;
    }
    GetAppAttributesMgr().Set(u"Move Caret When Pasting", false);
    EXPECT_EQ(GetOpenDocument()->GetCmdStack().GetRedoDescription(0, 50), u"Delete Objects");
    EXPECT_TRUE(GetOpenDocument()->IsModified());
}

TEST_F(EditMenu, TakesWhatIsBeingTyped) {
    struct Cell : CRenameEditOwner {
        void OnRenamed(const CString& text) override { name = text; }
        using CRenameEditOwner::StartRename;
        CString name;
    } cell;
    cell.StartRename(u"Track", false, CRect(0, 0, 200, 30), GetMainFrame(), 1);
    GetMainFrame()->GetDlgItem(1)->SetWindowText(u"Tulip");
    Press(ID_EDIT_SELECT_ALL);
    EXPECT_EQ(cell.name, u"Tulip");
}

TEST_F(EditMenu, GoesFromCutToCut) {
    Document().Seek(CTPos(Seconds(1)));
    for (const auto& [command, seconds] : {std::pair(ID_GO_TO_NEXT_CUT, 4),
                                           {ID_GO_TO_NEXT_CUT, 8},
                                           {ID_GO_TO_NEXT_CUT, 8},
                                           {ID_GO_TO_PREVIOUS_CUT, 4},
                                           {ID_GO_TO_PREVIOUS_CUT, 0}}) {
        Press(command);
        EXPECT_EQ(Document().GetCaret(), CTPos(Seconds(seconds)));
    }
}

TEST_F(EditMenu, SelectsTheClipsOfATrackAndThenAll) {
    auto* const music = new CAudioFileSource;
    music->SetRange({0, TicksPerSecond});
    Document().GetTimeline()->GetAudioMaster()->GetChild()->AddChild(music);
    Select<SourceSelection>(FirstClip());
    for (const int clips : {2, 3, 3}) {
        Press(ID_EDIT_SELECT_ALL);
        EXPECT_EQ(GetSelected()->GetCount(), clips);
    }
}

TEST_F(EditMenu, KeysGoFromClipToClip) {
    CSource& second = dynamic_cast<CSource&>(*FirstClip().GetRightSibling());
    const std::tuple<UINT, CSource*, int> steps[] = {{ID_GO_TO_NEXT_CLIP, &FirstClip(), 0},
                                                     {ID_GO_TO_NEXT_CLIP, &second, 4},
                                                     {ID_GO_TO_NEXT_CLIP, &second, 4},
                                                     {ID_GO_TO_PREVIOUS_CLIP, &FirstClip(), 0}};
    for (const auto& [command, clip, seconds] : steps) {
        Press(command);
        EXPECT_EQ(GetSingleClip(), clip);
        EXPECT_EQ(Document().GetCaret(), CTPos(Seconds(seconds)));
    }
}

TEST_F(EditMenu, FollowsCaretAndSelection) {
    EXPECT_FALSE(IsEnabled(ID_EDIT_SPLIT));
    Select<SourceSelection>(FirstClip());
    for (const auto& [seconds, isInClip] : {std::pair(0.0, false), {1.0, true}, {5.0, false}}) {
        Document().Seek(CTPos(Seconds(seconds)));
        EXPECT_EQ(IsEnabled(ID_EDIT_SET_START), isInClip) << seconds;
    }
    Document().Seek(CTPos(Seconds(1)));
    Press(ID_EDIT_SET_END);
    EXPECT_EQ(FirstClip().GetTimelineRange().GetRight(), CTPos(Seconds(1)));
    EXPECT_FALSE(IsEnabled(ID_EDIT_SPLIT));
}

TEST_F(EditMenu, SoundBesideItsPictureIsNotTrimmedAlone) {
    const auto add = [](auto* clip, CTimeObject& track, int start, int end) {
        clip->SetFile(u"/films/a.mp4", 0);
        clip->SetRange({start * TicksPerSecond, end * TicksPerSecond});
        clip->SetMediaRange({start * TicksPerSecond, end * TicksPerSecond}, true);
        clip->SetLinkID(1);
        track.AddChild(clip);
        return clip;
    };
    Select<SourceSelection>(*add(new CVideoFileSource, VideoTrack(), 10, 14));
    CSource* const sound = add(new CAudioFileSource, *Document().GetTimeline()->GetAudioMaster()->GetChild(), 9, 15);
    SelectAndNotify(GetSelected()->Clone()); // with its sound
    for (const auto& [seconds, command, changes] :
         {std::tuple(9.5, ID_EDIT_SET_END, false), {14.5, ID_EDIT_SET_START, false}, {12.0, ID_EDIT_SET_START, true}}) {
        Document().Seek(CTPos(Seconds(seconds)));
        EXPECT_EQ(IsEnabled(command), changes) << seconds;
    }
    sound->SetRange({9 * TicksPerSecond, CTPos(Seconds(14.02))}); // half a frame longer
    Document().Seek(CTPos(Seconds(14)));
    EXPECT_FALSE(IsEnabled(ID_EDIT_SET_END));
}

TEST_F(EditMenu, SplitsWhatIsSeenWhereNothingIsSelected) {
    auto* const music = new CAudioFileSource;
    music->SetRange({0, 8 * TicksPerSecond});
    CTimeObject& musicTrack = *Document().GetTimeline()->GetAudioMaster()->GetChild();
    musicTrack.AddChild(music);
    const auto split = [&](int seconds) {
        Document().Seek(CTPos(seconds * TicksPerSecond));
        EXPECT_TRUE(IsEnabled(ID_EDIT_SPLIT));
        Press(ID_EDIT_SPLIT);
        return std::pair(VideoTrack().GetChildCount(), musicTrack.GetChildCount());
    };
    SelectAndNotify(nullptr);
    EXPECT_EQ(split(1), std::pair(3, 1));
    EXPECT_FALSE(IsEnabled(ID_EDIT_SPLIT)); // again: that would only cut the music
    EXPECT_EQ(split(6), std::pair(4, 1));   // the clip that is selected now lies elsewhere
    Select<TrackSelection>(dynamic_cast<CTrack&>(musicTrack));
    EXPECT_EQ(split(2), std::pair(4, 2));
}

TEST_F(EditMenu, ASplitInATransitionBringsNothingBack) {
    auto& next = dynamic_cast<CSource&>(*FirstClip().GetRightSibling());
    next.SetTimeMap({1, 3 * TicksPerSecond}); // they share a second
    Select<SourceSelection>(FirstClip());
    Document().Seek(CTPos(Seconds(3.6)));
    Press(ID_EDIT_SPLIT);
    EXPECT_EQ(VideoTrack().GetChildCount(), 3); // nothing of the first clip is behind the cut
    EXPECT_EQ(GetSingleClip()->GetTimelineRange(), CTRange(CTPos(Seconds(3.6)), CTPos(Seconds(7))));
    Document().Undo();
    EXPECT_EQ(VideoTrack().GetChildCount(), 2);
}

TEST_F(EditMenu, TellsTheEngineOnceOfManyUndoneSteps) {
    struct Counter : CHintObjectNotify {
        using CHintObjectNotify::CHintObjectNotify;
        void OnHint(HintObject& hint) override { descriptions += hint.GetID() == Hint_PreviewFilesChanged; }
        int descriptions = 0;
    };
    Select<SourceSelection>(FirstClip());
    for (const double seconds : {1.0, 2.0, 3.0}) {
        Document().Seek(CTPos(Seconds(seconds)));
        Press(ID_EDIT_SPLIT);
    }
    SelectAndNotify(nullptr); // the preview shows a selected title by itself
    const Counter counter(GetMainFrame());
    {
        const RenderHold hold;
        Document().Undo(3);
    }
    EXPECT_EQ(VideoTrack().GetChildCount(), 2);
    EXPECT_EQ(counter.descriptions, 1);
}

TEST_F(EditMenu, NewClipsGetTheDefaultTransition) {
    CTransition& chosen = *FirstClip().GetInTransition();
    chosen.SetName(u"Mine");
    Select<TransitionSelection>(chosen);
    EXPECT_FALSE(IsEnabled(ID_TRANSITION_SET_DEFAULT)); // it has no length
    chosen.SetDuration(CTDur(Seconds(1)));
    Press(ID_TRANSITION_SET_DEFAULT);
    EXPECT_EQ(CDrawSource().GetOutTransition()->GetName(), u"Mine");

    CDefaultTransition kept, loaded;
    kept.transition = std::make_unique<CVideoTransition>(*app->GetDefaultTransition());
    ASSERT_TRUE(SaveSettingsObject(u"Transition", kept) && LoadSettingsObject(u"Transition", loaded));
    EXPECT_EQ(loaded.transition->GetName(), u"Mine");
    EXPECT_TRUE(loaded.transition->GetEnvelope());
}

} // namespace
