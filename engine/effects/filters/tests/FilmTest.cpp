// Filters in films: the same picture, however it is asked for. Pictures are left as NAME.png, to be looked at.

#include "engine/effects/filters/tests/Examples.h"
#include "engine/video/tests/MemoryEngine.h"
#include "engine/video/tests/Scene.h"
#include "platform/drawing/FilterManager.h"

#include <gtest/gtest.h>

namespace OrvanAV::Effects {
namespace {

constexpr CSize Size(800, 480);

struct Way {
    double zoom = 1; // of the preview
    CRect part = {{}, Size};
    int threads = 1;
    bool optimise = true;
    InterlaceType fields = Interlace_None;
    int frame = 30;
    bool exported = false; // then the zoom is that of the file
};

class FilmTest : public testing::TestWithParam<Example> {
protected:
    FilmTest() {
        engine.AddFile(u"waves", [](int x, int y) {
            const auto wave = [](double angle) { return static_cast<DWORD>(128 + 110 * std::sin(angle)); };
            return MakePixel(wave(x / 11.0), wave(y / 9.0), wave((x + y) / 23.0), 0);
        });
    }

    // The clip has this size, and has been moved to the right by this part of the frame.
    void Describe(double size, double moved) {
        CMotionParams place;
        place.SetS(O2DLtScale(size, size));
        place.SetPosX(moved);
        const CParamsEnvelope<CMotionParams, CParamsTarget> motion(&place);
        const CParamsEnvelope<CEffectParams, CEffectOp> envelope(GetParam().params);
        film = std::make_unique<Rec::AV::Video::CRecTree>();
        CVideoRenderUser* const track = film->BeginComposite(nullptr);
        CVideoEffectUser* const effects = track->CreateEffectsComposite();
        effects->PushScale(1); // as the document does
        effects->AddEffect(&envelope, 1, nullptr);
        effects->PopScale();
        track->PushEffects(effects);
        track->ReleaseEffectsComposite(effects);
        track->PushMotionEnvelope(&motion);
        Place(*track, 0, u"waves", 0, 0, 10);
        track->PopMotionEnvelope();
        track->PopEffects();
        track->EndComposite();
    }

    Kernel::CPtr<CVideoFrame> Render(const Way& way) {
        CVideoPipeline::FrameSettings settings = GetFrameSettings(engine.format);
        settings.quality.transformQuality = ResampleOption::CubicTaylor; // lower ones move by whole pixels
        settings.format.SetInterlacingType(way.fields);
        settings.outputTransform = O2DLtScale(way.zoom, way.zoom);
        settings.outputRect = settings.outputTransform.ApplyTo(way.part);
        if (way.exported) {
            settings.format.GetDIBFormat().SetFrameSize(settings.outputRect.Size());
            settings.outputTransform = {};
            settings.outputScale = way.zoom;
        }
        return RenderFrame(engine, *film->GetRecList(), settings, way.frame, way.threads, way.optimise);
    }

    // In levels of a byte, as it is seen before black: on average, and at worst.
    struct Difference {
        double mean = 0;
        int worst = 0;
    };
    Difference Compare(const Way& one, const Way& other) {
        const Kernel::CPtr<CVideoFrame> a = Render(one), b = Render(other);
        const CRect part = O2DLtScale(one.zoom, one.zoom).ApplyTo(one.part);
        Difference difference;
        for (int y = part.top; y < part.bottom; ++y) {
            for (int x = part.left; x < part.right; ++x) {
                const DWORD p = GetPixel(*a, x, y), q = GetPixel(*b, x, y);
                for (const auto channel : {Blue, Green, Red}) {
                    const int apart = std::abs(channel(p) * Alpha(p) - channel(q) * Alpha(q)) / 255;
                    difference.mean += apart / (3.0 * part.Width() * part.Height());
                    difference.worst = std::max(difference.worst, apart);
                }
            }
        }
        return difference;
    }

    MemoryEngine engine{Size};
    std::unique_ptr<Rec::AV::Video::CRecTree> film;
};

TEST_P(FilmTest, LooksTheSameHoweverItIsMade) {
    const std::string& name = GetParam().name;
    const double allowed = name == "mosaic" ? 6 : 1; // its edges are sharp in one picture and soft in the other
    for (const auto& [size, moved] : {std::pair{1.0, 0.0}, {0.6, 0.1}, {1.5, -0.4}}) {
        SCOPED_TRACE(size);
        Describe(size, moved);
        EXPECT_EQ(Compare({.threads = 3}, {}).worst, 0);
        // Unless it is optimised, the picture is made in full and then shrunk.
        EXPECT_LT(Compare({.zoom = 0.37}, {.zoom = 0.37, .optimise = false}).mean, allowed);
        if (name != "mosaic") { // whose cells are cut with the picture
            EXPECT_LE(Compare({.part = {301, 133, 640, 301}}, {}).worst, 4);
        }
        EXPECT_LT(Compare({.fields = Interlace_TopFirst}, {.optimise = false, .fields = Interlace_TopFirst}).mean,
                  allowed);
        OrvanGDI::FilterManager::GetInstance()->Save(
            *Render({})->GetBitmap(), CString::FromUtf8(name + std::to_string(static_cast<int>(size * 10)) + ".png"));
    }
}

TEST_P(FilmTest, LooksTheSameInAFileOfAnotherSize) {
    Describe(1, 0);
    // Grain is other grain, and a relief cannot be finer than a pixel.
    const std::map<std::string, double> allowed{{"noise", 27}, {"old-film", 6}, {"emboss", 8}};
    for (const double zoom : {0.5, 2.0}) {
        EXPECT_LT(Compare({.zoom = zoom, .exported = true}, {.zoom = zoom}).mean,
                  allowed.contains(GetParam().name) ? allowed.at(GetParam().name) : 1)
            << zoom;
    }
}

TEST_P(FilmTest, OnlyNoiseAndOldFilmsChangeByThemselves) {
    Describe(0.6, 0);
    const bool lives = GetParam().name == "noise" || GetParam().name == "old-film";
    EXPECT_EQ(Compare({.zoom = 0.5}, {.zoom = 0.5, .frame = 31}).worst > 0, lives);
}

INSTANTIATE_TEST_SUITE_P(, FilmTest, testing::ValuesIn(MakeExamples()), [](const auto& info) {
    std::string name = info.param.name;
    std::erase(name, '-');
    return name;
});

} // namespace
} // namespace OrvanAV::Effects
