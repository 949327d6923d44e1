#include "platform/base/WindowMessages.h"
#include "platform/story/Commands.h"
#include "platform/story/ControllerMouse.h"
#include "platform/story/Visitors.h"

#include <QGuiApplication>
#include <gtest/gtest.h>

#include <memory>

namespace Story {
namespace {

// Fonts need the application object.
class Application : public testing::Environment {
    void SetUp() override { m_application = std::make_unique<QGuiApplication>(m_count, m_arguments); }
    void TearDown() override { m_application.reset(); }

    int m_count = 1;
    char m_name[8] = "tests";
    char* m_arguments[2] = {m_name, nullptr};
    std::unique_ptr<QGuiApplication> m_application;
};
const testing::Environment* const application = testing::AddGlobalTestEnvironment(new Application);

// A text under a caret, with everything that a window would do for it.
class Editor {
public:
    Editor() : root(CUnit(72000)), story(new CStory(root)), selection(story->GetFirstLayout()->GetSelection()) {
        root.SetCurrentSelection(selection);
    }
    ~Editor() { root.SetCurrentSelection(nullptr); }

    void Execute(const Kernel::CPtr<CCmd>& command) {
        ASSERT_TRUE(command);
        stack.Open();
        command->Do(*root.GetCurrentSelection());
        if (!command->IsSelectOnly()) {
            stack.Add(command);
        }
        stack.Close();
    }
    void Type(const CString& text) {
        for (int i = 0; i < text.GetLength(); ++i) {
            if (const Kernel::CPtr<CCmd> command = root.GetControllerKey().OnChar(text[i], 1, 0)) {
                Execute(command);
            }
        }
    }
    void Press(UINT key) { Execute(root.GetControllerKey().OnKeyDown(key, 1, 0)); }
    std::string GetText() const { return story->GetText().ToUtf8(); }

    CRoot root;
    Kernel::CPtr<CStory> story;
    CSelection* selection;
    OCCmdStack stack{100};
};

TEST(Story, TypedKeysAreUndoneWordByWord) {
    Editor editor;
    editor.Type(u"Hello big world");
    EXPECT_EQ(editor.stack.UndoSize(), 3);
    editor.Type(u"\r2nd \U0001F3AC\b\b");
    EXPECT_EQ(editor.GetText(), "Hello big world\n2nd");
    editor.Press(VK_UP);
    editor.Press(VK_HOME);
    editor.Press(VK_DELETE);
    editor.Type(u"J");
    EXPECT_EQ(editor.GetText(), "Jello big world\n2nd");
    editor.selection->Set(6, 10);
    editor.Execute(new CCmdApplyGlyphDelta({GlyphInt::Weight, 700}));
    editor.Execute(new CCmdInsertText(u"small\r\n"));
    EXPECT_EQ(editor.GetText(), "Jello small\nworld\n2nd");
    const Fragment last = editor.story->GetContent();

    std::vector<std::string> texts;
    while (editor.stack.CanUndo(0)) {
        editor.stack.Undo();
        texts.push_back(editor.GetText());
    }
    EXPECT_EQ(editor.GetText(), "");
    EXPECT_EQ(editor.story->GetContent().runs.size(), 1u);
    EXPECT_TRUE(std::ranges::count(texts, "Hello "));
    while (editor.stack.CanRedo(0)) {
        editor.stack.Redo();
    }
    EXPECT_EQ(editor.story->GetContent().text, last.text);
    EXPECT_EQ(editor.story->GetContent().runs.size(), last.runs.size());
}

TEST(Story, NewLettersLookAsTheyWereSet) {
    Editor editor;
    editor.Execute(new CCmdApplyGlyphDelta({GlyphInt::Size, 72000})); // before any text
    EXPECT_EQ(editor.story->GetContent().GetAtts(0).Get(GlyphInt::Size), 72000);
    editor.Type(u"ab");
    editor.selection->Set(1, 2);
    editor.Execute(new CCmdApplyGlyphDelta({GlyphBool::Bold, true}));
    editor.selection->SelectAll();
    const CGlyphAttsRange all = editor.selection->GetGlyphAttsRange();
    EXPECT_FALSE(all.Contains(GlyphInt::Size));
    EXPECT_EQ(all.Get(GlyphInt::Size), 72000);
    EXPECT_TRUE(all.Contains(GlyphInt::Weight));
    editor.selection->Set(2, 2);
    editor.Type(u"c");
    EXPECT_TRUE(editor.story->GetContent().GetAtts(2).Get(GlyphBool::Bold));
}

TEST(Story, OneCommandWorksOnSeveralTexts) {
    Editor a, b;
    a.Type(u"one");
    b.Type(u"two");
    const Kernel::CPtr<CCmd> command = new CCmdFormatLayout(Centre);
    command->Do(*a.selection);
    command->Do(*b.selection);
    EXPECT_EQ(b.selection->GetParaAttsRange().Get(ParaInt::Alignment), Centre);
    command->Undo();
    EXPECT_EQ(a.selection->GetParaAttsRange().Get(ParaInt::Alignment), Centre);
    command->Undo();
    EXPECT_EQ(a.selection->GetParaAttsRange().Get(ParaInt::Alignment), Left);
}

TEST(Story, LinesLieBelowEachOther) {
    Editor editor;
    CColumn& column = *editor.story->GetFirstLayout()->GetColumn();
    column.Compose();
    EXPECT_EQ(column.GetBBox().Width(), 0); // the caret of an empty text can be seen
    EXPECT_NEAR(column.GetBBox().Height(), 12000 * 1.15, 300);

    editor.Type(u"a wide line\rwide");
    editor.Execute(new CCmdFormatLayout(Right));
    column.Compose();
    ASSERT_EQ(column.GetLines().size(), 2u);
    const CLinePart &first = column.GetLines()[0], &second = column.GetLines()[1];
    EXPECT_EQ(first.GetBaselinePos().y, 0);
    EXPECT_EQ(first.GetBBox().right, second.GetBBox().right);
    EXPECT_EQ(first.GetBBox().bottom, second.GetBBox().top);
    EXPECT_EQ(editor.selection->GetCaretPosition().first, CPoint(second.GetBBox().right, second.GetBBox().top));
}

TEST(Story, VisitorsSeeRunsThatAreSelectedOrNot) {
    class Runs : public CVRenderer {
    public:
        void VisitRun(const CLinePart& line, const GlyphRange& range, const CGlyphAtts&) override {
            runs.emplace_back(range.first, range.count, IsSelected(range.first), line.GetGlyphs(range).size());
        }
        std::vector<std::tuple<int, int, bool, std::size_t>> runs;
    } visitor;
    Editor editor;
    editor.Type(u"abcd\ref");
    editor.selection->Set(1, 3);
    visitor.SetSelection(editor.selection);
    visitor.VisitStory(*editor.story);
    const decltype(visitor.runs) expected = {{0, 1, false, 1}, {1, 2, true, 2}, {3, 2, false, 1}, {5, 3, false, 2}};
    EXPECT_EQ(visitor.runs, expected);
}

TEST(Story, TheMouseSelects) {
    Editor editor;
    editor.Type(u"two words\rbelow");
    CColumn* const column = editor.story->GetFirstLayout()->GetColumn();
    OuiStory::CControllerMouse mouse(nullptr, editor.selection, column);
    mouse.SetLtColumnToDevice(O2DLtScale(0.01, 0.01) + O2DLtTranslate(50, 50));
    column->Compose();
    const auto at = [&](int place) {
        const CLinePart& line = column->GetLine(place);
        return CPoint(50 + static_cast<int>(line.GetCaretX(place) / 100),
                      50 + static_cast<int>(line.GetBaselinePos().y / 100) - 10);
    };
    mouse.OnLButtonDown(MK_LBUTTON, at(3));
    mouse.OnMouseMove(MK_LBUTTON, at(12));
    mouse.OnLButtonUp(0, at(12));
    mouse.OnMouseMove(0, at(0));
    EXPECT_EQ(editor.selection->GetAnchor(), 3);
    EXPECT_EQ(editor.selection->GetCaret(), 12);
    mouse.OnLButtonDblClk(MK_LBUTTON, at(6));
    EXPECT_EQ(editor.selection->GetFirst(), 4);
    EXPECT_EQ(editor.selection->GetCount(), 5);
}

TEST(Story, TheCaretStandsBesideWholeLetters) {
    Editor editor;
    editor.story->Replace(0, 0, u"a\U0001F600b"); // the face is two characters
    const CColumn& column = *editor.story->GetFirstLayout()->GetColumn();
    editor.selection->Compose();
    const CLinePart& line = column.GetLines()[0];
    for (int place = 0; place <= 4; ++place) {
        EXPECT_NE(line.GetPlace(line.GetCaretX(place)), 2) << place;
    }
}

TEST(Story, ADoubleClickTakesTheWordThatIsHit) {
    Editor editor;
    editor.Type(u"one two six");
    CColumn* const column = editor.story->GetFirstLayout()->GetColumn();
    column->Compose();
    const CLinePart& line = column->GetLines()[0];
    OuiStory::CControllerMouse mouse(nullptr, editor.selection, column);
    for (const int letter : {4, 6, 10}) { // near the right edge of each
        mouse.OnLButtonDblClk(MK_LBUTTON, CPoint(static_cast<int>(line.GetCaretX(letter + 1)) - 100, 0));
        EXPECT_EQ(editor.selection->GetFirst(), letter == 10 ? 8 : 4);
        EXPECT_EQ(editor.selection->GetCount(), 3);
    }
}

TEST(Story, ArrowsGoWhereTheyPointInHebrewToo) {
    Editor editor;
    editor.story->Replace(0, 0, u"\u05D0\u05D1\u05D2");
    editor.selection->Set(0, 0);
    editor.Press(VK_LEFT);
    EXPECT_EQ(editor.selection->GetCaret(), 1);
    editor.Press(VK_RIGHT);
    EXPECT_EQ(editor.selection->GetCaret(), 0);
}

TEST(Story, EveryKindOfLineEndIsKept) {
    Editor editor;
    editor.Execute(new CCmdInsertText(u"a\r\nb\vc\fd\u2028e"));
    EXPECT_EQ(editor.GetText(), "a\nb\nc\nd\ne");
}

TEST(Story, OnlyCommandsAreHeard) {
    class Listener {
    public:
        bool OnChanged(const CEvent& event) { return text = event.story->GetText(), true; }
        CString text;
    } listener;
    Editor editor;
    editor.root.GetEventRouter()->AddListener(CEvent::StoryChanged,
                                              OCCallbackR1<const CEvent&>(&listener, &Listener::OnChanged));
    editor.story->Replace(0, 0, u"silent");
    const Kernel::CPtr<CStory> copy = new CStory(editor.root);
    copy->CopyFrom(*editor.story);
    EXPECT_EQ(copy->GetText(), u"silent");
    EXPECT_TRUE(listener.text.IsEmpty());
    editor.Type(u"x");
    EXPECT_EQ(listener.text, u"xsilent");
}

} // namespace
} // namespace Story
