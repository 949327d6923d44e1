#pragma once

// Draws shapes and letters, smooth, into bitmaps with 32 bits a pixel. What was pushed last holds. Each thread uses
// contexts of its own; they take no lock.
//
//   CGDIContext context(allocator);
//   context.SetDevice(bitmap);
//   context.PushWorldTransform(toPixels);
//   context.PushBrush(&brush);
//   context.PolyCurve(outline);

#include "engine/foundation/BitmapAllocator.h"
#include "engine/text/BrushPen.h"
#include "platform/drawing/GlyphOutlines.h"
#include "platform/drawing/IntensityGenerator.h"
#include "platform/raster/RasterTypes.h"

class CLayerEffects;

namespace OrvanAV {

// Which point of a text lies where it is drawn: one for across, plus one for down.
enum TextAlignment : int {
    TextAlign_Left = 0,
    TextAlign_Right = 2,
    TextAlign_Centre = 4,
    TextAlign_Top = 0,
    TextAlign_Bottom = 8,
    TextAlign_Baseline = 24,
    TextAlign_Middle = 32
};

class CGDIContext {
public:
    enum FillMode { EvenOdd = 1, Winding = 2 };

    explicit CGDIContext(CBitmapAllocator* allocator = nullptr); // null: memory of the whole process
    virtual ~CGDIContext() = default;
    CGDIContext(const CGDIContext&) = delete;
    CGDIContext& operator=(const CGDIContext&) = delete;

    void SetDevice(CBitmap* bitmap, const CRect* clip = nullptr); // leaves its pixels as they are
    double GetUPI() const { return m_unitsPerInch; }
    void SetUPI(double unitsPerInch) { m_unitsPerInch = unitsPerInch; }
    void SetResampling(ResampleOption::Type option) { m_resampling = option; } // of layers with effects that are turned

    // --- How things are drawn ---
    // From drawing units to pixels. The new transform comes first, then the one that held before.
    void PushWorldTransform(const O2DLtBase& transform);
    void PopWorldTransform() { m_transforms.Pop(); }
    const O2DLtPlanar& GetWorldTransform() const { return m_transforms.Top(); }

    // Brushes, pens and effects stay the caller's, and live until they are popped. Null is none.
    void PushBrush(const CBrush* brush) { m_brushes.Push(brush); }
    const CBrush* PopBrush() { return m_brushes.Pop(); }
    const CBrush* GetBrush() const { return m_brushes.Top(); }
    void PushPen(const CPen* pen) { m_pens.Push(pen); }
    const CPen* PopPen() { return m_pens.Pop(); }
    const CPen* GetPen() const { return m_pens.Top(); }

    // All that is drawn under a set of effects is one layer, which reaches the bitmap when they are popped. Their
    // lengths are 96ths of an inch; they grow and turn with the world transform that holds when they are pushed.
    void PushEffects(const CLayerEffects* effects);
    void PopEffects();
    const CLayerEffects* GetEffects() const { return m_layers.Top().effects; }
    virtual void CommitOverlays(); // ends the layer now

    void PushFont(const LOGFONTW& font) { m_fonts.Push(font); }
    void PushFont(const CString& face, int size); // the height of its letters, in drawing units
    void PopFont() { m_fonts.Pop(); }
    const LOGFONTW& GetFont() const { return m_fonts.Top(); }
    void PushAlignment(int alignment) { m_alignments.Push(alignment); } // of TextAlignment
    void PopAlignment() { m_alignments.Pop(); }

    void PushOpacity(BYTE opacity) { m_opacities.Push(opacity); }
    void PopOpacity() { m_opacities.Pop(); }
    BYTE GetOpacity() const { return m_opacities.Top(); }
    void PushFillMode(FillMode mode) { m_fillModes.Push(mode); } // letters are always filled by winding
    void PopFillMode() { m_fillModes.Pop(); }
    void PushDrawQuality(OrvanGDI::TagDrawQuality quality) { m_qualities.Push(quality); }
    void PopDrawQuality() { m_qualities.Pop(); }
    void PushCurveAccuracy(double pixels) { m_accuracies.Push(pixels); } // between a curve and its straight lines
    void PopCurveAccuracy() { m_accuracies.Pop(); }

    // --- Drawing: filled with the brush, and followed with the pen ---
    void PolyCurve(const O2DPolyCurve& outline);
    void Rectangle(const O2DDblRect& rect);
    void MoveTo(const O2DDblPoint& to) { m_place = to; }
    void LineTo(const O2DDblPoint& to);
    void TextOutW(const O2DDblPoint& place, const CString& text); // one line
    void DrawGlyphs(std::span<const PlacedGlyph> glyphs);

    void Clear(COLORREF colour); // the whole bitmap; opaque
    void ClearChequerboard(int squareSize);

    virtual bool RectVisible(const O2DDblRect& rect) const; // false when drawing there would change nothing

protected:
    struct Layer {
        const CLayerEffects* effects = nullptr; // null when none is on
        double scale = 1;                       // of their lengths
        O2DLtPlanar toDevice, fromDevice;       // they are made upright, in pixels of their own
    };
    const Layer& GetLayer() const { return m_layers.Top(); }
    CRect GetOutputRect(const CRect& drawn) const; // in the layer's pixels
    bool HasPen() const { return GetPen() && !GetPen()->IsNull(); }
    bool HasBrush() const { return GetBrush() && !GetBrush()->IsNull(); }

    // Hears of all that is to be drawn, by the box around it with its line, in drawing units. False leaves it at that.
    virtual bool WillDraw(const O2DDblRect& box) { return RectVisible(box); }

    CBitmap* GetDevice() const { return m_device; }
    void SetOrigin(const CPoint& origin) { m_origin = origin; } // the pixel that the bitmap begins with

private:
    template<class T>
    class Stack { // never empty
    public:
        explicit Stack(const T& start) : m_values{start} {}
        const T& Top() const { return m_values.back(); }
        void Push(const T& value) { m_values.push_back(value); }
        T Pop() {
            const T top = Top();
            m_values.resize(std::max<std::size_t>(m_values.size() - 1, 1), top);
            return top;
        }

    private:
        std::vector<T> m_values;
    };

    struct Shape {
        O2DPolyDblPolygon pixels;
        bool winding;
        CBrush brush;
        O2DLtGeneral brushToPixels;
        BYTE opacity;
    };

    void DrawPicture(const PlacedGlyph& glyph);
    bool Begins(O2DDblRect box);
    void Draw(const O2DPolyCurve& outline, FillMode mode);
    void Add(O2DPolyDblPolygon polygons, FillMode mode, const CBrush& brush);
    void Paint(const Shape& shape, CBitmap& bitmap, const CPoint& origin, const CRect& clip);
    CRect GetLayerClip() const; // the pixels of the layer that the bitmap depends on

    CBitmapAllocator m_ownAllocator;
    CBitmapAllocator* const m_allocator;
    Kernel::CPtr<CBitmap> m_device;
    CRect m_deviceRect; // in the bitmap
    CPoint m_origin;
    double m_unitsPerInch = 96;
    ResampleOption::Type m_resampling = ResampleOption::CubicTaylor;

    Stack<O2DLtPlanar> m_transforms{O2DLtPlanar()};
    Stack<const CBrush*> m_brushes{nullptr};
    Stack<const CPen*> m_pens{nullptr};
    Stack<Layer> m_layers{Layer()};
    Stack<LOGFONTW> m_fonts;
    Stack<int> m_alignments{TextAlign_Left | TextAlign_Top};
    Stack<BYTE> m_opacities{255};
    Stack<FillMode> m_fillModes{EvenOdd};
    Stack<OrvanGDI::TagDrawQuality> m_qualities{OrvanGDI::BestQuality};
    Stack<double> m_accuracies{0.25};
    O2DDblPoint m_place;
    std::vector<Shape> m_overlay; // what waits for its effects
};

// Draws for a rectangle of a window, in the window's coordinates, into a bitmap of its own.
class CScreenContext : public CGDIContext {
public:
    CScreenContext() = default;
    explicit CScreenContext(const CRect& rect) { SetRect(rect); }
    explicit CScreenContext(CDC& dc); // for what the window has to paint

    bool SetRect(const CRect& rect);                   // true when that made a new bitmap, which is transparent
    CBitmap* GetBitmap() const { return GetDevice(); } // null for an empty rectangle

    // The rectangle, moved by the offset, is replaced, or shows through what is transparent.
    void PaintToDevice(CDC& dc, const CPoint& offset = {});
    void BlendToDevice(CDC& dc, const CPoint& offset = {});

private:
    CRect m_rect;
};

// Draws nothing, and finds the pixels that would be drawn.
class CBBoxContext : public CGDIContext {
public:
    explicit CBBoxContext(bool withEffects) : m_withEffects(withEffects) {}

    CRect GetBBox();
    void CommitOverlays() override;
    bool RectVisible(const O2DDblRect&) const override { return true; }

protected:
    bool WillDraw(const O2DDblRect& box) override;

private:
    const bool m_withEffects;
    CRect m_box;
    CRect m_layerBox; // of what waits for its effects
};

} // namespace OrvanAV
