#include "discdesigner/rendering/ASyncRendererScene.h"
#include "discdesigner/rendering/DrawObjects.h"
#include "platform/windows/DC.h"
#include "platform/windows/TestInput.h"
#include "platform/windows/Wnd.h"

#include <gtest/gtest.h>

namespace {

class PageWnd : public CWnd, public ASyncRendererScene {
public:
    PageWnd() {
        TestInput::Start();
        CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, {0, 0, 420, 220}, nullptr, 0);
        StartScene();
        ComposeRender(true);
    }

    COLORREF colour = RGB(200, 0, 0);

protected:
    CWnd& GetSceneWindow() const override { return const_cast<PageWnd&>(*this); }
    RendererInfo GetSceneInfo() const override {
        RendererInfo info;
        info.logicalRect = {0, 0, 4000, 2000};
        return info;
    }
    std::vector<Kernel::CPtr<DrawObject>> GetSceneObjects() const override {
        return {new BackgroundDrawObject(colour)};
    }

private:
    LRESULT OnPaint(WPARAM, LPARAM) {
        CPaintDC dc(this);
        DrawScene(dc);
        return 0;
    }
    LRESULT OnRendered(WPARAM, LPARAM id) { return TakeRender(id), 0; }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(PageWnd, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(ASyncRenderer::Rendered, OnRendered)
END_MESSAGE_MAP()

TEST(Scene, ShowsThePageAndFollowsItsWindow) {
    PageWnd window;
    const auto getPixel = [&](int x, int y) {
        TestInput::HandleMessages();
        CClientDC dc(&window);
        return dc.GetPixel(x, y);
    };
    EXPECT_EQ(window.GetPageRect(), CRect(10, 10, 410, 210));
    EXPECT_EQ(getPixel(200, 100), RGB(200, 0, 0));
    EXPECT_EQ(getPixel(9, 100), RGB(0, 0, 0));
    EXPECT_NE(getPixel(3, 3), RGB(0, 0, 0));

    window.colour = RGB(0, 0, 200);
    window.ComposeRender();
    for (int i = 0; i < 1000 && getPixel(200, 100) != RGB(0, 0, 200); ++i) {
        TestInput::HandleMessages(5);
    }
    EXPECT_EQ(getPixel(200, 100), RGB(0, 0, 200));
}

} // namespace
