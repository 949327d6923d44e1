#pragma once

// Drawing in plain memory: rectangles, lines, shapes and copied pixels, for any raster operation and clip region.
// Points name pixels, or on a fine screen squares of several; a shape covers those between its points, the last row and
// column left out.

#include "platform/windows/Pixels.h"

#include <QPainterPath>
#include <array>
#include <span>
#include <vector>

// What a pen or a brush does to a pixel: the bits to keep of the old one, and then the bits to flip. Every raster
// operation of two operands has this form.
struct PixelChange {
    DWORD keep = 0;
    DWORD flip = 0;

    // `operation` is an R2_ number; its bits are the results for the four cases of one bit of pen and pixel.
    static PixelChange Make(COLORREF colour, int operation);
    bool IsPlain() const { return keep == 0; } // the old pixel does not matter
    DWORD Apply(DWORD pixel) const { return (pixel & keep) ^ flip; }
};

struct Ink {
    PixelChange change = {};
    const std::array<BYTE, 8>* pattern = nullptr; // its set bits get `back` instead
    PixelChange back = {};
    CPoint patternOrigin = {};

    const PixelChange& At(int x, int y) const {
        const bool set = pattern && (*pattern)[static_cast<std::size_t>((y - patternOrigin.y) & 7)] &
                                        (0x80 >> ((x - patternOrigin.x) & 7));
        return set ? back : change;
    }
};

Ink PlainInk(COLORREF colour); // puts the colour there

class Canvas {
public:
    // Draws on a surface of 3 or 4 bytes a pixel, inside the clip rectangles, which do not overlap.
    Canvas(const Surface& surface, std::span<const CRect> clip);

    void Fill(const CRect& rect, const Ink& ink);
    // One pixel wide, without its last point. `dots`: every other pixel gets `gaps`, or stays when that is null.
    void Line(CPoint from, CPoint to, const Ink& ink, bool dots = false, const Ink* gaps = nullptr);
    void Fill(const QPainterPath& shape, bool smooth, const Ink& ink); // smooth edges are only for plain inks

    // Stretches the pixels to the rectangle and combines them by an R2_ operation.
    void Copy(const CRect& to, const PixelView& from, int operation);
    // Lays the pixels over what is there, by their alpha and an opacity.
    void Blend(const CRect& to, const PixelView& from, int opacity, bool grey);

    CRect Bounds() const { return m_surface.Bounds(); }
    const Surface& GetSurface() const { return m_surface; }
    CRect GetChanged() const { return m_surface.Around(m_changed); } // a rectangle around all that was drawn

private:
    // These know only pixels.
    void FillPixels(const CRect& area, const Ink& ink); // inside the clip rectangles
    void BlendPixel(int x, int y, DWORD pixel, int opacity);
    template<class Row>
    void Stretch(const CRect& to, const PixelView& from, Row row);
    Ink ToPixels(Ink ink) const;

    Surface m_surface;
    PixelSurface& m_pixels = m_surface.pixels;
    std::vector<CRect> m_clip;
    CRect m_changed;
};

QPainterPath GetOutline(const QPainterPath& line, double width); // with round corners
