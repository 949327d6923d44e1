#pragma once

#include "platform/drawing/GdiTools.h"
#include "platform/drawing/LtBitmap.h"

#include <functional>
#include <vector>

class CDC;

namespace OrvanGDI {

// Draws shapes and text into a bitmap, with alpha. What was pushed last holds; fills lie in the same plane as the
// shapes.
class CRenderContext {
public:
    virtual ~CRenderContext() = default;
    virtual Kernel::CBaseBitmap* GetBitmap() const = 0; // or null

    void PushWorldTransform(const O2DLtPlanar& toPixels) { m_transforms.push_back(toPixels); }
    void PopWorldTransform() { m_transforms.pop_back(); }
    void PushBrush(const CGDIBrush& brush) { m_brushes.push_back(brush); }
    void PopBrush() { m_brushes.pop_back(); }
    void PushPen(const CGDIPen& pen) { m_pens.push_back(pen); }
    void PopPen() { m_pens.pop_back(); }
    void PushFont(const CGDIFont& font) { m_fonts.push_back(font); }
    void PopFont() { m_fonts.pop_back(); }

    // Filled with the brush, then followed with the pen.
    void DrawOutline(const O2DPolyCurve& outline);
    void Polygon(const std::vector<O2DDblPoint>& corners);
    void Rectangle(const O2DDblRect& rect); // the brush alone
    void MoveTo(const O2DDblPoint& to) { m_place = to; }
    void LineTo(const O2DDblPoint& to);
    void TextOutW(const O2DDblPoint& baseline, const CString& text); // filled with the brush

    // Kept for callers that save and restore them; all drawing is smooth.
    bool GetRCFlag(int flag) const { return (m_flags & flag) != 0; }
    void SetRCFlag(int flag, bool on) { m_flags = on ? m_flags | flag : m_flags & ~flag; }

private:
    void Paint(const O2DPolyCurve& outline, const CGDIBrush& brush, bool winding);
    void Paint(const O2DPolyDblPolygon& pixels, const CGDIBrush& brush, bool winding);

    std::vector<O2DLtPlanar> m_transforms = {O2DLtPlanar()};
    std::vector<CGDIBrush> m_brushes = {CGDIBrush()};
    std::vector<CGDIPen> m_pens = {CGDIPen()};
    std::vector<CGDIFont> m_fonts = {CGDIFont()};
    O2DDblPoint m_place;
    int m_flags = 0;
};

// The brush holds on the context as long as this object lives.
class CBrushSession {
public:
    CBrushSession(CRenderContext& context, const CGDIBrush& brush) : m_context(context) { context.PushBrush(brush); }
    ~CBrushSession() { m_context.PopBrush(); }
    CBrushSession(const CBrushSession&) = delete;
    CBrushSession& operator=(const CBrushSession&) = delete;

private:
    CRenderContext& m_context;
};

class CBitmapRC : public CRenderContext { // somebody else's bitmap
public:
    void AttachBitmap(Kernel::CBaseBitmap* bitmap) { m_bitmap = bitmap; }
    Kernel::CBaseBitmap* GetBitmap() const override { return m_bitmap; }

private:
    Kernel::CBaseBitmap* m_bitmap = nullptr;
};

class CAlphaBitmapRC : public CRenderContext { // a bitmap of its own, transparent at first
public:
    bool Create(const CSize& size, int bitsPerPixel = 32);
    void Clear(); // transparent again
    CLtBitmap* GetBitmap() const override { return m_bitmap; }

private:
    Kernel::CPtr<CLtBitmap> m_bitmap;
};

// A picture for a window, drawn by a function whenever it must be new.
class CScreenRC : public CAlphaBitmapRC {
public:
    void SetRect(const CRect& rect); // of the window; a new size makes a new bitmap
    void SetEraseCol(COLORREF colour) { m_eraseColour = colour; }
    void Update(const std::function<void(CRenderContext&)>& render); // erases and draws all
    void UpdateDC(CDC& dc) const;                                    // copies the picture

private:
    CRect m_rect;
    COLORREF m_eraseColour = RGB(0, 0, 0);
};

} // namespace OrvanGDI
