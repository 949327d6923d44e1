#include "platform/windows/GdiObjects.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

#include <cmath>
#include <cstdlib>

bool CPen::CreatePen(int style, int width, COLORREF colour) {
    m_style = style;
    m_width = std::max(1, width);
    m_colour = colour;
    return true;
}

// --- CBitmap -------------------------------------------------------------------------------------------------------

bool CBitmap::Allocate(int width, int height, int bytesPerPixel, bool bottomUp) {
    constexpr std::int64_t Most = std::int64_t{1} << 31;
    const std::int64_t row = (std::int64_t{width} * bytesPerPixel + 3) / 4 * 4;
    if (width <= 0 || height <= 0 || row * height >= Most) {
        return false;
    }
    m_memory = std::make_shared<BYTE[]>(static_cast<std::size_t>(row * height)); // all 0
    PixelSurface pixels{m_memory.get(), width, height, row, bytesPerPixel};
    if (bottomUp) {
        pixels.bits += row * (height - 1);
        pixels.stride = -row;
    }
    m_surface = pixels;
    return true;
}

bool CBitmap::CreateCompatibleBitmap(const CDC* dc, int width, int height) {
    const double scale = dc ? dc->GetScale() : 1;
    const auto pixels = [scale](int length) { return static_cast<int>(std::ceil(length * scale)); };
    if (!Allocate(pixels(width), pixels(height), 4, false)) {
        return false;
    }
    m_surface = {m_surface.pixels, CSize(width, height), scale};
    return true;
}

bool CBitmap::CreateBitmap(int width, int height, UINT planes, UINT bitCount, const void* bits) {
    if (planes != 1 || (bitCount != 1 && bitCount != 24 && bitCount != 32) ||
        !Allocate(width, height, bitCount == 24 ? 3 : 4, false)) {
        return false;
    }
    if (!bits) {
        return true;
    }
    const auto* from = static_cast<const BYTE*>(bits);
    const int row = (width * static_cast<int>(bitCount) + 15) / 16 * 2; // whole 16-bit words
    for (int y = 0; y < height; ++y, from += row) {
        if (bitCount != 1) {
            std::memcpy(m_surface.pixels.At(0, y), from,
                        static_cast<std::size_t>(width * m_surface.pixels.bytesPerPixel));
            continue;
        }
        for (int x = 0; x < width; ++x) {
            const bool white = from[x / 8] & (0x80 >> x % 8);
            std::memset(m_surface.pixels.At(x, y), white ? 0xFF : 0, 4);
        }
    }
    return true;
}

bool CBitmap::CreateDIBSection(const BITMAPINFOHEADER& header, void** bits) {
    if (header.biPlanes != 1 || (header.biBitCount != 24 && header.biBitCount != 32) ||
        !Allocate(header.biWidth, std::abs(header.biHeight), header.biBitCount / 8, header.biHeight > 0)) {
        return false;
    }
    if (bits) {
        *bits = m_memory.get();
    }
    return true;
}

void CBitmap::Attach(const PixelSurface& pixels) {
    m_memory.reset();
    m_surface = pixels;
}

// --- CBrush --------------------------------------------------------------------------------------------------------

bool CBrush::CreateSolidBrush(COLORREF colour) {
    m_kind = Solid;
    m_colour = colour;
    return true;
}

bool CBrush::CreateSysColorBrush(int index) {
    m_kind = System;
    m_colour = static_cast<COLORREF>(index);
    return true;
}

bool CBrush::CreatePatternBrush(const CBitmap* bitmap) {
    const PixelSurface& pixels = bitmap->GetPixels();
    if (pixels.width < 8 || pixels.height < 8) {
        return false;
    }
    m_kind = Patterned;
    m_pattern = {};
    for (int y = 0; y < 8; ++y) {
        for (int x = 0; x < 8; ++x) {
            if (pixels.At(x, y)[0]) {
                m_pattern[static_cast<std::size_t>(y)] |= static_cast<BYTE>(0x80 >> x);
            }
        }
    }
    return true;
}

COLORREF CBrush::GetColour() const {
    return m_kind == System ? GetSysColor(static_cast<int>(m_colour)) : m_colour;
}

CBrush* CBrush::FromHandle(HBRUSH brush) {
    const auto number = reinterpret_cast<UINT_PTR>(brush);
    return number && number <= COLOR_LAST + 1 ? GetSysColorBrush(static_cast<int>(number) - 1)
                                              : reinterpret_cast<CBrush*>(brush);
}

// --- CFont ---------------------------------------------------------------------------------------------------------

bool CFont::CreatePointFont(int tenthsOfPoints, const CString& faceName, CDC*) {
    m_font = {};
    m_font.lfHeight = -(tenthsOfPoints * 96 + 360) / 720; // 96 pixels are an inch, which is 72 points
    faceName.View().copy(m_font.lfFaceName, std::size(m_font.lfFaceName) - 1);
    return true;
}

// --- Stock objects -------------------------------------------------------------------------------------------------

CGdiObject* GetStockObject(int number) { // made at first use and never destroyed: static objects use them too
    static auto* const whiteBrush = new CBrush(RGB(255, 255, 255));
    static auto* const greyBrush = new CBrush(RGB(128, 128, 128));
    static auto* const blackBrush = new CBrush(RGB(0, 0, 0));
    static auto* const nullBrush = new CBrush;
    static auto* const whitePen = new CPen(PS_SOLID, 0, RGB(255, 255, 255));
    static auto* const blackPen = new CPen(PS_SOLID, 0, RGB(0, 0, 0));
    static auto* const nullPen = new CPen(PS_NULL, 0, 0);
    static auto* const interfaceFont = new CFont(GetInterfaceFont());
    switch (number) {
    case WHITE_BRUSH:
        return whiteBrush;
    case GRAY_BRUSH:
        return greyBrush;
    case BLACK_BRUSH:
        return blackBrush;
    case NULL_BRUSH:
        return nullBrush;
    case WHITE_PEN:
        return whitePen;
    case BLACK_PEN:
        return blackPen;
    case NULL_PEN:
        return nullPen;
    case SYSTEM_FONT:
    case DEFAULT_GUI_FONT:
        return interfaceFont;
    default:
        return nullptr;
    }
}

CBrush* GetSysColorBrush(int index) {
    static auto* const brushes = [] {
        auto* all = new std::array<CBrush, COLOR_LAST + 1>;
        for (int i = 0; i <= COLOR_LAST; ++i) {
            (*all)[static_cast<std::size_t>(i)].CreateSysColorBrush(i);
        }
        return all;
    }();
    return index >= 0 && index <= COLOR_LAST ? &(*brushes)[static_cast<std::size_t>(index)] : nullptr;
}
