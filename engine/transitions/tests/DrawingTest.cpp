#include "engine/transitions/Transitions.h"
#include "engine/transitions/tests/TransitionNames.h"
#include "engine/video/tests/MemoryEngine.h"

#include <gtest/gtest.h>
#include <numbers>
#include <span>

namespace OrvanAV {
namespace {

using namespace Compositors;
using Frame = Kernel::CPtr<CVideoFrame>;
using Transition = Kernel::CPtr<CCompositorParams>;

const CRect All(0, 0, 160, 90);
constexpr DWORD Red = 0xFFC80000, Blue = 0xFF0000C8;

DWORD Stripes(int x, int y) {
    return 0xFF000000 | (x * 255 / All.right) << 16 | (y * 2) << 8 | DWORD(128 + 100 * std::sin(x / 9.0));
}
DWORD Rings(int x, int y) { // more and more transparent towards the right
    return DWORD(255 - x) << 24 | 0x300000 | DWORD(128 + 100 * std::cos(std::hypot(x - 50, y - 30) / 8)) << 8 | 200;
}

Frame MakeFrame(const std::function<DWORD(int x, int y)>& colourAt, const CRect& rect = All,
                PixelFormat format = PixelFormat::Bgra32) {
    Kernel::CPtr<CBitmap> bitmap;
    CBitmapAllocator().CreateBitmap(bitmap, rect.Width() + 3, rect.Height() + 2, format, true, CBitmapAllocator::Any);
    const Frame frame = new CVideoFrame;
    frame->SetBitmap(bitmap);
    frame->SetLogicalRect(rect);
    frame->SetValidRect(CRect(CPoint(3, 2), rect.Size()));
    for (int y = rect.top; y < rect.bottom; ++y) {
        for (int x = rect.left; x < rect.right; ++x) {
            const DWORD colour = colourAt(x, y);
            std::memcpy(bitmap->GetBits(CPoint(x - rect.left + 3, y - rect.top + 2)), &colour,
                        static_cast<std::size_t>(bitmap->GetBytesPerPixel()));
        }
    }
    return frame;
}
Frame MakeFrame(DWORD colour) {
    return MakeFrame([=](int, int) { return colour; });
}

Frame Draw(CCompositorParams& transition, double progress, const Frame& a, const Frame& b, const CRect& rect = All) {
    transition.SetProgress(progress);
    transition.SetDIBFormat(CDIBFormat(All.Size()));
    const Kernel::CPtr<CCompositorOp> operation = static_cast<CCompositorOp*>(transition.CreateTarget());
    transition.SetIntoTarget(operation);
    CBitmapAllocator allocator;
    Frame made;
    EXPECT_EQ(operation->Apply(made, *a, *b, &allocator, rect), CmdDone);
    return made;
}

DWORD GetPixel(const Frame& frame, int x, int y) {
    DWORD pixel = 0;
    Picture{frame->GetBitmap()->GetPixels().Part(frame->GetValidRect()), frame->GetLogicalRect()}({y, x, x + 1},
                                                                                                  &pixel);
    return pixel;
}

// The mean, 0 to 255, as they look before black and in their alpha. The second may have more pixels.
double GetDifference(const Frame& first, const Frame& second, const CRect& rect = All, const CSize& finer = {1, 1}) {
    const auto seen = [](DWORD pixel, int shift) {
        return ((pixel | 0xFF000000) >> shift & 255) * (pixel >> 24) / 255.0;
    };
    double sum = 0;
    for (int y = rect.top; y < rect.bottom; ++y) {
        for (int x = rect.left; x < rect.right; ++x) {
            for (const int shift : {0, 8, 16, 24}) {
                double other = 0;
                for (int i = 0; i < finer.cx * finer.cy; ++i) {
                    other += seen(GetPixel(second, x * finer.cx + i % finer.cx, y * finer.cy + i / finer.cx), shift);
                }
                sum += std::abs(seen(GetPixel(first, x, y), shift) - other / (finer.cx * finer.cy));
            }
        }
    }
    return sum / (4 * rect.Width() * rect.Height());
}

template<class Params>
Transition With(void (*change)(Params&)) {
    auto* const params = new Params;
    change(*params);
    return params;
}
#define WITH(Params, ...) With<Params>([](Params& p) { __VA_ARGS__; })

// As they come, and with settings at their limits.
std::vector<Transition> GetDrawnOnes() {
    std::vector<Transition> all = {
        WITH(CLinearWipeParams, p.SetAngle(4), p.SetFeather(100)),
        WITH(CClockWipeParams, p.SetClockwise(false), p.SetFeather(30)),
        WITH(CIrisParams, p.SetShape(p.Rectangle), p.SetConstrain(true), p.SetRepeatX(10), p.SetReverse(true)),
        WITH(CBlindsParams, p.SetBlindCount(0), p.SetAngle(1)),
        WITH(CBandsParams, p.SetBandCount(4.5), p.SetAngle(1), p.SetFeather(20)),
        WITH(CSpiralBlocksParams, p.SetRows(1), p.SetColumns(100), p.SetDirection(p.ClockwiseOut)),
        WITH(CBlurFadeParams, p.SetSigma(100)),
        WITH(CColourFadeParams, p.SetColour(0x80FFFFFF)),
        WITH(CSlideParams, p.SetAngle(2), p.SetReverse(true)),
        WITH(CSpinParams, p.SetRevolutions(0), p.SetAlignment(Alignment::BottomLeft)),
        WITH(CSpiralParams, p.SetInitialScale(1), p.SetReverse(true)),
        WITH(CCrossZoomParams, p.SetInitialScale(100), p.SetFadeExtent(0), p.SetAlignmentDst(Alignment::TopLeft)),
        WITH(C3DBlindsParams, p.SetDirection(WipeDirection::Left), p.SetStagger(1), p.SetPerspective(90)),
        WITH(CFlyInOutParams, p.SetDirection(p.Out), p.SetPositionZ(0), p.SetPerspective(90)),
        WITH(CPageRollParams, p.SetAngle(4), p.SetPagePeel(true), p.SetRadius(0.3), p.SetPerspective(90)),
        WITH(CPageRollParams, p.SetRadius(0), p.SetReverse(true)),
    };
    for (const char* name : std::span(TransitionNames).subspan(1)) {
        all.push_back(CreateTransition(name));
    }
    return all;
}

TEST(Transitions, LeadFromTheFirstPictureToTheSecondWithoutAJump) {
    const Frame opaque = MakeFrame(Stripes, All, PixelFormat::Bgr24), transparent = MakeFrame(Rings);
    const Frame small = MakeFrame(Stripes, {30, -10, 120, 60}), missing = MakeFrame(Stripes, {});
    for (const Transition& transition : GetDrawnOnes()) {
        SCOPED_TRACE(typeid(*transition).name());
        for (const auto& [a, b] :
             {std::pair(opaque, transparent), {transparent, small}, {missing, opaque}, {small, missing}}) {
            EXPECT_EQ(GetDifference(Draw(*transition, 0, a, b), a), 0);
            EXPECT_EQ(GetDifference(Draw(*transition, 1, a, b), b), 0);
            EXPECT_LT(GetDifference(Draw(*transition, 1e-4, a, b), a), 0.8);
            EXPECT_LT(GetDifference(Draw(*transition, 1 - 1e-4, a, b), b), 0.8);
        }
        const Frame between = Draw(*transition, 0.4, opaque, transparent);
        EXPECT_GT(GetDifference(between, opaque), 5);
        EXPECT_GT(GetDifference(between, transparent), 5);
    }
}

TEST(Transitions, APartOfTheFrameIsAsInTheWhole) {
    const Frame a = MakeFrame(Stripes), b = MakeFrame(Rings);
    const CRect part(37, 21, 131, 58);
    for (const Transition& transition : GetDrawnOnes()) {
        EXPECT_LT(GetDifference(Draw(*transition, 0.4, a, b, part), Draw(*transition, 0.4, a, b), part), 0.01)
            << typeid(*transition).name();
    }
}

TEST(Transitions, LookTheSameInASmallPreviewAndInWidePixels) {
    const auto render = [](const CCompositorParams& transition, int width, double aspect, double scale) {
        MemoryEngine engine{CSize(width, 180)};
        engine.format.GetDIBFormat().SetPixelAspectRatio(aspect);
        engine.AddFile(u"a", [&](int x, int y) { return Stripes(int(x * aspect / 2), y / 2); });
        engine.AddFile(u"b", [&](int x, int y) { return Rings(int(x * aspect / 2), y / 2); });
        Rec::AV::Video::CRecTree film;
        PlaceTransition(film, transition, u"a", u"b", 1, 1);
        return RenderFrame(engine, *film.GetRecList(), engine.format, 9, 1, scale);
    };
    for (const Transition& transition : GetDrawnOnes()) {
        SCOPED_TRACE(typeid(*transition).name());
        const Frame full = render(*transition, 320, 1, 1);
        EXPECT_LT(GetDifference(render(*transition, 320, 1, 0.5), full, All, {2, 2}), 2.5);
        EXPECT_LT(GetDifference(render(*transition, 160, 2, 1), full, {0, 0, 160, 180}, {2, 1}), 2.5);
    }
}

TEST(Transitions, GoTheWayThatIsSet) {
    constexpr double Down = std::numbers::pi / 2;
    const CPoint left(12, 43), right(147, 43), top(83, 4), bottom(83, 85), middle(81, 46);
    const CPoint topLeft(4, 4), topRight(155, 4), bottomLeft(4, 85), bottomRight(155, 85);
    const struct {
        Transition transition;
        CPoint early, late; // a third of the way on, B is there, and A still here
    } cases[] = {
        {new CLinearWipeParams, left, middle},
        {WITH(CLinearWipeParams, p.SetAngle(Down)), top, middle},
        {new CClockWipeParams, topRight, topLeft},
        {WITH(CClockWipeParams, p.SetClockwise(false)), topLeft, topRight},
        {new CIrisParams, middle, top},
        {WITH(CIrisParams, p.SetReverse(true)), topLeft, middle},
        {WITH(CIrisParams, p.SetRepeatX(2)), {40, 45}, middle},
        {WITH(CIrisParams, p.SetConstrain(true)), {80, 18}, {113, 45}},
        {new CBlindsParams, {17, 40}, {30, 40}},
        {new CBandsParams, {155, 13}, {4, 13}},
        {new CCheckerBoardParams, {4, 2}, {20, 2}},
        {WITH(CSpiralBlocksParams, p.SetRows(2), p.SetColumns(3)), topLeft, bottomLeft},
        {WITH(CSpiralBlocksParams, p.SetDirection(p.AntiClockwiseIn), p.SetRows(3), p.SetColumns(3)), bottomLeft,
         topRight},
        {WITH(CSpiralBlocksParams, p.SetDirection(p.ClockwiseOut)), middle, topLeft},
        {WITH(CZigZagBlocksParams, p.SetDirection(WipeDirection::Left)), right, left},
        {new CPushParams, left, middle},
        {WITH(CPushParams, p.SetDirection(MoveDirection::Up)), bottom, middle},
        {WITH(CSlideParams, p.SetAngle(Down)), top, middle},
        {WITH(CSlideParams, p.SetReverse(true)), left, middle},
        {WITH(CSqueezeParams, p.SetDirection(MoveDirection::Left)), right, middle},
        {WITH(CSpinParams, p.SetAlignment(Alignment::BottomRight), p.SetRevolutions(0)), bottomRight, middle},
        {WITH(CSpiralParams, p.SetAlignment(Edge::Top), p.SetRevolutions(0)), top, middle},
        {WITH(C3DBlindsParams, p.SetStagger(1)), top, bottom},
        {WITH(CPageRollParams, p.SetRadius(0.03)), left, right},
        {WITH(CPageRollParams, p.SetRadius(0.03), p.SetReverse(true)), left, right},
    };
    for (int row = 0; const auto& [transition, early, late] : cases) {
        const Frame made = Draw(*transition, 1 / 3.0, MakeFrame(Red), MakeFrame(Blue));
        EXPECT_EQ(GetPixel(made, early.x, early.y), Blue) << row;
        EXPECT_EQ(GetPixel(made, late.x, late.y), Red) << row++;
    }
}

TEST(Transitions, AnEdgeIsAsSoftAsAPixelOrItsFeather) {
    for (const auto& [feather, expected] : {std::pair(0.0, 1), {25.0, 40}}) {
        CLinearWipeParams wipe;
        wipe.SetFeather(feather);
        const Frame made = Draw(wipe, 0.503, MakeFrame(Red), MakeFrame(0));
        int between = 0;
        for (int x = 0; x < All.right; ++x) {
            const DWORD pixel = GetPixel(made, x, 10);
            between += pixel != Red && pixel >> 24;
            EXPECT_TRUE(pixel >> 24 == 0 || (pixel | 0xFF000000) == Red) << "no dark fringe";
        }
        EXPECT_NEAR(between, expected, feather ? 1 : 0);
    }
}

TEST(Transitions, AColourFadeGoesAsFarAsItsOpacity) {
    CColourFadeParams fade;
    fade.SetColour(0xFF00FF00);
    EXPECT_EQ(GetPixel(Draw(fade, 0.5, MakeFrame(0), MakeFrame(Blue)), 5, 5), 0xFF00FF00);
    fade.SetColour(0x0000FF00);
    EXPECT_EQ(GetPixel(Draw(fade, 0.25, MakeFrame(Red), MakeFrame(Blue)), 5, 5), 0xFF960032);
}

} // namespace
} // namespace OrvanAV
