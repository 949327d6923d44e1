// A clip is trimmed and split while its file is watched.

#include "app/clipdialogs/SourceTimelineControl.h"
#include "app/shell/Ids.h"
#include "app/shell/Selected.h"
#include "app/shell/tests/OpenFilm.h"
#include "platform/media/tests/TestMedia.h"

using namespace OrvanAV;

namespace {

constexpr int TimelineId = 110, SetInPoint = 500, SetOutPoint = 501;

// Four seconds, from the tenth on.
class ClipDialogs : public OpenFilm {
protected:
    ClipDialogs() : clip(AddClip(MakeMedia("four.mp4", "-f lavfi -i testsrc2=s=160x90:r=25:d=4 -pix_fmt yuv420p"))) {
        clip.SetTimeMap({1, 10 * TicksPerSecond});
        Select<SourceSelection>(static_cast<Timeline::CSource&>(clip));
    }

    static CSourceTimelineControl& TimelineOf(const CDialog& dialog) {
        return dynamic_cast<CSourceTimelineControl&>(*dialog.GetDlgItem(TimelineId));
    }
    static CPoint PlaceOf(const CDialog& dialog, double seconds, int besides = 0) {
        CPoint point(TimelineOf(dialog).TimeToX(CTPos(seconds)) + besides, CSourceTimelineControl::RulerHeight + 20);
        TimelineOf(dialog).ClientToScreen(&point);
        return point;
    }
    static CTRange Seconds(double start, double end) { return {CTPos(start), CTPos(end)}; }

    Timeline::CVideoFileSource& clip;
};

TEST_F(ClipDialogs, TrimByHandleAndByCaret) {
    InDialog([] { Press(ID_EDIT_TRIM); },
             [](CDialog& dialog) {
                 TestInput::Move(PlaceOf(dialog, 0, -4));
                 TestInput::Press();
                 TestInput::Move(PlaceOf(dialog, 0.98, -4));
                 TestInput::Release();
                 TimelineOf(dialog).MoveCaret(CTPos(0.5));
                 dialog.SendMessage(WM_COMMAND, SetOutPoint); // before the in point: nothing happens
                 TimelineOf(dialog).MoveCaret(CTPos(3.0));
                 dialog.SendMessage(WM_COMMAND, SetOutPoint);
                 dialog.PostMessage(WM_COMMAND, IDOK);
             });
    EXPECT_EQ(clip.GetTimelineRange(), Seconds(11, 13));
    Press(ID_EDIT_UNDO);
    EXPECT_EQ(clip.GetTimelineRange(), Seconds(10, 14));
}

TEST_F(ClipDialogs, TrimAReversedClipAtItsOtherEnd) {
    clip.SetReverse(true);
    InDialog([] { Press(ID_EDIT_TRIM); },
             [](CDialog& dialog) {
                 TimelineOf(dialog).MoveCaret(CTPos(1.0));
                 dialog.SendMessage(WM_COMMAND, SetInPoint);
                 dialog.PostMessage(WM_COMMAND, IDOK);
             });
    EXPECT_EQ(clip.GetTimelineRange(), Seconds(10, 13));
}

TEST_F(ClipDialogs, SplitWhereTheCaretWasSteppedTo) {
    InDialog([] { Press(ID_EDIT_SPLIT_CLIP); },
             [](CDialog& dialog) {
                 for (const int key : {VK_END, VK_LEFT, VK_LEFT, VK_DELETE}) { // the last is none of its keys
                     TestInput::Key(key);
                 }
                 dialog.PostMessage(WM_COMMAND, IDOK);
             });
    ASSERT_EQ(VideoTrack().GetChildCount(), 2);
    EXPECT_EQ(GetSingleClip()->GetTimelineRange(), Seconds(13.92, 14));
}

} // namespace
