#include "engine/foundation/MediaFrame.h"
#include "platform/windows/DC.h"

#include <gtest/gtest.h>

namespace {

TEST(FramePainting, SquaresShowWhereItIsTransparent) {
    const Kernel::CPtr<OrvanAV::CBitmap> picture = new OrvanAV::CBitmap;
    picture->Create(2, 1, 32);
    picture->Clear(0xFF0000FF, {1, 0, 2, 1});
    OrvanAV::CVideoFrame frame;
    frame.SetBitmap(picture);
    frame.SetValidRect({0, 0, 2, 1});

    CBitmap screen;
    screen.CreateCompatibleBitmap(nullptr, 40, 40);
    CDC dc;
    dc.SelectObject(&screen);
    frame.PaintToDevice(dc, CRect(-20, -4, 40, 60), true); // most of the transparent half lies outside
    EXPECT_EQ(dc.GetPixel(0, 0), RGB(0, 0, 0));
    EXPECT_EQ(dc.GetPixel(4, 0), RGB(64, 64, 64));
    EXPECT_EQ(dc.GetPixel(4, 4), RGB(0, 0, 0));
    EXPECT_EQ(dc.GetPixel(10, 0), RGB(0, 0, 255));
}

} // namespace
