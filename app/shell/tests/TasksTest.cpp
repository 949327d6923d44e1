// Background tasks, and the player of single media, which holds them.

#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/program/BackgroundTasks.h"
#include "app/program/MainWindow.h"
#include "app/program/MediaPreviewPlayer.h"
#include "app/shell/ForegroundTaskDlg.h"
#include "app/shell/MainFrame.h"
#include "app/shell/tests/OpenFilm.h"
#include "engine/foundation/Bitmap.h"
#include "engine/mining/MpegCache.h"
#include "engine/playback/RenderEngine.h"
#include "engine/playback/VideoPreviewRect.h"
#include "platform/media/tests/TestMedia.h"
#include "ui/program/Ids.h"

using namespace OrvanAV;

namespace {

// Runs until it is cancelled.
class EndlessTask : public CTaskManager::CTask {
public:
    EndlessTask(CTaskManager* manager, bool& held) : CTask(manager), m_held(held) {}
    void GetProgress(CString& text, int& percent) const override { text = u"Counting", percent = 40; }
    bool Start() override { return true; }
    void Suspend() override { m_held = true; }
    void Resume() override { m_held = false; }
    void Cancel(bool) override { Done(); }
    void OnNotify(WPARAM, LPARAM) override {}
    bool IsEqual(const CTask&) const override { return false; }

private:
    bool& m_held;
};

class Tasks : public OpenFilm {
protected:
    static const CString& Shown() {
        return dynamic_cast<KVStatusBar&>(*GetMainFrame()->GetDlgItem(AFX_IDW_STATUS_BAR)).GetTaskText();
    }
    static CString RedClip() {
        return MakeMedia("red.mp4", "-f lavfi -i color=red:s=160x90:r=25:d=0.4 -pix_fmt yuv420p");
    }
    bool held = false;
};

TEST_F(Tasks, ShowInTheStatusBarAndWaitForTheUser) {
    GetBackgroundTasks().AddTask(std::make_unique<EndlessTask>(&GetBackgroundTasks(), held));
    ASSERT_TRUE(WaitUntil([&] { return Shown() == u"Counting"; }));
    GetOpenDocument()->Seek(CTPos(Seconds(1)));
    EXPECT_TRUE(WaitUntil([&] { return held; }));
    EXPECT_TRUE(WaitUntil([&] { return !held; }));
    Press(ID_CANCEL_TASK);
    EXPECT_TRUE(WaitUntil([&] { return Shown().IsEmpty(); }));
}

TEST_F(Tasks, IndexAFile) {
    const CString path = RedClip();
    EXPECT_NE(GetBackgroundTasks().AddIndexTask(path, MpegIndex_Video, NotifyIndexed), 0u);
    EXPECT_EQ(GetBackgroundTasks().AddIndexTask(path, MpegIndex_Video, NotifyIndexed), 0u); // it waits already
    CString text;
    int percent = 0;
    EXPECT_TRUE(WaitUntil([&] {
        return CMpegCache::Instance().GetIndex(path, MpegIndex_Video, text) &&
               !GetBackgroundTasks().GetProgress(text, percent);
    }));
}

TEST_F(Tasks, InTheForegroundEndWithTheirDialog) {
    CForegroundTaskDlg dialog;
    InDialog([&] { dialog.Run(std::make_unique<EndlessTask>(&dialog, held)); },
             [](CDialog& shown) {
                 EXPECT_EQ(shown.GetWindowText(), u"Counting");
                 EXPECT_TRUE(GetBackgroundTasks().IsSuspended());
                 shown.PostMessage(WM_COMMAND, IDCANCEL);
             });
}

TEST_F(Tasks, AreHeldWhileAPreviewPlaysRoundAndRound) {
    struct Client : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            if (message == WM_PREVIEW_ENDED) {
                ++rounds;
                GetMediaPreviewPlayer()->OnEndReached(wParam);
            }
            return CWnd::WindowProc(message, wParam, lParam);
        }
        int rounds = 0;
    } client;
    client.Create(nullptr, u"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 80, 60), GetMainFrame(), 1);
    MediaPreviewPlayer& player = *GetMediaPreviewPlayer();
    Timeline::CVideoMaster& master = *GetOpenDocument()->GetTimeline()->GetVideoMaster();
    AddClip(RedClip());

    const auto poster = player.RenderPoster(
        [&](CVideoRenderUser& pictures, CTRange& span) {
            master.RenderVideo(&pictures);
            span = master.GetTimelineRange();
            return true;
        },
        0.5);
    ASSERT_TRUE(poster);
    EXPECT_EQ(poster->Width(), 80);

    CVideoPreviewRect rect;
    rect.OnParentCreate(&client, 0);
    player.AttachPreviewRect(&rect, &client);
    rect.MoveRect({0, 0, 80, 60}, false);
    ASSERT_TRUE(player.OpenDescription());
    master.RenderVideo(player.GetVideoRenderUser());
    player.CloseDescription(master.GetTimelineRange(), {720, 576});
    player.Play();
    EXPECT_TRUE(WaitUntil([&] { return client.rounds >= 2; }));
    EXPECT_TRUE(GetBackgroundTasks().IsSuspended());
    player.DetachPreviewRect(&rect);
    EXPECT_TRUE(WaitUntil([&] { return !GetBackgroundTasks().IsSuspended(); }));

    EXPECT_EQ(MediaPreviewPlayer::Fit({400, 300}, 1920.0 / 1080), CRect(0, 37, 400, 262));
}

} // namespace
