#include "platform/base/File.h"
#include "platform/common/FileName.h"
#include "platform/windows/Input.h"
#include "platform/windows/TestInput.h"
#include "ui/controls/BlendDC.h"
#include "ui/controls/ControlAnchorList.h"
#include "ui/controls/FileDropTarget.h"
#include "ui/controls/FlyoutSlider.h"
#include "ui/controls/NotifyControls.h"
#include "ui/controls/RichEditCtrl.h"
#include "ui/controls/UiHelpers.h"

#include <gtest/gtest.h>

namespace {

class Parent : public CWnd {
public:
    bool OnCommand(WPARAM wParam, LPARAM) override { return told.push_back(static_cast<int>(wParam >> 16)), true; }
    std::vector<int> told;
};

class Helpers : public testing::Test {
protected:
    Helpers() {
        TestInput::Start();
        window.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, CRect(200, 100, 500, 300), nullptr, 0);
        TestInput::HandleMessages();
    }
    Parent window;
};

TEST_F(Helpers, APressBecomesADragAClickOrAHold) {
    TestInput::Move({250, 150});
    const CPoint start = GetCursorPos();
    EXPECT_EQ(WaitForDragStart(20), 0u);
    PostInput(window.m_hWnd, WM_MOUSEMOVE, MK_LBUTTON, 0, start + CSize(1, 0), nullptr);
    PostInput(window.m_hWnd, WM_LBUTTONUP, 0, 0, start + CSize(1, 0), nullptr);
    EXPECT_EQ(WaitForDragStart(60000), WM_LBUTTONUP);
    PostInput(window.m_hWnd, WM_MOUSEMOVE, MK_LBUTTON, 0, start + CSize(30, 0), nullptr);
    EXPECT_EQ(WaitForDragStart(60000), WM_MOUSEMOVE);
}

TEST_F(Helpers, AnchoredControlsFollowTheirPoint) {
    using enum ControlAnchorList::Edges;
    const struct {
        int edges;
        CRect place;
    } cases[] = {{All, {15, 37, 35, 57}},
                 {Left | Right | Top, {15, 37, 35, 50}},
                 {Left | Right | Bottom, {15, 30, 35, 57}},
                 {Top | Bottom | Right, {10, 37, 35, 57}},
                 {Left | Top, {15, 37, 30, 50}},
                 {0, {10, 30, 30, 50}}};
    for (const auto& [edges, place] : cases) {
        CWnd control;
        control.CreateEx(0, nullptr, u"", WS_CHILD, CRect(10, 30, 30, 50), &window, 5);
        ControlAnchorList anchors(window);
        EXPECT_EQ(anchors.MoveTo({3, 3}), CRect());
        anchors.SetReference({0, 60});
        anchors.AddDlgItem(5, edges);
        anchors.AddDlgItem(6); // there is none
        EXPECT_EQ(anchors.MoveTo({0, 60}), CRect(10, 30, 30, 50)) << edges;
        EXPECT_EQ(anchors.MoveTo({5, 67}), place) << edges;
        CRect moved;
        control.GetWindowRect(&moved);
        window.ScreenToClient(&moved);
        EXPECT_EQ(moved, place) << edges;
    }
}

TEST_F(Helpers, ARichEditTogglesEffectsAndKeepsEscape) {
    KVRichEditCtrl field;
    field.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 200, 100), &window, 1);
    field.SetWindowText(u"bold plain");
    field.SetSel(0, 4);
    field.ToggleEffect(CFE_BOLD);
    EXPECT_TRUE(field.IsEffectOn(CFE_BOLD));
    EXPECT_FALSE(field.IsEffectOn(CFE_ITALIC));
    field.SetSel(0, -1); // only some of it is bold: all becomes so
    EXPECT_FALSE(field.IsEffectOn(CFE_BOLD));
    field.ToggleEffect(CFE_BOLD);
    EXPECT_TRUE(field.IsEffectOn(CFE_BOLD));
    field.ToggleEffect(CFE_BOLD);
    EXPECT_FALSE(field.IsEffectOn(CFE_BOLD));
    MSG key{field.m_hWnd, WM_KEYDOWN, VK_ESCAPE, 0, 0, {}};
    EXPECT_TRUE(field.PreTranslateMessage(&key));
    key.wParam = VK_RETURN;
    EXPECT_FALSE(field.PreTranslateMessage(&key));
}

TEST_F(Helpers, ADragFrameErasesItself) {
    CClientDC dc(&window);
    dc.FillSolidRect(0, 0, 40, 40, RGB(10, 20, 30));
    const auto changed = [&] {
        int count = 0;
        for (int i = 0; i < 40 * 40; ++i) {
            count += dc.GetPixel(i % 40, i / 40) != RGB(10, 20, 30);
        }
        return count;
    };
    DrawDragFrame(dc, CRect(10, 10, 30, 30), 2, 2);
    EXPECT_EQ(changed(), (20 * 20 - 16 * 16) / 2);
    DrawDragFrame(dc, CRect(10, 10, 30, 30), 2, 2);
    EXPECT_EQ(changed(), 0);

    CBlendDC(dc, CRect(5, 5, 6, 7)).GetPixels().At(0, 1)[0] += 100;
    EXPECT_EQ(dc.GetPixel(5, 6), RGB(10, 20, 130));
    EXPECT_EQ(changed(), 1);
}

TEST_F(Helpers, APressThatGoesOnToTheFlyoutMovesItsSlider) {
    FlyoutSlider slider(100, true);
    slider.Create(CRect(150, 10, 166, 30), &window, 7);
    slider.SetPos(50);
    TestInput::Move({358, 120});
    TestInput::Press();
    TestInput::Move({359, 140});
    TestInput::Move({379, 140});
    TestInput::Release();
    EXPECT_EQ(slider.GetPos(), 70);
    EXPECT_EQ(window.told.back(), CN_SLIDER_MOVED);
}

TEST(FileNames, TheFirstFreeNumberIsTaken) {
    ASSERT_TRUE(OCFileName::CreateFolder(u"numbered"));
    CFile(u"numbered/Take000.avi", CFile::modeCreate | CFile::modeWrite).Close();
    CString path;
    EXPECT_EQ(MakeUniqueFileName(path, 0, u"numbered", u"avi", u"Take"), S_OK);
    EXPECT_EQ(path, u"numbered/Take001.avi");
    EXPECT_NE(MakeUniqueFileName(path, 0, u"nowhere", u"avi", u"Take"), S_OK);
}

TEST(FileDrops, OnlyAcceptedFilesArrive) {
    struct Target : CFileDropTarget {
        bool AcceptFiles(const std::vector<CString>& files) override { return files[0] == u"a.mp4"; }
        void OnDragOverFiles(CPoint) override { log += "over "; }
        void OnDropFiles(const std::vector<CString>&, CPoint) override { log += "drop "; }
        std::string log;
    } target;
    target.DragEnter({u"a.txt"}, {});
    target.DragOver({});
    target.DragLeave();
    target.DragEnter({u"a.mp4"}, {});
    target.Drop({u"a.mp4"}, {});
    EXPECT_EQ(target.log, "over drop ");
}

} // namespace
