#pragma once

// What device contexts draw with: pens, brushes, fonts and bitmaps. They are plain values, so static ones may be made
// before the program starts and destroyed after it ends. A handle is the address of its object, which must outlive
// every window and device context that still uses it.

#include "platform/base/Rect.h"
#include "platform/base/String.h"
#include "platform/windows/Pixels.h"

#include <array>
#include <memory>

class CDC;

class CGdiObject {
public:
    virtual ~CGdiObject() = default;
};

inline constexpr int PS_SOLID = 0;
inline constexpr int PS_DASH = 1;
inline constexpr int PS_DOT = 2; // every other pixel; what lies between stays, or gets the background colour
inline constexpr int PS_NULL = 5;

class CPen : public CGdiObject {
public:
    CPen() = default;
    CPen(int style, int width, COLORREF colour) { CreatePen(style, width, colour); }

    bool CreatePen(int style, int width, COLORREF colour); // widths 0 and 1 are one pixel
    bool DeleteObject() { return *this = CPen(), true; }
    int GetStyle() const { return m_style; }
    int GetWidth() const { return m_width; }
    COLORREF GetColour() const { return m_colour; }

    operator HPEN() const { return reinterpret_cast<HPEN>(const_cast<CPen*>(this)); }
    static CPen* FromHandle(HPEN pen) { return reinterpret_cast<CPen*>(pen); }

private:
    int m_style = PS_SOLID;
    int m_width = 1;
    COLORREF m_colour = 0;
};

class CBitmap : public CGdiObject {
public:
    CBitmap() = default;

    // 32 bits a pixel, all 0. As fine as what the device context draws on.
    bool CreateCompatibleBitmap(const CDC* dc, int width, int height);
    // Of 1 bit a pixel, in rows of 16-bit words with the first pixel in the top bit: 1 is white. Or of 24 or 32 bits.
    bool CreateBitmap(int width, int height, UINT planes, UINT bitCount, const void* bits);
    // Of 24 or 32 bits. Rows are padded to 4 bytes; with a positive height the first in memory is the lowest.
    bool CreateDIBSection(const BITMAPINFOHEADER& header, void** bits);
    // Draws into memory of somebody else, which must outlive this object.
    void Attach(const PixelSurface& pixels);
    bool DeleteObject() { return *this = CBitmap(), true; }

    CSize GetSize() const { return m_surface.size; }
    double GetScale() const { return m_surface.scale; }
    const PixelSurface& GetPixels() const { return m_surface.pixels; }
    const Surface& GetSurface() const { return m_surface; }

    operator HBITMAP() const { return reinterpret_cast<HBITMAP>(const_cast<CBitmap*>(this)); }
    static CBitmap* FromHandle(HBITMAP bitmap) { return reinterpret_cast<CBitmap*>(bitmap); }

private:
    bool Allocate(int width, int height, int bytesPerPixel, bool bottomUp);

    std::shared_ptr<BYTE[]> m_memory; // null when the pixels are somebody else's
    Surface m_surface;
};

class CBrush : public CGdiObject {
public:
    using Pattern = std::array<BYTE, 8>; // a byte for each row, the first pixel in the top bit

    CBrush() = default;
    explicit CBrush(COLORREF colour) { CreateSolidBrush(colour); }
    explicit CBrush(const CBitmap* pattern) { CreatePatternBrush(pattern); }

    bool CreateSolidBrush(COLORREF colour);
    bool CreateSysColorBrush(int index); // follows GetSysColor
    // Repeats the bitmap's first 8 x 8 pixels: white ones get the device context's background colour, black ones its
    // text colour.
    bool CreatePatternBrush(const CBitmap* bitmap);
    bool DeleteObject() { return *this = CBrush(), true; }

    bool IsNull() const { return m_kind == Null; }
    const Pattern* GetPattern() const { return m_kind == Patterned ? &m_pattern : nullptr; }
    COLORREF GetColour() const;

    operator HBRUSH() const { return reinterpret_cast<HBRUSH>(const_cast<CBrush*>(this)); }
    // Also takes the number of a system colour plus 1, as window classes are registered with.
    static CBrush* FromHandle(HBRUSH brush);

private:
    enum Kind : BYTE { Null, Solid, System, Patterned };
    Kind m_kind = Null;
    COLORREF m_colour = 0; // or the number of a system colour
    Pattern m_pattern = {};
};

class CFont : public CGdiObject {
public:
    CFont() = default;
    explicit CFont(const LOGFONTW& font) : m_font(font) {}

    bool CreatePointFont(int tenthsOfPoints, const CString& faceName, CDC* dc = nullptr);
    bool DeleteObject() { return *this = CFont(), true; }
    bool GetLogFont(LOGFONTW* font) const { return *font = m_font, true; }
    const LOGFONTW& GetLogFont() const { return m_font; }

    operator HFONT() const { return reinterpret_cast<HFONT>(const_cast<CFont*>(this)); }
    static CFont* FromHandle(HFONT font) { return reinterpret_cast<CFont*>(font); }

private:
    LOGFONTW m_font;
};

// Objects that are always there. GetStockObject answers a CPen, CBrush or CFont.
inline constexpr int WHITE_BRUSH = 0;
inline constexpr int GRAY_BRUSH = 2;
inline constexpr int BLACK_BRUSH = 4;
inline constexpr int NULL_BRUSH = 5;
inline constexpr int HOLLOW_BRUSH = 5;
inline constexpr int WHITE_PEN = 6;
inline constexpr int BLACK_PEN = 7;
inline constexpr int NULL_PEN = 8;
inline constexpr int SYSTEM_FONT = 13;
inline constexpr int DEFAULT_GUI_FONT = 17;

CGdiObject* GetStockObject(int number);
CBrush* GetSysColorBrush(int index);
