#include "app/document/DrawObjects.h"
#include "app/editors/PropertiesPane.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/Selected.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/TextParamsCmd.h"
#include "app/preview/PreviewPane.h"
#include "app/preview/TextObjectTool.h"
#include "app/preview/VideoObjectGeometry.h"
#include "app/program/MainWindow.h"
#include "app/properties/PropDlg.h"
#include "app/shell/MainFrame.h"
#include "app/shell/tests/OpenFilm.h"
#include "engine/text/TextAttributes.h"
#include "platform/windows/CommandIds.h"
#include "ui/fills/FillResources.h"
#include "ui/fills/ObjectStyles.h"
#include "ui/fills/StyleSwatch.h"
#include "ui/program/Ids.h"

using namespace Timeline;
using TestInput::Key, TestInput::Type;

namespace {

// A new title, whose text is being typed.
class Typing : public OpenFilm {
protected:
    Typing() {
        GetMainFrame()->SetActiveWindow();
        Press(ID_INSERT_TEXT);
        text = &Selected();
        Idle();
    }

    static PreviewPane& Pane() { return *GetPreviewPane(); }
    static CTextObject& Selected() {
        return dynamic_cast<CTextObject&>(
            *dynamic_cast<DrawObjectSelection&>(*SelectionHolder::Current()->Get()).GetAt(0));
    }
    static void Idle() {
        TestInput::HandleMessages();
        IdleDeletePending(Document());
        Pane().OnIdleUpdate();
    }
    const Story::CStory& Story() const { return *text->GetTextParams(0)->GetColumn()->GetStory(); }
    std::string Text() const { return Story().GetText().ToUtf8(); }
    const Story::CGlyphAtts& Looks(int place) const { return Story().GetContent().GetAtts(place); }

    static CPoint OnScreen(const O2DDblPoint& inProject) {
        CWnd& picture = *Pane().GetDlgItem(101);
        CPoint point(dynamic_cast<CToolOwner&>(picture).GetProjectToDevice(true).ApplyTo(inProject));
        picture.ClientToScreen(&point);
        return point;
    }
    static CWnd& Bar() { return *GetPropertiesPane()->GetMainTabs().GetPage(Page_Format)->GetDlgItem(100); }
    enum Button : UINT { Left = 200, Bold = 203, AddText = 210 };
    static void PressOnBar(Button button) { Bar().SendMessage(WM_COMMAND, button); }

    CTextObject* text;
};

TEST_F(Typing, ReplacesTheNewTitlesTextAndIsUndoneWordByWord) {
    EXPECT_EQ(Text(), "My Title");
    EXPECT_EQ(Looks(0).Get(Story::GlyphInt::Size), 72000); // an eighth of 576
    Type("Sea is mine");                                   // with keys that would otherwise play, split and mute
    Type("\rx\b");
    EXPECT_EQ(Text(), "Sea is mine\n");
    for (const char* const before : {"Sea is mine\nx", "Sea is mine", "Sea is ", "Sea ", "My Title"}) {
        Key('Z', {VK_CONTROL});
        EXPECT_EQ(Text(), before);
    }
    EXPECT_TRUE(GetEditedTextSelection());
    Key('Z', {VK_CONTROL}); // the title itself
    Idle();
    EXPECT_FALSE(GetEditedTextSelection());
    EXPECT_FALSE(Document().IsModified());
    Document().Redo(3);
    EXPECT_EQ(Text(), "Sea is ");
}

TEST_F(Typing, TakesWhatAnInputMethodHasNotFinished) {
    Type("안");
    TestInput::Compose("녕");
    EXPECT_EQ(Text(), "안");
    EndTextEditing();
    EXPECT_EQ(Text(), "안녕");
}

TEST_F(Typing, EndsWhereAnotherPictureIsSeen) {
    Document().Seek(OrvanAV::CTPos(OrvanAV::Seconds(1)));
    EXPECT_TRUE(GetEditedTextSelection());
    Document().Seek(OrvanAV::CTPos(OrvanAV::Seconds(100)));
    EXPECT_FALSE(GetEditedTextSelection());
}

TEST_F(Typing, UndoesCuttingAndPastingToo) {
    Key(VK_HOME);
    Key(VK_RIGHT, {VK_SHIFT, VK_CONTROL});
    Key('X', {VK_CONTROL});
    Key(VK_END);
    Key('V', {VK_CONTROL});
    EXPECT_EQ(Text(), "TitleMy ");
    Key('Z', {VK_CONTROL});
    Key('Z', {VK_CONTROL});
    EXPECT_EQ(Text(), "My Title");
}

TEST_F(Typing, IsStillUndoneAfterItsKeyWasChanged) {
    Type("One");
    Key(VK_ESCAPE);
    const KeyframeSelection key(&text->GetTextEnvelope(), {0});
    const Kernel::CPtr move = new MoveKeyframeCmd(key);
    move->SetOffset(OrvanAV::CTDur(OrvanAV::Seconds(1)));
    ExecuteCmd(move, &Document());
    TextParamsCmd::Data data;
    data.SetScroll(OrvanAV::Scroll_Up);
    ExecuteCmd(new TextParamsCmd(key, data), &Document());
    EXPECT_TRUE(text->GetTextParams(0)->GetData() == data);
    EXPECT_TRUE(TextParamsCmd(key, data).IsNoOp());
    Document().Undo(3);
    EXPECT_EQ(Text(), "My Title");
    Document().Redo(3);
    EXPECT_EQ(Text(), "One");
}

TEST_F(Typing, EndsBesideTheTextAndBeginsAgainOnIt) {
    const O2DDblRect box = VideoObjectGeometry::AtCaret(*text).GetBounds();
    TestInput::Click(OnScreen({20, 20}));
    EXPECT_FALSE(GetEditedTextSelection());
    TestInput::Click(OnScreen({box.left + 0.32 * box.Width(), box.CenterPoint().y + 20})); // after "My"
    ASSERT_TRUE(GetEditedTextSelection());
    Type("!");
    EXPECT_EQ(Text(), "My! Title");

    const CTimeObject& title = *text->GetParent();
    Key('A', {VK_CONTROL});
    Key(VK_DELETE);
    Key(VK_ESCAPE);
    Idle();
    EXPECT_EQ(title.GetChildCount(), 0); // nothing is left that cannot be seen
}

TEST_F(Typing, TheBarChangesWhatIsSelectedOrElseAll) {
    Key(VK_HOME);
    Key(VK_RIGHT, {VK_SHIFT});
    PressOnBar(Bold);
    Type("W"); // in the place of the bold letter
    EXPECT_TRUE(Looks(0).Get(Story::GlyphBool::Bold) && !Looks(1).Get(Story::GlyphBool::Bold));
    Key(VK_ESCAPE);
    for (const bool bold : {true, false}) {
        PressOnBar(Bold);
        EXPECT_EQ(Looks(0).Get(Story::GlyphBool::Bold), bold);
        EXPECT_EQ(Looks(5).Get(Story::GlyphBool::Bold), bold);
    }

    SelectAndNotify(std::make_unique<SourceSelection>(*text->GetDrawSource()));
    for (const auto& [field, typed] : {std::pair{102, u"liberation se"}, {103, u"12,5"}, {103, u"huge"}}) {
        Bar().GetDlgItem(field)->SetWindowText(typed);
        Bar().GetDlgItem(field)->SetFocus();
        Key(VK_RETURN);
    }
    EXPECT_EQ(Looks(3).Get(Story::GlyphString::Face), u"Liberation Serif");
    EXPECT_EQ(Looks(3).Get(Story::GlyphInt::Size), 12500);
    const int steps = Document().GetCmdStack().UndoSize();
    PressOnBar(Left);
    PressOnBar(Left);
    EXPECT_EQ(Document().GetCmdStack().UndoSize(), steps + 1);
}

TEST_F(Typing, AGradientLiesOverTheSelectedLettersAndIsKeptAsAStyle) {
    constexpr UINT Fill = 206, Styles = 100;
    const auto fillOf = [&](int place) {
        return dynamic_cast<const OrvanAV::CTextFillAtt*>(Looks(place).Get(Story::GlyphAtt::Fill));
    };
    Key(VK_HOME);
    Key(VK_RIGHT, {VK_SHIFT});
    InDialog([] { Bar().SendMessage(WM_COMMAND, Fill); },
             [](CDialog& dialog) {
                 dialog.SendMessage(WM_COMMAND, FillCtrl::Gradient);
                 dialog.OnOK();
             });
    ASSERT_TRUE(fillOf(0) && !fillOf(1));
    const Cloned<OrvanGDI::CFill> gradient(*fillOf(0)->GetFill());
    EXPECT_EQ(gradient->GetType(), OrvanGDI::CFill::Gradient);
    EXPECT_NEAR(fillOf(0)->GetRect().Width(), 60000, 1000); // an M

    auto& styles = dynamic_cast<StyleSwatch&>(*Bar().GetDlgItem(Styles));
    const std::size_t before = GetObjectStyles().styles.size();
    styles.SendMessage(WM_COMMAND, ID_STYLE_ADD);
    GetEditedTextSelection()->SelectAll();
    Bar().SendMessage(WM_COMMAND, MakeLong(Styles, StyleSwatch::Chosen));
    ASSERT_TRUE(fillOf(5));
    EXPECT_TRUE(*fillOf(5)->GetFill() == *gradient);
    EXPECT_TRUE(fillOf(5)->GetRect().IsRectEmpty()); // all of the text, however long it gets
    Document().Undo();
    EXPECT_TRUE(fillOf(0) && !fillOf(5));
    styles.SendMessage(WM_COMMAND, ID_STYLE_DELETE);
    EXPECT_EQ(GetObjectStyles().styles.size(), before);
}

TEST_F(Typing, MoreTextsAreDraggedOpenAndAligned) {
    CTextObject& first = *text;
    Pane().SendMessage(WM_COMMAND, 103); // the tool for new texts
    TestInput::Move(OnScreen({100, 100}));
    TestInput::Press();
    TestInput::Move(OnScreen({200, 196}));
    TestInput::Release();
    text = &Selected();
    Type("H");
    Key(VK_ESCAPE);
    EXPECT_NEAR(Looks(0).Get(Story::GlyphInt::Size), 72000, 4000);
    const O2DDblRect box = VideoObjectGeometry::AtCaret(*text).GetOutline().GetBBox();
    EXPECT_NEAR(box.CenterPoint().x, 150, 5);
    EXPECT_NEAR(box.bottom, 196, 5);

    const auto middle = [&] { return VideoObjectGeometry::AtCaret(first).GetOutline().GetMidPoint().x; };
    const double centred = middle();
    Press(ID_ALIGN_HORIZONTALLY);
    EXPECT_NEAR(middle(), box.CenterPoint().x, 2);
    Press(ID_CENTRE_HORIZONTALLY);
    EXPECT_NEAR(VideoObjectGeometry::AtCaret(*text).GetOutline().GetMidPoint().x, centred, 2);

    PressOnBar(AddText);
    EXPECT_EQ(Selected().GetName(), u"My Title");
    Key(VK_ESCAPE);
    Key(VK_DELETE);
    EXPECT_EQ(first.GetParent()->GetChildCount(), 2);
}

} // namespace
