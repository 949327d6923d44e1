#include "platform/windows/Arrow.h"

#include "platform/windows/DC.h"
#include "platform/windows/Picture.h"

// Pictures are sharp on every screen.
void DrawArrow(CDC& dc, CPoint middle, ArrowTo direction, bool enabled) {
    static const Picture pictures[] = {
        Picture::FromFile("platform/windows/arrow-top.png"), Picture::FromFile("platform/windows/arrow-bottom.png"),
        Picture::FromFile("platform/windows/arrow-left.png"), Picture::FromFile("platform/windows/arrow-right.png")};
    const Picture& arrow = pictures[static_cast<int>(direction)];
    const CPoint corner(middle.x - arrow.Width() / 2, middle.y - arrow.Height() / 2);
    dc.DrawPixels(arrow.GetPixels(), CRect(corner, CSize(arrow.Width(), arrow.Height())), enabled ? 255 : 110);
}
