#include "app/document/DrawObjects.h"
#include "app/edits/Selected.h"
#include "app/preview/DrawObjectFinder.h"
#include "app/preview/PreviewPane.h"
#include "app/preview/VideoObjectGeometry.h"
#include "app/program/MainWindow.h"
#include "app/shell/MainFrame.h"
#include "app/shell/tests/OpenFilm.h"
#include "engine/effects/ColourParams.h"
#include "engine/effects/TextParams.h"
#include "platform/windows/DC.h"
#include "ui/program/Ids.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr COLORREF Black = RGB(0, 0, 0), Blue = RGB(0, 0, 255), White = RGB(255, 255, 255);

// Places are given in parts of the frame.
class Canvas : public OpenFilm {
protected:
    Canvas() {
        MakeRoomForPreview();
        GetMainFrame()->SetActiveWindow();
        TestInput::HandleMessages(); // the panes take their places
    }

    static CWnd& Picture() { return *GetPreviewPane()->GetDlgItem(101); }
    static O2DDblPoint InProject(double x, double y) {
        return {x * GetProjectVideoFormat()->GetSquareWidth(), y * GetProjectVideoFormat()->GetHeight()};
    }
    static CPoint InWindow(double x, double y) {
        return CPoint(dynamic_cast<CToolOwner&>(Picture()).GetProjectToDevice(false).ApplyTo(InProject(x, y)));
    }
    static CPoint At(double x, double y) {
        CPoint point = InWindow(x, y);
        Picture().ClientToScreen(&point);
        return point;
    }
    static bool Shows(COLORREF colour, double x, double y) {
        return WaitUntil([&] { return CClientDC(&Picture()).GetPixel(InWindow(x, y)) == colour; });
    }
    static void Take(CPoint from, CPoint to) {
        TestInput::Move(from);
        TestInput::Press();
        TestInput::Move(to);
    }
    static void Drag(CPoint from, CPoint to) {
        Take(from, to);
        TestInput::Release();
    }
    static void ExpectCorner(const CVideoObject& object, int corner, double x, double y) {
        const O2DDblPoint place = VideoObjectGeometry::AtCaret(object).GetOutline().GetVertex(corner);
        EXPECT_LT(Distance(place, InProject(x, y)), InProject(0.02, 0).x) << place.x << ", " << place.y;
    }
    static constexpr int BottomRight = 1, TopLeft = 3;

    static CVideoProcSource& Insert(UINT command) {
        Press(command);
        return dynamic_cast<CVideoProcSource&>(*GetSingleClip());
    }
    static CVideoProcSource& InsertBlue() {
        CVideoProcSource& background = Insert(ID_INSERT_BACKGROUND);
        Sources::CColourParams blue;
        blue.SetARGB(0xFF0000FF);
        background.GetParamsEnvelope().SetKeyParams(0, blue);
        Document().UpdateRender();
        return background;
    }
    static CVideoProcSource& InsertAbove(UINT command) {
        SelectAndNotify(std::make_unique<TrackSelection>(dynamic_cast<CTrack&>(VideoTrack())));
        Press(ID_INSERT_VIDEO_TRACK);
        return Insert(command);
    }

    static CDrawSource& AddTitle(int texts) {
        auto* const title = new CDrawSource;
        VideoTrack().AddChild(title);
        title->SetRange({CTPos(0), CTPos(Seconds(4))});
        Sources::CTextParams letters;
        letters.SetText(u"II", 300);
        while (texts-- > 0) {
            auto* const text = new CTextObject(CKeyframeEnvelope(nullptr, &letters, u"TextSource"));
            text->GetAnimation(false)->SetDuration(CTDur(Seconds(1)));
            title->AddChild(text);
        }
        Document().SendHint(Hint_NewDocument);
        Document().UpdateRender();
        return *title;
    }
    static CDrawObject& First(CDrawSource& title) { return dynamic_cast<CDrawObject&>(*title.GetChild()); }
};

TEST_F(Canvas, EachDragOfAClipIsOneStep) {
    CVideoProcSource& clip = InsertBlue();
    const int steps = Document().GetCmdStack().UndoSize();
    Drag(At(0.995, 0.995), At(0.5, 0.5));
    Drag(At(0.25, 0.25), At(0.5, 0.5));
    ExpectCorner(clip, TopLeft, 0.25, 0.25);
    ExpectCorner(clip, BottomRight, 0.75, 0.75);
    EXPECT_TRUE(Shows(Black, 0.1, 0.1) && Shows(Blue, 0.7, 0.7));

    Drag(At(0.5, 0.25) - CSize(0, 22), At(0.5, 0.95)); // by the knob, half a turn
    ExpectCorner(clip, TopLeft, 0.75, 0.75);
    EXPECT_EQ(Document().GetCmdStack().UndoSize(), steps + 3);
    Document().Undo(2);
    ExpectCorner(clip, BottomRight, 0.5, 0.5);
    EXPECT_TRUE(Shows(Blue, 0.1, 0.1) && Shows(Black, 0.7, 0.7));
}

TEST_F(Canvas, AClickOrAnEscapedDragChangesNothing) {
    CVideoProcSource& clip = InsertBlue();
    const int steps = Document().GetCmdStack().UndoSize();
    TestInput::Click(At(0.3, 0.3));
    Take(At(0.5, 0.5), At(0.7, 0.7));
    TestInput::Key(VK_ESCAPE);
    TestInput::Release();
    ExpectCorner(clip, TopLeft, 0, 0);
    EXPECT_EQ(Document().GetCmdStack().UndoSize(), steps);
}

TEST_F(Canvas, ThePressThatSelectsAShapeMovesItToo) {
    CVideoProcSource& background = InsertBlue();
    CVideoProcSource& shape = InsertAbove(ID_INSERT_QUICK_SHAPE);
    EXPECT_TRUE(Shows(White, 0.5, 0.4) && Shows(Blue, 0.05, 0.4));
    TestInput::Click(At(0.06, 0.3));
    EXPECT_EQ(GetSingleClip(), &background);
    Drag(At(0.5, 0.5), At(0.8, 0.5));
    EXPECT_EQ(GetSingleClip(), &shape);
    ExpectCorner(background, TopLeft, 0, 0);
    EXPECT_TRUE(Shows(Blue, 0.3, 0.4) && Shows(White, 0.95, 0.4));

    ASSERT_TRUE(Document().SaveCopy(u"shape.ksf"));
    NewFilm();
    EXPECT_TRUE(Shows(Black, 0.3, 0.4));
    ASSERT_TRUE(app->OpenDocumentFile(u"shape.ksf"));
    EXPECT_TRUE(Shows(Blue, 0.3, 0.4) && Shows(White, 0.95, 0.4));
}

TEST_F(Canvas, WhatMovesGetsAKeyAtTheCaret) {
    CVideoProcSource& clip = InsertBlue();
    CKeyframeEnvelope& motion = GetMotionEnvelope(clip);
    motion.AddKeyAt(CTPos(Seconds(4)));
    Document().Seek(CTPos(Seconds(2)));
    Drag(At(0.5, 0.5), At(0.7, 0.5));
    EXPECT_EQ(motion.GetKeyCount(), 3);
    Document().Seek(CTPos(Seconds(1)));
    ExpectCorner(clip, TopLeft, 0.1, 0);
    Document().Undo();
    EXPECT_EQ(motion.GetKeyCount(), 2);

    Document().Seek(CTPos(Seconds(4)));
    Select<KeyframeEnvSelection>(motion); // with the key at the caret
    Document().Seek(CTPos(Seconds(1)));
    Drag(At(0.5, 0.5), At(0.9, 0.5)); // also while another key is selected
    EXPECT_EQ(motion.GetKeyCount(), 3);
    ExpectCorner(clip, TopLeft, 0.4, 0);
    Document().Seek(CTPos(Seconds(4)));
    ExpectCorner(clip, TopLeft, 0, 0);
}

TEST_F(Canvas, AClipInAMovedTrackFollowsThePointer) {
    CVideoProcSource& clip = InsertBlue();
    CMotionParams half;
    half.SetS(O2DLtScale(0.5, 0.5));
    GetMotionEnvelope(dynamic_cast<CVideoTrack&>(VideoTrack())).SetKeyParams(0, half);
    Document().SendHint(Hint_AfterChange);
    Drag(At(0.5, 0.5), At(0.7, 0.5));
    ExpectCorner(clip, TopLeft, 0.45, 0.25);
    EXPECT_TRUE(Shows(Blue, 0.9, 0.4) && Shows(Black, 0.4, 0.4));
}

TEST_F(Canvas, ATimeCodeIsSeenWithinItsOutline) {
    const CVideoProcSource& code = Insert(ID_INSERT_TIME_CODE);
    const O2DLtGeneral toWindow = dynamic_cast<CToolOwner&>(Picture()).GetProjectToDevice(false);
    const CRect box = toWindow.ApplyTo(VideoObjectGeometry::AtCaret(code).GetBounds()).Round();
    SelectAndNotify(nullptr); // the handles are white too
    TestInput::HandleMessages();
    EXPECT_TRUE(WaitUntil([&] {
        const CClientDC dc(&Picture());
        int bright = 0;
        for (int x = box.left + 2; x < box.right; ++x) {
            bright += GetRValue(dc.GetPixel(x, box.CenterPoint().y)) > 128;
        }
        return bright > 5;
    }));
}

TEST_F(Canvas, TheOutlineOfAWideFileLeavesOutItsBars) {
    auto* const clip = new CVideoFileSource;
    VideoTrack().AddChild(clip);
    CVideoStreamInfo wide;
    wide.GetDIBFormat().SetFrameSize({RoundToInt(InProject(4, 0).x), RoundToInt(InProject(0, 2).y)});
    clip->SetStreamInfo(wide);
    ExpectCorner(*clip, TopLeft, 0, 0.25);
    ExpectCorner(*clip, BottomRight, 1, 0.75);
}

TEST_F(Canvas, AClipThatAnotherHidesIsNotFound) {
    std::vector<CVideoFileSource*> clips;
    for (const double start : {0, 1}) { // the second one lies on top
        clips.push_back(new CVideoFileSource);
        clips.back()->SetStreamInfo(CVideoStreamInfo());
        clips.back()->SetRange({CTPos(Seconds(start)), CTPos(Seconds(4))});
        VideoTrack().AddChild(clips.back());
    }
    const auto find = [](double seconds) {
        return FindClipsAt(VideoTrack(), InProject(0.5, 0.5), CTPos(Seconds(seconds)));
    };
    using Clips = std::vector<CVideoSource*>;
    EXPECT_EQ(find(0.5), Clips{clips[0]});
    EXPECT_EQ(find(2), Clips{clips[1]});
    clips[1]->SetOpacity(0.5);
    EXPECT_EQ(find(2), (Clips{clips[1], clips[0]}));
    clips[0]->SetSoloed(true);
    EXPECT_EQ(find(2), Clips{clips[0]});
}

TEST_F(Canvas, TextsOverEachOtherAreFoundInTurn) {
    CDrawSource& title = AddTitle(3);
    const O2DDblPoint point = VideoObjectGeometry::AtCaret(First(title)).GetOutline().GetMidPoint();
    const auto find = [&](const CDrawObject* selected, double seconds) {
        DrawObjectSelection found;
        CDrawObjectFinder(point, CTPos(Seconds(seconds)), found, &title, point, selected).Traverse(&VideoTrack());
        return found.GetSingle();
    };
    CDrawObject* const second = find(find(nullptr, 1), 1);
    EXPECT_EQ(second, First(title).GetRightSibling());
    EXPECT_EQ(find(find(second, 1), 1), &First(title));
    EXPECT_EQ(find(nullptr, 4), nullptr);
}

TEST_F(Canvas, ATextIsNotFoundUnderAnOpaqueClipUnlessItsTitleIsSelected) {
    CDrawSource& title = AddTitle(1);
    const O2DDblPoint point = VideoObjectGeometry::AtCaret(First(title)).GetOutline().GetMidPoint();
    auto* const above = new CVideoTrack;
    Document().GetTimeline()->GetVideoMaster()->Add1stChild(above);
    auto* const clip = new CVideoFileSource;
    clip->SetStreamInfo(CVideoStreamInfo());
    clip->SetRange({CTPos(0), CTPos(Seconds(4))});
    above->AddChild(clip);
    const auto find = [&](const CDrawSource* selected) {
        DrawObjectSelection found;
        CDrawObjectFinder(point, CTPos(Seconds(1)), found, selected, point, nullptr)
            .Traverse(Document().GetTimeline()->GetVideoMaster());
        return found.GetSingle();
    };
    EXPECT_EQ(find(nullptr), nullptr);
    EXPECT_EQ(find(&title), &First(title));
    clip->SetOpacity(0.5);
    EXPECT_EQ(find(nullptr), &First(title));
}

TEST_F(Canvas, ASelectedTitleIsSeenAtRestAndScrolledByHand) {
    CDrawSource& title = AddTitle(1);
    const O2DDblRect box = VideoObjectGeometry::AtCaret(First(title)).GetBounds();
    const double x = (box.left + 12) / InProject(1, 1).x;
    EXPECT_TRUE(Shows(Black, x, 0.4)); // it has not faded in yet
    SelectAndNotify(std::make_unique<SourceSelection>(title));
    EXPECT_TRUE(Shows(White, x, 0.4));

    CMotionParams below;
    below.SetPosY(1);
    GetMotionEnvelope(First(title)).SetKeyParams(0, below);
    title.SetScrollDirection(Scroll_Up);
    Document().SendHint(Hint_AfterChange);
    const VideoObjectGeometry start(title, 0), end(title, CTPos(Seconds(4)));
    const CRect content = start.GetContentRect(title);
    EXPECT_EQ(content.top + start.GetFrameOffset().GetY(), InProject(1, 1).y);
    EXPECT_EQ(content.bottom + end.GetFrameOffset().GetY(), 0);

    auto& bar = dynamic_cast<CSimpleScrollBar&>(*GetPreviewPane()->GetDlgItem(401));
    EXPECT_TRUE(bar.IsWindowVisible());
    Document().Seek(CTPos(Seconds(1)));
    const auto getPlace = [&] { return -RoundToInt(VideoObjectGeometry::AtCaret(title).GetFrameOffset().GetY()); };
    const int before = getPlace();
    EXPECT_EQ(bar.GetPos(), before);
    for (const int longer : {1, 0}) {
        below.SetPosY(1 + longer);
        GetMotionEnvelope(First(title)).SetKeyParams(0, below);
        Document().SendHint(Hint_AfterChange);
        EXPECT_EQ(bar.GetPos(), getPlace());
        EXPECT_EQ(getPlace() != before, longer);
    }
    bar.SetPos(RoundToInt(InProject(0, 0.5).y));
    EXPECT_TRUE(Shows(White, x, 0.9) && Shows(Black, x, 0.4));
    SelectAndNotify(nullptr);
    EXPECT_FALSE(bar.IsWindowVisible());
}

} // namespace
