#include "platform/windows/TestInput.h"
#include "ui/fills/FillDlg.h"
#include "ui/fills/FillResources.h"
#include "ui/fills/GradientEditDlg.h"
#include "ui/fills/LineStyleDlg.h"
#include "ui/fills/SwatchFlyouts.h"

#include <gtest/gtest.h>

using namespace OrvanGDI;
using namespace TestInput;

namespace {

constexpr COLORREF Red = RGB(255, 0, 0), Green = RGB(0, 255, 0), Blue = RGB(0, 0, 255);

template<class Gradient = CFillLinear>
Gradient Make(const ColourIntPairs& stops = {{CRGBColour(Red), 0}, {CRGBColour(Blue), GradientEnd}}) {
    Gradient gradient;
    gradient.SetColourIntPairs(stops);
    return gradient;
}

class FillDialogs : public testing::Test {
protected:
    FillDialogs() {
        Start();
        tables.GetSolidTable().SetDefaults();
        tables.GetTable(GradientType::Ellipse).SetDefaults();
    }

    void Open(CDialog& dialog, UINT templateId) {
        ASSERT_TRUE(dialog.Create(templateId));
        dialog.ShowWindow(SW_SHOW);
        HandleMessages();
        m_dialog = &dialog;
    }

    // Pages have controls of equal ids: the one that can be seen.
    template<class Control = CWnd>
    Control& Find(UINT id) const {
        std::vector<CWnd*> windows = {m_dialog};
        for (std::size_t i = 0; i < windows.size(); ++i) {
            for (CWnd* child = windows[i]->GetTopWindow(); child; child = child->GetNextWindow()) {
                auto* const control = dynamic_cast<Control*>(child);
                if (control && child->IsWindowVisible() && child->GetDlgCtrlID() == static_cast<int>(id)) {
                    return *control;
                }
                windows.push_back(child);
            }
        }
        throw std::logic_error("no control " + std::to_string(id));
    }
    FillSwatch& Swatches() const { return Find<FillSwatch>(FillSwatch::Id); }

    static CPoint OnScreen(const CWnd& window, CPoint point) {
        window.ClientToScreen(&point);
        return point;
    }
    static void Drag(const CWnd& window, const CPoint& from, const CPoint& to) {
        Move(OnScreen(window, from));
        Press();
        Move(OnScreen(window, to));
        Release();
    }
    void ClickSwatch(int cell) const { Click(OnScreen(Swatches(), Swatches().GetCellRect(cell).CenterPoint())); }
    void TypeInto(UINT id, const char* text) const {
        static_cast<CDialog*>(m_dialog)->GotoDlgCtrl(&Find(id));
        Type(text);
    }
    void Choose(UINT id, GradientType type) const {
        CComboBox& list = Find<CComboBox>(id);
        list.SetCurSel(static_cast<int>(type));
        list.GetParent()->SendMessage(WM_COMMAND, MakeLong(static_cast<int>(id), CBN_SELCHANGE));
    }

    FillTableManager& tables = FillTableManager::Instance();
    CWnd* m_dialog = nullptr;
};

TEST_F(FillDialogs, AColourKeepsItsShadeFromSwatchToSwatch) {
    const CFillSolid red(Red);
    CFillDlg dialog(&red);
    Open(dialog, Dialog_Fill);
    EXPECT_EQ(Swatches().GetSelection(), 3);
    for (const auto& [typed, tint, shown] : {std::tuple{"+30", 30, u"+30%"},
                                             {"dark", 0, u"Original"},
                                             {"7-", 7, u"+7%"},
                                             {"x-7", -7, u"-7%"},
                                             {"150", 100, u"+100%"},
                                             {"-35", -35, u"-35%"}}) {
        TypeInto(FillCtrl::Tint, typed);
        Key(VK_RETURN);
        EXPECT_EQ(dialog.GetResult().GetShade(), tint) << typed;
        EXPECT_EQ(Find(FillCtrl::Tint).GetWindowText(), shown) << typed;
    }
    ClickSwatch(4);
    EXPECT_TRUE(dialog.GetResult() == CFillSolid(GetTinted(CRGBColour(Green), -35)));
    Key(VK_RIGHT);
    EXPECT_TRUE(dialog.GetResult() == CFillSolid(GetTinted(CRGBColour(Blue), -35)));
    ClickSwatch(0);
    EXPECT_TRUE(dialog.GetResult().IsNone());
}

TEST_F(FillDialogs, SwatchesAndTheirTableStayInStep) {
    const CFillSolid own(RGB(1, 2, 3));
    CFillDlg dialog(&own);
    Open(dialog, Dialog_Fill);
    EXPECT_EQ(Swatches().GetSelection(), -1);
    Click(Find(FillCtrl::AddToGallery));
    EXPECT_EQ(Swatches().GetSelection(), 226);
    EXPECT_EQ(Swatches().CellFromPoint(Swatches().GetCellRect(226).CenterPoint()), 226); // it is in sight
    for (const int cell : {0 /* "None" stays */, 1, 1}) {
        Swatches().DeleteFromTable(cell);
    }
    const FillTable& table = tables.GetSolidTable();
    ASSERT_EQ(Swatches().GetCount(), table.GetCount() + 1);
    EXPECT_EQ(table.IndexOf(CFillSolid(Red)), 0);
    EXPECT_EQ(table.IndexOf(own), 223);
    EXPECT_TRUE(*Swatches().GetSelectedFill() == own);
}

TEST_F(FillDialogs, AGradientBeginsWithTheColourAndKeepsItsStops) {
    const CFillSolid red(Red);
    CFillDlg dialog(&red);
    Open(dialog, Dialog_Fill);
    Click(Find<CButton>(FillCtrl::Gradient));
    Choose(FillCtrl::FillType, GradientType::Ellipse);
    const auto expected = Make<CFillEllipse>({{CRGBColour(Red), 0}, {CRGBColour(0), GradientEnd}});
    EXPECT_TRUE(dialog.GetResult() == expected);
    Click(Find(FillCtrl::AddToGallery));
    const FillTable& ellipses = tables.GetTable(GradientType::Ellipse);
    EXPECT_EQ(ellipses.IndexOf(expected), ellipses.GetCount() - 1);
    Choose(FillCtrl::FillType, GradientType::Conical);
    EXPECT_EQ(Swatches().GetCount(), tables.GetTable(GradientType::Conical).GetCount());
    Click(Find<CButton>(FillCtrl::Solid));
    EXPECT_TRUE(dialog.GetResult() == red);
}

TEST_F(FillDialogs, HandlesPlaceAGradient) {
    const auto ellipse = Make<CFillEllipse>();
    CFillDlg dialog(&ellipse);
    Open(dialog, Dialog_Fill);
    FillPreview& preview = Find<FillPreview>(FillCtrl::Preview);
    const auto at = [&](int x, int y) { return preview.GetTransform().ApplyTo(CPoint(x, y)); };
    const auto expectControls = [&](const O2DArrayDblPoint& expected) {
        for (std::size_t i = 0; i < expected.size(); ++i) {
            EXPECT_LT(Distance(dialog.GetResult().GetControls()[i], expected[i]), 20) << i;
        }
    };
    Drag(preview, at(200, 200), at(400, 400)); // no handle there
    EXPECT_TRUE(dialog.GetResult() == ellipse);
    Drag(preview, at(500, 1000), at(300, 500)); // the other axis turns, and keeps its length
    expectControls({{500, 500}, {500, 1000}, {300, 500}});
    Drag(preview, at(500, 500), at(500, -300)); // as far as the edge
    expectControls({{500, 0}, {500, 500}, {300, 0}});

    Move(OnScreen(preview, at(500, 500)));
    Press();
    Move(OnScreen(preview, at(900, 900)));
    ReleaseCapture(); // as by a message box
    Release();
    EXPECT_TRUE(preview.GetFill() == dialog.GetResult());
    expectControls({{500, 0}, {500, 500}, {300, 0}});
}

TEST_F(FillDialogs, StopsAreAddedMovedAndDeleted) {
    GradientEditDlg dialog(Make());
    Open(dialog, Dialog_GradientEdit);
    const GradientBar& bar = Find<GradientBar>(GradientCtrl::Bar);
    const auto slider = [&](int index) { return bar.GetSliderRect(index).CenterPoint(); };
    const auto band = [&](int percent) { return bar.GetTransform().ApplyTo(CPoint(percent * 10, 500)); };
    using Stops = std::vector<std::pair<COLORREF, int>>;
    const auto stops = [&] {
        Stops all;
        for (const CColourIntPair& stop : dialog.GetGradient().GetColourIntPairs()) {
            all.emplace_back(stop.GetColour().GetRGB(), RoundToInt(stop.GetInt() / 100.0));
        }
        return all;
    };

    Drag(bar, slider(1), band(50));
    Key(VK_DELETE);
    EXPECT_EQ(stops(), (Stops{{Red, 0}, {Blue, 100}})); // the ends stay
    Click(OnScreen(bar, band(60)));
    Click(OnScreen(bar, band(30)));
    ClickSwatch(3);
    EXPECT_EQ(stops(), (Stops{{Red, 0}, {Green, 30}, {Blue, 60}, {Blue, 100}}));
    Drag(bar, slider(1), band(120)); // past its neighbour, up to the end
    EXPECT_EQ(stops(), (Stops{{Red, 0}, {Blue, 60}, {Green, 100}, {Blue, 100}}));
    TypeInto(GradientCtrl::Location, "80");
    EXPECT_EQ(stops(), (Stops{{Red, 0}, {Blue, 60}, {Green, 80}, {Blue, 100}}));
    Click(OnScreen(bar, slider(1)), VK_RBUTTON);
    EXPECT_EQ(stops(), (Stops{{Red, 0}, {Green, 80}, {Blue, 100}}));
    Click(OnScreen(bar, slider(1)));
    Key(VK_DELETE);
    EXPECT_EQ(stops(), (Stops{{Red, 0}, {Blue, 100}}));
}

TEST_F(FillDialogs, TransparencyIsGivenInPerCent) {
    for (int percent = 0; percent <= 100; ++percent) {
        EXPECT_EQ(ToPercent(FromPercent(percent)), percent);
    }
    CTransDlg dialog(nullptr);
    Open(dialog, Dialog_Transparency);
    EXPECT_FALSE(Find(FillCtrl::AddToGallery).IsWindowEnabled());
    for (const auto& [typed, level] : {std::pair<const char*, BYTE>{"50", 127}, {"250", 0}, {"0", 255}}) {
        TypeInto(FillCtrl::Percent, typed);
        EXPECT_TRUE(dialog.GetResult() == CTransparencyFlat(level)) << typed;
    }
    Click(Find<CButton>(FillCtrl::Gradient));
    ClickSwatch(25);
    EXPECT_TRUE(dialog.GetResult() == tables.GetTransparencyTable().GetAt(25));
    EXPECT_EQ(Find<CComboBox>(FillCtrl::TransType).GetWindowText(), u"Ellipse");

    GradientEditDlg edit(Make<CTransparencyLinear>({})); // as a damaged film may have it
    Open(edit, Dialog_GradientEdit);
    TypeInto(GradientCtrl::Trans, "100");
    EXPECT_TRUE(edit.GetGradient() ==
                Make<CTransparencyLinear>({{CMonoColour(0), 0}, {CMonoColour(255), GradientEnd}}));
}

TEST_F(FillDialogs, ALineShowsAsSoonAsItHasAWeight) {
    CLineStyleDlg dialog({});
    Open(dialog, Dialog_LineStyle);
    EXPECT_TRUE(dialog.GetPen().IsNull());
    TypeInto(LineCtrl::Weight, "5,2");
    Click(Find(LineCtrl::BehindFill));
    OrvanAV::CPen expected(5200, RGB(0, 0, 0));
    expected.GetLineStyle()->SetBehindFill(true);
    EXPECT_TRUE(dialog.GetPen() == expected);
    Find(LineCtrl::Slider).SetFocus();
    Key(VK_RIGHT);
    EXPECT_EQ(Find(LineCtrl::Weight).GetWindowText(), u"5.4 pt");
    Key(VK_END);
    EXPECT_EQ(dialog.GetPen().GetWidth(), 64000);
    TypeInto(LineCtrl::Weight, "0.5 in");
    Click(Find(LineCtrl::BehindFill));
    EXPECT_EQ(dialog.GetPen().GetWidth(), 36000);
}

TEST_F(FillDialogs, AFlyoutClosesWithTheChoice) {
    FillSwatchFlyout colours(Red);
    LinearFillSwatchFlyout transparencies(Make<CTransparencyLinear>());
    for (const auto& [flyout, count] : {std::pair<OUIFlyout*, int>{&colours, 225}, {&transparencies, 20}}) {
        flyout->Flyout(50, 50, nullptr);
        HandleMessages();
        m_dialog = flyout;
        EXPECT_EQ(Swatches().GetCount(), count);
        ClickSwatch(4);
        EXPECT_FALSE(flyout->IsWindowVisible());
    }
    EXPECT_EQ(colours.GetColour(), Blue);
    EXPECT_TRUE(*transparencies.GetSelectedFill() == tables.GetTransparencyTable().GetAt(4));
}

} // namespace
