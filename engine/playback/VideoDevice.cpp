#include "engine/playback/VideoDevice.h"

#include "platform/raster/Deformer.h"
#include "platform/windows/DC.h"
#include "platform/windows/WindowPixels.h"
#include "platform/windows/Wnd.h"

namespace OrvanAV {

namespace {

// A window that may belong to another thread, only to be drawn into.
class DrawnWindow : public CWnd {
public:
    explicit DrawnWindow(HWND window) { m_hWnd = window; }
    ~DrawnWindow() override { m_hWnd = nullptr; }
};

// A picture that grows by a whole factor shows its pixels. Otherwise some rows would be doubled and others not, so it
// is smoothed. False when there is no call for that.
bool PaintSmoothed(const CVideoFrame& frame, CDC& dc, const CRect& place) {
    const CBitmap* const picture = frame.GetBitmap();
    const CRect part = frame.GetValidRect();
    CRect seen;
    dc.GetClipBox(&seen);
    seen &= place;
    if (!picture || picture->HasAlphaChannel() || part.IsRectEmpty() || seen.IsRectEmpty()) {
        return false;
    }
    const double scale = dc.GetScale();
    const double factor = scale * place.Height() / part.Height();
    const CSize size(RoundToInt(seen.Width() * scale), RoundToInt(seen.Height() * scale));
    CBitmap smooth(picture->GetAlloc());
    if (factor < 1 || IsWhole(factor, 0.02) || !smooth.CreateEx(size.cx, size.cy, PixelFormat::Bgr32, false, true)) {
        return false;
    }
    CDeformer deformer;
    deformer.PushTransform(O2DLtGeneral::FromTo(part, place - seen.TopLeft()) + O2DLtScale(scale, scale));
    deformer.Apply(smooth, *picture, part);
    std::as_const(smooth).PaintToDevice(dc, seen, CRect(CPoint(), size));
    return true;
}

} // namespace

void CVideoWindowDevice::Render(CVideoFrame* frame) {
    HWND window;
    {
        const std::lock_guard lock(m_lock);
        const bool isNew = m_frame != frame;
        m_frame = frame;
        window = isNew ? m_window : nullptr;
        m_renderedFrames += window != nullptr;
    }
    CRect painted;
    if (window && window == m_paintsItself) {
        PostMessage(window, NewFrame);
    } else if (window) {
        const CSingleLock drawing(&m_drawLock, true);
        const DrawnWindow drawn(window);
        CClientDC dc(&drawn);
        painted = Paint(dc);
    }
    if (CVideoRenderCallback* const callback = m_callback) {
        callback->OnFramePainted(painted);
        callback->OnFrameRendered(frame);
    }
}

CRect CVideoWindowDevice::Paint(CDC& dc) const {
    CContextPtr<CVideoFrame> frame;
    O2DLtGeneral view;
    Borders borders;
    CSize size;
    {
        const std::lock_guard lock(m_lock);
        frame = m_frame;
        view = m_view;
        borders = m_borders;
        size = m_frameSize;
    }
    if (!frame) {
        return {};
    }
    const CRect place = view.ApplyTo(frame->GetHighResRect());
    const CRect painted = PaintSmoothed(*frame, dc, place) ? place : frame->PaintToDevice(dc, place, true);
    if (!borders.rect.IsRectEmpty()) {
        borders.Paint(dc, view.ApplyTo(CRect({}, size)));
    }
    return painted;
}

void CVideoWindowDevice::Borders::Paint(CDC& dc, const CRect& film) const {
    const CRect inner = rect.GetMappedRect(film);
    const PixelView pixel{.bits = reinterpret_cast<const BYTE*>(&colour), .width = 1, .height = 1, .hasAlpha = true};
    for (const CRect& side :
         {CRect(film.left, film.top, film.right, inner.top), CRect(film.left, inner.top, inner.left, inner.bottom),
          CRect(inner.right, inner.top, film.right, inner.bottom),
          CRect(film.left, inner.bottom, film.right, film.bottom)}) {
        dc.DrawPixels(pixel, side);
    }
}

void CVideoWindowDevice::Flush() {
    const std::lock_guard lock(m_lock);
    m_frame = {};
    m_renderedFrames = 0;
}

Kernel::CPtr<CVideoFrame> CVideoWindowDevice::GetCurrentFrame() const {
    const std::lock_guard lock(m_lock);
    return m_frame.Get();
}

int CVideoWindowDevice::GetRenderedFrames() const {
    const std::lock_guard lock(m_lock);
    return m_renderedFrames;
}

void CVideoWindowDevice::SetBorders(const O2DDblRect& rect, DWORD colour) {
    const std::lock_guard lock(m_lock);
    m_borders = {rect, colour};
}

void CVideoWindowDevice::GetBorders(O2DDblRect& rect, DWORD& colour) const {
    const std::lock_guard lock(m_lock);
    rect = m_borders.rect;
    colour = m_borders.colour;
}

void CVideoWindowDevice::SetFrameSize(const CSize& size) {
    const std::lock_guard lock(m_lock);
    m_frameSize = size;
}

// --- The side of the window ------------------------------------------------------------------------------------------
void CVideoWindowDevice::SetDisplayWindow(HWND window) {
    const std::lock_guard lock(m_lock);
    m_window = window;
}

HWND CVideoWindowDevice::GetDisplayWindow() const {
    const std::lock_guard lock(m_lock);
    return m_window;
}

void CVideoWindowDevice::RepaintFrame(HWND window, CDC* dc) {
    if (dc && window && window == GetDisplayWindow()) {
        Paint(*dc);
    }
}

CRect CVideoWindowDevice::GetDrawRect() const {
    const std::lock_guard lock(m_lock);
    return m_frame ? m_view.ApplyTo(m_frame->GetHighResRect()) : CRect();
}

void CVideoWindowDevice::SetViewTransform(const O2DLtGeneral& view, bool repaint) {
    HWND window;
    CRect film;
    {
        const std::lock_guard lock(m_lock);
        m_view = view;
        window = m_window;
        film = {{}, m_frameSize};
    }
    CRect client;
    DrawnWindow(window).GetClientRect(&client);
    O2DLtGeneral toPixels = view;
    if (const double scale = GetWindowScale(window); scale != 1 && !film.IsRectEmpty()) {
        // Frames are made for the screen's pixels, where their edges will lie.
        const O2DLtScale finer(scale, scale);
        client = finer.ApplyTo(client);
        toPixels = O2DLtGeneral::FromTo(O2DDblRect(film), O2DDblRect(finer.ApplyTo(view.ApplyTo(film))));
    }
    if (CVideoRenderCallback* const callback = m_callback) {
        callback->OnViewChanged(client, toPixels, repaint);
    }
}

O2DLtGeneral CVideoWindowDevice::GetViewTransform() const {
    const std::lock_guard lock(m_lock);
    return m_view;
}

} // namespace OrvanAV
