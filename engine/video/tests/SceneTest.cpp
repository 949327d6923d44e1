// From a description to pixels. The frames are left as scene-NN.png, to be looked at.

#include "engine/video/tests/Scene.h"

#include "engine/effects/ColourParams.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/video/tests/MemoryEngine.h"
#include "platform/drawing/FilterManager.h"

#include <cmath>
#include <gmock/gmock.h>

using namespace OrvanAV;

namespace {

class SceneTest : public testing::Test {
protected:
    SceneTest() {
        engine.AddFile(u"red", [](int, int) { return 0xC80000; });
        engine.AddFile(u"blue", [](int, int) { return 0x0000C8; });
        engine.AddFile(u"green", [](int, int) { return 0x00C800; });
    }
    Kernel::CPtr<CVideoFrame> Render(int frame) {
        return RenderFrame(engine, *film.GetRecList(), engine.format, frame);
    }

    MemoryEngine engine{CSize(320, 180)};
    Rec::AV::Video::CRecTree film;
};

} // namespace

TEST_F(SceneTest, AnOverlayMovesOverACrossFade) {
    PlaceCrossFade(film, u"red", u"blue", 3, 2);
    PlaceOverlay(film, u"green", 4);
    const struct {
        int frame;
        CPoint place;
        int red, green, blue;
    } cases[] = {{0, {80, 90}, 50, 150, 0},   {0, {240, 90}, 200, 0, 0}, {50, {160, 90}, 25, 150, 25},
                 {50, {10, 90}, 100, 0, 100}, {99, {80, 90}, 0, 0, 200}, {99, {240, 90}, 0, 150, 50},
                 {99, {315, 175}, 0, 0, 200}};
    for (const auto& [number, place, red, green, blue] : cases) {
        const auto frame = Render(number);
        ASSERT_TRUE(frame);
        const BYTE* const pixel = std::as_const(*frame->GetBitmap()).GetBits(place);
        const auto near = [](double value) { return testing::DoubleNear(value, 4); };
        EXPECT_THAT(std::vector<double>(pixel, pixel + 3), testing::ElementsAre(near(blue), near(green), near(red)))
            << number << " at " << place.x;
        OrvanGDI::FilterManager::GetInstance()->Save(*frame->GetBitmap(),
                                                     CString::FromUtf8("scene-" + std::to_string(number) + ".png"));
    }
}

TEST_F(SceneTest, AFrameThatNothingChangesIsPassedOn) {
    PlaceCrossFade(film, u"red", u"blue", 3, 2);
    EXPECT_EQ(Render(10)->GetBitmap(), engine.mine->files[u"red"]->GetBitmap());
    EXPECT_EQ(Render(90)->GetBitmap(), engine.mine->files[u"blue"]->GetBitmap());
}

TEST_F(SceneTest, APictureThatIsOnlyScaledReachesItsEncoderWithoutPixelsAndLooksTheSame) {
    engine.AddFile(u"waves", [](int x, int y) {
        const auto wave = [](double angle) { return static_cast<DWORD>(128 + 100 * std::sin(angle)); };
        return wave(x / 40.0) << 16 | wave(y / 30.0) << 8 | wave((x + y) / 50.0);
    });
    CBitmap& file = *engine.mine->files[u"waves"]->GetBitmap();
    const CSize size = file.Size();
    file.SetPicture(DecodedPicture::FromPixels(file.GetBits(CPoint()), file.GetRowByteInc(), 4, size, {size}));
    Place(film, 0, u"waves", 0, 0, 4);
    for (const double scale : {1.5, 0.6}) {
        CVideoPipeline::FrameSettings settings = GetFrameSettings(engine.format, scale);
        settings.quality.transformQuality = ResampleOption::CubicTaylor;
        const auto drawn = RenderFrame(engine, *film.GetRecList(), settings, 0);
        settings.encoder = {settings.outputRect.Size()};
        const auto encoded = RenderFrame(engine, *film.GetRecList(), settings, 0);
        const auto& picture = encoded->GetBitmap()->GetPicture();
        ASSERT_TRUE(picture && picture->Fits(settings.encoder));
        const CRect all({}, settings.encoder.size);
        double apart = 0;
        for (int y = 0; y < all.bottom; ++y) {
            for (int x = 0; x < all.right * 4; ++x) {
                apart += std::abs(std::as_const(*drawn->GetBitmap()).GetBits(CPoint(0, y))[x] -
                                  std::as_const(*encoded->GetBitmap()).GetBits(CPoint(0, y))[x]);
            }
        }
        EXPECT_LT(apart / (4 * all.Width() * all.Height()), 1.5) << scale;
    }
}

TEST_F(SceneTest, FineLinesStaySmoothInFilmsWithOtherPixels) {
    engine.AddFile(u"lines", [](int x, int) { return x % 2 ? 0xC8C8C8 : 0; });
    film.PushOpacity(0.99);
    Place(film, 0, u"lines", 0, 0, 4);
    film.PopOpacity();
    CVideoStreamInfo format = engine.format;
    format.GetDIBFormat().SetPixelAspectRatio(1.5);
    const auto frame = RenderFrame(engine, *film.GetRecList(), format, 10);
    ASSERT_TRUE(frame);
    int greys = 0;
    for (int x = 100; x < 200; ++x) {
        const BYTE value = std::as_const(*frame->GetBitmap()).GetBits(CPoint(x, 90))[0];
        greys += value > 20 && value < 180;
    }
    EXPECT_GT(greys, 30);
}

// Made of one field only, it would lose every other line.
TEST_F(SceneTest, AStillPictureInASmallPreviewHasAllItsLinesAlsoInAFilmOfFields) {
    engine.AddFile(u"lines", [](int, int y) { return y % 2 ? 0xC8C8C8 : 0; });
    Place(film, 0, u"lines", 0, 0, 4);
    CVideoStreamInfo format = engine.format;
    format.SetInterlacingType(Interlace_BottomFirst);
    const auto frame = RenderFrame(engine, *film.GetRecList(), format, 10, 1, 0.5);
    ASSERT_TRUE(frame);
    for (int y = 20; y < 30; ++y) {
        EXPECT_NEAR(std::as_const(*frame->GetBitmap()).GetBits(CPoint(80, y))[0], 100, 10) << y;
    }
}

TEST_F(SceneTest, AColourBecomesLargerWithoutJumps) {
    const auto getWidth = [this](double scale, const CDIBFormat& picture) {
        const Kernel::CPtr<Sources::CColourParams> white(new Sources::CColourParams);
        CMotionParams params;
        params.SetS(O2DLtScale(scale, scale));
        const CParamsEnvelope<CMotionParams, CParamsTarget> motion(&params);
        Rec::AV::Video::CRecTree colour;
        colour.PushMotionEnvelope(&motion);
        const CParamsEnvelope<CSourceParams, CSourceOp> envelope(white);
        colour.ComposeProcedural(&envelope, nullptr);
        colour.PopMotionEnvelope();
        CVideoStreamInfo format = engine.format;
        format.SetDIBFormat(picture);
        const auto frame = RenderFrame(engine, *colour.GetRecList(), format, 10);
        double width = 0;
        for (int x = 0; frame && x < picture.GetWidth(); ++x) {
            width += std::as_const(*frame->GetBitmap()).GetBits(CPoint(x, 90))[0] / 255.0;
        }
        return width;
    };
    for (double scale = 0.5; scale < 0.51; scale += 0.0007) {
        EXPECT_NEAR(getWidth(scale, engine.format.GetDIBFormat()), 320 * scale, 0.1);
    }
    for (const int width : {704, 720}) {
        for (const double aspect : {PixelAspect::Pal, PixelAspect::PalWide, PixelAspect::Ntsc, PixelAspect::NtscWide}) {
            CDIBFormat television(CSize(width, 576));
            television.SetPixelAspectRatio(aspect);
            EXPECT_EQ(getWidth(1, television), width) << aspect;
        }
    }
}
