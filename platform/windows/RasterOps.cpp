#include "platform/windows/RasterOps.h"

#include "platform/windows/DC.h"
#include "platform/windows/WindowTable.h"

#include <QPainter>
#include <cmath>
#include <cstdlib>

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

void Canvas::Fill(const QPainterPath& shape, bool smooth, const Ink& given) {
    CRect area;
    for (const CRect& clip : m_clip) {
        area |= clip;
    }
    const QTransform toPixels = QTransform::fromScale(m_surface.scale, m_surface.scale);
    area &= FromQRect(toPixels.mapRect(shape.controlPointRect()).toAlignedRect().adjusted(-1, -1, 1, 1));
    if (area.IsRectEmpty()) {
        return;
    }
    QImage mask(area.Width(), area.Height(), QImage::Format_Alpha8);
    mask.fill(0);
    QPainter painter(&mask);
    painter.setRenderHint(QPainter::Antialiasing, smooth);
    painter.setTransform(toPixels * QTransform::fromTranslate(-area.left, -area.top));
    painter.fillPath(shape, Qt::black);
    painter.end();
    const Ink ink = ToPixels(given);
    for (int y = area.top; y < area.bottom; ++y) {
        const uchar* const row = mask.constScanLine(y - area.top);
        for (int x = 0; x < area.Width(); ++x) {
            if (smooth) {
                BlendPixel(area.left + x, y, ink.change.flip, row[x]);
            } else if (row[x]) {
                const int from = x;
                while (x < area.Width() && row[x]) {
                    ++x;
                }
                for (const CRect& clip : m_clip) {
                    FillPixels(CRect(area.left + from, y, area.left + x, y + 1) & clip, ink);
                }
            }
        }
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

QPainterPath GetOutline(const QPainterPath& line, double width) {
    QPainterPathStroker stroker;
    stroker.setWidth(width);
    stroker.setCapStyle(Qt::FlatCap);
    stroker.setJoinStyle(Qt::RoundJoin);
    QPainterPath outline = stroker.createStroke(line);
    outline.setFillRule(Qt::WindingFill);
    return outline;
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
