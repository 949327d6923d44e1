#pragma once

// CDC: draws into a window, into a bitmap, or (a plain one) nowhere. What is drawn into a window stays there and is
// shown at the next chance, so drawing the same thing twice with R2_XORPEN or R2_NOTXORPEN restores every pixel. Slopes
// and curves have smooth edges, but not with an operation that needs the old pixels.
// A device context belongs to one thread, but any thread may have one for any window. On a window that is gone it draws
// nothing. Coordinates count from the viewport origin; clip regions are in device coordinates, which do not.

#include "platform/windows/GdiObjects.h"
#include "platform/windows/Region.h"

#include <memory>

class CWnd;

// How pens and brushes meet the pixels that are there.
inline constexpr int R2_BLACK = 1;
inline constexpr int R2_NOT = 6;
inline constexpr int R2_XORPEN = 7;
inline constexpr int R2_NOTXORPEN = 10;
inline constexpr int R2_NOP = 11;
inline constexpr int R2_COPYPEN = 13;
inline constexpr int R2_WHITE = 16;

// How copied pixels or a brush's meet them.
inline constexpr DWORD SRCCOPY = 0x00CC0020;
inline constexpr DWORD SRCINVERT = 0x00660046;
inline constexpr DWORD PATCOPY = 0x00F00021;
inline constexpr DWORD PATINVERT = 0x005A0049;
inline constexpr DWORD DSTINVERT = 0x00550009;

inline constexpr int TRANSPARENT = 1; // what lies between letters, dots and pattern lines stays
inline constexpr int OPAQUE = 2;      // or gets the background colour

inline constexpr int COLORONCOLOR = 3; // stretching repeats or leaves out pixels; there is no other mode

// DrawText
inline constexpr UINT DT_LEFT = 0x0000;
inline constexpr UINT DT_TOP = 0x0000;
inline constexpr UINT DT_CENTER = 0x0001;
inline constexpr UINT DT_RIGHT = 0x0002;
inline constexpr UINT DT_VCENTER = 0x0004; // this and DT_BOTTOM: of single lines
inline constexpr UINT DT_BOTTOM = 0x0008;
inline constexpr UINT DT_WORDBREAK = 0x0010;
inline constexpr UINT DT_SINGLELINE = 0x0020;
inline constexpr UINT DT_EXPANDTABS = 0x0040;
inline constexpr UINT DT_NOCLIP = 0x0100;
inline constexpr UINT DT_CALCRECT = 0x0400; // draws nothing and fits the rectangle to the text
inline constexpr UINT DT_NOPREFIX = 0x0800; // "&" is a letter, not the mark of an underlined one
inline constexpr UINT DT_PATH_ELLIPSIS = 0x4000;
inline constexpr UINT DT_END_ELLIPSIS = 0x8000;

// DrawEdge
inline constexpr UINT BDR_RAISEDOUTER = 0x0001;
inline constexpr UINT BDR_SUNKENOUTER = 0x0002;
inline constexpr UINT BDR_RAISEDINNER = 0x0004;
inline constexpr UINT BDR_SUNKENINNER = 0x0008;
inline constexpr UINT EDGE_RAISED = BDR_RAISEDOUTER | BDR_RAISEDINNER;
inline constexpr UINT EDGE_SUNKEN = BDR_SUNKENOUTER | BDR_SUNKENINNER;
inline constexpr UINT EDGE_ETCHED = BDR_SUNKENOUTER | BDR_RAISEDINNER;
inline constexpr UINT EDGE_BUMP = BDR_RAISEDOUTER | BDR_SUNKENINNER;
inline constexpr UINT BF_LEFT = 0x0001;
inline constexpr UINT BF_TOP = 0x0002;
inline constexpr UINT BF_RIGHT = 0x0004;
inline constexpr UINT BF_BOTTOM = 0x0008;
inline constexpr UINT BF_RECT = 0x000F;
inline constexpr UINT BF_MIDDLE = 0x0800; // fills the inside
inline constexpr UINT BF_ADJUST = 0x2000; // the rectangle shrinks to the inside

// DrawFrameControl
inline constexpr UINT DFC_SCROLL = 3;
inline constexpr UINT DFC_BUTTON = 4;
inline constexpr UINT DFCS_SCROLLUP = 0x0000;
inline constexpr UINT DFCS_SCROLLDOWN = 0x0001;
inline constexpr UINT DFCS_SCROLLLEFT = 0x0002;
inline constexpr UINT DFCS_SCROLLRIGHT = 0x0003;
inline constexpr UINT DFCS_BUTTONPUSH = 0x0010;
inline constexpr UINT DFCS_INACTIVE = 0x0100;
inline constexpr UINT DFCS_PUSHED = 0x0200;
inline constexpr UINT DFCS_HOT = 0x1000;

inline constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;

class CDC {
public:
    CDC();
    virtual ~CDC();
    CDC(const CDC&) = delete;
    CDC& operator=(const CDC&) = delete;

    // Draws into the bitmap that is selected into it.
    bool CreateCompatibleDC(CDC* like);
    bool DeleteDC();
    HDC GetSafeHdc() const { return reinterpret_cast<HDC>(const_cast<CDC*>(this)); }
    static CDC* FromHandle(HDC dc) { return reinterpret_cast<CDC*>(dc); }

    // --- What it draws with. Each answers what was selected before, to be selected back. ---
    CPen* SelectObject(const CPen* pen);
    CBrush* SelectObject(const CBrush* brush);
    CFont* SelectObject(const CFont* font);
    CBitmap* SelectObject(const CBitmap* bitmap);
    CGdiObject* SelectObject(CGdiObject* object);
    int SelectObject(const CRgn* region) { return SelectClipRgn(region); }
    CGdiObject* SelectStockObject(int number) { return SelectObject(GetStockObject(number)); }
    static CBrush* GetHalftoneBrush(); // a fine chequerboard

    COLORREF SetTextColor(COLORREF colour);
    COLORREF SetBkColor(COLORREF colour);
    int SetBkMode(int mode); // OPAQUE at first
    int SetROP2(int mode);
    int SetStretchBltMode(int mode);
    CPoint SetBrushOrg(int x, int y); // the device pixel where patterns begin
    CPoint SetBrushOrg(const POINT& point) { return SetBrushOrg(point.x, point.y); }

    // --- Where it draws ---
    double GetScale() const; // pixels of the screen that one of ours takes, in each direction

    CPoint SetViewportOrg(int x, int y); // answers the previous one
    CPoint SetViewportOrg(const POINT& point) { return SetViewportOrg(point.x, point.y); }
    CPoint OffsetViewportOrg(int dx, int dy) { return SetViewportOrg(GetViewportOrg() + CSize(dx, dy)); }
    CPoint GetViewportOrg() const;

    int SelectClipRgn(const CRgn* region); // null: no clip region
    int SelectClipRgn(const CRgn* region, int mode);
    int IntersectClipRect(const RECT& rect);
    int IntersectClipRect(int left, int top, int right, int bottom) {
        return IntersectClipRect({left, top, right, bottom});
    }
    int ExcludeClipRect(const RECT& rect);
    int ExcludeClipRect(int left, int top, int right, int bottom) {
        return ExcludeClipRect({left, top, right, bottom});
    }
    int GetClipBox(RECT* box) const;
    bool RectVisible(const RECT* rect) const;

    // --- Lines, with the pen. The last point of a line is left out. ---
    CPoint MoveTo(int x, int y);
    CPoint MoveTo(const POINT& point) { return MoveTo(point.x, point.y); }
    bool LineTo(int x, int y);
    bool LineTo(const POINT& point) { return LineTo(point.x, point.y); }
    CPoint GetCurrentPosition() const;
    bool Polyline(const POINT* points, int count);
    bool PolyBezier(const POINT* points, int count); // a start, then three points for each curve

    // --- Shapes, with the pen's outline and the brush's inside ---
    bool Rectangle(const RECT& rect);
    bool Rectangle(int left, int top, int right, int bottom) { return Rectangle({left, top, right, bottom}); }
    bool Ellipse(const RECT& rect);
    bool Ellipse(int left, int top, int right, int bottom) { return Ellipse({left, top, right, bottom}); }
    bool Polygon(const POINT* points, int count);
    bool PolyPolygon(const POINT* points, const int* counts, int polygons);

    // --- Areas ---
    void FillRect(const RECT* rect, const CBrush* brush);
    void FillSolidRect(const RECT* rect, COLORREF colour);
    void FillSolidRect(int left, int top, int width, int height, COLORREF colour);
    void FrameRect(const RECT* rect, const CBrush* brush);
    void InvertRect(const RECT* rect);
    bool PatBlt(int x, int y, int width, int height, DWORD operation);
    void Draw3dRect(const RECT* rect, COLORREF topLeft, COLORREF bottomRight);
    bool DrawEdge(RECT* rect, UINT edge, UINT flags);
    bool DrawFrameControl(const RECT* rect, UINT type, UINT state);
    void DrawFocusRect(const RECT* rect); // twice: nothing is left of it

    // --- Pixels ---
    COLORREF GetPixel(int x, int y) const; // CLR_INVALID outside. A CClientDC(nullptr) reads the screen
    COLORREF GetPixel(const POINT& point) const { return GetPixel(point.x, point.y); }
    void SetPixel(int x, int y, COLORREF colour);
    bool BitBlt(int x, int y, int width, int height, const CDC* source, int sourceX, int sourceY, DWORD operation);
    bool StretchBlt(int x, int y, int width, int height, const CDC* source, int sourceX, int sourceY, int sourceWidth,
                    int sourceHeight, DWORD operation);
    // Stretched to the rectangle; what has GetScale() times its size keeps every pixel. Alpha is honoured where the
    // pixels have it; `grey` is for what is disabled.
    void DrawPixels(const PixelView& pixels, const RECT& rect, int opacity = 255, bool grey = false);

    // --- Text, with the font, the text colour, and behind it the background mode and colour ---
    bool TextOut(int x, int y, const CString& text);
    CSize GetTextExtent(const CString& text) const;
    int DrawText(const CString& text, RECT* rect, UINT format); // answers the text's height

protected:
    struct State; // what is selected and set, and what it draws into
    std::unique_ptr<State> m_state;
};

// The client area of a window; of the whole screen without one, which can only be read.
class CClientDC : public CDC {
public:
    explicit CClientDC(const CWnd* window);
};

// The whole window with the frame that it draws itself.
class CWindowDC : public CDC {
public:
    explicit CWindowDC(const CWnd* window);
};

struct PAINTSTRUCT {
    RECT rcPaint; // around all that must be painted
};

// Made in a handler of WM_PAINT: draws into the parts of the client area that must be painted, which then count as
// painted.
class CPaintDC : public CClientDC {
public:
    explicit CPaintDC(const CWnd* window);

    PAINTSTRUCT m_ps;
};
