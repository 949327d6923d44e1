#include "platform/uikit/ImageList.h"

#include "platform/windows/DC.h"
#include "platform/windows/Picture.h"

namespace OrvanUiGdi {

bool ImageList::Create(int count, UINT picture) {
    m_strip = LoadPicture(Resources::Picture::Png, picture);
    m_count = count;
    m_size = {m_strip->Width() / count, m_strip->Height()};
    return !m_strip->IsEmpty();
}

void ImageList::Draw(CDC& dc, int index, int x, int y, UINT style, int opacity) const {
    if (!m_strip || index < 0 || index >= m_count) {
        return;
    }
    if (style & Centred) {
        x -= m_size.cx / 2;
        y -= m_size.cy / 2;
    }
    const PixelView image = m_strip->GetPixels().Part(CRect(CPoint(index * m_size.cx, 0), m_size));
    dc.DrawPixels(image, CRect(CPoint(x, y), m_size), opacity, (style & Grey) != 0);
}

} // namespace OrvanUiGdi
