#include "app/docking/PaneLayout.h"
#include "app/docking/PaneManager.h"
#include "app/panes/MediaPane.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/tests/RunningProgram.h"
#include "platform/base/File.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

namespace {

// --- Without windows -------------------------------------------------------------------------------------------------
PaneLayout MakeLayout(CSize client, const PaneState& state = {}) {
    PaneLayout layout(6);
    layout.SetState(state);
    layout.SetClientRect({CPoint(), client});
    return layout;
}

// From the right; a star marks the open one: "10* 13 | 5* "
std::string GetGroups(const PaneLayout& layout) {
    std::string text;
    for (const PaneGroupState& group : layout.GetState().groups) {
        text += text.empty() ? "" : "| ";
        for (const PaneSlotState& slot : group.slots) {
            text += std::to_string(slot.id) + (layout.IsCollapsed(slot.id) ? " " : "* ");
        }
    }
    return text;
}

PaneState InOneColumn() {
    PaneState state;
    state.groups = {{{{Pane_Media}, {Pane_Galleries}, {Pane_Properties}}, 310}};
    return state;
}

TEST(PaneLayoutTest, OnePaneOfAGroupIsOpen) {
    PaneLayout layout = MakeLayout({1200, 806}, InOneColumn());
    const std::map<int, CRect> expected = {{Pane_Media, {890, 6, 1200, 446}},
                                           {Pane_Galleries, {890, 446, 1200, 476}},
                                           {Pane_Properties, {890, 476, 1200, 506}},
                                           {Pane_Preview, {255, 6, 890, 506}},
                                           {Pane_HowTo, {6, 6, 255, 806}}};
    EXPECT_EQ(layout.Place(), expected);
    EXPECT_EQ(layout.GetViewBorders(), CRect(255, 506, 0, 0));

    layout.SetVisible(Pane_Properties, true);
    EXPECT_EQ(GetGroups(layout), "10 13 5* ");
    layout.SetVisible(Pane_Media, false);
    layout.SetVisible(Pane_Properties, false);
    layout.SetVisible(Pane_Preview, false);
    EXPECT_EQ(layout.Place().at(Pane_Galleries), CRect(255, 6, 1200, 506));
    layout.SetFloating(Pane_Galleries, true);
    EXPECT_EQ(layout.GetViewBorders(), CRect(255, 6, 0, 0));
}

TEST(PaneLayoutTest, ASmallWindowShrinksAllAlike) {
    PaneState state;
    state.groups = {{{{Pane_Media}, {Pane_Properties}}, 400}, {{{Pane_Galleries}}, 300}};
    state.timelineHeight = 500;
    std::map<int, CRect> places = MakeLayout({800, 600}, state).Place();
    EXPECT_EQ(places[Pane_Media].Width(), 237);
    EXPECT_EQ(places[Pane_Galleries].Width(), 177);
    EXPECT_EQ(places[Pane_HowTo].right, 151);
    EXPECT_EQ(places[Pane_Preview].bottom, 600 - 420);

    places = MakeLayout({500, 250}, state).Place();
    EXPECT_EQ(places[Pane_HowTo].right, 36);
    EXPECT_EQ(places[Pane_Preview].bottom, 250 - 100);
}

TEST(PaneLayoutTest, PanesMoveIntoColumnsOfTheirOwnAndOnIntoOthers) {
    PaneLayout layout = MakeLayout({1920, 1000}, InOneColumn());
    const struct {
        int id;
        PaneLayout::Side side;
        const char* groups;
    } moves[] = {
        {Pane_Media, PaneLayout::Left, "13* 5 | 10* "},          {Pane_Media, PaneLayout::Left, "13* 5 | 10* "},
        {Pane_Properties, PaneLayout::Left, "13* | 5* | 10* "},  {Pane_Galleries, PaneLayout::Left, "5 13* | 10* "},
        {Pane_Properties, PaneLayout::Right, "5* | 13* | 10* "}, {Pane_Media, PaneLayout::Right, "5* | 13 10* "},
    };
    for (const auto& move : moves) {
        layout.Move(move.id, move.side);
        EXPECT_EQ(GetGroups(layout), move.groups);
    }
}

TEST(PaneLayoutTest, AnEdgeSizesTheNextColumnThatIsSeen) {
    PaneState state;
    state.groups = {{{{Pane_Media}}, 300}, {{{Pane_Properties, false, false}}, 300}, {{{Pane_Galleries}}, 300}};
    PaneLayout layout = MakeLayout({1920, 1000}, state);
    EXPECT_EQ(layout.SplitterForEdge(Pane_Media, false), PaneLayout::Splitter_None);
    layout.DragSplitter(layout.SplitterForEdge(Pane_Galleries, false), {1500, 0});
    layout.DragSplitter(layout.SplitterForEdge(Pane_Preview, false), {1000, 0});
    layout.DragSplitter(layout.SplitterForEdge(Pane_Preview, true), {0, 2000});
    EXPECT_EQ(layout.Place().at(Pane_Galleries), CRect(1000, 6, 1500, 900));
}

TEST(PaneLayoutTest, NoDamagedFileLosesAPane) {
    CSharedFile good;
    {
        CArchive archive(&good, CArchive::store);
        PaneState().Serialize(archive);
    }
    std::vector<BYTE> bytes(good.GetLength());
    ASSERT_EQ(bytes.size(), 170u);
    good.SeekToBegin();
    good.Read(bytes.data(), 170);

    const auto isRead = [](const std::vector<BYTE>& content) {
        CSharedFile file;
        file.Write(content.data(), static_cast<UINT>(content.size()));
        file.SeekToBegin();
        try {
            CArchive archive(&file, CArchive::load);
            PaneState state;
            state.Serialize(archive);
            PaneLayout layout = MakeLayout({1280, 800}, state);
            for (const int id : {Pane_Media, Pane_Galleries, Pane_Properties, Pane_Preview}) {
                layout.SetFloating(id, false);
                layout.SetVisible(id, true);
                EXPECT_GT(layout.Place().at(id).Height(), PaneLayout::CollapsedHeight);
            }
            return true;
        } catch (CException* refused) {
            refused->Delete();
            return false;
        }
    };
    for (std::size_t at = 0; at < bytes.size(); ++at) {
        for (const BYTE wrong : {0x00, 0x0D, 0x7F, 0xFF}) {
            const BYTE right = std::exchange(bytes[at], wrong);
            isRead(bytes);
            bytes[at] = right;
        }
    }
    EXPECT_TRUE(isRead(bytes));
    EXPECT_FALSE(isRead(std::vector<BYTE>(bytes.size()))); // as a power cut leaves it: nothing would be visible
}

// --- In the program --------------------------------------------------------------------------------------------------
class PaneTest : public RunningProgram {
protected:
    PaneTest() { Restore(); }
    ~PaneTest() override { Restore(); }

    static PaneManager& GetPanes() { return GetPaneManager(); }
    static void Restore() {
        SendCommand(ID_PANES_RESTORE);
        GetPanes().IdleUpdate();
        TestInput::HandleMessages();
    }
    static CRect GetPlace(const CWnd& window) {
        CRect rect;
        window.GetWindowRect(&rect);
        return rect;
    }
    static CPoint GetCaption(const CWnd& window) { return GetPlace(window).TopLeft() + CPoint(60, 12); }
};

TEST_F(PaneTest, FloatsHidesAndDocksByItsCaption) {
    MediaPane& media = *GetMediaPane();
    const CRect docked = GetPlace(media);
    TestInput::DoubleClick(GetCaption(media));
    ASSERT_TRUE(GetPanes().IsFloating(media));
    EXPECT_FALSE(media.HasOwnFrame());

    CWnd& frame = *media.GetParent();
    frame.MoveWindow(CRect(40, 60, 440, 400));
    const CRect floated = GetPlace(media);
    frame.SendMessage(WM_CLOSE);
    EXPECT_FALSE(GetPanes().IsPaneVisible(Pane_Media) || frame.IsWindowVisible());
    SendCommand(ID_PANE_MEDIA);
    EXPECT_TRUE(media.IsWindowVisible());

    GetPanes().SaveLayout();
    frame.SendMessage(WM_NCLBUTTONDBLCLK, HTCAPTION); // a real press would not return before its release
    EXPECT_EQ(GetPlace(media), docked);

    PaneState stored;
    ASSERT_TRUE(LoadSettingsObject(u"DockState", stored));
    GetPanes().ApplyState(stored);
    EXPECT_EQ(GetPlace(media), floated);
}

TEST_F(PaneTest, AllAreReachedByKeys) {
    FocusTimeline();
    std::vector<int> reached;
    do {
        SendCommand(ID_NEXT_PANE);
        const TopLevelPane* const pane = GetPanes().GetFocusedPane();
        reached.push_back(pane ? pane->GetPaneId() : Pane_View);
    } while (reached.back() != Pane_View && reached.size() < 9);
    std::ranges::sort(reached);
    const std::vector<int> all = {Pane_View, Pane_Preview, Pane_Properties, Pane_Media, Pane_Galleries, Pane_HowTo};
    EXPECT_EQ(reached, all);
}

TEST_F(PaneTest, AFloatingPreviewComesBackFromTheWholeScreen) {
    PreviewPane& preview = *GetPreviewPane();
    GetPanes().SetFloating(preview, true);
    CWnd* const frame = preview.GetParent();
    const CRect floated = GetPlace(preview);
    GetPanes().SetFullScreenPreview(true);
    EXPECT_FALSE(frame->IsWindowVisible());
    EXPECT_GT(GetPlace(preview).Width(), floated.Width());
    GetPanes().SetFullScreenPreview(false);
    EXPECT_EQ(preview.GetParent(), frame);
    EXPECT_TRUE(preview.IsWindowVisible());
    EXPECT_EQ(GetPlace(preview), floated);
}

} // namespace
