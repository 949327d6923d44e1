#pragma once

// Draws without flicker: into memory, in the target's coordinates, and all at once into the target when it ends. What
// is there at first is undefined.

#include "platform/windows/DC.h"

class OUIMemoryDC : public CDC {
public:
    OUIMemoryDC(CDC& target, const CRect& rect);
    ~OUIMemoryDC() override;

private:
    CDC& m_target;
    CRect m_rect;
    std::unique_ptr<CBitmap> m_bitmap;
};
