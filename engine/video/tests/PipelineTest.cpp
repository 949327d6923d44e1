#include "engine/video/VideoPipeline.h"
#include "engine/video/tests/FakeEngine.h"
#include "platform/base/Wait.h"

#include <gtest/gtest.h>

#include <random>

using namespace OrvanAV;

namespace {

constexpr CSize FrameSize(64, 48);

CVideoStreamInfo GetFormat(InterlaceType interlacing = Interlace_None) {
    CVideoStreamInfo format;
    format.SetDIBFormat(CDIBFormat(FrameSize));
    format.GetDIBFormat().SetPixelFormat(PixelFormat::Bgr32);
    format.SetFrameRate(25);
    format.SetInterlacingType(interlacing);
    return format;
}

CVideoNode* MakeFile(const char16_t* name, int frame, const Placement& placement = {}, Field field = WholeFrame,
                     InterlaceType interlacing = Interlace_None) {
    MediaSource source;
    source.fileName = name;
    source.frame = frame;
    return new CFileSourceNode(source, {GetFormat(interlacing)}, GetFormat(interlacing), field, DeInterlace_None, 1,
                               placement);
}

CVideoPipeline::FrameSettings GetSettings(InterlaceType interlacing = Interlace_None) {
    CVideoPipeline::FrameSettings settings;
    settings.format = GetFormat(interlacing);
    settings.outputFlags = CVideoPipeline::Output_Alpha;
    settings.outputRect = CRect(CPoint(), FrameSize);
    return settings;
}

class PipelineTest : public testing::Test {
protected:
    // The frame of a tree, which is gone afterwards; null when that fails.
    Kernel::CPtr<CVideoFrame> Render(CVideoNode* root, bool optimise = true,
                                     const CVideoPipeline::FrameSettings& settings = GetSettings()) {
        const Kernel::CPtr<CVideoPipeline> pipeline(new CVideoPipeline(engine, nullptr));
        pipeline->SetNodeTree(std::unique_ptr<CVideoNode>(root), settings);
        pipeline->Build(optimise, false);
        tree.Empty();
        pipeline->GetNodeTree()->DumpTree(tree);
        CEvent woken;
        pipeline->RequestSources(woken, true);
        CmdResult result = pipeline->Pull();
        while (result == CmdNotReady) {
            engine.mine->Deliver();
            result = pipeline->Pull();
        }
        const Kernel::CPtr<CVideoFrame> frame = result == CmdDone ? pipeline->GetOutputFrame() : nullptr;
        pipeline->Stop();
        return frame;
    }

    FakeEngine engine;
    CString tree; // as it was rendered last
};

// Blue, green, red, alpha: the column, the row and the number of the frame that shows at a place.
std::vector<int> GetPixel(const CVideoFrame& frame, int x, int y) {
    const BYTE* const pixel = frame.GetBitmap()->GetBits(CPoint(x, y));
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

Placement Move(double x, double y) {
    return {O2DLtTranslate(x, y), ResampleOption::Linear, {}};
}

// How many pixels of two frames differ by more than rounding.
int CountDifferences(const CVideoFrame& a, const CVideoFrame& b, int tolerance) {
    int count = 0;
    for (int y = 0; y < FrameSize.cy; ++y) {
        for (int x = 0; x < FrameSize.cx; ++x) {
            const std::vector<int> first = GetPixel(a, x, y), second = GetPixel(b, x, y);
            bool isEqual = std::abs(first[3] - second[3]) <= tolerance;
            for (int i = 0; i < 3; ++i) { // a colour counts as much as its alpha
                isEqual = isEqual && std::abs(first[i] * first[3] - second[i] * second[3]) <= tolerance * 255;
            }
            count += !isEqual;
        }
    }
    return count;
}

} // namespace

TEST_F(PipelineTest, LayersLieOverTheBackground) {
    auto* const blend = new CBlendNode(255, LayerBlend_Normal);
    blend->AddChild(MakeFile(u"a", 1));
    blend->AddChild(MakeFile(u"b", 2, Move(10, 20)));
    const auto frame = Render(blend);
    ASSERT_TRUE(frame);
    EXPECT_EQ(GetPixel(*frame, 9, 30), (std::vector{9, 30, 1, 255}));
    EXPECT_EQ(GetPixel(*frame, 10, 20), (std::vector{0, 0, 2, 255}));
    EXPECT_EQ(engine.mine->requestCount, 2);
}

TEST_F(PipelineTest, WhatIsHiddenIsNotRead) {
    auto* const blend = new CBlendNode(255, LayerBlend_Normal);
    blend->AddChild(MakeFile(u"a", 1));
    blend->AddChild(MakeFile(u"b", 2));
    const auto frame = Render(blend);
    ASSERT_TRUE(frame);
    EXPECT_EQ(GetPixel(*frame, 5, 6), (std::vector{5, 6, 2, 255}));
    EXPECT_EQ(engine.mine->requestCount, 1);
}

// It is read once, and two commands that could draw into it get the same pixels.
TEST_F(PipelineTest, OneFrameShownTwice) {
    const auto make = [] {
        auto* const layer = new CBlendNode(255, LayerBlend_Normal);
        layer->AddChild(MakeFile(u"a", 100, Move(-17, 2)));
        layer->AddChild(
            MakeFile(u"b", 200, {{}, ResampleOption::Linear, O2DPolyDblPolygon(O2DDblRect(30, 30, 40, 40))}));
        auto* const blend = new CBlendNode(128, LayerBlend_Screen);
        blend->AddChild(MakeFile(u"a", 100, Move(-11, -7)));
        blend->AddChild(layer);
        return blend;
    };
    const auto plain = Render(make(), false);
    engine.mine->requestCount = 0;
    const auto simplified = Render(make(), true);
    ASSERT_TRUE(plain && simplified);
    EXPECT_EQ(engine.mine->requestCount, 2);
    EXPECT_EQ(CountDifferences(*plain, *simplified, 0), 0);
}

TEST_F(PipelineTest, LateAndDamagedFiles) {
    auto* const blend = new CBlendNode(255, LayerBlend_Normal);
    blend->AddChild(MakeFile(u"late", 1));
    blend->AddChild(MakeFile(u"bad", 2, Move(10, 20)));
    const auto frame = Render(blend);
    ASSERT_TRUE(frame);
    EXPECT_EQ(GetPixel(*frame, 40, 40), (std::vector{40, 40, 1, 255}));
}

namespace {

class RedInverter : public CEffectOp {
    CmdResult ExecuteBitmaps(CBitmap& output, CBitmap&, CBitmapAllocator*, const CRect& rect, const CRect&) override {
        for (int y = rect.top; y < rect.bottom; ++y) {
            for (int x = rect.left; x < rect.right; ++x) {
                output.GetBits(CPoint(x, y))[2] ^= 0xFF;
            }
        }
        return CmdDone;
    }
};
class InvertRed : public CEffectParams {
    CParams* Clone() const override { return new InvertRed(*this); }
    CParamsTarget* CreateTarget() const override { return new RedInverter; }
    bool UsesVerticalCoherence() const override { return false; }
};

// Shows a frame together with its neighbours.
class Average : public CEffectParams {
    CParams* Clone() const override { return new Average(*this); }
    CParamsTarget* CreateTarget() const override { return nullptr; }
    bool IsTemporal() const override { return true; }
    void GetRequiredFrames(std::vector<CTPos>& offsets, std::vector<double>& weights) const override {
        offsets = {-1, 0, 1};
        weights = {0.25, 0.5, 0.25};
    }
};
const Persist::Name<InvertRed> enteredInvertRed{"class InvertRed"};
const Persist::Name<Average> enteredAverage{"class Average"};

} // namespace

TEST_F(PipelineTest, EffectsFollowEachOther) {
    for (const BYTE alpha : {BYTE{255}, BYTE{128}}) {
        auto effects = std::make_unique<CEffectNode>(alpha);
        effects->AddChild(new CEffectLeaf(new Average, nullptr, 255));
        effects->AddChild(new CEffectLeaf(new InvertRed, nullptr, 255));
        auto* const blend = new CBlendNode(255, LayerBlend_Normal);
        blend->AddChild(new CNullNode);
        blend->SetEffects(std::move(effects));
        for (const int frame : {8, 10, 20}) {
            blend->AddLayer(frame == 8 ? -1 : frame == 10 ? 0 : 1, MakeFile(u"a", frame));
        }
        const auto frame = Render(blend);
        ASSERT_TRUE(frame);
        EXPECT_NEAR(GetPixel(*frame, 5, 6)[2], alpha == 255 ? 255 - 12 : (255 - 12 + 10) / 2, 2);
    }
}

TEST_F(PipelineTest, WhatEndsWithinAPixelIsNotDarkThere) {
    for (const double end : {40.0, 40.0005, 40.3, 40.7}) {
        auto effects = std::make_unique<CEffectNode>(255);
        effects->AddChild(new CEffectLeaf(new InvertRed, nullptr, 255));
        auto* const blend = new CBlendNode(255, LayerBlend_Normal);
        blend->AddChild(new CNullNode);
        blend->SetEffects(std::move(effects));
        const Placement placement{
            O2DLtScale(2.5, 2.5) + O2DLtTranslate(end - 2.5 * FrameSize.cx, 0), ResampleOption::Linear, {}};
        blend->AddLayer(0, MakeFile(u"a", 10, placement));
        const auto frame = Render(blend);
        ASSERT_TRUE(frame);
        EXPECT_EQ(GetPixel(*frame, 39, 20)[2], 255 - 10) << end;
        EXPECT_NEAR(GetPixel(*frame, 40, 20)[3], 255 * (end - 40), 2) << end;
    }
}

TEST_F(PipelineTest, AClipBeginsAsBrightAsItIs) {
    auto effects = std::make_unique<CEffectNode>(255);
    effects->AddChild(new CEffectLeaf(new Average, nullptr, 255));
    auto* const blend = new CBlendNode(255, LayerBlend_Normal);
    blend->AddChild(new CNullNode);
    blend->SetEffects(std::move(effects));
    blend->AddLayer(-1, new CNullNode); // its track is still empty
    blend->AddLayer(0, MakeFile(u"a", 100));
    blend->AddLayer(1, MakeFile(u"a", 100));
    const auto frame = Render(blend);
    ASSERT_TRUE(frame);
    EXPECT_EQ(GetPixel(*frame, 5, 6), (std::vector{5, 6, 100, 255}));
}

// The two fields of an interlaced film show two instants of a file that has both.
TEST_F(PipelineTest, FieldsOfOneFileBecomeItsFrame) {
    const auto make = [&](Field field) {
        auto* const blend = new CBlendNode(255, LayerBlend_Normal);
        blend->AddChild(new CNullNode);
        blend->AddChild(MakeFile(u"a", 3, Move(4, 8), field, Interlace_TopFirst));
        return InsertAbove(blend, new CKillNode(OtherField(field)));
    };
    auto* const weave = new CWeaveNode(Interlace_TopFirst);
    weave->AddChild(make(UpperField));
    weave->AddChild(make(LowerField));
    const auto frame = Render(weave, true, GetSettings(Interlace_TopFirst));
    ASSERT_TRUE(frame);
    EXPECT_EQ(tree.Find(u"Weave"), -1) << tree.ToUtf8();
    EXPECT_EQ(GetPixel(*frame, 10, 21), (std::vector{6, 13, 3, 255}));
    EXPECT_EQ(GetPixel(*frame, 10, 22), (std::vector{6, 14, 3, 255}));
}

namespace {

// Trees as films make them, with everything that can be simplified.
class RandomTree {
public:
    RandomTree(unsigned seed, bool wholePixels) : m_random(seed), m_wholePixels(wholePixels) {}

    CVideoNode* Make(int depth, Field field) {
        m_lineStep = field == WholeFrame ? 1 : 2; // by odd ones, each instant would move to the other field's lines
        const int kind = depth == 0 ? 0 : Pick(6);
        if (kind <= 1) {
            return MakeFile(Pick(2) == 0 ? u"a" : u"b", Pick(200), MakePlacement(), field,
                            field == WholeFrame ? Interlace_None : Interlace_TopFirst);
        }
        if (kind == 2) {
            return InsertAbove(Make(depth - 1, field), new CTransformNode(MakePlacement()));
        }
        constexpr OrvanAV::LayerBlend Modes[] = {LayerBlend_Normal,     LayerBlend_Normal,       LayerBlend_Normal,
                                                 LayerBlend_CrossFade,  LayerBlend_Mask,         LayerBlend_Unmask,
                                                 LayerBlend_Multiply,   LayerBlend_Screen,       LayerBlend_Normal,
                                                 LayerBlend_Difference, LayerBlend_LuminanceMask};
        constexpr BYTE Opacities[] = {255, 255, 255, 128, 0};
        auto* const blend = new CBlendNode(Opacities[Pick(5)], Modes[Pick(11)]);
        const Placement placement = MakePlacement();
        blend->SetTransform(placement.transform);
        blend->SetQuality(placement.quality);
        blend->SetClip(placement.clip);
        blend->AddChild(Pick(3) == 0 ? new CNullNode : Make(depth - 1, field));
        blend->AddChild(Make(depth - 1, field));
        return blend;
    }

private:
    int Pick(int count) { return static_cast<int>(m_random() % static_cast<unsigned>(count)); }
    Placement MakePlacement() {
        Placement placement{{}, ResampleOption::Linear, {}};
        if (Pick(2) == 0) {
            placement.transform = O2DLtTranslate(Pick(40) - 20, (Pick(20) - 10) * m_lineStep);
        }
        if (!m_wholePixels && Pick(2) == 0) {
            placement.transform += O2DLtScale(0.5 + Pick(4) * 0.5, 0.5 + Pick(4) * 0.5);
        }
        if (Pick(4) == 0) {
            const int left = Pick(40), top = Pick(30);
            placement.clip = O2DPolyDblPolygon(O2DDblRect(left, top, left + 10 + Pick(40), top + 10 + Pick(30)));
        }
        return placement;
    }

    std::mt19937 m_random;
    const bool m_wholePixels;
    int m_lineStep = 1;
};

} // namespace

TEST_F(PipelineTest, SimplerTreesShowTheSame) {
    for (unsigned seed = 0; seed < 400; ++seed) {
        const auto make = [=]() -> CVideoNode* {
            if (seed % 4 != 3) {
                return RandomTree(seed, true).Make(3, WholeFrame);
            }
            auto* const weave = new CWeaveNode(Interlace_TopFirst);
            for (const Field field : {UpperField, LowerField}) {
                weave->AddChild(InsertAbove(RandomTree(seed, true).Make(2, field), new CKillNode(OtherField(field))));
            }
            return weave;
        };
        const auto plain = Render(make(), false);
        const CString before = tree;
        const auto simplified = Render(make(), true);
        ASSERT_TRUE(plain && simplified) << seed;
        ASSERT_EQ(CountDifferences(*plain, *simplified, 3), 0) << seed << "\n" << before.ToUtf8() << tree.ToUtf8();
    }
}

// Two fields that do not become one frame cannot be scaled one by one.
TEST_F(PipelineTest, FieldsAreScaledTogether) {
    auto* const weave = new CWeaveNode(Interlace_TopFirst);
    weave->AddChild(InsertAbove(MakeFile(u"a", 3, {}, UpperField, Interlace_TopFirst), new CKillNode(LowerField)));
    weave->AddChild(InsertAbove(MakeFile(u"b", 3, {}, LowerField, Interlace_TopFirst), new CKillNode(UpperField)));
    CVideoPipeline::FrameSettings settings = GetSettings(Interlace_TopFirst);
    settings.outputTransform = O2DLtScale(0.75, 0.75);
    EXPECT_TRUE(Render(weave, true, settings));
}

// Resampled once instead of twice: the edges may differ.
TEST_F(PipelineTest, SimplerTreesShowNearlyTheSameWhenScaled) {
    for (unsigned seed = 0; seed < 200; ++seed) {
        const auto plain = Render(RandomTree(seed, false).Make(3, WholeFrame), false);
        const CString before = tree;
        const auto simplified = Render(RandomTree(seed, false).Make(3, WholeFrame), true);
        ASSERT_TRUE(plain && simplified) << seed;
        ASSERT_LT(CountDifferences(*plain, *simplified, 8), 400) << seed << "\n" << before.ToUtf8() << tree.ToUtf8();
    }
}
