// A small host with two contexts, whose keys are changed, saved and read again.

#include "shortcuts/Shortcuts.h"
#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/AppUserFile.h"
#include "platform/windows/TestInput.h"
#include "platform/windows/TreeCtrl.h"
#include "shortcuts/EditControls.h"
#include "shortcuts/Profiles.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

using namespace OrvanACC;

namespace {

enum Command { Save = 1001, Cut, Split };
enum Context { Window = 1, Timeline };

AcceleratorDef Define(const char16_t* name, int command, int key, int modifiers, DWORD flags = 0) {
    AcceleratorDef accelerator(0, CString(u"Key ") + name, command, flags);
    accelerator.name = name;
    accelerator.AddDefaultKey(key, modifiers);
    return accelerator;
}
const AcceleratorDef fileCommands[] = {Define(u"Save", Save, 'S', HOTKEYF_CONTROL), {}};
const AcceleratorDef editCommands[] = {Define(u"Cut", Cut, VK_DELETE, HOTKEYF_SHIFT | HOTKEYF_EXT), {}};
const AcceleratorDef timelineCommands[] = {Define(u"Split", Split, 'S', 0, 5), {}};

template<class Definition, class... Arguments>
Definition Name(const char16_t* name, Arguments... arguments) {
    Definition definition(arguments...);
    definition.name = name;
    return definition;
}
const SubContextDef windowGroups[] = {
    Name<SubContextDef>(u"File", 0, fileCommands), Name<SubContextDef>(u"Edit", 0, editCommands), {}};
const SubContextDef timelineGroups[] = {Name<SubContextDef>(u"Timeline", 0, timelineCommands), {}};
const ContextDef contexts[] = {Name<ContextDef>(u"Main Window", 0, Window, 0, windowGroups, -1),
                               Name<ContextDef>(u"Timeline", 0, Timeline, 0, timelineGroups, Window),
                               {}};

// Hears what its shortcuts do.
class Host : public CWnd, public Listener {
public:
    Host() {
        CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0);
        SetFocus();
        TestInput::HandleMessages(); // until the desktop has made it the active one
        AddListener(Split, this);
    }
    ~Host() override { RemoveListener(Split); }
    bool PreTranslateMessage(MSG* message) override {
        return HandleAccelerators(message->hwnd, message->message, message->wParam, message->lParam, this);
    }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_COMMAND) {
            heard.push_back(static_cast<int>(wParam));
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
    void OnAccelerator(int command, DWORD flags) override { heard.push_back(command + static_cast<int>(flags)); }

    std::vector<int> Press(int key, std::initializer_list<int> modifiers = {}) {
        heard.clear();
        TestInput::Key(key, modifiers);
        return heard;
    }
    std::vector<int> heard;
};

class Shortcuts : public testing::Test {
protected:
    static void SetUpTestSuite() {
        TestInput::Start();
        std::filesystem::remove_all("profiles");
        std::filesystem::create_directories("machine");
        std::ofstream("machine/Studio 1.5.KBD Profile")
            << R"(<Document><Context name="Timeline"><Accelerator name="Key Split" keys="0,0;;2,66"/></Context></Document>)";
        OCAppRegistry::Instance().Initialise(u"Orvan", u"Shortcuts", u"1");
        OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)->DeleteKey(u"Settings");
        OCAppRegistry::Instance()
            .GetRegistry(OCAppRegistry::Machine)
            ->Set(u"Directories", u"Accelerators", FromNative(std::filesystem::absolute("machine").string()));
        OCAppUserFile::Instance().InitInstance({}, FromNative(std::filesystem::absolute("profiles").string()));
        InitAccelerators(contexts);
    }
    Shortcuts() {
        SetCurrentProfile(u"Default");
        SetContext(Timeline);
    }
};

TEST_F(Shortcuts, AreLookedForInTheContextAndThenInItsParent) {
    Host host;
    EXPECT_THAT(host.Press('S'), testing::ElementsAre(Split + 5)); // only the listener is told
    EXPECT_THAT(host.Press('S', {VK_CONTROL}), testing::ElementsAre(Save));
    EXPECT_THAT(host.Press(VK_DELETE, {VK_SHIFT}), testing::ElementsAre(Cut));
    EXPECT_EQ(SetContext(Window), Timeline);
    EXPECT_THAT(host.Press('S'), testing::IsEmpty());
    EnableAccelerators(false);
    EXPECT_THAT(host.Press('S', {VK_CONTROL}), testing::IsEmpty());
    EnableAccelerators(true);

    CString text;
    EXPECT_TRUE(DescribeShortcut({}, text, Cut));
    EXPECT_EQ(text, u"Shift+Del");
}

TEST_F(Shortcuts, AreKeptInProfiles) {
    EXPECT_THAT(GetProfiles(), testing::ElementsAre(u"Default", u"Studio 1.5"));
    Host host;
    SetCurrentProfile(u"Studio 1.5");
    EXPECT_THAT(host.Press('B', {VK_CONTROL}), testing::ElementsAre(Split + 5));
    EXPECT_THAT(host.Press('S', {VK_CONTROL}), testing::IsEmpty());

    EXPECT_TRUE(ProfileExists(u"DEFAULT"));
    ASSERT_TRUE(CreateProfile(u"Mine", u"Default"));
    EXPECT_TRUE(AddShortcut(0, 0, {0, VK_F1 + 1, u"F2"}));
    CString name;
    EXPECT_TRUE(ShortcutUsedInContext(0, {0, VK_F1 + 1}, name));
    EXPECT_EQ(name, u"Save");
    EXPECT_TRUE(SaveProfile(u"Mine"));
    SetCurrentProfile(u"Mine");
    EXPECT_THAT(host.Press(VK_F1 + 1), testing::ElementsAre(Save));

    EXPECT_FALSE(SaveProfile(u"../mine"));
    EXPECT_FALSE(CanModify(u"DEFAULT"));
    DeleteProfile(u"Mine");
    EXPECT_FALSE(ActivateProfile(u"Mine"));
    EXPECT_THAT(host.Press('S', {VK_CONTROL}), testing::ElementsAre(Save)) << "the default keys";
}

TEST_F(Shortcuts, FillTheControlsOfADialog) {
    Host host;
    CTreeCtrl tree;
    tree.Create(WS_VISIBLE, CRect(0, 0, 100, 100), &host, 1);
    PopulateCommandTree(0, tree);
    const HTREEITEM edit = tree.GetNextSiblingItem(tree.GetRootItem());
    EXPECT_EQ(tree.GetItemData(edit), NoAccelerator);
    EXPECT_EQ(tree.GetItemText(tree.GetChildItem(edit)), u"Cut");
    EXPECT_EQ(tree.GetItemData(tree.GetChildItem(edit)), 1u);
    PopulateCommandTree(1, tree);
    EXPECT_EQ(tree.GetItemText(tree.GetRootItem()), u"Split");

    EnableAccelerators(false);
    ACCHotKeyCtrl field;
    field.Create(WS_VISIBLE, CRect(0, 100, 100, 120), &host, 7);
    field.SetFocus();
    EXPECT_THAT(host.Press(VK_TAB, {VK_CONTROL}), testing::Contains(7));
    EXPECT_EQ(field.GetWindowText(), u"Ctrl+Tab");
    TestInput::Key(VK_DELETE);
    WORD key = 0, modifiers = 0;
    field.GetHotKey(key, modifiers);
    EXPECT_EQ(key, VK_DELETE);
    EXPECT_EQ(modifiers, HOTKEYF_EXT);
    EnableAccelerators(true);
}

} // namespace
