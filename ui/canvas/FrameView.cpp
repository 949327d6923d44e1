#include "ui/canvas/FrameView.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double MostZoom = 16;

int Round(double value) {
    return static_cast<int>(std::floor(value + 0.5));
}

} // namespace

// --- Size ------------------------------------------------------------------------------------------------------------
CSize FrameView::GetImageSize() const {
    return {std::max(Round(m_frame.cx * m_zoom * m_pixelAspect), 1), std::max(Round(m_frame.cy * m_zoom), 1)};
}

void FrameView::ZoomTo(double zoom, const CPoint& fixed) {
    const O2DDblPoint point = GetTransform().GetInverse().ApplyTo(O2DDblPoint(fixed.x, fixed.y));
    m_zoom = std::clamp(zoom, 1 / MostZoom, MostZoom);
    SetScroll({});
    const O2DDblPoint now = GetTransform().ApplyTo(point);
    SetScroll(m_scroll + CSize(Round(fixed.x - now.x), Round(fixed.y - now.y)));
}

double FrameView::GetNextZoom(double zoom) {
    return std::min(zoom >= 1 ? std::floor(zoom) + 1 : 1 / (std::ceil(1 / zoom) - 1), MostZoom);
}

double FrameView::GetPreviousZoom(double zoom) {
    return std::max(zoom >= 2 ? std::floor(zoom) - 1 : 1 / (std::ceil(1 / zoom) + 1), 1 / MostZoom);
}

void FrameView::Fit(int margin, bool wholeFactors) {
    const double width = std::max(Round(m_frame.cx * m_pixelAspect), 1);
    const CSize room = m_area - CSize(2 * margin, 2 * margin);
    const double zoom = std::min(room.cx / width, room.cy / std::max<double>(m_frame.cy, 1));
    m_zoom = std::clamp(zoom > 1 && wholeFactors ? std::floor(zoom) : zoom, 1 / MostZoom, MostZoom);
    SetScroll({});
}

// --- Place -----------------------------------------------------------------------------------------------------------
void FrameView::SetScroll(const CPoint& offset) {
    const CSize hidden = GetImageSize() - GetVisibleRect().Size();
    m_scroll = {std::clamp(offset.x, -hidden.cx, 0), std::clamp(offset.y, -hidden.cy, 0)};
}

CRect FrameView::GetVisibleRect() const {
    const CSize image = GetImageSize();
    const CSize size(std::min(image.cx, m_area.cx), std::min(image.cy, m_area.cy));
    return {CPoint((m_area.cx - size.cx) / 2, (m_area.cy - size.cy) / 2), size};
}

// Ends with whole pixels, or the last ones would be mixed with what lies around the picture.
O2DLtGeneral FrameView::GetTransform() const {
    const CSize image = GetImageSize();
    const CPoint corner = GetVisibleRect().TopLeft() + m_scroll;
    return O2DLtGeneral::FromTo(O2DDblRect(0, 0, m_frame.cx, m_frame.cy), O2DDblRect(CRect(corner, image)));
}
