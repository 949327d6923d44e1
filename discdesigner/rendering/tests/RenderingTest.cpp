#include "discdesigner/rendering/ASyncRenderer.h"
#include "discdesigner/rendering/BitmapTools.h"
#include "discdesigner/rendering/DrawObjects.h"
#include "discdesigner/rendering/PixelTools.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

namespace {

DWORD GetPixel(const Kernel::CBaseBitmap& bitmap, int x, int y) {
    return *reinterpret_cast<const DWORD*>(bitmap.GetBits(CPoint(x, y)));
}

TEST(BitmapTools, FitRect) {
    const struct {
        CSize size;
        CRect into;
        bool enlarge;
        CRect fitted;
    } cases[] = {
        {{200, 100}, {0, 0, 100, 100}, false, {0, 25, 100, 75}},
        {{100, 300}, {10, 10, 110, 110}, false, {43, 10, 76, 110}},
        {{50, 20}, {0, 0, 100, 100}, false, {25, 40, 75, 60}},
        {{50, 20}, {0, 0, 100, 100}, true, {0, 30, 100, 70}},
        {{0, 20}, {0, 0, 100, 100}, true, {}},
    };
    for (const auto& [size, into, enlarge, fitted] : cases) {
        EXPECT_EQ(FitRectPreservingAspect(size, into, enlarge), fitted) << size.cx;
    }
}

TEST(BitmapTools, ShadowOfASheet) {
    OrvanGDI::CLtBitmap white(60, 40, 32);
    white.Clear(0xFFFFFFFF);
    DrawShadow(white, {10, 10, 50, 30}, 5, {0, 0, 60, 40});
    const std::pair<CPoint, int> cases[] = {{{50, 30}, 155}, {{11, 30}, 230}, {{10, 30}, 255}, {{30, 31}, 180},
                                            {{50, 11}, 230}, {{54, 20}, 255}, {{49, 29}, 255}};
    for (const auto& [at, grey] : cases) {
        EXPECT_EQ(GetPixel(white, at.x, at.y) & 255, static_cast<DWORD>(grey)) << at.x << ", " << at.y;
    }
}

TEST(PixelTools, TellWhatIsInABitmapAndChangeIt) {
    OrvanGDI::CLtBitmap bitmap(4, 8, 32), opaque(2, 1, 24);
    EXPECT_EQ(GetNonTransparentBounds(bitmap), CRect());
    EXPECT_EQ(GetNonTransparentColumns(bitmap), CRect(0, 0, 0, 8));
    *reinterpret_cast<DWORD*>(bitmap.GetBits(CPoint(1, 2))) = 0x01112233;
    *reinterpret_cast<DWORD*>(bitmap.GetBits(CPoint(2, 3))) = 0x80112233;
    EXPECT_EQ(GetNonTransparentBounds(bitmap), CRect(1, 2, 3, 4));
    EXPECT_EQ(GetNonTransparentColumns(bitmap), CRect(1, 0, 3, 8));
    EXPECT_EQ(GetNonTransparentRows(bitmap), CRect(0, 2, 4, 4));

    EXPECT_EQ(GetPixel32(bitmap, {2, 3}), 0x80332211);
    EXPECT_EQ(GetPixel32(bitmap, {4, 0}), std::nullopt);
    EXPECT_EQ(GetPixel24(bitmap, {0, 0}), std::nullopt);
    EXPECT_EQ(GetPixel24(opaque, {1, 0}), 0u);
    EXPECT_EQ(GetAverageColour(bitmap, {1, 3, 3, 4}), RGB(8, 17, 25)); // of 17, 34 and 51, and of nothing
    EXPECT_EQ(GetAverageColour(bitmap, {4, 0, 9, 9}), RGB(255, 255, 255));
    Histogram counts;
    EXPECT_TRUE(GetHistogram(bitmap, counts) && GetHistogram(opaque, counts));
    EXPECT_EQ(counts.red[0x11], 2u);
    EXPECT_EQ(counts.blue[0], 32u);

    const CRect left(0, 0, 2, 8);
    EXPECT_TRUE(ReplaceColour32(bitmap, &left, RGB(0x11, 0x22, 0x33), RGB(1, 2, 3)));
    EXPECT_EQ(GetPixel(bitmap, 1, 2), 0x01010203u);
    EXPECT_EQ(GetPixel(bitmap, 2, 3), 0x80112233u);
    EXPECT_TRUE(PremultiplyRect32(bitmap, nullptr));
    EXPECT_EQ(GetPixel(bitmap, 2, 3), 0x8009111Au);
    EXPECT_TRUE(ReplaceAlphaValue32(bitmap, &left, 0, 0xFF445566));
    EXPECT_EQ(GetPixel(bitmap, 0, 0), 0xFF445566u);
    EXPECT_TRUE(FillTransparentPixels32(bitmap, nullptr, 0x00778899));
    EXPECT_EQ(GetPixel(bitmap, 0, 0), 0xFF445566u);
    EXPECT_EQ(GetPixel(bitmap, 3, 7), 0xFF778899u);
    EXPECT_FALSE(PremultiplyRect32(opaque, nullptr));

    EXPECT_EQ(AddPixels(0xFF01FF80, 0x02020281), 0x01030101u);
    EXPECT_EQ(ScalePixel(0xC8806402, 2), 0x9000C804u);
    EXPECT_EQ(UnpremultiplyPixel(0x80400000), 0x80800000u);
    EXPECT_EQ(UnpremultiplyPixel(0x00112233), 0u);
}

// --- A shape of 100 x 60 pixels with a border of 10, filled with blue -----------------------------------------------
Kernel::CPtr<QSDrawObject> MakeShape() {
    XmlQuickShapeItem item;
    item.SetQuickShape(0); // a rectangle, if its corners are not round
    item.SetDim({100, 60});
    item.SetTranslate({200, 100});
    item.SetBorderWidth(10);
    const Kernel::CPtr<QSDrawObject> shape = new QSDrawObject(item);
    const Kernel::CPtr<OrvanGDI::CLtBitmap> blue = new OrvanGDI::CLtBitmap(1, 1, 32);
    blue->Clear(RGB(0, 0, 255) | 0xFF000000);
    shape->SetPicture(blue);
    return shape;
}

Kernel::CPtr<OrvanGDI::CLtBitmap> Render(const Kernel::CPtr<DrawObject>& object, double zoom = 1) {
    RendererInfo info;
    info.logicalRect = {0, 0, 400 * 750, 200 * 750};
    info.size = {static_cast<int>(400 * zoom), static_cast<int>(200 * zoom)};
    return RenderPage({object}, info);
}

TEST(DrawObjects, LieAtTheirPlacesInEverySize) {
    TestInput::Start();
    const struct {
        XmlTransform::TranslateAlign align;
        O2DLtScale scale;
        int turn; // in hundredths of a degree
        CRect box;
    } cases[] = {
        {XmlTransform::Centre, {1, 1}, 0, {145, 65, 255, 135}},
        {XmlTransform::Centre, {-0.5, 1}, 0, {170, 65, 230, 135}}, // the border is as wide
        {XmlTransform::TopLeft, {1, 1}, 0, {200, 100, 310, 170}},
        {XmlTransform::TopLeft, {1, 1}, 9000, {200, -10, 270, 100}}, // anticlockwise around that corner
        {XmlTransform::BottomCentre, {1, 1}, 0, {145, 30, 255, 100}},
    };
    for (const auto& [align, scale, turn, box] : cases) {
        const Kernel::CPtr<QSDrawObject> shape = MakeShape();
        shape->SetTranslateAlign(align);
        shape->SetScale(scale);
        shape->SetRotate(O2DLtRotate(turn));
        O2DDblQuad border = shape->GetLogicalQuads().border;
        border.Transform(MenuUnits::ToPixels);
        EXPECT_EQ(border.GetBBox().Round(), box);
        for (const double zoom : {0.5, 1.0, 2.0}) {
            const auto scaled = [zoom](int place) { return static_cast<int>(std::max(place, 0) * zoom); };
            const CRect drawn = GetNonTransparentBounds(*Render(shape, zoom));
            EXPECT_NEAR(drawn.left, scaled(box.left), 1);
            EXPECT_NEAR(drawn.top, scaled(box.top), 1);
            EXPECT_NEAR(drawn.right, scaled(box.right), 1);
            EXPECT_NEAR(drawn.bottom, scaled(box.bottom), 1);
        }
    }
}

TEST(DrawObjects, EffectsLieWithinTheirQuad) {
    const Kernel::CPtr<QSDrawObject> shape = MakeShape();
    CShadowEffect shadow(Effect::OuterShadow);
    shadow.SetOn(true);
    shadow.SetDistance(30);
    CLayerEffects effects;
    effects.SetEffect(shadow);
    shape->SetLayerEffects(effects);
    const auto picture = Render(shape);
    EXPECT_EQ(GetPixel(*picture, 200, 100), 0xFF0000FF);
    EXPECT_GT(GetPixel(*picture, 265, 140) >> 24, 100u);
    O2DDblQuad quad = shape->GetLogicalQuads().effects;
    quad.Transform(MenuUnits::ToPixels);
    const CRect drawn = GetNonTransparentBounds(*picture);
    EXPECT_EQ(drawn & quad.GetBBox().RoundOut(), drawn);
}

TEST(DrawObjects, TextsHaveLines) {
    XmlTitle text;
    text.SetFont(u"Liberation Sans");
    text.SetPointSize(36);
    const auto getHeight = [&](const char16_t* words) {
        text.SetText(words);
        return Kernel::CPtr<TitleDrawObject>(new TitleDrawObject(text))->GetLogicalQuads().outline.GetHeight();
    };
    EXPECT_NEAR(getHeight(u"H\r\nH") - getHeight(u"H"), 36000, 1);
    EXPECT_EQ(getHeight(u" "), 0);
    EXPECT_TRUE(Render(new TitleDrawObject(text))) << "nothing to draw is no failure";
}

TEST(DrawObjects, NamesBecomeSmallerBeforeTheyBreak) {
    const Kernel::CPtr<LabelDrawObject> name = new LabelDrawObject(XmlLabel());
    name->SetPointSize(20 * MenuUnits::PerPoint);
    name->SetText(u"Chapter 10");
    const O2DDblQuad whole = name->GetLogicalQuads().outline;
    const auto getHeight = [&](double width) { // in so much of its width
        const Kernel::CPtr<LabelDrawObject> narrow = new LabelDrawObject(*name);
        narrow->SetDim({RoundToInt(whole.GetWidth() * width), RoundToInt(whole.GetHeight() * 4)});
        return narrow->GetLogicalQuads().outline.GetHeight() / whole.GetHeight();
    };
    EXPECT_NEAR(getHeight(0.9), 0.9, 0.02);
    EXPECT_GT(getHeight(0.8), 1.5);
}

// --- In the background ----------------------------------------------------------------------------------------------
struct Drawn {
    std::vector<int> ids;
    CEvent go{false, true};
};

class Request : public ASyncRendererRequest {
public:
    Request(Drawn& drawn, int id) : ASyncRendererRequest({}, {}, id), m_drawn(drawn) {}
    bool Render(HANDLE) override {
        m_drawn.ids.push_back(GetID());
        WaitForSingleObject(m_drawn.go, INFINITE);
        return true;
    }

private:
    Drawn& m_drawn;
};

TEST(ASyncRenderer, DrawsTheNewestAndTheSeenFirst) {
    Drawn drawn;
    ASyncRenderer renderer;
    for (const int id : {1, 2, 3, 2, 4}) {
        renderer.AddRequest(std::make_unique<Request>(drawn, id));
    }
    renderer.PrioritiseRequests({4, 2});
    renderer.RemoveRequests(3);
    EXPECT_TRUE(renderer.Start());
    drawn.go.SetEvent();
    while (!renderer.GetCompletedRequest(1)) { // the last
        Sleep(1);
    }
    EXPECT_EQ(drawn.ids, (std::vector<int>{2, 4, 1}));
    EXPECT_TRUE(renderer.GetCompletedRequest(4));
    EXPECT_FALSE(renderer.GetCompletedRequest(4));
    EXPECT_FALSE(renderer.GetCompletedRequest(3));
}

} // namespace
