#include "app/timeline/HeaderButton.h"

#include "platform/uikit/BoxWnd.h"
#include "platform/uikit/ImageList.h"

namespace TimelineUI {

using OrvanUiGdi::ImageList;

bool ButtonLayout::Create(Box* parent, UINT textId, UINT id, const ImageList& images, int image) {
    return Layout::Create(parent) && m_button.Create(textId, id, images, image, GetWnd());
}

void ButtonLayout::SetRect(const CRect& rect) {
    Layout::SetRect(rect);
    m_button.SetRect(GetLocalRect());
}

void ButtonLayout::OnLButtonDown(UINT keys, CPoint point) {
    SetCapture();
    m_button.OnLButtonDown(keys, point);
}
void ButtonLayout::OnLButtonUp(UINT keys, CPoint point) {
    ReleaseCapture();
    m_button.OnLButtonUp(keys, point);
}

HCURSOR ButtonLayout::GetCursorAndHint(CPoint, CString& hint) {
    hint = m_button.GetStatusHint();
    return nullptr;
}

void ImageLayout::SetImage(int image) {
    if (std::exchange(m_image, image) != image) {
        Invalidate();
    }
}

void ImageLayout::OnDraw(CDC& dc) {
    if (m_image >= 0) {
        m_images.Draw(dc, m_image, GetRect().Width() / 2, GetRect().Height() / 2, ImageList::Centred);
    }
}

} // namespace TimelineUI
