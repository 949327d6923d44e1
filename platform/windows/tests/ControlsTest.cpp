#include "platform/windows/Controls.h"

#include "platform/base/Thread.h"
#include "platform/windows/ListCtrl.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TestInput.h"
#include "platform/windows/TreeCtrl.h"

#include <QApplication>
#include <QMessageBox>

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// A window that writes down what its controls tell.
class Host : public CWnd {
public:
    Host() { CreateEx(0, nullptr, u"Host", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0); }

    std::vector<int> codes;

protected:
    bool OnCommand(WPARAM wParam, LPARAM lParam) override {
        codes.push_back(HIWORD(wParam));
        return CWnd::OnCommand(wParam, lParam);
    }
    bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override {
        codes.push_back(reinterpret_cast<const NMHDR*>(lParam)->code);
        return CWnd::OnNotify(wParam, lParam, result);
    }
    void OnHScroll(UINT code, UINT position, CScrollBar*) {
        codes.push_back(static_cast<int>(code));
        codes.push_back(static_cast<int>(position));
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Host, CWnd)
ON_MESSAGE(WM_HSCROLL, OnHScroll)
END_MESSAGE_MAP()

class Controls : public testing::Test {
protected:
    Controls() { TestInput::Start(); }
};

constexpr DWORD Child = WS_VISIBLE | WS_TABSTOP;

TEST_F(Controls, AComboBoxKeepsItsItemsAndTheirData) {
    Host host;
    CComboBox combo;
    ASSERT_TRUE(combo.Create(Child | CBS_DROPDOWNLIST | CBS_SORT, CRect(10, 10, 110, 200), &host, 1));
    CRect rect;
    combo.GetWindowRect(&rect);
    EXPECT_LT(rect.Height(), 40); // the list is not open
    combo.SetItemData(combo.AddString(u"PAL"), 25);
    combo.SetItemData(combo.AddString(u"NTSC"), 30);
    combo.SetItemData(combo.AddString(u"Film"), static_cast<DWORD_PTR>(-2));
    EXPECT_EQ(combo.GetCurSel(), -1);
    EXPECT_EQ(combo.FindStringExact(-1, u"ntsc"), 1);
    EXPECT_EQ(combo.SelectString(-1, u"P"), 2);
    EXPECT_EQ(combo.GetItemData(0), static_cast<DWORD_PTR>(-2));
    combo.DeleteString(0);
    EXPECT_EQ(combo.GetLBText(combo.GetCurSel()), u"PAL");
    EXPECT_TRUE(host.codes.empty()); // the program's own changes
}

TEST_F(Controls, AScrollBarTellsWhatIsWantedAndDoesNotMoveItself) {
    Host host;
    CScrollBar bar;
    ASSERT_TRUE(bar.Create(WS_VISIBLE | SBS_HORZ, CRect(0, 0, 200, 16), &host, 1));
    SCROLLINFO info;
    info.nMax = 99;
    info.nPage = 20;
    info.nPos = 30;
    bar.SetScrollInfo(&info);
    TestInput::Click({195, 8});
    EXPECT_THAT(host.codes, ElementsAre(SB_LINERIGHT, 31, SB_ENDSCROLL, 30));
    EXPECT_EQ(bar.GetScrollPos(), 30);
    bar.SetScrollPos(99);
    EXPECT_EQ(bar.GetScrollPos(), 80); // the last page
}

TEST_F(Controls, AListTellsWhichRowWasSelected) {
    Host host;
    CListCtrl list;
    ASSERT_TRUE(list.Create(Child | LVS_REPORT | LVS_SINGLESEL, CRect(0, 0, 200, 100), &host, 1));
    list.InsertColumn(0, u"#", LVCFMT_LEFT, 40);
    list.InsertColumn(1, u"Name");
    list.SetColumnWidth(1, LVSCW_AUTOSIZE_USEHEADER);
    for (int i = 0; i < 3; ++i) {
        CString number;
        number.Format(u"%d", i + 1);
        list.SetItemText(list.InsertItem(i, number), 1, u"Marker");
        list.SetItemData(i, static_cast<DWORD_PTR>(i * 10));
    }
    EXPECT_EQ(list.GetNextItem(-1, LVNI_SELECTED), -1);
    list.SendMessage(WM_KEYDOWN, VK_DOWN); // as dialogs do to mark the first row
    EXPECT_EQ(list.GetNextItem(-1, LVNI_SELECTED), 0);
    EXPECT_THAT(host.codes, ElementsAre(LVN_ITEMCHANGED));
    EXPECT_EQ(list.GetItemData(2), 20u);
    list.SetItemState(2, LVIS_SELECTED, LVIS_SELECTED);
    EXPECT_EQ(list.GetNextItem(-1, LVNI_SELECTED), 2);
}

TEST_F(Controls, ATreeIsWalkedAndTellsWhatChanged) {
    Host host;
    CTreeCtrl tree;
    ASSERT_TRUE(tree.Create(Child | TVS_HASBUTTONS | TVS_LINESATROOT, CRect(0, 0, 200, 100), &host, 1));
    const HTREEITEM titles = tree.InsertItem(u"Titles");
    const HTREEITEM wide = tree.InsertItem(u"Wide", titles);
    const HTREEITEM first = tree.InsertItem(u"Basic", titles, TVI_FIRST);
    EXPECT_EQ(tree.GetRootItem(), titles);
    EXPECT_EQ(tree.GetChildItem(titles), first);
    EXPECT_EQ(tree.GetNextSiblingItem(first), wide);
    EXPECT_EQ(tree.GetNextSiblingItem(wide), nullptr);
    EXPECT_EQ(tree.GetParentItem(wide), titles);
    host.codes.clear();
    tree.Expand(titles, TVE_EXPAND);
    tree.SelectItem(wide);
    EXPECT_THAT(host.codes, ElementsAre(TVN_ITEMEXPANDED, TVN_SELCHANGED));
    EXPECT_EQ(tree.GetSelectedItem(), wide);
}

TEST_F(Controls, AButtonMayDestroyItsWindow) {
    class Closing : public Host {
        bool OnCommand(WPARAM, LPARAM) override { return DestroyWindow(); }
    } host;
    CButton button;
    ASSERT_TRUE(button.Create(u"Close", Child, CRect(10, 10, 90, 40), &host, 1));
    TestInput::Click({50, 25});
    EXPECT_EQ(host.m_hWnd, nullptr);
    EXPECT_EQ(button.m_hWnd, nullptr);
}

class Watcher : public CWnd {
public:
    std::function<void()> whenShown;

protected:
    void OnTimer(UINT_PTR id) {
        if (qobject_cast<QMessageBox*>(QApplication::activeWindow())) {
            KillTimer(id);
            whenShown();
        }
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Watcher, CWnd)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

// Asks from another thread, does something as soon as the box is there, and returns the thread's answer.
int AskFromThread(std::function<void(HANDLE exit)> whenShown) {
    struct Asker : CWinThread {
        bool InitInstance() override { return answer = AfxMessageBox(u"Overwrite?", MB_YESNO), false; }
        HANDLE GetExitEvent() const override { return exit; }
        CEvent exit{false, true};
        int answer = 0;
    } thread;
    Watcher watcher;
    watcher.CreateEx(0, nullptr, nullptr, WS_POPUP, CRect(), nullptr, 0);
    watcher.whenShown = [&] { whenShown(thread.exit); };
    watcher.SetTimer(1, 1);
    thread.m_bAutoDelete = false;
    thread.CreateThread();
    while (WaitForSingleObject(thread.m_hThread, 0) != WAIT_OBJECT_0) {
        TestInput::HandleMessages(1);
    }
    TestInput::HandleMessages();
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
    return thread.answer;
}

TEST_F(Controls, OtherThreadsAskTheUserUntilTheyShallEnd) {
    EXPECT_EQ(AskFromThread([](HANDLE) { TestInput::Key(VK_RETURN); }), IDYES);
    EXPECT_EQ(AskFromThread([](HANDLE exit) { SetEvent(exit); }), IDCANCEL);
    for (const QWidget* widget : QApplication::topLevelWidgets()) {
        EXPECT_FALSE(widget->inherits("QMessageBox"));
    }
}

} // namespace
