#pragma once

// Lets code change the pixels of a rectangle directly: in a copy, which is drawn back by the destructor.

#include "platform/windows/DC.h"

class CBlendDC : public CDC {
public:
    CBlendDC(CDC& target, const CRect& rect);
    ~CBlendDC() override;

    const PixelSurface& GetPixels() const { return m_bitmap.GetPixels(); } // blue, green, red; 0, 0 is the corner

private:
    CDC& m_target;
    const CRect m_rect;
    CBitmap m_bitmap;
};
