#pragma once

// Small pictures of one size, cut from one strip.

#include "platform/base/Rect.h"

#include <memory>

class CDC;
class Picture;

namespace OrvanUiGdi {

class ImageList {
public:
    // How an image is drawn; may be combined.
    enum Style : UINT { Normal = 0, Centred = 0x11, Grey = 0x100 };

    // `count` images side by side in the PNG picture with this number. False when there is none.
    bool Create(int count, UINT picture);
    bool IsEmpty() const { return !m_strip; }
    int GetCount() const { return m_count; }
    int GetWidth() const { return m_size.cx; }
    int GetHeight() const { return m_size.cy; }

    // At its top left corner, or centred on the point.
    void Draw(CDC& dc, int index, int x, int y, UINT style = Normal, int opacity = 255) const;

private:
    std::shared_ptr<const Picture> m_strip;
    int m_count = 0;
    CSize m_size;
};

} // namespace OrvanUiGdi
