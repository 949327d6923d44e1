#include "platform/windows/Controls.h"
#include "app/timeline/BaseControl.h"
#include "platform/uikit/RenameEdit.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "platform/windows/TestInput.h"
#include "ui/controls/EditParser.h"
#include "ui/controls/LevelsCtrl.h"
#include "ui/controls/RulerUnit.h"
#include "ui/controls/SimpleScrollBar.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

class Controls : public testing::Test {
protected:
    Controls() {
        TestInput::Start();
        window.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0);
    }
    CWnd window;
};

class ScrollListener : public CSimpleScrollBarListener {
public:
    void OnVScrollPos(int position, CSimpleScrollBar*) override { positions.push_back(position); }
    void OnLineDown(int position, CSimpleScrollBar* bar) override { bar->SetRange(0, std::max(100, position + 30)); }
    std::vector<int> positions;
};

TEST_F(Controls, AScrollBarStaysInItsRange) {
    ScrollListener listener;
    CSimpleScrollBar bar(&listener, true);
    bar.Create(&window, 1);
    bar.MoveWindow(280, 0, 14, 200);
    bar.SetPage(30);
    bar.SetRange(0, 100);
    bar.SetPos(90);
    EXPECT_EQ(bar.GetPos(), 70);
    bar.EnableWindow(false);
    bar.SetPos(10);
    EXPECT_EQ(bar.GetPos(), 70);
    bar.EnableWindow(true);
    window.SendMessage(WM_VSCROLL, SB_LINEDOWN, reinterpret_cast<LPARAM>(bar.m_hWnd));
    EXPECT_EQ(bar.GetPos(), 90); // the listener made room
    bar.SetRange(0, 20);
    EXPECT_EQ(bar.GetPos(), 0);
    EXPECT_EQ(listener.positions, (std::vector{70, 90, 0}));
}

TEST_F(Controls, ScrollFasterTheFartherSomethingIsDragged) {
    BaseControl control;
    control.Create(&window, 1);
    const CRect area(0, 0, 100, 100);
    CPoint inside(50, 50), beyond(-10, 50), outside(50, 300);
    EXPECT_FALSE(control.AutoScrollToPoint(area, inside, 20, 20));
    EXPECT_TRUE(control.AutoScrollToPoint(area, beyond, 20, 20));
    EXPECT_EQ(beyond, CPoint(20, 50)); // scrolls by 30 to the left
    EXPECT_FALSE(control.AutoScrollToPoint(area, outside, 20, 0));
    EXPECT_EQ(outside, CPoint(50, 99));
    control.StopAutoScroll();
}

TEST_F(Controls, NamesAreChangedInPlace) {
    struct Cell : CRenameEditOwner {
        void OnRenamed(const CString& text) override { name = text; }
        using CRenameEditOwner::StartRename;
        CString name = u"Track";
    };
    const CRect place(10, 10, 200, 30);
    const auto rename = [&](Cell& cell, int key) {
        cell.StartRename(cell.name, false, place, &window, 1);
        TestInput::HandleMessages();
        TestInput::Type("S1");
        TestInput::Key(key);
        return cell.name;
    };
    Cell cell;
    EXPECT_EQ(rename(cell, VK_ESCAPE), u"Track");
    EXPECT_EQ(rename(cell, VK_RETURN), u"S1");
    EXPECT_FALSE(window.GetDlgItem(1));
    {
        Cell closed;
        closed.StartRename(u"x", false, place, &window, 1);
    }
    EXPECT_FALSE(window.GetDlgItem(1));
}

// The selection before an arrow key is pressed, the step that follows, and what is selected then.
TEST_F(Controls, TimeFieldsStepThePartAtTheCaret) {
    const struct {
        std::pair<int, int> selection;
        CTPos step;
        std::pair<int, int> field;
    } cases[] = {
        {{0, 0}, 3600 * TicksPerSecond, {0, 1}}, {{3, 3}, 60 * TicksPerSecond, {2, 4}},
        {{7, 7}, TicksPerSecond, {5, 7}},        {{9, 9}, TicksPerSecond / 25, {8, 10}},
        {{0, 10}, TicksPerSecond, {5, 7}},
    };
    CEdit edit;
    edit.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 100, 20), &window, 1);
    const TimeAndFramesUnit unit(25);
    for (const auto& one : cases) {
        edit.SetWindowText(unit.Format(62 * TicksPerSecond + 12 * TicksPerSecond / 25, false));
        ASSERT_EQ(edit.GetWindowText(), u"0:01:02/12");
        edit.SetSel(one.selection.first, one.selection.second);
        const auto parser = unit.CreateEditParser(edit);
        EXPECT_EQ(parser->GetStep(), one.step);
        parser->SelectField();
        std::pair<int, int> selected;
        edit.GetSel(selected.first, selected.second);
        EXPECT_EQ(selected, one.field);
    }
}

TEST(TimeAndFrames, HaveMarksAtWholeSecondsWhateverTheRate) {
    for (const double rate : {25.0, 29.97, 60.0}) {
        const TimeAndFramesUnit unit(rate);
        const double frame = unit.GetUnit().GetSeconds();
        EXPECT_NEAR(unit.GetSteps()[3].label * frame, 1, 1e-9) << rate;
        EXPECT_NEAR(unit.GetSteps().back().label * frame, 36'000, 1e-3) << rate;
    }
}

TEST_F(Controls, ALevelsMeterIsAsHighAsTheSoundIsLoud) {
    struct : CLevelsSampler {
        int GetChannelCount(std::uint32_t) const override { return 1; }
        double GetLevel(std::uint32_t, int) const override { return -24; } // of 48
    } sampler;
    UI::CLevelsCtrl meter(sampler);
    meter.Create(&window, 1);
    meter.MoveWindow(0, 0, 50, 200);
    meter.Refresh();
    meter.UpdateWindow();
    const CClientDC dc(&meter);
    const COLORREF free = GetSysColor(COLOR_WINDOW);
    EXPECT_EQ(dc.GetPixel(36, 90), free);
    EXPECT_NE(dc.GetPixel(36, 110), free);
    for (int i = 0; i < 5; ++i) {
        meter.SendMessage(WM_TIMER, 1);
    }
    meter.UpdateWindow();
    EXPECT_NE(dc.GetPixel(36, 110), free) << "it falls while the sound goes on";
    meter.ResetPeaks();
    meter.SendMessage(WM_TIMER, 1);
    meter.UpdateWindow();
    EXPECT_EQ(dc.GetPixel(36, 90), free) << "it shows a sound that nobody has heard";
}

} // namespace
