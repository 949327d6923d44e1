#include "platform/windows/DC.h"

#include "platform/base/Messages.h"
#include "platform/windows/Arrow.h"
#include "platform/windows/DCState.h"
#include "platform/windows/Look.h"
#include "platform/windows/Wnd.h"

#include <utility>

// --- State ---------------------------------------------------------------------------------------------------------

CRect CDC::State::Bounds() const {
    if (screen) {
        return {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
    }
    CRect bounds;
    WithSurface([&](const Surface& surface) {
        bounds = surface.Bounds();
        return CRect();
    });
    return bounds;
}

CRgn CDC::State::ClipRegion(const CRect& bounds) const {
    CRgn region(bounds);
    for (const std::optional<CRgn>* part : {&toPaint, &clip}) {
        if (*part) {
            region.CombineRgn(&region, &**part, RGN_AND);
        }
    }
    return region;
}

Ink CDC::State::Of(const CBrush& from, int operation) const {
    if (!from.GetPattern()) {
        return {PixelChange::Make(from.GetColour(), operation)};
    }
    return {PixelChange::Make(textColour, operation), from.GetPattern(), PixelChange::Make(backColour, operation),
            brushOrigin};
}

void CDC::State::Stroke(Canvas& canvas, std::span<const CPoint> points, bool closed) const {
    if (pen->GetStyle() == PS_NULL || points.size() < 2) {
        return;
    }
    const Ink ink = Solid(pen->GetColour());
    const Ink gaps = Solid(backColour);
    const bool dots = pen->GetStyle() != PS_SOLID;
    const bool smooth = ink.change.IsPlain() && !dots;
    const int width = dots ? 1 : pen->GetWidth();
    const double middle = width % 2 ? 0.5 : 0; // even widths lie on both sides of the point's upper left corner
    QPainterPath sloped;
    for (std::size_t i = 0; i + 1 < points.size() + closed; ++i) {
        const CPoint from = points[i];
        const CPoint to = points[(i + 1) % points.size()];
        const bool straight = from.x == to.x || from.y == to.y;
        if (width == 1 && (straight || !smooth)) {
            canvas.Line(from, to, ink, dots, backMode == OPAQUE ? &gaps : nullptr);
        } else if (straight) {
            CRect line(from, to);
            line.NormalizeRect();
            line.OffsetRect(-width / 2, -width / 2);
            line.InflateRect(0, 0, width, width);
            canvas.Fill(line, ink);
        } else {
            sloped.moveTo(from.x + middle, from.y + middle);
            sloped.lineTo(to.x + middle, to.y + middle);
        }
    }
    if (!sloped.isEmpty()) {
        canvas.Fill(GetOutline(sloped, width), smooth, ink);
    }
}

// --- CDC -----------------------------------------------------------------------------------------------------------

CDC::CDC() : m_state(std::make_unique<State>()) {}
CDC::~CDC() = default;

bool CDC::CreateCompatibleDC(CDC*) {
    return DeleteDC();
}
bool CDC::DeleteDC() {
    *m_state = State();
    return true;
}

namespace {

// Answers the object that was selected before, so that the caller can select it again.
template<class Object>
Object* Exchange(const Object*& selected, const Object* object) {
    return const_cast<Object*>(std::exchange(selected, object ? object : selected));
}

} // namespace

CPen* CDC::SelectObject(const CPen* pen) {
    return Exchange(m_state->pen, pen);
}
CBrush* CDC::SelectObject(const CBrush* brush) {
    return Exchange(m_state->brush, brush);
}
CFont* CDC::SelectObject(const CFont* font) {
    return Exchange(m_state->font, font);
}
CBitmap* CDC::SelectObject(const CBitmap* bitmap) {
    return const_cast<CBitmap*>(std::exchange(m_state->bitmap, bitmap));
}
CGdiObject* CDC::SelectObject(CGdiObject* object) {
    if (const auto* pen = dynamic_cast<CPen*>(object)) {
        return SelectObject(pen);
    }
    if (const auto* brush = dynamic_cast<CBrush*>(object)) {
        return SelectObject(brush);
    }
    if (const auto* font = dynamic_cast<CFont*>(object)) {
        return SelectObject(font);
    }
    if (const auto* bitmap = dynamic_cast<CBitmap*>(object)) {
        return SelectObject(bitmap);
    }
    return nullptr;
}

CBrush* CDC::GetHalftoneBrush() {
    static auto* const brush = [] {
        constexpr WORD Rows[8] = {0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA};
        CBitmap bitmap;
        bitmap.CreateBitmap(8, 8, 1, 1, Rows);
        return new CBrush(&bitmap);
    }();
    return brush;
}

COLORREF CDC::SetTextColor(COLORREF colour) {
    return std::exchange(m_state->textColour, colour);
}
COLORREF CDC::SetBkColor(COLORREF colour) {
    return std::exchange(m_state->backColour, colour);
}
int CDC::SetBkMode(int mode) {
    return std::exchange(m_state->backMode, mode);
}
int CDC::SetROP2(int mode) {
    return std::exchange(m_state->rop, mode);
}
int CDC::SetStretchBltMode(int mode) {
    return std::exchange(m_state->stretchMode, mode);
}
CPoint CDC::SetBrushOrg(int x, int y) {
    return std::exchange(m_state->brushOrigin, CPoint(x, y));
}

// --- Where it draws ------------------------------------------------------------------------------------------------

CPoint CDC::SetViewportOrg(int x, int y) {
    return std::exchange(m_state->origin, CPoint(x, y));
}
CPoint CDC::GetViewportOrg() const {
    return m_state->origin;
}

int CDC::SelectClipRgn(const CRgn* region) {
    m_state->clip = region ? std::optional(*region) : std::nullopt;
    return region ? m_state->clip->OffsetRgn(0, 0) : SIMPLEREGION;
}

int CDC::SelectClipRgn(const CRgn* region, int mode) {
    if (!region || mode == RGN_COPY) {
        return SelectClipRgn(region);
    }
    CRgn now = m_state->clip.value_or(CRgn(m_state->Bounds()));
    const int kind = now.CombineRgn(&now, region, mode);
    m_state->clip = std::move(now);
    return kind;
}

int CDC::IntersectClipRect(const RECT& rect) {
    const CRgn region(m_state->ToDevice(rect));
    return SelectClipRgn(&region, RGN_AND);
}
int CDC::ExcludeClipRect(const RECT& rect) {
    const CRgn region(m_state->ToDevice(rect));
    return SelectClipRgn(&region, RGN_DIFF);
}

double CDC::GetScale() const {
    double scale = 1;
    m_state->WithSurface([&](const Surface& surface) {
        scale = surface.scale;
        return CRect();
    });
    return scale;
}

int CDC::GetClipBox(RECT* box) const {
    const int kind = m_state->ClipRegion(m_state->Bounds()).GetRgnBox(box);
    *box = CRect(*box) - m_state->origin;
    return kind;
}

bool CDC::RectVisible(const RECT* rect) const {
    return m_state->ClipRegion(m_state->Bounds()).RectInRegion(m_state->ToDevice(*rect));
}

// --- Lines and shapes ----------------------------------------------------------------------------------------------

CPoint CDC::MoveTo(int x, int y) {
    return std::exchange(m_state->position, CPoint(x, y));
}
CPoint CDC::GetCurrentPosition() const {
    return m_state->position;
}

bool CDC::LineTo(int x, int y) {
    const POINT points[] = {m_state->position, CPoint(x, y)};
    m_state->position = points[1];
    return Polyline(points, 2);
}

namespace {

std::vector<CPoint> Moved(const POINT* points, int count, const CPoint& by) {
    std::vector<CPoint> moved(points, points + count);
    for (CPoint& point : moved) {
        point = point + by;
    }
    return moved;
}

} // namespace

bool CDC::Polyline(const POINT* points, int count) {
    const std::vector<CPoint> line = Moved(points, count, m_state->origin);
    m_state->Paint([&](Canvas& canvas) { m_state->Stroke(canvas, line, false); });
    return true;
}

bool CDC::PolyBezier(const POINT* points, int count) {
    if (count < 4 || count % 3 != 1) {
        return false;
    }
    const CPen& pen = *m_state->pen;
    if (pen.GetStyle() == PS_NULL) {
        return true;
    }
    const CPoint& origin = m_state->origin;
    const double middle = pen.GetWidth() % 2 ? 0.5 : 0;
    const auto at = [&](int i) { return QPointF(points[i].x + origin.x + middle, points[i].y + origin.y + middle); };
    QPainterPath line(at(0));
    for (int i = 1; i < count; i += 3) {
        line.cubicTo(at(i), at(i + 1), at(i + 2));
    }
    const Ink ink = m_state->Solid(pen.GetColour());
    m_state->Paint([&](Canvas& canvas) { canvas.Fill(GetOutline(line, pen.GetWidth()), ink.change.IsPlain(), ink); });
    return true;
}

bool CDC::Rectangle(const RECT& rect) {
    const CPen& pen = *m_state->pen;
    const int edge = pen.GetStyle() == PS_NULL ? 0 : pen.GetWidth();
    CRect inside = m_state->ToDevice(rect);
    const CPoint corners[] = {inside.TopLeft(),
                              {inside.right - 1, inside.top},
                              {inside.right - 1, inside.bottom - 1},
                              {inside.left, inside.bottom - 1}};
    inside.DeflateRect((edge + 1) / 2, (edge + 1) / 2);
    m_state->Paint([&](Canvas& canvas) {
        if (!m_state->brush->IsNull()) {
            canvas.Fill(inside, m_state->Of(*m_state->brush));
        }
        m_state->Stroke(canvas, corners, true);
    });
    return true;
}

bool CDC::Ellipse(const RECT& rect) {
    const CRect around = m_state->ToDevice(rect);
    const CPen& pen = *m_state->pen;
    const double edge = pen.GetStyle() == PS_NULL ? 0 : pen.GetWidth();
    const auto add = [&around](QPainterPath& shape, double inset) {
        shape.addEllipse(
            QRectF(around.left + inset, around.top + inset, around.Width() - 2 * inset, around.Height() - 2 * inset));
    };
    m_state->Paint([&](Canvas& canvas) {
        if (!m_state->brush->IsNull()) {
            const Ink ink = m_state->Of(*m_state->brush);
            const bool smooth = ink.change.IsPlain() && !ink.pattern;
            QPainterPath inside;
            add(inside, smooth ? edge / 2 : edge); // smooth edges meet below the pen
            canvas.Fill(inside, smooth, ink);
        }
        if (edge > 0) {
            const Ink ink = m_state->Solid(pen.GetColour());
            QPainterPath ring;
            add(ring, 0);
            add(ring, edge);
            canvas.Fill(ring, ink.change.IsPlain(), ink);
        }
    });
    return true;
}

bool CDC::Polygon(const POINT* points, int count) {
    return PolyPolygon(points, &count, 1);
}

bool CDC::PolyPolygon(const POINT* points, const int* counts, int polygons) {
    std::vector<std::vector<CPoint>> lines;
    for (int i = 0; i < polygons; points += counts[i++]) {
        if (counts[i] < 2) {
            return false;
        }
        lines.push_back(Moved(points, counts[i], m_state->origin));
    }
    m_state->Paint([&](Canvas& canvas) {
        if (!m_state->brush->IsNull()) {
            const Ink ink = m_state->Of(*m_state->brush);
            // An outline runs through the middle of its pixels; without one the inside ends where pixels do.
            const double offset = m_state->pen->GetStyle() == PS_NULL ? 0 : 0.5;
            QPainterPath shape;
            for (const std::vector<CPoint>& line : lines) {
                shape.moveTo(line[0].x + offset, line[0].y + offset);
                for (const CPoint& point : line) {
                    shape.lineTo(point.x + offset, point.y + offset);
                }
            }
            canvas.Fill(shape, ink.change.IsPlain() && !ink.pattern, ink);
        }
        for (const std::vector<CPoint>& line : lines) {
            m_state->Stroke(canvas, line, true);
        }
    });
    return true;
}

// --- Areas ---------------------------------------------------------------------------------------------------------

void CDC::FillRect(const RECT* rect, const CBrush* brush) {
    if (!brush->IsNull()) {
        const Ink ink = m_state->Of(*brush, R2_COPYPEN);
        m_state->Paint([&](Canvas& canvas) { canvas.Fill(m_state->ToDevice(*rect), ink); });
    }
}

void CDC::FillSolidRect(const RECT* rect, COLORREF colour) {
    const CBrush brush(colour);
    FillRect(rect, &brush);
}
void CDC::FillSolidRect(int left, int top, int width, int height, COLORREF colour) {
    const CRect rect(CPoint(left, top), CSize(width, height));
    FillSolidRect(&rect, colour);
}

void CDC::FrameRect(const RECT* rect, const CBrush* brush) {
    const CRect r = *rect;
    for (const CRect& side :
         {CRect(r.left, r.top, r.right, r.top + 1), CRect(r.left, r.bottom - 1, r.right, r.bottom),
          CRect(r.left, r.top + 1, r.left + 1, r.bottom - 1), CRect(r.right - 1, r.top + 1, r.right, r.bottom - 1)}) {
        FillRect(&side, brush);
    }
}

void CDC::InvertRect(const RECT* rect) {
    const CRect area = *rect;
    PatBlt(area.left, area.top, area.Width(), area.Height(), DSTINVERT);
}

bool CDC::PatBlt(int x, int y, int width, int height, DWORD operation) {
    // The operation holds a result for each case of the bits of brush, source and pixel; there is no source.
    const int results = static_cast<int>(operation >> 16);
    const int rop = 1 + ((results & 3) | (results >> 2 & 12));
    const Ink ink = m_state->Of(*m_state->brush, rop);
    const CRect area = m_state->ToDevice(CRect(CPoint(x, y), CSize(width, height)));
    m_state->Paint([&](Canvas& canvas) { canvas.Fill(area, ink); });
    return true;
}

void CDC::Draw3dRect(const RECT* rect, COLORREF topLeft, COLORREF bottomRight) {
    const CRect r = *rect;
    FillSolidRect(r.left, r.top, r.Width() - 1, 1, topLeft);
    FillSolidRect(r.left, r.top, 1, r.Height() - 1, topLeft);
    FillSolidRect(r.right - 1, r.top, 1, r.Height(), bottomRight);
    FillSolidRect(r.left, r.bottom - 1, r.Width(), 1, bottomRight);
}

bool CDC::DrawEdge(RECT* rect, UINT edge, UINT flags) {
    CRect inside = *rect;
    const auto line = [&](UINT raised, UINT sunken, int light, int dark) {
        if (!(edge & (raised | sunken))) {
            return;
        }
        const COLORREF topLeft = GetSysColor(edge & raised ? light : dark);
        const COLORREF bottomRight = GetSysColor(edge & raised ? dark : light);
        const CRect r = inside;
        if (flags & BF_TOP) {
            FillSolidRect(r.left, r.top, r.Width(), 1, topLeft);
            ++inside.top;
        }
        if (flags & BF_LEFT) {
            FillSolidRect(r.left, r.top, 1, r.Height(), topLeft);
            ++inside.left;
        }
        if (flags & BF_BOTTOM) {
            FillSolidRect(r.left, r.bottom - 1, r.Width(), 1, bottomRight);
            --inside.bottom;
        }
        if (flags & BF_RIGHT) {
            FillSolidRect(r.right - 1, r.top, 1, r.Height(), bottomRight);
            --inside.right;
        }
    };
    line(BDR_RAISEDOUTER, BDR_SUNKENOUTER, COLOR_3DHIGHLIGHT, COLOR_3DSHADOW);
    line(BDR_RAISEDINNER, BDR_SUNKENINNER, COLOR_3DLIGHT, COLOR_3DSHADOW);
    if (flags & BF_MIDDLE) {
        FillSolidRect(&inside, GetSysColor(COLOR_BTNFACE));
    }
    if (flags & BF_ADJUST) {
        *rect = inside;
    }
    return true;
}

bool CDC::DrawFrameControl(const RECT* rect, UINT type, UINT state) {
    if (type != DFC_BUTTON && type != DFC_SCROLL) {
        return false;
    }
    const CRect around = *rect;
    const int face = state & DFCS_PUSHED ? COLOR_3DLIGHT : state & DFCS_HOT ? COLOR_3DHIGHLIGHT : COLOR_BTNFACE;
    FillRect(&around, GetSysColorBrush(face));
    if (type == DFC_BUTTON || face != COLOR_BTNFACE) {
        FrameRect(&around, GetSysColorBrush(COLOR_BTNSHADOW));
    }
    if (type == DFC_SCROLL) {
        DrawArrow(*this, around.CenterPoint(), static_cast<ArrowTo>(state & DFCS_SCROLLRIGHT),
                  !(state & DFCS_INACTIVE));
    }
    return true;
}

void CDC::DrawFocusRect(const RECT* rect) {
    const CBrush::Pattern dots = {0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55};
    const Ink ink = {PixelChange::Make(0, R2_NOP), &dots, PixelChange::Make(0, R2_NOT), {}};
    const CRect r = m_state->ToDevice(*rect);
    m_state->Paint([&](Canvas& canvas) {
        canvas.Fill({r.left, r.top, r.right, r.top + 1}, ink);
        canvas.Fill({r.left, r.bottom - 1, r.right, r.bottom}, ink);
        canvas.Fill({r.left, r.top + 1, r.left + 1, r.bottom - 1}, ink);
        canvas.Fill({r.right - 1, r.top + 1, r.right, r.bottom - 1}, ink);
    });
}

// --- Pixels --------------------------------------------------------------------------------------------------------

void CDC::SetPixel(int x, int y, COLORREF colour) {
    FillSolidRect(x, y, 1, 1, colour);
}

bool CDC::BitBlt(int x, int y, int width, int height, const CDC* source, int sourceX, int sourceY, DWORD operation) {
    return StretchBlt(x, y, width, height, source, sourceX, sourceY, width, height, operation);
}

bool CDC::StretchBlt(int x, int y, int width, int height, const CDC* source, int sourceX, int sourceY, int sourceWidth,
                     int sourceHeight, DWORD operation) {
    const int rop = 1 + static_cast<int>(operation >> 16 & 15); // the results without a brush
    const CRect wanted = source->m_state->ToDevice(CRect(CPoint(sourceX, sourceY), CSize(sourceWidth, sourceHeight)));
    const CRect area = wanted & source->m_state->Bounds();
    if (area.IsRectEmpty() || width <= 0 || height <= 0) {
        return false;
    }
    const CRect to = m_state->ToDevice(MapPart(area, wanted, CRect(CPoint(x, y), CSize(width, height))));
    const auto copy = [&](const PixelView& pixels) {
        m_state->Paint([&](Canvas& canvas) { canvas.Copy(to, pixels, rop); });
    };
    if (source->m_state->bitmap && source->m_state->bitmap != m_state->bitmap) {
        copy(source->m_state->bitmap->GetSurface().Part(area).pixels);
        return true;
    }
    // From a window, or within one bitmap: by a copy, so that no two windows are locked at once and nothing is read
    // that was just written.
    CBitmap between;
    source->m_state->WithSurface([&](const Surface& surface) {
        const PixelSurface part = surface.Part(area).pixels;
        if (between.CreateCompatibleBitmap(nullptr, part.width, part.height)) {
            const CRect all = part.Bounds();
            Canvas(between.GetPixels(), std::span(&all, 1)).Copy(all, part, R2_COPYPEN);
        }
        return CRect();
    });
    copy(between.GetPixels());
    return true;
}

// --- Windows -------------------------------------------------------------------------------------------------------

CClientDC::CClientDC(const CWnd* window) {
    m_state->screen = !window;
    m_state->window = window ? PixelsOf(window->m_hWnd) : nullptr;
    m_state->clientOnly = true;
}

CWindowDC::CWindowDC(const CWnd* window) {
    m_state->screen = !window;
    m_state->window = window ? PixelsOf(window->m_hWnd) : nullptr;
}

CPaintDC::CPaintDC(const CWnd* window) : CClientDC(window) {
    bool erase = false;
    m_state->toPaint = CRgn(BeginWindowPaint(window->m_hWnd, erase));
    if (erase) {
        SendMessage(window->m_hWnd, WM_ERASEBKGND, reinterpret_cast<WPARAM>(GetSafeHdc()), 0);
    }
    m_state->toPaint->GetRgnBox(&m_ps.rcPaint);
}
