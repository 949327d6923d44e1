#include "app/docking/PaneManager.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/MainFrame.h"
#include "app/shell/tests/RunningProgram.h"
#include "platform/devices/Camcorder.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

namespace {

class Preview : public RunningProgram {
protected:
    static void Command(UINT id) { SendCommand(id); }
    PreviewPane& pane = *GetPreviewPane();
};

TEST_F(Preview, ZoomingEndsTheAutomaticFit) {
    MakeRoomForPreview();
    OrvanAV::CVideoStreamInfo format;
    format.GetDIBFormat().SetFrameSize({1920, 1080});
    pane.SetVideoFormat(&format);
    EXPECT_TRUE(pane.IsWholeFrameVisible());
    Command(ID_PREVIEW_ZOOM_100);
    EXPECT_FALSE(pane.IsAutoFit());
    Command(ID_PREVIEW_ZOOM_IN);
    EXPECT_EQ(pane.GetZoom(), 2);
    pane.SetScrollOffset({-10, -20});
    EXPECT_EQ(pane.GetScrollOffset(), CPoint(-10, -20));
    Command(ID_PREVIEW_AUTO_FIT);
    EXPECT_TRUE(pane.IsWholeFrameVisible());
}

TEST_F(Preview, FillsTheScreenUntilItIsClosed) {
    Command(ID_PREVIEW_FULL_SCREEN);
    EXPECT_TRUE(GetPaneManager().IsFullScreenPreview());
    EXPECT_TRUE(GetAppAttributesMgr().GetBool(u"Full Screen Preview"));
    pane.GetParent()->SendMessage(WM_CLOSE);
    EXPECT_FALSE(GetPaneManager().IsFullScreenPreview());
    EXPECT_EQ(pane.GetParent(), GetMainFrame());
}

struct MadeUpCamcorder : Camcorder {
    void Do(Command) override {}
    TapeState GetState() override { return isOn ? TapeState::Stopped : TapeState::Unknown; }
    CString GetTimeCode() override { return {}; }
    bool Receive(TapeReceiver) override { return false; }
    bool Send(bool, TapeFeed) override { return true; }
    void Close() override {}
    static inline bool isOn = true;
};

TEST_F(Preview, IsOnTelevisionUntilTheCamcorderIsSwitchedOff) {
    SetCamcorderFinder([](TapeKind) -> std::unique_ptr<Camcorder> { return std::make_unique<MadeUpCamcorder>(); });
    Command(ID_PREVIEW_TV);
    EXPECT_TRUE(pane.IsOnTelevision());
    Command(ID_PREVIEW_TV);
    EXPECT_FALSE(pane.IsOnTelevision());
    Command(ID_PREVIEW_TV);
    MadeUpCamcorder::isOn = false;
    pane.SendMessage(WM_TIMER, 203);
    EXPECT_FALSE(pane.IsOnTelevision());
    EXPECT_TRUE(GetAppAttributesMgr().GetBool(u"Preview video on DV camera")); // when it is there again
    GetAppAttributesMgr().Set(u"Preview video on DV camera", false);
    SetCamcorderFinder(nullptr);
}

TEST_F(Preview, GivesCommandsToTheToolThatADialogBrought) {
    struct TextTool : Tool {
        bool OnCommand(UINT id) override { return id == ID_COPY_FRAME; }
    } text;
    EXPECT_FALSE(pane.OnToolCommand(ID_COPY_FRAME));
    pane.SetObjectTool(&text, false); // takes the place of the one for selecting
    EXPECT_TRUE(pane.OnToolCommand(ID_COPY_FRAME));
    pane.SetObjectTool(nullptr, false);
    pane.SetContextTool(&text, false);
    EXPECT_FALSE(pane.OnToolCommand(ID_COPY_FRAME));
    pane.SetContextTool(&text, true);
    EXPECT_TRUE(pane.OnToolCommand(ID_COPY_FRAME));
    pane.SetContextTool(nullptr, false);
    EXPECT_FALSE(pane.OnToolCommand(ID_COPY_FRAME));
}

} // namespace
