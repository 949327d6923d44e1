// Place and crop of pictures, and the order and scrolling of texts, in the Properties pane.

#include "app/document/CropAspect.h"
#include "app/document/DrawObjects.h"
#include "app/document/EnvelopeKinds.h"
#include "app/editors/PropertiesPane.h"
#include "app/editors/tests/PropertiesTest.h"
#include "app/edits/Selected.h"
#include "app/preview/NewTextObjectTool.h"
#include "app/preview/PreviewPane.h"
#include "app/preview/TextObjectTool.h"
#include "app/preview/VideoObjectGeometry.h"
#include "app/program/MainWindow.h"
#include "app/properties/crop/CropCtrl.h"
#include "platform/media/tests/TestMedia.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

class Pictures : public PropertiesTest {
protected:
    static CVideoFileSource& AddWideClip() {
        CVideoFileSource& clip =
            AddClip(MakeMedia("wide.mp4", "-f lavfi -i color=red:s=200x100:r=5:d=4 -pix_fmt yuv420p"));
        Select<SourceSelection>(clip);
        return clip;
    }
    static const CCropParams& Crop(const CVideoFileSource& clip, int key) {
        return dynamic_cast<const CCropParams&>(*GetCropEnvelope(clip).GetKeyParams(key));
    }
    static DialogUser Properties() { return Page(Page_Properties); }
};

TEST_F(Pictures, EachRowOfThePositionIsAStep) {
    const CVideoFileSource& clip = AddWideClip();
    const int steps = UndoSteps();
    Properties().Set("X Scale", "40");
    Properties().Set("X Scale", "50");
    Properties().Set("Y Position", "0"); // as it is
    Properties().Set("Rotation (degrees)", "90");
    const VideoObjectGeometry geometry = VideoObjectGeometry::AtCaret(clip);
    EXPECT_NEAR(geometry.GetOutline().GetVertex(1).y - geometry.GetOutline().GetVertex(0).y,
                -geometry.GetFrameRect().Width() / 2, 1e-6);
    EXPECT_EQ(UndoSteps(), steps + 2);

    Properties().Press("Reset");
    EXPECT_TRUE(GetMotionEnvelope(clip).IsDefault());
    Document().Undo(2);
    EXPECT_EQ(Properties().Read("X Scale"), "50.00%");
    EXPECT_EQ(Properties().Read("Rotation (degrees)"), "0.000");
}

TEST_F(Pictures, WhatMovesIsShownAndChangedAtTheCaret) {
    const CVideoFileSource& clip = AddWideClip();
    CKeyframeEnvelope& motion = GetMotionEnvelope(clip);
    motion.AddKeyAt(At(4));
    Document().Seek(At(2));
    Properties().Set("X Position", "20");
    EXPECT_EQ(motion.GetKeyCount(), 3);
    Document().Seek(At(1));
    EXPECT_EQ(Properties().Read("X Position"), "10.00%");
    Document().Seek(At(9));
    EXPECT_FALSE(Properties().IsEnabled("X Position"));

    Document().Seek(At(2));
    Select<KeyframeEnvSelection>(motion);
    EXPECT_EQ(Page(Page_Key).Read("X Position"), "20.00%");
    EXPECT_TRUE(dynamic_cast<CMotionTool*>(GetPreviewPane()->GetCurrentTool()));
    Page(Page_Key).Set("Y Centre", "25");
    EXPECT_EQ(VideoObjectGeometry::AtCaret(clip).GetMotion()->GetCentreY(), 0.25);
    SelectAndNotify(nullptr);
    EXPECT_FALSE(dynamic_cast<CMotionTool*>(GetPreviewPane()->GetCurrentTool()));
}

TEST_F(Pictures, TheModeOfACropFollowsItsShape) {
    const CVideoFileSource& clip = AddWideClip();
    for (const PropertyPage page : {Page_Properties, Page_Key}) {
        if (page == Page_Key) {
            Select<KeyframeEnvSelection>(GetCropEnvelope(clip));
        }
        const int reset = page == Page_Properties; // there the position has one too
        EXPECT_FALSE(Page(page).Find("Reset", reset).control->IsWindowEnabled());
        Page(page).Set("Left", "10");
        Page(page).Set("Right", "10"); // would leave nothing
        EXPECT_EQ(Page(page).Read("Right"), "100.00%");
        EXPECT_EQ(Crop(clip, 0).GetMode(), CCropParams::CropLetterbox);
        Page(page).Set("Stretch", "on");
        EXPECT_EQ(Crop(clip, 0).GetMode(), CCropParams::CropStretch);

        Page(page).Press("Match project aspect");
        Page(page).Set("Bottom", "50");
        EXPECT_EQ(Page(page).Read("Bottom"), "50.00%");
        EXPECT_EQ(Crop(clip, 0).GetMode(), CCropParams::CropNormal);
        EXPECT_FALSE(Page(page).IsEnabled("Stretch"));
        Page(page).Press("Reset", reset);
        EXPECT_EQ(Page(page).Read("Bottom"), "100.00%");
    }
}

TEST_F(Pictures, PanAndZoomHasACropForEachEnd) {
    const CVideoFileSource& clip = AddWideClip();
    const int steps = UndoSteps();
    Press(ID_PAN_AND_ZOOM);
    EXPECT_EQ(UndoSteps(), steps + 1);
    const CKeyframeEnvelope& crop = GetCropEnvelope(clip);
    ASSERT_EQ(crop.GetKeyCount(), 2);
    EXPECT_EQ(crop.GetKeyTime(1), clip.GetRange().GetRight());
    EXPECT_EQ(crop.GetKeyMode(1), KeyMode_FromEnd);

    const CWnd& frame = GetPropertiesPane()->GetExtraPropFrame();
    EXPECT_EQ(frame.GetWindowText(), u"Pan and Zoom");
    const DialogUser dialog(*frame.GetDescendantWindow(104)->GetParent());
    dialog.Set("Ease Out", "on");
    EXPECT_EQ(crop.GetKeyInterpolation(0), KeyInterpolation_QuadraticFast);

    TestInput::HandleMessages();
    const CWnd& end = *dialog.Find("Match project aspect", 1).control->GetNextWindow(GW_HWNDPREV);
    CRect place;
    end.GetWindowRect(&place);
    TestInput::Move({place.left + 5, place.CenterPoint().y});
    TestInput::Press();
    TestInput::Move(place.CenterPoint());
    TestInput::Release();
    EXPECT_EQ(Crop(clip, 0).GetArea(), 1);
    EXPECT_NEAR(Crop(clip, 1).GetArea(), 0.5, 0.02);

    Document().Undo(3);
    EXPECT_EQ(frame.GetWindowText(), u"Crop");
    dialog.Press("Close");
    EXPECT_FALSE(frame.IsWindowVisible());
}

TEST_F(Pictures, PanAndZoomMovesSeveralClipsByItself) {
    CVideoFileSource &first = AddWideClip(), &second = AddWideClip();
    SelectAndNotify(std::make_unique<SourceSelection>(std::vector<CSource*>{&first, &second}));
    Press(ID_PAN_AND_ZOOM);
    EXPECT_EQ(Crop(first, 0).GetArea(), 1);
    EXPECT_LT(Crop(first, 1).GetArea(), 1);
    EXPECT_LT(Crop(second, 0).GetArea(), 1);
    EXPECT_EQ(Crop(second, 1).GetArea(), 1);
    EXPECT_EQ(Crop(first, 0).GetMode(), CCropParams::CropAuto) << "all of a photo is seen, heads too";
}

TEST_F(Pictures, AreTurnedAndMovedThoughATitleIsSelectedWithThem) {
    CSource& title = Insert(ID_INSERT_TEXT, 0);
    EndTextEditing();
    SelectAndNotify(std::make_unique<SourceSelection>(std::vector<CSource*>{&AddWideClip(), &title}));
    std::vector<UINT> commands;
    GetPropertiesPane()->GetMainTabs().GetPage(Page_Properties)->GetContextCommands(commands);
    EXPECT_TRUE(std::ranges::count(commands, ID_PAN_AND_ZOOM)) << "who selects the whole film means its pictures";
}

TEST_F(Pictures, TextsChangePlacesAndTheirTitleScrolls) {
    auto& title = dynamic_cast<CDrawSource&>(Insert(ID_INSERT_TEXT, 0));
    AddTextObject(title, u"Upper", 40, {100, 100});
    EndTextEditing();
    const auto order = [&] { return title.GetChild()->GetDefaultName() == u"Upper"; };
    EXPECT_FALSE(Properties().IsEnabled("Move Forward"));
    const int steps = UndoSteps();
    Properties().Press("Move Back");
    EXPECT_FALSE(order());
    EXPECT_EQ(title.GetChildCount(), 2);
    EXPECT_EQ(UndoSteps(), steps + 1);
    EXPECT_FALSE(Properties().IsEnabled("Move Back"));
    Properties().Press("Move Forward");
    EXPECT_TRUE(order());
    Document().Undo();
    EXPECT_FALSE(order());

    Select<DrawObjectSelection>(dynamic_cast<CDrawObject&>(*title.GetChild()));
    Properties().Set("Scrolling", "Left");
    EXPECT_EQ(title.GetScrollDirection(), Scroll_Left);
    Select<SourceSelection>(title);
    EXPECT_EQ(Properties().Read("Scrolling"), "Left");
}

} // namespace
