#pragma once

// What layer effects paint with besides plain colours. Both are values, and are stored in films.

#include "platform/kernel/Gradient.h"
#include "platform/raster/BaseBitmap.h"

#include <algorithm>
#include <memory>
#include <numbers>
#include <vector>

// Where the middle of a pixel lies: at -1 the way from start to end begins, at 1 it ends.
constexpr double GetPlace(int pixel, int start, int end) {
    return (2.0 * pixel + 1 - start - end) / std::max(end - start, 1);
}

// Colours across a layer, and beside them how opaque they are.
struct LayerGradient {
    bool isOn = false;
    Kernel::CGradientSolid colours{RGB(255, 255, 255), RGB(0, 0, 0)};         // red in the low byte
    Kernel::CGradientSolid opacities{RGB(255, 255, 255), RGB(255, 255, 255)}; // greys, white where it is opaque
    double angle = std::numbers::pi / 2; // the way in which it runs, clockwise from the right

    void Draw(Kernel::CBaseBitmap& picture, const CRect& area) const; // from end to end of the area; 32 bits a pixel
    bool operator==(const LayerGradient& other) const;
    void Serialize(CArchive& archive);
};

// A small square picture that shiny surfaces show. Copies share its pixels.
class LayerMirror {
public:
    static constexpr int Size = 128;

    LayerMirror() = default;                                  // shows nothing
    explicit LayerMirror(const Kernel::CBaseBitmap& picture); // all of it, made square and opaque

    bool IsEmpty() const { return !m_pixels; }
    PixelView GetPixels() const;
    bool operator==(const LayerMirror& other) const;
    void Serialize(CArchive& archive);

private:
    std::shared_ptr<const std::vector<DWORD>> m_pixels;
};
