#pragma once

// Which picture stands for a command, in menus and tool bars alike.

#include "platform/windows/Pixels.h"

#include <map>

class OUIBitmapManager {
public:
    explicit OUIBitmapManager(int width = 16, int height = 15) : m_size(width, height) {}

    void AddBitmap(UINT command, UINT picture) { m_pictures[command] = picture; } // the number of a PNG picture
    UINT GetBitmapId(UINT command) const;                                         // 0: none
    PixelView GetPicture(UINT command) const;                                     // without bits: none
    CSize GetSize() const { return m_size; }

private:
    CSize m_size;
    std::map<UINT, UINT> m_pictures;
};
