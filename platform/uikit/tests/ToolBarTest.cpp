#include "platform/uikit/BitmapManager.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/uikit/StatusBar.h"
#include "platform/uikit/ToolBarManager.h"

#include "platform/common/AppRegistry.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

namespace {

constexpr UINT New = 57600;
constexpr UINT Save = 57603;
constexpr UINT Undo = 57643;
constexpr UINT Standard = 59396;
constexpr UINT Tasks = 59397;
constexpr UINT Borrowed = 59398;

class TestFrame : public OUIFrameWnd {
public:
    TestFrame() {
        TestInput::Start();
        Create(nullptr, u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 500, 400), nullptr, 0);
        bars.Create(this, ButtonMap);
        bars.SetBitmapManager(&pictures);
        constexpr UINT StandardButtons[] = {New, Save, 0, Undo};
        constexpr UINT TaskButtons[] = {33182, 33220};
        bars.DefineDefaultToolBar(Standard, StandardButtons, true);
        bars.DefineDefaultToolBar(Tasks, TaskButtons, true, Standard);
        bars.DefineDefaultToolBar(Borrowed, TaskButtons, false);
        TestInput::HandleMessages();
    }
    void PostNcDestroy() override {} // lives on the stack

    CRect PlaceOf(UINT id) {
        CRect rect;
        bars.ToolBarFromID(id)->GetWindowRect(&rect);
        return rect;
    }
    CPoint MiddleOf(UINT command) {
        CRect rect = bars.GetToolBarButton(command)->GetItemRect();
        bars.ToolBarFromButtonID(command)->ClientToScreen(&rect);
        return rect.CenterPoint();
    }
    void Drag(UINT id, CPoint to) {
        TestInput::Move(PlaceOf(id).TopLeft() + CPoint(3, 6));
        TestInput::Press();
        TestInput::Move(to);
        TestInput::Release();
    }

    static constexpr OUIBtnMapEntry ButtonMap[] = {
        {RUNTIME_CLASS(OUITwoPartButton), Undo, OUIToolBarButton::Button | OUIToolBarButton::DropDown}};
    OUIBitmapManager pictures;
    OUIToolBarManager bars{u"1"};
    OUICustomStatusBar status;
    std::vector<std::pair<UINT, int>> commands;
    bool canSave = false;

protected:
    int OnCreate(CREATESTRUCTW* create) {
        status.Create(this);
        EnableDocking(CBRS_ALIGN_ANY);
        return OUIFrameWnd::OnCreate(create);
    }
    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override {
        if (code == CN_UPDATE_COMMAND_UI) {
            auto* const item = static_cast<CCmdUI*>(extra);
            item->Enable(id != Save || canSave);
            item->SetCheck(id == New);
            return true;
        }
        return commands.emplace_back(id, code), !extra && !info;
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(TestFrame, OUIFrameWnd)
ON_MESSAGE(WM_CREATE, OnCreate)
END_MESSAGE_MAP()

TEST(ToolBars, ButtonsFollowTheirCommands) {
    TestFrame frame;
    frame.SendMessageToDescendants(WM_IDLEUPDATECMDUI, TRUE);
    EXPECT_TRUE(frame.bars.GetToolBarButton(Save)->IsDisabled());
    TestInput::Click(frame.MiddleOf(Save));
    TestInput::Click(frame.MiddleOf(New));
    const CPoint undo = frame.MiddleOf(Undo);
    TestInput::Click(undo + CPoint(-8, 0));
    TestInput::Click(undo + CPoint(12, 0)); // its arrow
    EXPECT_EQ(frame.commands, (std::vector<std::pair<UINT, int>>{{New, 0}, {Undo, 0}, {Undo, 1}}));
    frame.canSave = true;
    frame.SendMessageToDescendants(WM_IDLEUPDATECMDUI, TRUE);
    EXPECT_FALSE(frame.bars.GetToolBarButton(Save)->IsDisabled());
}

TEST(ToolBars, AreDraggedAndFoundAgain) {
    OCAppRegistry::Instance().Initialise(u"Orvan", u"ToolBarTest", u"1.0");
    std::vector<CRect> places;
    {
        TestFrame frame;
        const CRect standard = frame.PlaceOf(Standard);
        EXPECT_EQ(frame.PlaceOf(Tasks).left, standard.right);
        EXPECT_EQ(frame.PlaceOf(Tasks).top, standard.top);
        EXPECT_FALSE(frame.bars.ToolBarFromID(Borrowed)->IsWindowVisible());

        frame.Drag(Standard, {5, 150});
        const CRect left = frame.PlaceOf(Standard);
        EXPECT_LT(left.Width(), left.Height());
        EXPECT_LT(left.right, 40);
        frame.Drag(Tasks, {200, 370}); // above the status bar
        EXPECT_GT(frame.PlaceOf(Tasks).top, 340);
        frame.Drag(Tasks, {100, 150}); // near no side: it floats
        EXPECT_EQ(frame.PlaceOf(Tasks).TopLeft(), CPoint(97, 144));
        TestInput::Click(frame.MiddleOf(33220));
        EXPECT_EQ(frame.commands.size(), 1u);
        places = {frame.PlaceOf(Standard), frame.PlaceOf(Tasks)};
        frame.bars.SaveState(u"Bar State");
    }
    TestFrame frame;
    frame.bars.LoadState(u"Bar State");
    EXPECT_EQ((std::vector{frame.PlaceOf(Standard), frame.PlaceOf(Tasks)}), places);

    const OCRegistry& settings = *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    for (const char16_t* damaged : {u"", u";;", u"59396", u"59396 5 0 0;", u"1 8192 0 0;59396 8192 -9 -70000;x"}) {
        settings.Set(u"Bar State", u"1", CString(damaged));
        frame.bars.LoadState(u"Bar State");
        EXPECT_TRUE(frame.bars.ToolBarFromID(Standard)->IsWindowVisible());
    }
}

TEST(ToolBars, LeaveNoRoomWhileHidden) {
    OCAppRegistry::Instance().Initialise(u"Orvan", u"ToolBarTest", u"1.0");
    TestFrame frame;
    const CRect standard = frame.PlaceOf(Standard);
    frame.bars.ToolBarFromID(Standard)->ShowControlBar(false);
    EXPECT_LE(frame.PlaceOf(Tasks).left, standard.left + 1);
    frame.bars.SaveState(u"Hidden");
    TestFrame next;
    next.bars.LoadState(u"Hidden");
    EXPECT_FALSE(next.bars.ToolBarFromID(Standard)->IsWindowVisible());
}

TEST(StatusBar, KeepsWindowsOverItsPanes) {
    TestFrame frame;
    constexpr UINT Ids[] = {33205, 0};
    frame.status.SetIndicators(Ids);
    frame.status.SetPaneInfo(0, 33205, 0, 80);
    CWnd child;
    child.Create(nullptr, u"", WS_CHILD | WS_VISIBLE, CRect(), &frame.status, 1);
    frame.status.RegisterWndToPane(0, &child);
    CRect rect;
    child.GetClientRect(&rect);
    EXPECT_EQ(rect.Width(), 80);
    frame.SetMessageText(u"That operation cannot be performed.");
    EXPECT_EQ(frame.status.GetPaneText(1), u"That operation cannot be performed.");
    frame.SetMessageText({});
    EXPECT_EQ(frame.status.GetPaneText(1), u"Ready");
}

constexpr Resources::MenuItem Items[] = {
    {0, Resources::MenuItem::Popup, 0, u"Node"},
    {1, Resources::MenuItem::Command, 5, u"&Delete"},
    {0, Resources::MenuItem::Popup, 0, u"Track"},
    {1, Resources::MenuItem::Command, 6, u"&Mute"},
};
constexpr Resources::Menu Menus[] = {{60136, Items}};
const Resources::Add addMenus(Menus);

TEST(Menus, AreFoundByNameAndChangedFreely) {
    OUIMenuMgr& manager = OUIMenuMgr::Instance();
    EXPECT_TRUE(manager.RegisterDefaultMenu(u"Track", 60136, 1));
    EXPECT_FALSE(manager.RegisterDefaultMenu(u"None", 60136, 7));
    {
        const OUIMenuSession session(u"Track");
        ASSERT_TRUE(session.GetMenu());
        EXPECT_EQ(session.GetMenu()->GetMenuItemID(0), 6u);
        session.GetMenu()->DeleteMenu(0, MF_BYPOSITION);
    }
    EXPECT_EQ(OUIMenuSession(u"Track").GetMenu()->GetMenuItemCount(), 1);
    EXPECT_FALSE(OUIMenuSession(u"MainFrame").GetMenu());
}

} // namespace
