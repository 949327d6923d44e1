#include "platform/uikit/Flyout.h"
#include "platform/uikit/HotButtonBar.h"
#include "platform/uikit/SwatchWnd.h"
#include "platform/windows/DC.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

#include <set>

namespace {

// Writes down the commands it gets.
class Owner : public CWnd {
public:
    Owner() {
        TestInput::Start();
        CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, {0, 0, 300, 200}, nullptr, 0);
    }
    std::vector<UINT> commands;

protected:
    bool OnCommand(WPARAM wParam, LPARAM) override { return commands.push_back(LOWORD(wParam)), true; }
};

class TextButton : public OUIFakeHotButton {
public:
    explicit TextButton(UINT style = 0) : OUIFakeHotButton(style) { SetText(u"Play"); }
};

TEST(HotButtons, TellTheirBarsParent) {
    Owner owner;
    OUIHotButtonBar bar;
    TextButton play;
    TextButton bold(OUIHotButtonBase::Toggle);
    bar.AddButton(&play);
    bar.AddSeparator();
    bar.AddButton(&bold);
    play.Create(u"Start playing\nPlay", {}, &bar, 100);
    bold.Create(u"Bold", {}, &bar, 101);
    ASSERT_TRUE(bar.Create(&owner, 5));
    bar.ResizeToContent();
    EXPECT_EQ(play.GetStatusHint(), u"Start playing");
    EXPECT_EQ(play.GetTooltip(), u"Play");

    const auto middle = [](const OUIFakeHotButton& button) { return button.GetRect().CenterPoint(); };
    TestInput::Click(middle(play));
    TestInput::Click(middle(bold));
    EXPECT_EQ(owner.commands, (std::vector<UINT>{100, 101}));
    EXPECT_FALSE(play.IsChecked());
    EXPECT_TRUE(bold.IsChecked());

    owner.commands.clear();
    bar.SetFocus();
    for (const int key : {VK_SPACE, VK_RIGHT, VK_SPACE}) {
        TestInput::Key(key);
    }
    EXPECT_EQ(owner.commands, (std::vector<UINT>{100, 101}));

    owner.commands.clear();
    TestInput::Move(middle(play)); // released beside it
    TestInput::Press();
    TestInput::Move({200, 150});
    TestInput::Release();
    play.Enable(false);
    TestInput::Click(middle(play));
    EXPECT_TRUE(owner.commands.empty());
}

TEST(HotButtons, ShowThreeStates) {
    Owner owner;
    TextButton bold(OUIHotButtonBase::Toggle);
    bold.Create(u"Bold", {10, 10, 60, 40}, &owner, 101);
    std::set<std::pair<COLORREF, COLORREF>> looks;
    for (const int state : {0, 1, 2}) {
        CClientDC dc(&owner);
        dc.FillSolidRect(&bold.GetRect(), RGB(255, 255, 255));
        bold.SetCheck(state);
        bold.Draw(dc);
        looks.emplace(dc.GetPixel(10, 25), dc.GetPixel(12, 25)); // its frame, and inside
    }
    EXPECT_EQ(looks.size(), 3u);
}

class Undo : public CCmdTarget, public OUICmdTarget {
public:
    explicit Undo(OUIListFlyout& list) : m_list(list) { list.RegisterObserver(*this); }
    int steps = 0;

protected:
    void OnPicked() { steps = m_list.GetPickedCount(); }
    DECLARE_MESSAGE_MAP()

private:
    OUIListFlyout& m_list;
};
BEGIN_MESSAGE_MAP(Undo, CCmdTarget)
ON_CONTROL(OUIListFlyout::Picked, 33096, OnPicked)
END_MESSAGE_MAP()

TEST(Swatches, TakeTheKeysOnlyForAChoice) {
    struct Cell : OUISwatchCell {
        void Paint(CDC&, const CRect&) const override {}
    };
    Owner owner;
    OUISwatchWnd swatches;
    swatches.Create(&owner, 1, {40, 40}, {10, 10, 110, 110});
    swatches.AddCell(std::make_unique<Cell>());
    owner.SetFocus();
    TestInput::Click({80, 80}); // beside it
    EXPECT_EQ(CWnd::GetFocus(), &owner);
    TestInput::Click({30, 30});
    EXPECT_EQ(CWnd::GetFocus(), &swatches);
    EXPECT_EQ(owner.commands.size(), 1u);
}

TEST(Flyouts, AListPicksFromTheTopDown) {
    Owner owner;
    OUIListFlyout list;
    Undo undo(list);
    list.Init(33096, {156, 114}, u"Undo");
    for (int step = 0; step < 30; ++step) {
        list.AddText(u"Move clip");
    }
    list.Flyout(10, 10, &owner);
    TestInput::Click({40, 30});
    EXPECT_EQ(undo.steps, 2);
    EXPECT_FALSE(list.IsWindowVisible());
    EXPECT_EQ(owner.commands, std::vector<UINT>{1}) << "closed";

    list.Flyout(10, 10, &owner);
    for (int key = 0; key < 11; ++key) {
        TestInput::Key(VK_DOWN);
    }
    TestInput::Key(VK_RETURN);
    EXPECT_EQ(undo.steps, 12);
}

TEST(Flyouts, CloseWhenTheUserGoesElsewhere) {
    Owner owner;
    OUIListFlyout list;
    list.Init(1, {100, 100}, u"");
    list.Flyout(10, 10, &owner);
    TestInput::Click({50, 105}); // inside, on no entry
    EXPECT_TRUE(list.IsWindowVisible());
    TestInput::Click({200, 150});
    EXPECT_FALSE(list.IsWindowVisible());
    list.Flyout(10, 10, &owner);
    list.DestroyWindow();
    list.Flyout(10, 10, &owner);
    TestInput::Key(VK_ESCAPE);
    EXPECT_FALSE(list.IsWindowVisible());

    // Tracking returns when it has closed.
    owner.SetTimer(1, 20, [](HWND window, UINT, UINT_PTR id, DWORD) {
        KillTimer(window, id);
        PostMessage(window, WM_LBUTTONDOWN, 0, 0);
    });
    list.TrackFlyout(10, 10, &owner);
    EXPECT_FALSE(list.IsWindowVisible());
}

} // namespace
