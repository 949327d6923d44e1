#include "platform/raster/LayerEffects.h"
#include "platform/base/Archive.h"
#include "platform/base/File.h"
#include "platform/raster/MemoryBitmap.h"

#include <gtest/gtest.h>

namespace {

constexpr Effect::Type Drawn[] = {Effect::OuterShadow, Effect::InnerShadow, Effect::OuterGlow,  Effect::InnerGlow,
                                  Effect::BevelEmboss, Effect::PhongBevel,  Effect::ColourFill, Effect::Blur};

DWORD GetPixel(const Kernel::CBaseBitmap& bitmap, int x, int y) {
    DWORD pixel = 0;
    std::memcpy(&pixel, bitmap.GetBits(CPoint(x, y)), 4);
    return pixel;
}

Kernel::CPtr<CRasterMemoryBitmap> MakeLayer() {
    const Kernel::CPtr<CRasterMemoryBitmap> layer = new CRasterMemoryBitmap(200, 200, 32);
    layer->Clear(0xFF3070D0, {80, 80, 120, 110});
    return layer;
}

TEST(LayerEffects, EachChangesThePictureAndNothingBeyondItsReach) {
    for (const Effect::Type type : Drawn) {
        SCOPED_TRACE(type);
        const auto layer = MakeLayer();
        CRasterMemoryBitmap result(200, 200, 32);
        CLayerEffects effects;
        effects.GetEffect(type)->SetOn(true);
        effects.GetEffect(type)->SetPrimaryColour(RGB(255, 200, 0));
        effects.SetScale(1.7);
        if (auto* const bevel = dynamic_cast<CBevelEmbossEffect*>(effects.GetEffect(type))) {
            bevel->SetBevelType(Bevel::Emboss);
        }
        effects.Open(layer);
        effects.Draw(result);
        effects.Close();
        const CRect reach = effects.GetOutputRect({80, 80, 120, 110});
        int changed = 0;
        for (int y = 0; y < 200; ++y) {
            for (int x = 0; x < 200; ++x) {
                changed += GetPixel(result, x, y) != GetPixel(*layer, x, y);
                ASSERT_TRUE(GetPixel(result, x, y) == 0 || reach.PtInRect(CPoint(x, y))) << x << " " << y;
            }
        }
        EXPECT_GT(changed, 50);
    }
}

TEST(LayerEffects, DrawsThroughATransform) {
    CRasterMemoryBitmap result(100, 100, 32);
    CLayerEffects effects;
    effects.Open(MakeLayer(), nullptr, {-80, -80});
    const O2DLtGeneral place = O2DLtScale(0.5, 0.5) + O2DLtTranslate(10, 20);
    effects.Draw(result, &place, 128);
    EXPECT_EQ(GetPixel(result, 15, 25), 0x803070D0);
    EXPECT_EQ(GetPixel(result, 31, 25), 0u);
}

TEST(LayerEffects, AGradientRunsAcrossTheWholeLayerAlsoWhereItIsCut) {
    CLayerEffects effects;
    auto& fill = static_cast<CColourFillEffect&>(*effects.GetEffect(Effect::ColourFill));
    fill.SetOn(true);
    fill.SetGradient({.isOn = true, .colours = Kernel::CGradientSolid(RGB(255, 0, 0), RGB(0, 0, 255))});
    const CRect layer(80, 80, 120, 110), lowerHalf(80, 95, 120, 110);
    CRasterMemoryBitmap all(200, 200, 32), cut(200, 200, 32);
    effects.Open(MakeLayer(), &layer);
    effects.Draw(all);
    effects.Open(MakeLayer(), &lowerHalf, {}, &layer);
    effects.Draw(cut);
    EXPECT_GT(GetPixel(all, 100, 80) >> 16 & 0xFF, 240u);
    EXPECT_GT(GetPixel(all, 100, 109) & 0xFF, 240u);
    EXPECT_EQ(GetPixel(cut, 100, 90), 0u);
    EXPECT_EQ(GetPixel(cut, 100, 100), GetPixel(all, 100, 100));
}

TEST(LayerEffects, EdgesMirrorWhatTheyFace) {
    CRasterMemoryBitmap skyAndGround(300, 200, 24);
    skyAndGround.Clear(0x2040FF, {0, 0, 300, 100}); // blue in the low byte
    skyAndGround.Clear(0x604020, {0, 100, 300, 200});
    CLayerEffects effects;
    auto& bevel = static_cast<CPhongBevelEffect&>(*effects.GetEffect(Effect::PhongBevel));
    bevel.SetOn(true);
    bevel.SetMirror(LayerMirror(skyAndGround));
    bevel.SetPrimaryOpacity(0);
    bevel.SetSecondaryOpacity(255);
    CRasterMemoryBitmap result(200, 200, 32);
    effects.Open(MakeLayer());
    effects.Draw(result);
    EXPECT_GT(GetPixel(result, 100, 82) & 0xFF, 200u);
    EXPECT_LT(GetPixel(result, 100, 107) & 0xFF, 64u);
}

TEST(LayerEffects, AreValues) {
    CLayerEffects effects;
    auto& shadow = static_cast<CShadowEffect&>(*effects.GetEffect(Effect::OuterShadow));
    shadow.SetOn(true);
    shadow.SetDistance(20);
    static_cast<CBevelEmbossEffect*>(effects.GetEffect(Effect::BevelEmboss))->SetBevelType(Bevel::Pillow);
    static_cast<CPhongBevelEffect*>(effects.GetEffect(Effect::PhongBevel))->SetMirror(LayerMirror(*MakeLayer()));
    static_cast<CColourFillEffect*>(effects.GetEffect(Effect::ColourFill))->SetGradient({.isOn = true, .angle = 1});
    EXPECT_FALSE(effects == CLayerEffects());
    EXPECT_TRUE(CLayerEffects(effects) == effects);

    CSharedFile file;
    CArchive store(&file, CArchive::store);
    store.WriteObject(&effects);
    store.Close();
    file.SeekToBegin();
    CArchive load(&file, CArchive::load);
    CLayerEffects* read = nullptr;
    load >> read;
    ASSERT_NE(read, nullptr);
    EXPECT_TRUE(*read == effects);

    // A shadow that is on at one side only fades in.
    CLayerEffects tween;
    tween.SetTween(CLayerEffects(), effects, OCInterpolater(0.25));
    EXPECT_TRUE(tween.GetEffect(Effect::OuterShadow)->IsOn());
    EXPECT_EQ(tween.GetEffect(Effect::OuterShadow)->GetPrimaryOpacity(), 48);
    tween.SetTween(CLayerEffects(), effects, OCInterpolater(1));
    EXPECT_TRUE(tween == effects);
    delete read;
}

TEST(LayerEffects, OfOlderFilmsHaveNeitherGradientNorMirror) {
    CLayerEffects shadow;
    shadow.GetEffect(Effect::OuterShadow)->SetOn(true);
    CSharedFile file;
    CArchive store(&file, CArchive::store);
    shadow.Serialize(store);
    store.Close();
    constexpr std::int32_t Older = 10;
    file.SeekToBegin();
    file.Write(&Older, sizeof Older);
    file.SeekToBegin();

    CLayerEffects read;
    static_cast<CPhongBevelEffect*>(read.GetEffect(Effect::PhongBevel))->SetMirror(LayerMirror(*MakeLayer()));
    CArchive load(&file, CArchive::load);
    read.Serialize(load);
    EXPECT_TRUE(read == shadow);
}

} // namespace
