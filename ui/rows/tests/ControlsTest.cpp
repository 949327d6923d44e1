#include "platform/windows/TestInput.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/rows/ImageButtonDlgCtrl.h"
#include "ui/rows/MappedCtrls.h"
#include "ui/rows/PropSection.h"

#include <gtest/gtest.h>

namespace {

constexpr UINT Heading = 1, OtherHeading = 2, RowLabel = 3, FieldLabel = 4;
constexpr Resources::Text Texts[] = {
    {Heading, u"Section"}, {OtherHeading, u"Other"}, {RowLabel, u"Row"}, {FieldLabel, u"Field"}};
const Resources::Add addTexts(Texts);

class Block : public CDlgCtrl {
public:
    Block(CSize min, CSize max) { SetSizes(min, max); }
    const CWnd* GetWnd() const override { return nullptr; }
    CRect SetRect(const CRect& offered) override { return place = offered; }
    CRect place;

private:
    bool CreateWnd(int, CWnd*) override { return true; }
};

TEST(Layout, ARowSharesItsWidthByHowFarEachChildStretches) {
    const struct {
        C1DContainer::Mode mode;
        int width;
        CRect first, second;
    } cases[] = {
        {C1DContainer::Start, 10, {0, 5, 10, 15}, {12, 0, 32, 20}},
        {C1DContainer::Start, 52, {0, 5, 15, 15}, {17, 0, 52, 20}},
        {C1DContainer::Start, 100, {0, 5, 20, 15}, {22, 0, 72, 20}},
        {C1DContainer::End, 100, {80, 5, 100, 15}, {28, 0, 78, 20}},
    };
    for (const auto& one : cases) {
        Block first({10, 10}, {20, 10}), hidden({9, 9}, {9, 9}), second({20, 10}, {50, 30});
        CHorzContainer row(one.mode, 2);
        row.AddItems(first, hidden, second);
        EXPECT_TRUE(hidden.SetHidden(true));
        row.SetRect({0, 0, one.width, 20});
        EXPECT_EQ(first.place, one.first);
        EXPECT_EQ(second.place, one.second);
    }
}

TEST(Layout, AColumnGivesSpareHeightToTheFirstThatCanUseIt) {
    Block first({10, 10}, {20, 15}), second({10, 10}, {500, 100});
    CVertContainer column(C1DContainer::Centre, 3);
    EXPECT_EQ(column.SetRect({0, 0, 110, 50}), CRect());
    column.AddItems(first, second);
    column.SetIndent(10);
    EXPECT_EQ(column.GetSizeLimits().min, CSize(20, 23));
    EXPECT_EQ(column.SetRect({0, 0, 110, 50}), CRect(10, 0, 110, 50));
    EXPECT_EQ(first.place, CRect(50, 0, 70, 15));
    EXPECT_EQ(second.place, CRect(10, 18, 110, 50));
}

TEST(Mappers, ReadAndWriteTexts) {
    const CStringMapper percent(-10, 100, u"%.1lf%%");
    const CPanMapper pan;
    const CGainMapper gain(0.5);
    const struct {
        const TextMapper& mapper;
        const char16_t* typed;
        const char16_t* shown;
    } cases[] = {
        {percent, u"50%", u"50.0%"},     {percent, u" 150", u"100.0%"}, {percent, u"words", u"0.0%"},
        {percent, u"2,5", u"2.5%"},      {percent, u"-0.01", u"0.0%"},  {percent, u"-50", u"-10.0%"},
        {pan, u"25% left", u"25% Left"}, {pan, u"29", u"29% Right"},    {pan, u"Centre", u"Centre"},
        {gain, u"-INF", u"-Inf"},        {gain, u"-6", u"-6.0 dB"},     {gain, u"99 dB", u"18.1 dB"},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(one.mapper.ToControl(one.mapper.ToModel(one.typed)), CString(one.shown));
    }
    EXPECT_EQ(NumberAs<int>(2.5), 3);
    EXPECT_EQ(NumberAs<int>(-2.5), -2);
    EXPECT_EQ(NumberAs<unsigned char>(300), 255);
}

// Stands for a dialog: it lays its rows out and notes what they report.
class Form : public CWnd {
public:
    CVertContainer root;
    std::vector<int> reports;
    int wheelTurns = 0;

    void Open() {
        TestInput::Start();
        CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 280, 300), nullptr, 0);
        int nextId = 1001;
        ASSERT_TRUE(root.CreateItem(nextId, this));
        SendMessage(WM_SECTION_TOGGLED);
        TestInput::HandleMessages();
    }
    bool OnCmdMsg(UINT, int code, void*, HandlerInfo*) override {
        if (code == BN_CLICKED || (code >= CN_VALUE_CHANGED && code <= CN_LIST_CHOSEN)) {
            reports.push_back(code);
        }
        return true;
    }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        wheelTurns += message == WM_MOUSEWHEEL;
        if (message == WM_SECTION_TOGGLED) {
            root.SetRect({5, 5, 275, 295});
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

CRect PlaceOf(const CWnd& window) {
    CRect rect;
    window.GetWindowRect(&rect);
    return rect;
}

class Rows : public testing::Test {
protected:
    Rows() { TestInput::Start(); }
    Form form;
};

TEST_F(Rows, ANumberStaysExactUntilItIsChanged) {
    CMappedLabelSliderEdit<double> opacity(188, {.scale = 100, .step = 0.5, .format = u"%.1lf%%"});
    form.root.AddItem(opacity);
    form.Open();
    opacity.SetValue(0.50123);
    EXPECT_EQ(opacity.GetEdit().GetWindowText(), u"50.1%");
    EXPECT_EQ(opacity.GetSlider().GetPos(), 100);

    TestInput::Click(opacity.GetEdit());
    TestInput::Key(VK_RETURN);
    TestInput::Type("7");
    TestInput::Key(VK_ESCAPE);
    EXPECT_EQ(opacity.GetValue(), 0.50123);
    EXPECT_TRUE(form.reports.empty());

    TestInput::Type("7.3");
    TestInput::Key(VK_RETURN);
    EXPECT_DOUBLE_EQ(opacity.GetValue(), 0.073);
    TestInput::Key(VK_UP);
    EXPECT_DOUBLE_EQ(opacity.GetValue(), 0.08);
    opacity.SetValue(1);
    TestInput::Key(VK_UP); // it can go no higher
    EXPECT_EQ(form.reports, (std::vector<int>{CN_VALUE_CHANGED, CN_VALUE_CHANGED}));
}

TEST_F(Rows, ADoubleClickTakesTheWholeNumber) {
    CDoubleLabelSpinEdit rotation(188);
    form.root.AddItem(rotation);
    form.Open();
    rotation.SetValue(0);
    const CRect edit = PlaceOf(rotation.GetEdit());
    TestInput::DoubleClick({edit.left + 20, edit.CenterPoint().y});
    TestInput::Type("20");
    TestInput::Key(VK_RETURN);
    EXPECT_EQ(rotation.GetValue(), 20);
}

TEST_F(Rows, TheSliderMovesTheNumber) {
    CMappedLabelSliderEdit<int> count(188, {.low = -100, .high = 100});
    form.root.AddItem(count);
    form.Open();
    count.SetValue(0);
    const CRect button = PlaceOf(count.GetSlider());
    TestInput::Click(button.CenterPoint());
    EXPECT_TRUE(form.reports.empty());
    TestInput::Click(CPoint(button.left - 50, button.bottom + 12));
    EXPECT_LT(count.GetValue(), -40);
    EXPECT_EQ(_wtoi(count.GetEdit().GetWindowText()), count.GetValue());
    EXPECT_EQ(form.reports, std::vector<int>{CN_SLIDER_MOVED});
}

TEST_F(Rows, AListReportsAnotherEntryAndLeavesTheWheelToThePane) {
    TLabelledCtrl<CComboDlgCtrl> side(189, {242, 243, 244});
    form.root.AddItem(side, 7);
    form.Open();
    EXPECT_EQ(side->GetDlgCtrlID(), 7);
    side->SetCurSel(0);
    side->SetFocus();
    TestInput::Move(PlaceOf(*side).CenterPoint());
    TestInput::Wheel(-1);
    EXPECT_EQ(side->GetCurSel(), 0);
    EXPECT_EQ(form.wheelTurns, 1);
    TestInput::Key(VK_DOWN);
    form.SetFocus();
    EXPECT_EQ(side->GetCurSel(), 1);
    EXPECT_EQ(form.reports, std::vector<int>{CN_COMBO_CHOSEN});
}

TEST_F(Rows, ASectionFoldsAwayAndItsFieldsStandInTheDialogsColumn) {
    const CString key = u"ShowProperties More";
    GetAppAttributesMgr().Set(key, true);
    TLabelledCtrl<CComboDlgCtrl> outside(RowLabel);
    CPropSection empty(OtherHeading), section(Heading, key);
    CDoubleLabelSliderEdit inside(FieldLabel);
    CImageButtonDlgCtrl button(649, 0, true);
    section.AddItem(inside);
    form.root.AddItems(outside, empty, section, button);
    form.Open();
    EXPECT_FALSE(inside.GetEdit().IsWindowVisible());
    EXPECT_EQ(empty.GetSizeLimits().max, CSize());

    TestInput::Click(PlaceOf(*outside).BottomRight() + CSize(-5, 15));
    EXPECT_FALSE(GetAppAttributesMgr().GetBool(key, true));
    EXPECT_TRUE(inside.GetEdit().IsWindowVisible());
    EXPECT_EQ(PlaceOf(inside.GetEdit()).left, PlaceOf(*outside).left);
    EXPECT_EQ(PlaceOf(inside.GetSlider()).right, PlaceOf(*outside).right);
    EXPECT_GT(PlaceOf(button).top, PlaceOf(inside.GetEdit()).bottom);

    button.SetFocus();
    TestInput::Key(VK_SPACE);
    EXPECT_EQ(button.GetCheck(), 1);
    EXPECT_EQ(form.reports, std::vector<int>{BN_CLICKED});
}

} // namespace
