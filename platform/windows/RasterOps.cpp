#include "platform/windows/RasterOps.h"

#include "platform/windows/DC.h"

#include <cmath>
#include <cstdlib>
#include <numbers>

namespace {

constexpr DWORD Opaque = 0xFF000000;

DWORD SwapRedAndBlue(DWORD colour) {
    return (colour & 0x00FF00) | (colour & 0xFF) << 16 | (colour >> 16 & 0xFF);
}

template<int Bytes>
struct Pixel { // 4 bytes
    static DWORD Read(const BYTE* at) {
        DWORD pixel;
        std::memcpy(&pixel, at, 4);
        return pixel;
    }
    static void Write(BYTE* at, DWORD pixel) { std::memcpy(at, &pixel, 4); }
};
template<>
struct Pixel<3> {
    static DWORD Read(const BYTE* at) {
        return Opaque | static_cast<DWORD>(at[0]) | static_cast<DWORD>(at[1]) << 8 | static_cast<DWORD>(at[2]) << 16;
    }
    static void Write(BYTE* at, DWORD pixel) {
        at[0] = static_cast<BYTE>(pixel);
        at[1] = static_cast<BYTE>(pixel >> 8);
        at[2] = static_cast<BYTE>(pixel >> 16);
    }
};
template<>
struct Pixel<1> { // only read
    static DWORD Read(const BYTE* at) { return Opaque | at[0] * 0x010101u; }
};

// Calls f with the surface's Pixel type.
template<class Function>
void WithPixels(const PixelSurface& surface, Function f) {
    if (surface.bytesPerPixel == 4) {
        f(Pixel<4>());
    } else if (surface.bytesPerPixel == 3) {
        f(Pixel<3>());
    }
}

// a * opacity + b * (255 - opacity), rounded, for all four bytes at once.
DWORD Mix(DWORD a, DWORD b, DWORD opacity) {
    const auto pair = [opacity](DWORD x, DWORD y) { // bytes 0 and 2
        const DWORD sum = x * opacity + y * (255 - opacity);
        return (sum + ((sum >> 8) & 0xFF00FF) + 0x800080) >> 8 & 0xFF00FF;
    };
    return pair(a & 0xFF00FF, b & 0xFF00FF) | pair(a >> 8 & 0xFF00FF, b >> 8 & 0xFF00FF) << 8;
}

DWORD ToGrey(DWORD pixel) {
    const DWORD grey = ((pixel & 0xFF) * 29 + (pixel >> 8 & 0xFF) * 150 + (pixel >> 16 & 0xFF) * 77) >> 8;
    return (pixel & Opaque) | grey * 0x010101;
}

} // namespace

PixelChange PixelChange::Make(COLORREF colour, int operation) {
    const int results = operation - 1; // bits 0 and 1: pen 0 on pixel 0 and 1; bits 2 and 3: pen 1
    const auto all = [results](int bit) { return results >> bit & 1 ? ~DWORD{0} : DWORD{0}; };
    const DWORD pen = SwapRedAndBlue(colour);
    const DWORD on0 = (pen & all(2)) | (~pen & all(0));
    const DWORD on1 = (pen & all(3)) | (~pen & all(1));
    PixelChange change{on0 ^ on1, on0};
    if ((change.keep & ~Opaque) == 0) { // a new colour is opaque, a changed one keeps its alpha
        return {0, change.flip | Opaque};
    }
    return {change.keep | Opaque, change.flip & ~Opaque};
}

Ink PlainInk(COLORREF colour) {
    return {{0, SwapRedAndBlue(colour) | Opaque}};
}

// --- Rectangles and lines ------------------------------------------------------------------------------------------

Canvas::Canvas(const Surface& surface, std::span<const CRect> clip) : m_surface(surface) {
    for (const CRect& rect : clip) {
        if (const CRect pixels = m_surface.ToPixels(rect) & m_pixels.Bounds(); !pixels.IsRectEmpty()) {
            m_clip.push_back(pixels);
        }
    }
}

Ink Canvas::ToPixels(Ink ink) const {
    ink.patternOrigin = m_surface.ToPixels(CRect(ink.patternOrigin, CSize())).TopLeft();
    return ink;
}

void Canvas::Fill(const CRect& rect, const Ink& ink) {
    CRect pixels = m_surface.ToPixels(rect);
    // At 150 % thin lines are two pixels thick, not one here and two there.
    if (const int line = static_cast<int>(std::lround(m_surface.scale)); line > m_surface.scale) {
        pixels.left = rect.Width() == 1 ? std::min(pixels.left, pixels.right - line) : pixels.left;
        pixels.top = rect.Height() == 1 ? std::min(pixels.top, pixels.bottom - line) : pixels.top;
    }
    for (const CRect& clip : m_clip) {
        FillPixels(pixels & clip, ToPixels(ink));
    }
}

void Canvas::FillPixels(const CRect& area, const Ink& ink) {
    if (area.IsRectEmpty()) {
        return;
    }
    m_changed |= area;
    WithPixels(m_pixels, [&]<class P>(P) {
        for (int y = area.top; y < area.bottom; ++y) {
            BYTE* at = m_pixels.At(area.left, y);
            if (m_pixels.bytesPerPixel == 4 && !ink.pattern && ink.change.IsPlain()) {
                std::fill_n(reinterpret_cast<DWORD*>(at), area.Width(), ink.change.flip);
                continue;
            }
            for (int x = area.left; x < area.right; ++x, at += m_pixels.bytesPerPixel) {
                P::Write(at, ink.At(x, y).Apply(P::Read(at)));
            }
        }
    });
}

void Canvas::Line(CPoint from, CPoint to, const Ink& ink, bool dots, const Ink* gaps) {
    const std::int64_t dx = std::int64_t{to.x} - from.x;
    const std::int64_t dy = std::int64_t{to.y} - from.y;
    if (!dots && (dx == 0 || dy == 0)) {
        const int left = dx < 0 ? to.x + 1 : from.x;
        const int top = dy < 0 ? to.y + 1 : from.y;
        const int right = dx < 0 ? from.x + 1 : to.x + (dx == 0);
        const int bottom = dy < 0 ? from.y + 1 : to.y + (dy == 0);
        if (dx || dy) {
            Fill({left, top, right, bottom}, ink);
        }
        return;
    }
    // Step i goes i pixels along the longer side, and the rounded share of them along the other. So a line that lies
    // mostly outside costs nothing there, and its pixels do not depend on the clip region.
    const bool wide = std::abs(dx) >= std::abs(dy);
    const std::int64_t count = std::max(std::abs(dx), std::abs(dy));
    const std::int64_t across = std::min(std::abs(dx), std::abs(dy));
    const int step = (wide ? dx : dy) < 0 ? -1 : 1;
    const int stepAcross = (wide ? dy : dx) < 0 ? -1 : 1;
    const int start = wide ? from.x : from.y;
    for (const CRect& clip : m_clip) {
        const CRect area = m_surface.Around(clip);
        const std::int64_t low = wide ? area.left : area.top;
        const std::int64_t high = wide ? area.right : area.bottom;
        const std::int64_t first = std::max<std::int64_t>(0, step > 0 ? low - start : start - high + 1);
        const std::int64_t end = std::min(count, step > 0 ? high - start : start - low + 1);
        for (std::int64_t i = first; i < end; ++i) {
            const auto along = static_cast<int>(start + step * i);
            const auto aside = static_cast<int>(stepAcross * ((2 * i * across + count) / (2 * count)));
            const CPoint point = wide ? CPoint(along, from.y + aside) : CPoint(from.x + aside, along);
            if (const Ink* dot = dots && i % 2 ? gaps : &ink) {
                FillPixels(m_surface.ToPixels(CRect(point, CSize(1, 1))) & clip, ToPixels(*dot));
            }
        }
    }
}

// --- Shapes --------------------------------------------------------------------------------------------------------

namespace {

struct Edge { // from top to bottom
    double top, bottom;
    double x; // at the top
    double slope;
    int direction; // 1 when the outline runs down
};

std::vector<Edge> EdgesOf(std::span<const Outline> outlines, double scale) {
    std::vector<Edge> edges;
    for (const Outline& outline : outlines) {
        for (std::size_t i = 0; i < outline.size(); ++i) {
            const RealPoint a = {outline[i].x * scale, outline[i].y * scale};
            const RealPoint& next = outline[(i + 1) % outline.size()];
            const RealPoint b = {next.x * scale, next.y * scale};
            if (a.y != b.y) {
                const RealPoint& upper = a.y < b.y ? a : b;
                const RealPoint& lower = a.y < b.y ? b : a;
                edges.push_back(
                    {upper.y, lower.y, upper.x, (lower.x - upper.x) / (lower.y - upper.y), a.y < b.y ? 1 : -1});
            }
        }
    }
    std::ranges::sort(edges, {}, &Edge::top);
    return edges;
}

// Calls span(left, right) for each stretch of the height y that lies inside.
class Scanner {
public:
    Scanner(std::vector<Edge> edges, bool winding) : m_edges(std::move(edges)), m_winding(winding) {}

    template<class Span>
    void At(double y, Span span) { // y grows from call to call
        while (m_next < m_edges.size() && m_edges[m_next].top <= y) {
            m_active.push_back(&m_edges[m_next++]);
        }
        std::erase_if(m_active, [y](const Edge* edge) { return edge->bottom <= y; });
        m_crossings.clear();
        for (const Edge* edge : m_active) {
            m_crossings.emplace_back(edge->x + (y - edge->top) * edge->slope, edge->direction);
        }
        std::ranges::sort(m_crossings);
        int depth = 0;
        double left = 0;
        for (const auto& [x, direction] : m_crossings) {
            const bool inside = depth != 0;
            depth = m_winding ? depth + direction : !depth;
            if (!inside) {
                left = x;
            } else if (depth == 0) {
                span(left, x);
            }
        }
    }

private:
    std::vector<Edge> m_edges;
    bool m_winding;
    std::size_t m_next = 0;
    std::vector<const Edge*> m_active;
    std::vector<std::pair<double, int>> m_crossings;
};

int Clamped(double value, int low, int high) {
    return static_cast<int>(std::clamp(value, static_cast<double>(low), static_cast<double>(high)));
}

} // namespace

void Canvas::Fill(std::span<const Outline> outlines, bool winding, bool smooth, const Ink& given) {
    CRect area;
    for (const CRect& clip : m_clip) {
        area |= clip;
    }
    const Ink ink = ToPixels(given);
    std::vector<Edge> edges = EdgesOf(outlines, m_surface.scale);
    if (edges.empty() || area.IsRectEmpty()) {
        return;
    }
    const int top = Clamped(std::floor(edges.front().top), area.top, area.bottom);
    const int bottom = Clamped(std::ceil(std::ranges::max(edges, {}, &Edge::bottom).bottom), top, area.bottom);
    Scanner scanner(std::move(edges), winding);
    if (!smooth) {
        for (int y = top; y < bottom; ++y) {
            scanner.At(y + 0.5, [&](double left, double right) {
                const CRect span(Clamped(std::ceil(left - 0.5), area.left, area.right), y,
                                 Clamped(std::ceil(right - 0.5), area.left, area.right), y + 1);
                for (const CRect& clip : m_clip) {
                    FillPixels(span & clip, ink);
                }
            });
        }
        return;
    }
    // Each row is cut at several heights; there the ends of a span cover their pixels exactly. `cover` holds how much
    // the cover changes from one pixel to the next, so that a long span costs no more than a short one.
    constexpr int Cuts = 8;
    std::vector<float> cover(static_cast<std::size_t>(area.Width()) + 2);
    for (int y = top; y < bottom; ++y) {
        double from = area.right;
        double to = area.left;
        for (int cut = 0; cut < Cuts; ++cut) {
            scanner.At(y + (cut + 0.5) / Cuts, [&](double left, double right) {
                left = std::clamp<double>(left, area.left, area.right);
                right = std::clamp<double>(right, area.left, area.right);
                from = std::min(from, left);
                to = std::max(to, right);
                for (const auto& [x, sign] : {std::pair(left, 1), std::pair(right, -1)}) {
                    const auto pixel = static_cast<std::size_t>(x - area.left);
                    const double part = x - std::floor(x); // of the pixel that lies before x
                    cover[pixel] += static_cast<float>(sign * (1 - part) / Cuts);
                    cover[pixel + 1] += static_cast<float>(sign * part / Cuts);
                }
            });
        }
        if (from >= to) {
            continue;
        }
        const int first = static_cast<int>(from);
        const int end = std::min<int>(static_cast<int>(to) + 1, area.right);
        float sum = 0;
        for (int x = first; x < end; ++x) {
            sum += cover[static_cast<std::size_t>(x - area.left)];
            BlendPixel(x, y, ink.change.flip, static_cast<int>(sum * 255 + 0.5f));
        }
        std::fill(cover.begin() + (first - area.left), cover.begin() + (end - area.left) + 1, 0.0f);
    }
}

void Canvas::BlendPixel(int x, int y, DWORD pixel, int opacity) {
    if (opacity <= 0 || !std::ranges::any_of(m_clip, [&](const CRect& clip) { return clip.PtInRect({x, y}); })) {
        return;
    }
    WithPixels(m_pixels, [&]<class P>(P) {
        BYTE* at = m_pixels.At(x, y);
        P::Write(at, Mix(pixel, P::Read(at), static_cast<DWORD>(std::min(opacity, 255))));
    });
    m_changed |= CRect(x, y, x + 1, y + 1);
}

std::vector<Outline> StrokeOutline(std::span<const RealPoint> points, double width) {
    const double radius = width / 2;
    std::vector<Outline> parts;
    for (std::size_t i = 1; i < points.size(); ++i) {
        const RealPoint& a = points[i - 1];
        const RealPoint& b = points[i];
        const double length = std::hypot(b.x - a.x, b.y - a.y);
        if (length > 0) {
            const double x = (b.y - a.y) / length * radius; // at a right angle to the line
            const double y = (a.x - b.x) / length * radius;
            parts.push_back({{a.x + x, a.y + y}, {a.x - x, a.y - y}, {b.x - x, b.y - y}, {b.x + x, b.y + y}});
        }
        if (i > 1) { // fills the gap where the lines meet
            parts.push_back(EllipseOutline(a.x - radius, a.y - radius, a.x + radius, a.y + radius));
        }
    }
    return parts;
}

Outline EllipseOutline(double left, double top, double right, double bottom) {
    const double radiusX = (right - left) / 2;
    const double radiusY = (bottom - top) / 2;
    // Enough corners that none is farther than a twentieth of a pixel from the curve.
    const double radius = std::max(1.0, std::max(std::abs(radiusX), std::abs(radiusY)));
    const int corners = std::min(720, static_cast<int>(std::ceil(std::numbers::pi / std::acos(1 - 0.05 / radius))));
    Outline outline;
    for (int i = 0; i < corners; ++i) {
        const double angle = -2 * std::numbers::pi * i / corners; // the direction in which StrokeOutline's parts run
        outline.push_back({left + radiusX * (1 + std::cos(angle)), top + radiusY * (1 + std::sin(angle))});
    }
    return outline;
}

void AddCurve(std::vector<RealPoint>& line, RealPoint control1, RealPoint control2, RealPoint end) {
    const RealPoint start = line.back();
    // How much the curve bends decides into how many parts it must be cut to stay within a tenth of a pixel.
    const double bend =
        std::max(std::hypot(start.x - 2 * control1.x + control2.x, start.y - 2 * control1.y + control2.y),
                 std::hypot(control1.x - 2 * control2.x + end.x, control1.y - 2 * control2.y + end.y));
    const int parts = static_cast<int>(std::clamp(std::ceil(std::sqrt(7.5 * bend)), 1.0, 10000.0));
    for (int i = 1; i <= parts; ++i) {
        const double t = static_cast<double>(i) / parts;
        const double s = 1 - t;
        const double a = s * s * s, b = 3 * s * s * t, c = 3 * s * t * t, d = t * t * t;
        line.push_back({a * start.x + b * control1.x + c * control2.x + d * end.x,
                        a * start.y + b * control1.y + c * control2.y + d * end.y});
    }
}

// --- Pixels --------------------------------------------------------------------------------------------------------

// Calls row(to, from, count, steps) for each row of each clip rectangle; pixel i comes from `from + steps[i]`.
template<class Row>
void Canvas::Stretch(const CRect& to, const PixelView& from, Row row) {
    if (!from.bits || to.IsRectEmpty() || from.width <= 0 || from.height <= 0) {
        return;
    }
    // With rounded edges a picture that fits can be a pixel off. It is not stretched for that.
    const auto sourceOf = [this](int place, int length, int pixels) {
        const bool fits = m_surface.scale != 1 && std::abs(length - pixels) <= 1;
        return fits ? std::min(place, pixels - 1) : static_cast<int>(std::int64_t{place} * pixels / length);
    };
    std::vector<int> steps;
    for (const CRect& clip : m_clip) {
        const CRect area = to & clip;
        if (area.IsRectEmpty()) {
            continue;
        }
        m_changed |= area;
        steps.resize(static_cast<std::size_t>(area.Width()));
        for (int x = area.left; x < area.right; ++x) {
            steps[static_cast<std::size_t>(x - area.left)] =
                sourceOf(x - to.left, to.Width(), from.width) * from.bytesPerPixel;
        }
        for (int y = area.top; y < area.bottom; ++y) {
            row(m_pixels.At(area.left, y), from.At(0, sourceOf(y - to.top, to.Height(), from.height)), area.Width(),
                steps.data());
        }
    }
}

namespace {

// Calls f with the Pixel types of target and source.
template<class Function>
void WithBoth(const PixelSurface& to, const PixelView& from, Function f) {
    WithPixels(to, [&](auto target) {
        if (from.bytesPerPixel == 4) {
            f(target, Pixel<4>());
        } else if (from.bytesPerPixel == 3) {
            f(target, Pixel<3>());
        } else {
            f(target, Pixel<1>());
        }
    });
}

} // namespace

void Canvas::Copy(const CRect& rect, const PixelView& from, int operation) {
    const CRect to = m_surface.ToPixels(rect);
    const bool sameSize = to.Size() == CSize(from.width, from.height);
    const bool plain = operation == R2_COPYPEN && from.bytesPerPixel == m_pixels.bytesPerPixel && sameSize;
    WithBoth(m_pixels, from, [&]<class To, class From>(To, From) {
        Stretch(to, from, [&](BYTE* target, const BYTE* source, int count, const int* steps) {
            if (plain) {
                std::memmove(target, source + steps[0], static_cast<std::size_t>(count * from.bytesPerPixel));
                return;
            }
            for (int i = 0; i < count; ++i, target += m_pixels.bytesPerPixel) {
                const DWORD pixel = From::Read(source + steps[i]);
                To::Write(target, operation == R2_COPYPEN
                                      ? pixel
                                      : PixelChange::Make(SwapRedAndBlue(pixel), operation).Apply(To::Read(target)));
            }
        });
    });
}

void Canvas::Blend(const CRect& rect, const PixelView& from, int opacity, bool grey) {
    const CRect to = m_surface.ToPixels(rect);
    const auto strength = static_cast<DWORD>(std::clamp(opacity, 0, 255));
    WithBoth(m_pixels, from, [&]<class To, class From>(To, From) {
        Stretch(to, from, [&](BYTE* target, const BYTE* source, int count, const int* steps) {
            for (int i = 0; i < count; ++i, target += m_pixels.bytesPerPixel) {
                const DWORD pixel = From::Read(source + steps[i]);
                DWORD cover = from.hasAlpha ? pixel >> 24 : 255;
                if (strength != 255) {
                    cover = (cover * strength + (cover * strength >> 8) + 128) >> 8;
                }
                if (cover == 0) {
                    continue;
                }
                const DWORD colour = (grey ? ToGrey(pixel) : pixel) | Opaque;
                To::Write(target, cover == 255 ? colour : Mix(colour, To::Read(target), cover));
            }
        });
    });
}
