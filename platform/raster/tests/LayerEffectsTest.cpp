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

TEST(LayerEffects, AreValues) {
    CLayerEffects effects;
    auto& shadow = static_cast<CShadowEffect&>(*effects.GetEffect(Effect::OuterShadow));
    shadow.SetOn(true);
    shadow.SetDistance(20);
    static_cast<CBevelEmbossEffect*>(effects.GetEffect(Effect::BevelEmboss))->SetBevelType(Bevel::Pillow);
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

} // namespace
