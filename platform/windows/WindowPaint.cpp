// What of a window has to be painted, and when it is.

#include "platform/windows/WindowSurface.h"
#include "platform/windows/WindowTable.h"

#include <QImage>
#include <QPaintEvent>
#include <QPainter>

#include <algorithm>

namespace {

constexpr std::chrono::milliseconds RefusedPainterPause{2};

std::vector<Window*> dirtyWindows; // with something to paint, the longest waiting first

} // namespace

void Window::NeedsPaint() {
    if (!std::exchange(m_waitsForPaint, true)) {
        dirtyWindows.push_back(this);
    }
}

void Window::NeedsNoPaint() {
    std::erase(dirtyWindows, this);
}

void Window::Invalidate(const QRegion& part, bool eraseToo) {
    if (IsControl()) {
        widget->update();
        return;
    }
    if (!pixels || !IsVisible()) {
        return; // all of it is painted when it is shown
    }
    NeedsPaint();
    update += part & ToQRect(ClientRect());
    erase |= eraseToo;
}

void Window::InvalidateFrame() {
    if (pixels && !IsControl() && client.Size() != rect.Size() && IsVisible()) {
        paintFrame = true;
        NeedsPaint();
    }
}

void Window::InvalidateAll() {
    Invalidate(ToQRect(ClientRect()), true);
    InvalidateFrame();
    for (Window* child : children) {
        if (child->style & WS_VISIBLE) {
            child->InvalidateAll();
        }
    }
}

LRESULT Window::PaintByMessage() {
    if (std::exchange(paintFrame, false)) {
        const HWND self = handle;
        SendMessage(self, WM_NCPAINT, 1);
        if (!Find(self) || update.isEmpty()) {
            return 0;
        }
    }
    paintAgain = std::chrono::steady_clock::now() + RefusedPainterPause; // unless BeginWindowPaint is called
    return Call(WM_PAINT, 0, 0);
}

bool Window::PaintControl(QPaintEvent* event) {
    if (!IsControl() || !m_object || !m_object->FindMessage(WM_PAINT)) {
        return false;
    }
    if (!pixels) {
        pixels = WindowPixels::Add(handle);
    }
    pixels->Resize(rect.Size(), client, widget->devicePixelRatioF());
    update = event->region();
    erase = true;
    const HWND self = handle;
    m_paintEvent = event;
    SendMessage(self, WM_PAINT);
    if (Find(self)) {
        m_paintEvent = nullptr;
        pixels->TakeChanged(); // it is shown right now
        PaintFromPixels(*widget, *pixels, event->region());
    }
    return true;
}

void Window::PaintByQt() {
    if (!m_paintEvent) {
        return;
    }
    static_cast<QObject*>(widget)->event(m_paintEvent); // into the picture of the whole top-level window
    const QImage* const shown = GetShownPicture(*widget);
    if (!shown) {
        return;
    }
    const std::lock_guard guard(pixels->lock);
    const PixelSurface& to = pixels->surface.pixels;
    QImage image(to.bits, to.width, to.height, to.stride, QImage::Format_RGB32);
    QPainter painter(&image);
    const double scale = pixels->surface.scale;
    const QPoint place = (QPointF(widget->mapTo(widget->window(), QPoint())) * scale).toPoint();
    for (const QRect& part : m_paintEvent->region()) {
        const QRect touched = ToPixels(part, scale);
        painter.drawImage(touched, *shown, touched.translated(place));
    }
}

void Window::PaintNow() {
    if (!update.isEmpty() && IsVisible()) {
        SendMessage(handle, WM_PAINT);
    }
    for (const std::vector<Window*> windows = children; Window * child : windows) {
        if (std::ranges::count(children, child)) {
            child->PaintNow();
        }
    }
}

Window* NextWindowToPaint() {
    std::erase_if(dirtyWindows, [](Window* window) {
        window->m_waitsForPaint = !window->update.isEmpty() || window->paintFrame;
        return !window->m_waitsForPaint;
    });
    const auto now = std::chrono::steady_clock::now();
    const auto next =
        std::ranges::find_if(dirtyWindows, [=](const Window* window) { return window->paintAgain <= now; });
    return next == dirtyWindows.end() ? nullptr : *next;
}

bool AnyWindowToPaint() {
    return !dirtyWindows.empty();
}

std::vector<CRect> UpdateRectsOf(HWND handle) {
    std::vector<CRect> rects;
    if (const Window* window = Window::Find(handle)) {
        std::ranges::transform(window->update, std::back_inserter(rects), FromQRect);
    }
    return rects;
}

std::vector<CRect> BeginWindowPaint(HWND handle, bool& erase) {
    std::vector<CRect> rects = UpdateRectsOf(handle);
    if (Window* window = Window::Find(handle)) {
        window->update = QRegion();
        window->paintAgain = {};
        erase = std::exchange(window->erase, false);
    }
    return rects;
}
