#include "engine/effects/EffectCache.h"

#include <gtest/gtest.h>

namespace OrvanAV {
namespace {

class Invert : public CEffectOp {
    CmdResult ExecuteBitmaps(CBitmap& output, CBitmap&, CBitmapAllocator*, const CRect& rect, const CRect&) override {
        for (int y = rect.top; y < rect.bottom; ++y) {
            for (int x = rect.left; x < rect.right; ++x) {
                output.GetBits(CPoint(x, y))[0] ^= 0xFF;
            }
        }
        return CmdDone;
    }
};

// Makes less than it was asked for.
class Half : public CEffectOp {
public:
    bool IsInPlace() const override { return false; }

private:
    CmdResult ExecuteOutOfPlace(OUTOFPLACESTRUCT& work) override {
        work.requestedRect.right = work.requestedRect.CenterPoint().x;
        return CmdDone;
    }
};

class StateParams : public CEffectParams {
public:
    explicit StateParams(bool hasState) : m_hasState(hasState) {}
    StateParams* Clone() const override { return new StateParams(*this); }
    CParamsTarget* CreateTarget() const override { return new Invert; }
    bool HasState() const override { return m_hasState; }

private:
    bool m_hasState;
};

Kernel::CPtr<CVideoFrame> MakeFrame(PixelFormat format = PixelFormat::Bgr24) { // 10 x 10 at (100, 50)
    const Kernel::CPtr<CVideoFrame> frame = new CVideoFrame;
    const Kernel::CPtr<CBitmap> bitmap = new CBitmap;
    bitmap->CreateEx(12, 12, format, true, true);
    frame->SetBitmap(bitmap);
    frame->SetValidRect({1, 1, 11, 11});
    frame->SetLogicalRect({100, 50, 110, 60});
    return frame;
}

TEST(Effect, WorksInPlaceOnlyWhenNobodyElseSeesTheFrame) {
    Invert invert;
    const auto frame = MakeFrame();
    Kernel::CPtr<CVideoFrame> output;
    EXPECT_EQ(invert.Apply(output, *frame, nullptr, {102, 52, 104, 54}), CmdDone);
    EXPECT_EQ(output->GetBitmap(), frame->GetBitmap());
    EXPECT_EQ(output->GetValidRect(), CRect(3, 3, 5, 5));
    EXPECT_EQ(*frame->GetBitmap()->GetBits(CPoint(3, 3)), 0xFF);
    EXPECT_EQ(*frame->GetBitmap()->GetBits(CPoint(2, 3)), 0);

    const CContextPtr<CVideoFrame> one(frame.Get()), two(frame.Get());
    EXPECT_EQ(invert.Apply(output, *frame, nullptr, {102, 52, 104, 54}), CmdDone);
    EXPECT_NE(output->GetBitmap(), frame->GetBitmap());
    EXPECT_EQ(*frame->GetBitmap()->GetBits(CPoint(3, 3)), 0xFF);
    EXPECT_EQ(*output->GetBitmap()->GetBits(output->GetValidRect().TopLeft()), 0);
}

TEST(Effect, NothingLiesBesideThePicture) {
    Invert invert;
    Kernel::CPtr<CVideoFrame> output;
    EXPECT_EQ(invert.Apply(output, *MakeFrame(), nullptr, {95, 45, 120, 70}), CmdDone);
    EXPECT_EQ(output->GetLogicalRect(), CRect(95, 45, 120, 70));
    EXPECT_EQ(output->GetBitmap()->GetPixelFormat(), PixelFormat::Bgra32); // black would be a picture
    EXPECT_EQ(output->GetBitmap()->GetBits(CPoint(2, 2))[3], 0);
    EXPECT_EQ(output->GetBitmap()->GetBits(CPoint(6, 6))[3], 255);
}

TEST(Effect, TheFrameHoldsWhatTheEffectHasMade) {
    Half half;
    Kernel::CPtr<CVideoFrame> output;
    EXPECT_EQ(half.Apply(output, *MakeFrame(), nullptr, {100, 50, 110, 60}), CmdDone);
    EXPECT_EQ(output->GetLogicalRect(), CRect(100, 50, 105, 60));
    EXPECT_EQ(output->GetValidRect(), CRect(0, 0, 5, 10));
}

TEST(Effect, OnlyEffectsWithAStateKeepTheirOperation) {
    CEffectCache cache;
    EXPECT_FALSE(cache.GetOp(StateParams(false), 1));
    EXPECT_FALSE(cache.Find(1));
    const Kernel::CPtr<CEffectOp> first = cache.GetOp(StateParams(true), 1);
    EXPECT_EQ(cache.GetOp(StateParams(true), 1).Get(), first.Get());
    EXPECT_NE(cache.GetOp(StateParams(true), 2).Get(), first.Get());
}

} // namespace
} // namespace OrvanAV
