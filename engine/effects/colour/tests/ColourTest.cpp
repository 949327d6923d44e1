#include "engine/effects/colour/Adjustments.h"
#include "engine/effects/colour/ChromaKey.h"
#include "engine/effects/colour/ColourTable.h"
#include "engine/effects/colour/LumTable.h"
#include "engine/effects/colour/Mask.h"
#include "engine/parameters/tests/Sets.h"
#include "engine/video/tests/MemoryEngine.h"
#include "engine/video/tests/Scene.h"

namespace OrvanAV::Effects {
namespace {

using Effect = Kernel::CPtr<CEffectParams>;
using Row = std::vector<DWORD>; // 0xAARRGGBB
using Table = CColourTableParams;

#define EFFECT(Name, ...) Effect(Make<C##Name##Params>([&]([[maybe_unused]] auto& p) { __VA_ARGS__; }))

// The row lies at (100, 50), inside a larger bitmap that is stored from the bottom up.
Row Apply(const CEffectParams& params, const Row& row, PixelFormat format = PixelFormat::Bgra32, int skipped = 0) {
    const int count = static_cast<int>(row.size());
    const Kernel::CPtr<CBitmap> bitmap = new CBitmap;
    bitmap->CreateEx(count + 3, 3, format, true, false);
    for (int x = 0; x < count; ++x) {
        std::memcpy(bitmap->GetBits(CPoint(x + 1, 2)), &row[x], bitmap->GetBytesPerPixel());
    }
    CVideoFrame input;
    input.SetBitmap(bitmap);
    input.SetValidRect({1, 2, 1 + count, 3});
    input.SetLogicalRect({100, 50, 100 + count, 51});

    const Kernel::CPtr<CEffectOp> op = static_cast<CEffectOp*>(params.CreateTarget());
    EXPECT_TRUE(params.SetIntoTarget(op));
    Kernel::CPtr<CVideoFrame> output;
    EXPECT_EQ(op->Apply(output, input, nullptr, {100 + skipped, 50, 100 + count, 51}), CmdDone);
    const PixelView made = output->GetBitmap()->GetPixels().Part(output->GetValidRect());
    Row result(made.width);
    for (int x = 0; x < made.width; ++x) {
        std::memcpy(&result[x], made.At(x, 0), made.bytesPerPixel);
        result[x] |= made.hasAlpha ? 0 : 0xFF000000;
    }
    return result;
}

Row ManyColours() {
    Row row(1001);
    DWORD colour = 0;
    std::ranges::generate(row, [&] { return (colour = colour * 1664525 + 1013904223) >> 8 | 0xFF000000; });
    return row;
}

int Distance(const Row& a, const Row& b) {
    int most = 0;
    for (std::size_t i = 0; i < a.size() * 4; ++i) {
        most = std::max(
            most, std::abs(reinterpret_cast<const BYTE*>(a.data())[i] - reinterpret_cast<const BYTE*>(b.data())[i]));
    }
    return most;
}

Effect Between(const Effect& a, const Effect& b, double progress = 0.5) {
    return static_cast<CEffectParams*>(a->TweenParams(progress, b));
}

// One of each class, none with its first settings.
std::vector<Effect> All() {
    const Kernel::CGradientSolid gradient(0xFF0000FF, 0xFFFF8000);
    return {EFFECT(BrightnessContrast, p.SetBrightness(0.1), p.SetContrast(0.2), p.SetCentre(0.3)),
            EFFECT(Brightness, p.SetBrightness(-20)),
            EFFECT(Contrast, p.SetContrast(0.5), p.SetCentre(100)),
            EFFECT(Invert, p.SetOpacity(0.9)),
            EFFECT(Solarize, p.SetThreshold(0.7), p.SetOpacity(0.8)),
            EFFECT(Levels, p.SetInputMin(0.1, Table::Red), p.SetOutputMax(0.9, Table::Blue), p.SetGamma(2, Table::All)),
            EFFECT(Curves, p.SetSpline(Table::Red, Kernel::CSpline({{0, 0}, {0.5, 0.7}, {1, 1}}))),
            EFFECT(Solarize)->Mix(0.3),
            EFFECT(Colourize, p.SetHue(30), p.SetSaturation(0.5), p.SetLuminanceOffset(0.1)),
            EFFECT(GradientMap, p.SetGradient(&gradient)),
            EFFECT(Threshold, p.SetThreshold(0.3)),
            Between(EFFECT(Threshold), EFFECT(Colourize)),
            EFFECT(ChannelMixer, p.SetPercentage(2, 0, -30), p.SetPercentage(0, 3, 10)),
            EFFECT(Greyscale, p.SetBlend(0.6)),
            EFFECT(HSL, p.SetHue(0.1), p.SetSaturation(0.2), p.SetLightness(-0.3)),
            EFFECT(ChromaKey, p.SetLow(0.1), p.SetHigh(0.4), p.SetFeather(1), p.SetSeed(0x123456), p.SetInvert(true)),
            EFFECT(Mask, p.SetLowIn(0.1), p.SetHighIn(0.9), p.SetLowOut(0.2), p.SetChannel(Channel::Green))};
}

TEST(ColourEffects, MakeThesePixels) {
    const Kernel::CGradientSolid redToBlue(RGB(255, 0, 0), RGB(0, 0, 255));
    const auto green = [](CChromaKeyParams& key) { key.SetSeed(RGB(0, 255, 0)); };
    const struct {
        Effect effect;
        Row in, out;
    } cases[] = {
        {EFFECT(BrightnessContrast, p.SetBrightness(0.2), p.SetContrast(1)), {0x800040FF}, {0x8026A6FF}},
        {EFFECT(Brightness, p.SetBrightness(-32)), {0x801040FF}, {0x800020DF}},
        {EFFECT(Contrast, p.SetContrast(-1)), {0x8000A0FF}, {0x80404040}},
        {EFFECT(Contrast, p.SetContrast(0.5)), {0x803F41FF}, {0x803F42FF}},
        {EFFECT(Invert), {0x800040FF}, {0x80FFBF00}},
        {EFFECT(Invert, p.SetOpacity(0.5)), {0x800040FF}, {0x80808080}},
        {EFFECT(Solarize), {0x807F80FF}, {0x807F7F00}},
        {EFFECT(Levels, p.SetGamma(2, Table::Red), p.SetOutputMax(0.5, Table::All)), {0x804040FF}, {0x80402080}},
        {EFFECT(Levels, p.SetInputMax(0.3, Table::All), p.SetInputMin(0.5, Table::All)), {0x80607F80}, {0x800000FF}},
        {EFFECT(Curves, p.SetSpline(Table::Blue, Kernel::CSpline({{0, 0}, {0.2, 0.6}, {1, 1}}))),
         {0x333333},
         {0x333399}},
        {EFFECT(Threshold), {0x80808080, 0x818181}, {0x80000000, 0xFFFFFF}},
        {EFFECT(Colourize, p.SetHue(240), p.SetSaturation(1)), {0x80404040}, {0x80000080}},
        {EFFECT(GradientMap, p.SetGradient(&redToBlue)), {0x80000000, 0x333333}, {0x80FF0000, 0xCC0033}},
        {EFFECT(GradientMap, p.SetGradient(nullptr)), {0xFF0000}, {0x4C4C4C}},
        {EFFECT(ChannelMixer, p.SetPercentage(2, 0, 33), p.SetPercentage(1, 3, -100)), {0x8000C0FF}, {0x805300FF}},
        {EFFECT(Greyscale, p.SetBlend(1)), {0x80FF0000, 0x00FF00, 0x0000FF}, {0x804C4C4C, 0x969696, 0x1D1D1D}},
        {EFFECT(Greyscale, p.SetBlend(0.5)), {0xFF0000}, {0xA62626}},
        {EFFECT(HSL, p.SetHue(-1)), {0x80FF8000}, {0x80007FFF}},
        {EFFECT(HSL, p.SetLightness(1)), {0x80123456}, {0x80FFFFFF}},
        {EFFECT(Mask, p.SetInvert(true)), {0xFFFF0000}, {0xB3FFFFFF}},
        {EFFECT(Mask), {0x00FFFFFF}, {0x00FFFFFF}}, // nothing is seen of this white
        {EFFECT(Mask, p.SetChannel(Channel::Red), p.SetLowIn(0.5), p.SetHighIn(0.5)),
         {0xFF7FFFFF, 0xFF800000},
         {0xFFFFFF, 0xFFFFFFFF}},
        {EFFECT(Mask, p.SetChannel(Channel::Alpha), p.SetHighOut(0.5)), {0xFF000000}, {0x80FFFFFF}},
        // The screen goes, also where it shone on what stays. Half red, half screen is red that half shows.
        {EFFECT(ChromaKey, green(p)), {0xFF00FF00, 0xFF4080FF, 0xFF807F00}, {0, 0xFF4040FF, 0x80FF0000}},
        {EFFECT(ChromaKey, green(p), p.SetDrainSeed(false), p.SetHigh(0.2)), {0x804080FF}, {0x804080FF}},
        {EFFECT(ChromaKey, p.SetHigh(0)), {0xFF1847F1, 0xFF1847F2}, {0, 0xFF184747}},
        {EFFECT(ChromaKey, green(p), p.SetMask(true), p.SetInvert(true)),
         {0x8000FF00, 0xFF0000FF},
         {0xFF808080, 0xFF000000}},
    };
    for (const auto& [effect, in, out] : cases) {
        EXPECT_EQ(Apply(*effect, in), out) << typeid(*effect).name() << " " << std::hex << in[0];
    }
}

TEST(ColourEffects, PicturesWithoutAlphaAreOpaqueWhateverTheirFourthByteHolds) {
    const Row opaque = ManyColours();
    Row loose = opaque;
    std::ranges::for_each(loose, [](DWORD& pixel) { pixel &= 0x12FFFFFF; });
    for (const Effect& effect : All()) {
        for (const PixelFormat format : {PixelFormat::Bgr24, PixelFormat::Bgr32}) {
            EXPECT_EQ(Apply(*effect, loose, format), Apply(*effect, opaque)) << typeid(*effect).name();
        }
    }
}

TEST(ColourEffects, APartLooksAsItDoesInTheWhole) {
    for (const Effect& effect : All()) {
        const Row whole = Apply(*effect, ManyColours());
        EXPECT_EQ(Apply(*effect, ManyColours(), PixelFormat::Bgra32, 500), Row(whole.begin() + 500, whole.end()));
    }
}

TEST(ColourEffects, HSLFollowsTheModelOfTheColourDialogs) {
    Row expected = ManyColours();
    for (DWORD& pixel : expected) {
        double h = 0, s = 0, l = 0;
        Kernel::RGBToHSL(RGB(Red(pixel), Green(pixel), Blue(pixel)), h, s, l);
        const COLORREF colour = Kernel::HSLToRGB(h - 45, s + 0.2, std::max(l - 0.2, 0.0));
        pixel = MakePixel(GetBValue(colour), GetGValue(colour), GetRValue(colour), 255);
    }
    const Effect effect = EFFECT(HSL, p.SetHue(-0.25), p.SetSaturation(0.2), p.SetLightness(-0.2));
    EXPECT_LE(Distance(Apply(*effect, ManyColours()), expected), 1);
}

TEST(ColourEffects, AMergedEffectDoesWhatBothDo) {
    std::vector<Effect> effects = All();
    effects.push_back(EFFECT(BrightnessContrast, p.SetContrast(-1), p.SetCentre(0.8)));
    int merged = 0;
    for (const Effect& first : effects) {
        for (const Effect& second : effects) {
            const bool cutsOff = first == second && first->IsLinear(); // one line does not
            if (const Effect both = first->Merge(second); both && !cutsOff) {
                ++merged;
                EXPECT_EQ(Apply(*both, ManyColours()), Apply(*second, Apply(*first, ManyColours())))
                    << typeid(*first).name() << typeid(*second).name();
            }
        }
    }
    EXPECT_GT(merged, 100);
    const Effect line = EFFECT(BrightnessContrast, p.SetBrightness(0.1), p.SetContrast(-0.2), p.SetCentre(0.4));
    EXPECT_LE(Distance(Apply(*Effect(line->Merge(line)), ManyColours()), Apply(*line, Apply(*line, ManyColours()))), 1);
    EXPECT_TRUE(Effect(EFFECT(Brightness, p.SetBrightness(200))->Merge(EFFECT(Brightness, p.SetBrightness(-200))))
                    ->IsIdentity());
    EXPECT_TRUE(Effect(EFFECT(Invert)->Merge(EFFECT(Invert)))->IsIdentity());
}

TEST(ColourEffects, BetweenTwoKeys) {
    const Kernel::CSpline bent({{0, 0}, {0.5, 0.9}, {1, 1}}), halfBent({{0, 0}, {0.5, 0.7}, {1, 1}});
    const Effect cases[][3] = {
        {EFFECT(Brightness), EFFECT(Brightness, p.SetBrightness(255)), EFFECT(Brightness, p.SetBrightness(128))},
        {EFFECT(Levels), EFFECT(Levels, p.SetGamma(2, Table::Red), p.SetInputMin(0.5, Table::All)),
         EFFECT(Levels, p.SetGamma(1.5, Table::Red), p.SetInputMin(0.25, Table::All))},
        {EFFECT(Curves), EFFECT(Curves, p.SetSpline(Table::All, bent)),
         EFFECT(Curves, p.SetSpline(Table::All, halfBent))},
        {EFFECT(Curves), EFFECT(Solarize), EFFECT(Solarize)->Mix(0.5)},
        {EFFECT(ChannelMixer), EFFECT(ChannelMixer, p.SetPercentage(0, 1, 1)),
         EFFECT(ChannelMixer, p.SetPercentage(0, 1, 1))},
        {EFFECT(ChromaKey, p.SetSeed(0)), EFFECT(ChromaKey, p.SetSeed(0xFF), p.SetMask(true), p.SetLow(0.4)),
         EFFECT(ChromaKey, p.SetSeed(0x80), p.SetMask(true), p.SetLow(0.2))},
    };
    for (const auto& [from, to, between] : cases) {
        EXPECT_TRUE(*Between(from, to) == *between) << typeid(*from).name();
    }
    EXPECT_FALSE(Between(EFFECT(Invert), EFFECT(Threshold)));
}

TEST(ColourEffects, AFeatheredKeyNeedsTheRowsAndPixelsAround) {
    const Effect hard = EFFECT(ChromaKey), soft = EFFECT(ChromaKey, p.SetFeather(1), p.SetHigh(0), p.SetMask(true));
    EXPECT_TRUE(!hard->UsesVerticalCoherence() && soft->UsesVerticalCoherence());
    EXPECT_EQ(soft->GetRequiredRect({10, 10, 20, 20}), CRect(7, 7, 23, 23));
    const Row edge = Apply(*soft, {0xFF1847F1, 0xFF1847F1, 0xFF000000, 0xFF000000});
    EXPECT_TRUE(edge[0] < edge[1] && edge[1] < edge[2] && edge[2] < edge[3]);
    const DWORD inside = Apply(*EFFECT(ChromaKey, p.SetFeather(1), p.SetHigh(0)), {0xFF1847F1, 0xFF806040})[1];
    EXPECT_TRUE(Alpha(inside) < 255 && (inside & 0xFFFFFF) == 0x806040) << "no seam of another colour";
}

// A clip that is green on the left and orange on the right, over a blue one.
TEST(ColourEffects, WorkInAFilm) {
    MemoryEngine engine(CSize(64, 36));
    engine.AddFile(u"below", [](int, int) { return 0x0000FF; });
    engine.AddFile(u"above", [](int x, int) { return x < 32 ? 0x00FF00 : 0xFF8000; });
    const Effect key = EFFECT(ChromaKey, p.SetSeed(RGB(0, 255, 0)), p.SetHigh(0.3));
    const Effect darker = EFFECT(Brightness, p.SetBrightness(-64));
    const struct {
        std::vector<Effect> effects;
        double opacity;
        Row seen;
    } cases[] = {
        {{EFFECT(Invert)}, 1, {0xFF00FF, 0x007FFF}},
        {{EFFECT(Invert), darker}, 1, {0xBF00BF, 0x003FBF}},
        {{darker, EFFECT(Invert), EFFECT(Invert)}, 1, {0x00BF00, 0xBF4000}},
        {{darker}, 0.5, {0x00DF00, 0xDF6000}},
        {{EFFECT(Threshold)}, 0.5, {0x80FF80, 0xFFC080}},
        {{key}, 1, {0x0000FF, 0xFF8000}},
        {{key, darker}, 1, {0x0000FF, 0xBF4000}},
        {{key}, 0.5, {0x008080, 0xFF8000}},
        {{EFFECT(Mask, p.SetChannel(Channel::Red))}, 1, {0x0000FF, 0xFFFFFF}},
    };
    for (const auto& [effects, opacity, seen] : cases) {
        Rec::AV::Video::CRecTree film;
        Place(film, 0, u"below", 0, 0, 1);
        PlaceWithEffects(film, u"above", 1, effects, opacity);
        const auto frame = RenderFrame(engine, *film.GetRecList(), engine.format, 3);
        ASSERT_TRUE(frame);
        Row pixels(2);
        for (int i = 0; i < 2; ++i) {
            std::memcpy(&pixels[i], frame->GetBitmap()->GetBits(frame->GetValidRect().TopLeft() + CSize(8 + 40 * i, 9)),
                        3);
        }
        EXPECT_LE(Distance(pixels, seen), 1) << std::hex << seen[0] << " " << pixels[0] << " " << pixels[1];
    }
}

TEST(ColourEffects, TheirStoredFormsStay) {
    const std::vector<Effect> effects = All();
    ExpectStored(TEST_DATA "/first-forms.bin", {effects.begin(), effects.end()});
}

TEST(ColourEffects, OlderKeysAreRead) {
    for (const auto& [schema, rest] : {std::pair(10, 4), {11, 9}, {12, 0}, {13, 1}}) {
        CChromaKeyParams key;
        WriteAndRead(
            [&](CArchive& archive) {
                archive << schema;
                key.CEffectParams::Serialize(archive);
                archive << 0.1 << 0.2 << 3.0 << 0x123456 << true;
                archive.Write(std::string(rest, 0).data(), rest);
                archive << 77;
            },
            [&](CArchive& archive) {
                std::int32_t next = 0;
                archive >> key >> next;
                EXPECT_EQ(next, 77);
            });
        EXPECT_TRUE(key.IsMask() && key.GetHigh() == 0.2 && key.IsDrainSeed() == (schema != 13));
    }
}

} // namespace
} // namespace OrvanAV::Effects
