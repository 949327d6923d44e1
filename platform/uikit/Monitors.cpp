#include "platform/uikit/Monitors.h"

#include "platform/windows/Look.h"

#include <QGuiApplication>
#include <QScreen>

namespace {

CRect ToRect(const QRect& rect) {
    return {rect.x(), rect.y(), rect.x() + rect.width(), rect.y() + rect.height()};
}

// How near a monitor is: less than 0 is the part of the rectangle that it has.
std::int64_t Distance(const CRect& monitor, const CRect& rect) {
    const CRect shared = monitor & rect;
    if (!shared.IsRectEmpty()) {
        return -std::int64_t{shared.Width()} * shared.Height();
    }
    const std::int64_t x = std::max({monitor.left - rect.right, rect.left - monitor.right, 0});
    const std::int64_t y = std::max({monitor.top - rect.bottom, rect.top - monitor.bottom, 0});
    return x * x + y * y;
}

CRect MoveInto(const CRect& room, CRect rect) {
    rect += CPoint(std::min(0, room.right - rect.right), std::min(0, room.bottom - rect.bottom));
    rect += CPoint(std::max(0, room.left - rect.left), std::max(0, room.top - rect.top));
    return rect;
}

} // namespace

std::vector<OUIMonitor> OUIEnumDisplayMonitors() {
    std::vector<OUIMonitor> monitors;
    for (const QScreen* screen : QGuiApplication::screens()) {
        monitors.push_back({CString(screen->name().toStdU16String()), ToRect(screen->geometry()),
                            ToRect(screen->availableGeometry())});
    }
    return monitors;
}

OUIMonitor OUIGetMonitor(const CRect& rect) {
    const std::vector<OUIMonitor> monitors = OUIEnumDisplayMonitors();
    const auto nearest =
        std::ranges::min_element(monitors, {}, [&](const OUIMonitor& monitor) { return Distance(monitor.rect, rect); });
    return nearest == monitors.end() ? OUIMonitor() : *nearest;
}

CRect OUIMoveIntoMonitor(const CRect& rect) {
    return MoveInto(OUIGetMonitor(rect).work, rect);
}

CRect OUIFitWindowIntoMonitor(const CRect& window) {
    CRect room = OUIGetMonitor(window).work;
    room.top += GetSystemMetrics(SM_CYCAPTION);
    return MoveInto(room, window) & room;
}

CRect OUICentreToMonitor(const CRect& rect) {
    const CRect work = OUIGetMonitor(rect).work;
    return rect + (work.CenterPoint() + -rect.CenterPoint());
}
