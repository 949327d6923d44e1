#include "platform/windows/WindowSurface.h"

#include "platform/windows/QtPump.h"
#include "platform/windows/WindowTable.h"

#include <QImage>
#include <QPaintEvent>
#include <QPainter>

#include <map>
#include <shared_mutex>

namespace {

constexpr std::uint32_t EmptyPixel = 0xFFF0F0F0; // until the window has painted itself

// Every window's pixels, for all threads. Never destroyed: windows may end after main().
struct Table {
    std::shared_mutex lock; // guards pixels
    std::map<HWND, std::shared_ptr<WindowPixels>> pixels;
    std::mutex changedLock; // guards changed; taken while a window's own lock is held, never the other way round
    std::vector<HWND> changed;
};
Table& AllPixels() {
    static auto* const table = new Table;
    return *table;
}

} // namespace

std::shared_ptr<WindowPixels> PixelsOf(HWND window) {
    Table& all = AllPixels();
    const std::shared_lock lock(all.lock);
    const auto found = all.pixels.find(window);
    return found == all.pixels.end() ? nullptr : found->second;
}

std::shared_ptr<WindowPixels> WindowPixels::Add(HWND window) {
    auto pixels = std::make_shared<WindowPixels>();
    pixels->m_window = window;
    Table& all = AllPixels();
    const std::lock_guard lock(all.lock);
    return all.pixels[window] = pixels;
}

void WindowPixels::Remove() {
    Resize({}, {});
    Table& all = AllPixels();
    const std::lock_guard lock(all.lock);
    all.pixels.erase(m_window);
}

void WindowPixels::Resize(const CSize& size, const CRect& newClient) {
    const std::lock_guard guard(lock);
    client = newClient;
    if (size == CSize(width, height)) {
        return;
    }
    const auto pixelCount = static_cast<std::size_t>(size.cx) * static_cast<std::size_t>(size.cy);
    std::vector<std::uint32_t> memory(pixelCount, EmptyPixel);
    const int sharedWidth = std::min<int>(width, size.cx);
    for (int row = 0; row < std::min<int>(height, size.cy); ++row) {
        std::copy_n(m_memory.data() + std::ptrdiff_t{row} * width, sharedWidth,
                    memory.data() + std::ptrdiff_t{row} * size.cx);
    }
    m_memory = std::move(memory);
    bits = m_memory.data();
    width = size.cx;
    height = size.cy;
    stride = width * 4;
}

void WindowPixels::Changed(const CRect& rect) {
    const bool first = m_changed.IsRectEmpty();
    m_changed |= rect;
    if (first && !m_changed.IsRectEmpty()) {
        Table& all = AllPixels();
        const std::lock_guard guard(all.changedLock);
        all.changed.push_back(m_window);
        if (all.changed.size() == 1) {
            WakeUserInterface();
        }
    }
}

CRect WindowPixels::TakeChanged() {
    const std::lock_guard guard(lock);
    return std::exchange(m_changed, CRect());
}

void ShowChangedPixels() {
    std::vector<HWND> changed;
    {
        Table& all = AllPixels();
        const std::lock_guard guard(all.changedLock);
        changed.swap(all.changed);
    }
    for (HWND handle : changed) {
        Window* const window = Window::Find(handle);
        if (window && window->pixels && window->widget) {
            const CRect rect = window->pixels->TakeChanged();
            window->widget->update(rect.left, rect.top, rect.Width(), rect.Height());
        }
    }
}

void PaintFromPixels(QWidget& widget, WindowPixels& pixels, const QRegion& part) {
    QPainter painter(&widget);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    const std::lock_guard guard(pixels.lock);
    const QImage image(reinterpret_cast<const uchar*>(pixels.bits), pixels.width, pixels.height, pixels.stride,
                       QImage::Format_RGB32);
    for (const QRect& rect : part) {
        painter.drawImage(rect, image, rect);
    }
}

WindowSurface::WindowSurface() {
    setAttribute(Qt::WA_OpaquePaintEvent);
    setAttribute(Qt::WA_NoSystemBackground);
    setAttribute(Qt::WA_InputMethodEnabled);
    setMouseTracking(true);
    setFocusPolicy(Qt::NoFocus);
}

void WindowSurface::paintEvent(QPaintEvent* event) {
    if (const Window* window = Window::Around(this)) {
        PaintFromPixels(*this, *window->pixels, event->region());
    }
}

QVariant WindowSurface::inputMethodQuery(Qt::InputMethodQuery query) const {
    return query == Qt::ImEnabled ? QVariant(true) : QWidget::inputMethodQuery(query);
}
