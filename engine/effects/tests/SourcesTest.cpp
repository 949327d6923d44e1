#include "engine/effects/BitmapParams.h"
#include "engine/effects/ColourParams.h"
#include "engine/effects/QuickShapeParams.h"
#include "engine/effects/TimeCodeParams.h"
#include "engine/parameters/tests/Stored.h"
#include "engine/text/Animators.h"
#include "engine/text/tests/Pictures.h"
#include "engine/transitions/Transitions.h"

namespace OrvanAV::Sources {
namespace {

using Sources = WithFonts;

class Drawn {
public:
    Drawn(const CSourceParams& params, const CRect& rect) {
        const Kernel::CPtr<CParamsTarget> operation = params.CreateTarget();
        EXPECT_TRUE(params.SetIntoTarget(operation));
        EXPECT_EQ(dynamic_cast<CSourceOp&>(*operation).Render(m_frame, &m_allocator, CDIBFormat(), rect), CmdDone);
        m_origin = rect.TopLeft();
    }
    DWORD At(int x, int y) const { return GetPixel(*m_frame->GetBitmap(), x - m_origin.x, y - m_origin.y); }
    CRect Painted() const { return GetPainted(*m_frame->GetBitmap()) + m_origin; }
    CRect Covered() const { return m_frame->GetLogicalRect(); }

private:
    CBitmapAllocator m_allocator;
    Kernel::CPtr<CVideoFrame> m_frame;
    CPoint m_origin;
};

const CRect part(100, 50, 700, 500); // of a frame of 768 x 576

TEST_F(Sources, AColourCoversTheFrameAroundItsHole) {
    const Kernel::CPtr<CColourParams> colour = new CColourParams;
    colour->SetARGB(0x80FF0000);
    colour->SetCutOutRect({0.25, 0.25, 0.75, 0.75});
    const Drawn drawn(*colour, part);
    EXPECT_EQ(drawn.At(191, 144), 0x80FF0000u);
    EXPECT_EQ(drawn.At(192, 144), 0u);
    EXPECT_EQ(drawn.At(575, 431), 0u);
    EXPECT_EQ(drawn.At(575, 432), 0x80FF0000u);
    EXPECT_TRUE(*StoreAndLoad(*colour) == *colour);
    EXPECT_FALSE(*colour == CColourParams());
}

TEST_F(Sources, AGradientLiesOverTheFrameWhateverIsAskedFor) {
    OrvanGDI::CFillLinear fill;
    fill.Add({OrvanGDI::CRGBColour(RGB(0, 0, 0)), 0});
    fill.Add({OrvanGDI::CRGBColour(RGB(0, 0, 255)), 10000});
    const Kernel::CPtr<CColourParams> colour = new CColourParams;
    colour->SetFill(&fill);
    EXPECT_NEAR(Drawn(*colour, part).At(384, 60) & 0xFF, 128, 2);
    const Kernel::CPtr<CQuickShapeParams> shape = new CQuickShapeParams;
    shape->SetFill(&fill);
    EXPECT_NEAR(Drawn(*shape, part).At(96 + 144, 288) & 0xFF, 64, 2);
}

TEST_F(Sources, TheColoursOfOldFilmsAreRead) {
    CColourParams read, red;
    WriteAndRead(
        [](CArchive& archive) {
            archive << std::int32_t{11};
            CColourParams().CParams::Serialize(archive);
            archive << DWORD{0xFF0000FF};
            O2DDblRect().Serialize(archive);
        },
        [&](CArchive& archive) { read.Serialize(archive); });
    red.SetARGB(0xFFFF0000);
    EXPECT_TRUE(read == red);
}

TEST_F(Sources, AShapeIsDrawnThroughTheTransformOfItsLayer) {
    const Kernel::CPtr<CQuickShapeParams> shape = new CQuickShapeParams;
    EXPECT_EQ(shape->GetSourceRect(nullptr), CRect(96, 0, 672, 576));
    O2DLtPlanar taken;
    ASSERT_TRUE(shape->DoTransform(O2DLtScale(0.5, 0.5) + O2DLtTranslate(102, 100), taken));
    const Drawn drawn(*shape, part);
    EXPECT_EQ(drawn.Painted(), CRect(150, 100, 438, 388));
    EXPECT_EQ(drawn.Covered(), drawn.Painted());
    EXPECT_EQ(drawn.At(294, 244), 0xFFFFFFFFu);
    EXPECT_EQ(drawn.At(160, 110), 0u); // it is round
    EXPECT_TRUE(Drawn(*shape, CRect(500, 0, 600, 100)).Covered().IsRectEmpty());
}

TEST_F(Sources, TheHandlesOfAShapeMoveBetweenKeys) {
    CQuickShapeParams from, to;
    for (auto [params, value] : {std::pair(&from, 10), std::pair(&to, 20)}) {
        params->SetType(0);
        O2DQuickShapeParam handle = params->GetQuickShape()->GetParameter(0);
        handle.SetValue(value);
        params->GetQuickShape()->SetParameter(0, handle);
        params->SetType(0);
        params->SetType(-1);
    }
    const Kernel::CPtr<CQuickShapeParams> between = from.TweenParams(0.26, &to);
    EXPECT_EQ(between->GetQuickShape()->GetParameter(0).GetValue(), 13);
    EXPECT_TRUE(*StoreAndLoad(to) == to);
    EXPECT_FALSE(from == to);
}

TEST_F(Sources, ATimeCodeIsSeenInTheFrame) {
    const Kernel::CPtr<CTimeCodeParams> code = CTimeCodeParams().TweenAbsolute(CTPos(Seconds(59.9996)));
    EXPECT_EQ(code->GetText(), u"0:01:00.000");
    const CRect painted = Drawn(*code, CRect(-100, -100, 768, 576)).Painted();
    EXPECT_GT(painted.Width(), 200);
    EXPECT_GT(painted.top, 0);
    EXPECT_LT(painted.right, code->GetSourceRect(nullptr).right);
    EXPECT_EQ(Drawn(*code, CRect(100, 0, 700, 500)).Painted().right, painted.right);
    EXPECT_TRUE(*StoreAndLoad(*code) == *code);
    EXPECT_FALSE(*code == CTimeCodeParams());
}

TEST_F(Sources, WhatWasStoredOnceIsStillRead) {
    CColourParams colour;
    colour.SetARGB(0x80102030);
    CQuickShapeParams shape;
    shape.SetType(2);
    CTimeCodeParams code;
    code.SetTime(CTPos(Seconds(1.5)));
    Compositors::C3DBlindsParams transition;
    transition.SetSpins(3);
    Animators::CTextGhostParams animator;
    animator.SetSteps(7);

    CFile file(CString::FromUtf8(TEST_DATA "/first-forms.bin"), CFile::modeRead);
    CArchive archive(&file, CArchive::load);
    const Persist::CPtrMapsSession session(archive);
    for (const CParams* expected :
         std::initializer_list<const CParams*>{&colour, &shape, &code, &transition, &animator}) {
        Kernel::CPtr<CParams> read;
        archive >> read;
        EXPECT_TRUE(read && *read == *expected) << typeid(*expected).name();
    }
}

TEST_F(Sources, APictureFromMemoryIsKnownByItself) {
    const Kernel::CPtr<CBitmap> picture = MakeBitmap(200, 100), twin = MakeBitmap(200, 100);
    picture->Clear(0xFF102030, CRect(150, 60, 151, 61));
    const Kernel::CPtr<CBitmapParams> shown = new CBitmapParams, other = new CBitmapParams;
    shown->SetBitmap(picture);
    other->SetBitmap(twin);
    const Drawn drawn(*shown, part);
    EXPECT_EQ(drawn.Covered(), CRect(100, 50, 200, 100));
    EXPECT_EQ(drawn.Painted(), CRect(150, 60, 151, 61));
    EXPECT_FALSE(*shown == *other);
    EXPECT_FALSE(other->SetIntoTarget(Kernel::CPtr<CParamsTarget>(CColourParams().CreateTarget())));
    EXPECT_ANY_THROW(StoreAndLoad(*shown));
}

} // namespace
} // namespace OrvanAV::Sources
