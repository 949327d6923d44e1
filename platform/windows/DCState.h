#pragma once

// The inside of a device context. Only for the .cpp files that draw.

#include "platform/windows/DC.h"
#include "platform/windows/RasterOps.h"
#include "platform/windows/WindowPixels.h"

#include <optional>

struct CDC::State {
    // What it draws into: a window, or the selected bitmap, or nothing.
    std::shared_ptr<WindowPixels> window;
    bool clientOnly = false;
    bool screen = false; // can only be read
    const CBitmap* bitmap = nullptr;

    const CPen* pen = static_cast<CPen*>(GetStockObject(BLACK_PEN));
    const CBrush* brush = static_cast<CBrush*>(GetStockObject(WHITE_BRUSH));
    const CFont* font = static_cast<CFont*>(GetStockObject(SYSTEM_FONT));
    COLORREF textColour = RGB(0, 0, 0);
    COLORREF backColour = RGB(255, 255, 255);
    int backMode = OPAQUE;
    int rop = R2_COPYPEN;
    int stretchMode = COLORONCOLOR;
    CPoint brushOrigin;
    CPoint origin;
    CPoint position; // where the next line begins

    std::optional<CRgn> toPaint; // while painting: what must be painted
    std::optional<CRgn> clip;

    // Calls draw(Canvas&) with what it draws into, and has the result shown. Nothing happens without pixels.
    template<class Draw>
    void Paint(Draw draw) const {
        WithSurface([&](const Surface& surface) {
            const CRgn region = ClipRegion(surface.Bounds());
            Canvas canvas(surface, region.GetRects());
            draw(canvas);
            return canvas.GetChanged();
        });
    }

    // Calls use(const Surface&), which answers the rectangle that it changed. A window's pixels are locked meanwhile.
    template<class Use>
    void WithSurface(Use use) const {
        if (window) {
            const std::lock_guard lock(window->lock);
            const Surface surface = clientOnly ? window->surface.Part(window->client) : window->surface;
            if (surface.pixels.bits) {
                const CRect changed = use(surface);
                if (!changed.IsRectEmpty()) {
                    window->Changed(clientOnly ? changed + window->client.TopLeft() : changed);
                }
            }
        } else if (bitmap && bitmap->GetPixels().bits) {
            use(bitmap->GetSurface());
        }
    }

    CRect Bounds() const;                       // of all its pixels
    CRgn ClipRegion(const CRect& bounds) const; // where it may draw
    CRect ToDevice(const RECT& rect) const { return CRect(rect) + origin; }
    Ink Solid(COLORREF colour) const { return {PixelChange::Make(colour, rop)}; }
    Ink Of(const CBrush& brush, int operation) const;
    Ink Of(const CBrush& brush) const { return Of(brush, rop); }
    void Stroke(Canvas& canvas, std::span<const CPoint> points,
                bool closed) const; // with the pen, in device coordinates
};
