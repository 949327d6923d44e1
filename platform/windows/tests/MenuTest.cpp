#include "platform/windows/Menu.h"

#include "platform/windows/Controls.h"
#include "platform/windows/Input.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

namespace {

constexpr UINT SaveCommand = 901;
constexpr UINT CloseCommand = 902;

class MenuWindow : public CWnd {
public:
    std::string heard;

    bool Make() {
        if (!CreateEx(0, nullptr, u"Menus", WS_VISIBLE | WS_POPUP, {10, 10, 310, 210}, nullptr, 0)) {
            return false;
        }
        CMenu* const file = m_menu.InsertPopup(-1, u"&File");
        file->AppendMenu(MF_STRING, SaveCommand, u"&Save");
        file->AppendMenu(MF_STRING, CloseCommand, u"&Close");
        SetMenu(GetSafeHwnd(), &m_menu);
        SetFocus();
        TestInput::HandleMessages();
        return true;
    }

protected:
    void OnChar(UINT character, UINT, UINT) { heard += static_cast<char>(character); }
    void OnSave() { heard += "(save)"; }
    void OnClose() { heard += "(close)"; }

    CMenu m_menu;

    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(MenuWindow, CWnd)
ON_MESSAGE(WM_CHAR, OnChar)
ON_COMMAND(SaveCommand, OnSave)
ON_COMMAND(CloseCommand, OnClose)
END_MESSAGE_MAP()

// Whoever knows the menu by heart types faster than it opens.
TEST(Menus, TakeTheKeysThatWereTypedAhead) {
    TestInput::Start();
    MenuWindow window;
    ASSERT_TRUE(window.Make());
    TestInput::Together([] {
        TestInput::Type("a");
        TestInput::Key('F', {VK_MENU});
        TestInput::Type("cb");
    });
    EXPECT_EQ(window.heard, "a(close)b");

    window.SetForegroundWindow(); // a desktop without screens gives the keyboard to a menu, though it has gone
    TestInput::HandleMessages();
    CEdit field;
    field.Create(WS_CHILD | WS_VISIBLE, {10, 60, 200, 90}, &window, 5);
    field.SetFocus();
    TestInput::Key('F', {VK_MENU});
    TestInput::Type("s");
    EXPECT_EQ(window.heard, "a(close)b(save)") << "from a field too";
    CString text;
    field.GetWindowText(text);
    EXPECT_EQ(text, u"");
    window.DestroyWindow();
}

TEST(Menus, ReturnTheKeysWhenTheyAreLeft) {
    TestInput::Start();
    MenuWindow window;
    ASSERT_TRUE(window.Make());
    TestInput::Key('F', {VK_MENU});
    TestInput::Key(VK_ESCAPE);
    TestInput::Type(" s");
    EXPECT_EQ(window.heard, " s");
    TestInput::Key(VK_MENU); // the bar has the keys
    TestInput::Move({100, 150});
    TestInput::Press();
    TestInput::Release();
    TestInput::Type(" s");
    EXPECT_EQ(window.heard, " s s");
    window.DestroyWindow();
}

TEST(Menus, NameTheKeysOfTheirCommands) {
    using Resources::Accelerator, Resources::MenuItem;
    constexpr UINT Save = 44090, Close = 44091;
    static constexpr Accelerator Keys[] = {{Accelerator::Control | Accelerator::Shift, 'S', Save},
                                           {Accelerator::None, VK_F1 + 1, Save}};
    static constexpr Resources::Accelerators Tables[] = {{Save, Keys}};
    static constexpr Resources::Text Texts[] = {{Save, u"Save the film\nSave"}};
    static constexpr MenuItem Items[] = {{0, MenuItem::Command, Save, u"&Save"},
                                         {0, MenuItem::Command, Close, u"&Close\tEsc"}};
    static constexpr Resources::Menu Menus[] = {{Save, Items}};
    Resources::AddRows(Tables);
    Resources::AddRows(Texts);
    Resources::AddRows(Menus);

    CMenu menu;
    ASSERT_TRUE(menu.LoadMenu(Save));
    EXPECT_EQ(menu.GetMenuString(Save, MF_BYCOMMAND), u"&Save\tCtrl+Shift+S");
    EXPECT_EQ(menu.GetMenuString(Close, MF_BYCOMMAND), u"&Close\tEsc");
    CString tip;
    tip.LoadStringW(Save);
    EXPECT_EQ(tip, u"Save the film\nSave [Ctrl+Shift+S]");
}

} // namespace
