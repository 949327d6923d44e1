#include "app/capture/CaptureView.h"

#include "platform/windows/DC.h"

#include <algorithm>
#include <cmath>
#include <utility>

BEGIN_MESSAGE_MAP(CCaptureView, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
END_MESSAGE_MAP()

bool CCaptureView::Create(CWnd* parent, UINT id) {
    return CWnd::Create(AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW), u"", WS_CHILD | WS_VISIBLE, {}, parent, id);
}

void CCaptureView::Show(std::shared_ptr<const DecodedPicture> picture, double pixelAspect) {
    m_pixelAspect = pixelAspect;
    if (std::exchange(m_picture, picture) != picture) {
        Invalidate(false);
    }
}

CRect CCaptureView::GetPicturePlace() const {
    CRect all;
    GetClientRect(&all);
    const CSize size = m_picture->GetSize();
    const double width = size.cx * m_pixelAspect;
    const double scale = std::min(all.Width() / width, static_cast<double>(all.Height()) / size.cy);
    const CSize shown(static_cast<int>(std::lround(width * scale)), static_cast<int>(std::lround(size.cy * scale)));
    return {all.CenterPoint() - CSize(shown.cx / 2, shown.cy / 2), shown};
}

void CCaptureView::OnPaint() {
    CPaintDC dc(this);
    CRect all;
    GetClientRect(&all);
    CRect place;
    if (m_picture) {
        place = GetPicturePlace();
        const CSize size(static_cast<int>(std::lround(place.Width() * dc.GetScale())),
                         static_cast<int>(std::lround(place.Height() * dc.GetScale())));
        const std::ptrdiff_t rowBytes = size.cx * 4;
        m_pixels.resize(static_cast<std::size_t>(rowBytes * size.cy));
        if (m_picture->Write(m_pixels.data(), rowBytes, 4, size)) {
            dc.DrawPixels({.bits = m_pixels.data(), .width = size.cx, .height = size.cy, .stride = rowBytes}, place);
            dc.ExcludeClipRect(place);
        }
    }
    dc.FillSolidRect(&all, RGB(0, 0, 0));
}

CRect TakePlace(const CWnd& dialog, UINT id) {
    CWnd* const holder = dialog.GetDlgItem(static_cast<int>(id));
    CRect place;
    holder->GetWindowRect(&place);
    dialog.ScreenToClient(&place);
    holder->DestroyWindow();
    return place;
}
