#include "app/discs/ChapterDlg.h"
#include "app/discs/ChapterTimeline.h"
#include "app/shell/tests/OpenFilm.h"
#include "platform/media/tests/TestMedia.h"

using namespace OrvanAV;

namespace {

constexpr int TimelineId = 15027, MarkHere = 106;

class ChapterDialog : public OpenFilm {
protected:
    ChapterDialog() { AddClip(MakeMedia("ten.mp4", "-f lavfi -i testsrc2=s=160x90:r=25:d=10 -pix_fmt yuv420p")); }

    static void Click(const CDialog& dialog, double seconds, int y) {
        auto& timeline = dynamic_cast<ChapterTimeline&>(*dialog.GetDlgItem(TimelineId));
        CPoint point(timeline.TimeToX(CTPos(Seconds(seconds))), y);
        timeline.ClientToScreen(&point);
        TestInput::Move(point);
        TestInput::Press();
        TestInput::Release();
    }
    static constexpr int OnRuler = 10, OnStrip = ChapterTimeline::RulerHeight + 10;
};

TEST_F(ChapterDialog, WatchingTheFilmLeavesThePictureOfTheButton) {
    ChapterPoint chapter;
    chapter.position = CTPos(Seconds(2));
    const CTRange range(Seconds(2), Seconds(8));
    const auto edit = [&](const std::function<void(CDialog&)>& act) {
        InDialog([&] { ChapterDlg(Document(), chapter, range, nullptr).DoModal(); },
                 [&](CDialog& dialog) {
                     act(dialog);
                     dialog.PostMessage(WM_COMMAND, IDOK);
                 });
        return chapter.posterFrameOffset.GetSeconds();
    };
    EXPECT_NEAR(edit([](CDialog& dialog) {
                    Click(dialog, 4, OnStrip);
                    Click(dialog, 7, OnRuler);
                }),
                2, 0.05);
    EXPECT_NEAR(edit([](CDialog& dialog) {
                    Click(dialog, 6, OnRuler);
                    dialog.SendMessage(WM_COMMAND, MarkHere);
                }),
                4, 0.05);
    EXPECT_NEAR(edit([](CDialog& dialog) { Click(dialog, 8.3, OnStrip); }), 5.96, 0.001) << "the chapter's last frame";
}

} // namespace
