#include "platform/windows/HtmlView.h"

#include "platform/base/Path.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

class View final : public CHtmlView {
public:
    void OnLink(const CString& link) override { links.push_back(link); }
    std::vector<CString> links;
};

TEST(HtmlView, FollowsLinksToPagesAndHandsTheOthersOver) {
    TestInput::Start();
    const CString folder = GetTempPathW();
    std::ofstream(ToNative(folder + u"first.htm"))
        << R"(<a href="second.htm#end">next</a><br><a href="do:SHOW PANE PAN & ZOOM">do it</a>)";
    std::ofstream(ToNative(folder + u"second.htm")) << "<p>top</p><p><a name=end>end</a></p>";
    CWnd parent;
    parent.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 200, 100), nullptr, 0);
    View view;
    view.Create(WS_VISIBLE, CRect(0, 0, 200, 100), &parent, 1);
    EXPECT_FALSE(view.Show(folder + u"missing.htm"));
    ASSERT_TRUE(view.Show(folder + u"first.htm"));

    TestInput::HandleMessages();
    TestInput::Click({12, 25});
    ASSERT_EQ(view.links.size(), 1u);
    EXPECT_EQ(view.links[0], u"do:SHOW PANE PAN & ZOOM");
    TestInput::Click({12, 12});
    EXPECT_EQ(view.GetPage(), folder + u"second.htm");
    view.Back();
    EXPECT_EQ(view.GetPage(), folder + u"first.htm");
}

TEST(HtmlView, ScrollsWhenTheWheelIsPassedOn) {
    TestInput::Start();
    const CString page = GetTempPathW() + u"long.htm";
    std::ofstream(ToNative(page)) << "<p>1<p>2<p>3<p>4<p>5<p>6<p>7<p>8<p>9<p><a href=do:END>end</a>";
    CWnd parent;
    parent.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 200, 100), nullptr, 0);
    View view;
    view.Create(WS_VISIBLE, CRect(0, 0, 200, 100), &parent, 1);
    ASSERT_TRUE(view.Show(page));
    TestInput::HandleMessages();
    EXPECT_TRUE(view.SendMessage(WM_MOUSEWHEEL, MakeLong(0, -50 * WHEEL_DELTA)));
    TestInput::Click({12, 88});
    EXPECT_EQ(view.links.size(), 1u);
}

} // namespace
