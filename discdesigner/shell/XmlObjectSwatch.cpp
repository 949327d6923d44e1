#include "discdesigner/shell/XmlObjectSwatch.h"

#include "discdesigner/design/BurnDoc.h"
#include "discdesigner/rendering/BitmapTools.h"
#include "discdesigner/rendering/DrawObjects.h"
#include "discdesigner/templates/MenuResources.h"
#include "discdesigner/templates/XmlEffects.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/uikit/MouseWheel.h"
#include "platform/uikit/Tip.h"
#include "platform/uikit/Util.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"

#include <cmath>
#include <utility>

namespace {

constexpr int Border = 6; // around what a cell shows

constexpr COLORREF Checks[] = {RGB(255, 255, 255), RGB(200, 200, 200)}; // behind what is not opaque

void PaintOpacity(CDC& dc, const CRect& place, int opacity) {
    constexpr int Square = 5;
    for (int y = 0; place.top + y < place.bottom; y += Square) {
        for (int x = 0; place.left + x < place.right; x += Square) {
            const CRect square(CPoint(place.left + x, place.top + y), CSize(Square, Square));
            const CRect part = square & place;
            dc.FillSolidRect(&part,
                             OUIUtil::GetColourBlend(RGB(60, 60, 60), Checks[(x + y) / Square % 2], opacity / 255.0));
        }
    }
}

// --- Samples ---------------------------------------------------------------------------------------------------------
using Objects = std::vector<Kernel::CPtr<DrawObject>>;

template<class Object>
Object* Find(const Objects& objects) {
    for (const Kernel::CPtr<DrawObject>& object : objects) {
        if (auto* const found = dynamic_cast<Object*>(object.Get())) {
            return found;
        }
    }
    return nullptr;
}

// In the same size on every page, however large its letters are there.
template<class Text>
void MakeSample(Text& text, const CString& word) {
    constexpr int PointSize = 30 * MenuUnits::PerPoint;
    CLayerEffects effects = text.GetLayerEffects();
    effects.SetScale(effects.GetScale() * PointSize / text.GetPointSize());
    text.SetLayerEffects(effects);
    text.SetPointSize(PointSize);
    text.SetText(word);
}

bool IsThumbnail(const DrawObject& object) {
    return dynamic_cast<const QSDrawObject*>(&object) || dynamic_cast<const ImageDrawObject*>(&object);
}

// The things on a page that a gallery is about.
Objects GetSamples(const Objects& objects, PagePart part) {
    Objects samples;
    if (part == PagePart::Title) {
        if (auto* const title = Find<TitleDrawObject>(objects)) {
            MakeSample(*title, Translated(u"Title"));
            samples.emplace_back(title);
        }
    } else if (part == PagePart::Labels) {
        if (auto* const label = Find<LabelDrawObject>(objects)) {
            MakeSample(*label, Translated(u"Label"));
            label->SetPlace(0, false);
            samples.emplace_back(label);
        }
    } else if (part == PagePart::Thumbnails) {
        const auto found = std::ranges::find_if(objects, [](const auto& object) { return IsThumbnail(*object); });
        if (found != objects.end()) {
            samples.push_back(*found);
        }
    } else { // buttons, side by side
        double left = 0;
        for (const Kernel::CPtr<DrawObject>& object : objects) {
            if (auto* const button = dynamic_cast<ButtonDrawObject*>(object.Get())) {
                const double width = button->GetLogicalQuads().effects.GetBBox().Width();
                const double y = samples.empty() ? button->GetTranslate().GetY()
                                                 : Find<ButtonDrawObject>(samples)->GetTranslate().GetY();
                left = samples.empty() ? button->GetTranslate().GetX() - width / 2 : left;
                button->SetTranslate({left + width / 2, y});
                left += width;
                samples.push_back(object);
            }
        }
    }
    return samples;
}

// How far its effects reach beyond it on each side.
CRect GetMargins(const DrawObject& sample) {
    constexpr CRect Box(0, 0, 100, 100); // pixels
    const CRect reach = sample.GetLayerEffects().GetVisibleArea(Box);
    return {(Box.left - reach.left) * MenuUnits::PerPixel, (Box.top - reach.top) * MenuUnits::PerPixel,
            (reach.right - Box.right) * MenuUnits::PerPixel, (reach.bottom - Box.bottom) * MenuUnits::PerPixel};
}

// Around them with these margins, in the shape of a cell.
CRect GetArea(const Objects& samples, const CRect& margins, const CSize& cell) {
    O2DDblRect area = samples.front()->GetLogicalQuads().border.GetBBox();
    for (const Kernel::CPtr<DrawObject>& sample : samples) {
        const O2DDblRect box = sample->GetLogicalQuads().border.GetBBox();
        area = {std::min(area.left, box.left), std::min(area.top, box.top), std::max(area.right, box.right),
                std::max(area.bottom, box.bottom)};
    }
    area = {area.left - margins.left, area.top - margins.top, area.right + margins.right, area.bottom + margins.bottom};
    const double gap = area.Height() * 0.08, shape = static_cast<double>(cell.cx) / cell.cy;
    area.Inflate(gap, gap);
    area.Inflate(std::max(area.Height() * shape - area.Width(), 0.0) / 2,
                 std::max(area.Width() / shape - area.Height(), 0.0) / 2);
    return area.Round();
}

// Some lie at the edge of the page, or beyond it, where no background would be behind them.
void MoveInto(const CRect& page, CRect& area, const Objects& samples) {
    const auto getWay = [](int from, int to, int first, int last) {
        return std::max(from - first, 0) + std::min(to - last, 0);
    };
    const CPoint way(getWay(page.left, page.right, area.left, area.right),
                     getWay(page.top, page.bottom, area.top, area.bottom));
    area += way;
    for (const Kernel::CPtr<DrawObject>& sample : samples) {
        auto& item = dynamic_cast<XmlItem&>(*sample);
        item.SetTranslate(item.GetTranslate() + O2DLtTranslate(way.x, way.y));
    }
}

} // namespace

// --- Cells -----------------------------------------------------------------------------------------------------------
class XmlObjectSwatch::Cell : public OUISwatchCell {
public:
    Cell(XmlObjectSwatch& gallery, int cellIndex, const Kernel::CPtr<XmlObject>& shown)
        : index(cellIndex), object(shown), m_gallery(gallery) {}

    void Paint(CDC& dc, const CRect& content) const override {
        if (const auto* const colour = dynamic_cast<const XmlColour*>(object.Get())) {
            return dc.FillSolidRect(&content, colour->GetColour());
        }
        if (const auto* const opacity = dynamic_cast<const XmlOpacity*>(object.Get())) {
            return PaintOpacity(dc, content, opacity->GetOpacity());
        }
        if (m_revision != m_gallery.m_revision) {
            m_revision = m_gallery.m_revision;
            const auto toPixels = [&](int length) { return static_cast<int>(std::lround(length * dc.GetScale())); };
            m_gallery.Order(*this, {toPixels(content.Width()), toPixels(content.Height())});
        }
        if (picture) { // until the new one is there, the last one stays
            picture->PaintToDevice(dc, content, CRect(CPoint(), picture->Size()));
        } else {
            dc.FillSolidRect(&content, GetSysColor(COLOR_BTNFACE));
        }
    }
    CString ToolTip() const override {
        const auto* const ofUser = dynamic_cast<const XmlUserResource*>(object.Get());
        return ofUser ? OCFileName::GetFile(ofUser->GetLiteralPath()) : TranslatedName(object->GetName());
    }

    const int index;
    const Kernel::CPtr<XmlObject> object;
    Kernel::CPtr<OrvanGDI::CLtBitmap> picture;

private:
    XmlObjectSwatch& m_gallery;
    mutable int m_revision = -1;
};

BEGIN_MESSAGE_MAP(XmlObjectSwatch, OUISwatchWnd)
ON_MESSAGE(ASyncRenderer::Rendered, OnRendered)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_CAPTURECHANGED, OnCaptureChanged)
ON_MESSAGE(WM_SETCURSOR, OnSetCursor)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
END_MESSAGE_MAP()

bool XmlObjectSwatch::Create(CWnd* parent, UINT id) {
    if (!OUISwatchWnd::Create(parent, id, {1, 1})) {
        return false;
    }
    m_renderer.SetOwner(m_hWnd);
    m_renderer.Start();
    return true;
}

// --- The size of cells -----------------------------------------------------------------------------------------------
XmlObjectSwatch::CellKind XmlObjectSwatch::GetCellKind() const {
    auto& widths = m_document.GetInfo().prefs.cellWidths;
    const auto* const first = static_cast<const Cell*>(GetCell(0));
    const XmlObject* const object = first ? first->object.Get() : nullptr;
    if (dynamic_cast<const XmlColour*>(object) || dynamic_cast<const XmlOpacity*>(object)) {
        return {{30, 30}, widths.colours};
    }
    switch (m_part) {
    case PagePart::Title:
    case PagePart::Labels:
        return {{150, 50}, widths.texts};
    case PagePart::Thumbnails:
        return {{100, 70}, widths.pictures};
    case PagePart::Buttons:
        return {{140, 64}, widths.buttons};
    default:
        constexpr int Width = 148;
        const double shape = MenuResources::Get()->GetDocSize().GetAuthorAspectRatio();
        return {{Width, static_cast<int>((Width - Border) / shape) + Border}, widths.pages};
    }
}

void XmlObjectSwatch::SetCellWidth(int width) {
    const CellKind kind = GetCellKind();
    CRect room;
    GetClientRect(&room);
    const int least = std::min(kind.size.cx, 20 + kind.size.cx / 4);
    width = std::clamp(width, least, std::max(room.Width() - GetSystemMetrics(SM_CXVSCROLL) - 2, kind.size.cx));
    const CSize size(width, (width - Border) * (kind.size.cy - Border) / (kind.size.cx - Border) + Border);
    if (size != GetCellRect(0).Size()) { // it scrolls
        SetCellSize(size);
    }
}

void XmlObjectSwatch::EndSizing() {
    GetCellKind().width = GetCellRect(0).Width();
    Refresh();
}

bool XmlObjectSwatch::IsOnCorner(const CPoint& point) const {
    const int cell = CellFromPoint(point);
    const CRect rect = GetCellRect(cell);
    const int reach = std::min(10, rect.Width() / 4);
    return m_sizedFrom || (cell >= 0 && rect.right - point.x <= reach && rect.bottom - point.y <= reach);
}

void XmlObjectSwatch::OnLButtonDown(UINT keys, CPoint point) {
    if (IsOnCorner(point)) {
        HideTip();
        SetFocus();
        SetCapture();
        m_sizedFrom = {point.x, GetCellRect(0).Width()};
    } else {
        OUISwatchWnd::OnLButtonDown(keys, point);
    }
}

void XmlObjectSwatch::OnMouseMove(UINT keys, CPoint point) {
    if (m_sizedFrom) {
        SetCellWidth(m_sizedFrom->width + point.x - m_sizedFrom->x); // the pictures are stretched
    } else {
        OUISwatchWnd::OnMouseMove(keys, point);
    }
}

void XmlObjectSwatch::OnLButtonUp(UINT keys, CPoint point) {
    if (const std::optional<Sizing> from = m_sizedFrom) {
        ReleaseCapture();
        if (std::abs(point.x - from->x) >= GetSystemMetrics(SM_CXDRAG)) {
            return EndSizing();
        }
        SetCellWidth(from->width); // it was a click
        OUISwatchWnd::OnLButtonDown(keys, point);
    }
    OUISwatchWnd::OnLButtonUp(keys, point);
}

bool XmlObjectSwatch::OnSetCursor(CWnd*, UINT, UINT) {
    CPoint pointer = GetCursorPos();
    ScreenToClient(&pointer);
    ::SetCursor(LoadCursorW(IsOnCorner(pointer) ? IDC_SIZENWSE : IDC_ARROW));
    return true;
}

bool XmlObjectSwatch::OnMouseWheel(UINT keys, SHORT delta, CPoint screen) {
    if (!(keys & MK_CONTROL)) {
        return OUISwatchWnd::OnMouseWheel(keys, delta, screen);
    }
    const int width = GetCellRect(0).Width();
    SetCellWidth(width + GetWheelSteps(delta, std::max(width / 8, 2)));
    EndSizing();
    return true;
}

// --- What they show --------------------------------------------------------------------------------------------------
void XmlObjectSwatch::ShowObjects(PagePart part, const std::vector<Kernel::CPtr<XmlObject>>& objects) {
    for (int i = 0; i < GetCount(); ++i) {
        m_renderer.RemoveRequests(i);
    }
    m_part = part;
    ++m_revision;
    DeleteAllCells();
    for (const Kernel::CPtr<XmlObject>& object : objects) {
        AddCell(std::make_unique<Cell>(*this, GetCount(), object));
    }
    const CellKind kind = GetCellKind();
    SetCellWidth(kind.width ? kind.width : kind.size.cx);
    SelectCurrent();
}

void XmlObjectSwatch::Refresh() {
    ++m_revision;
    SetCellWidth(GetCellRect(0).Width()); // the disc may have another shape
    SelectCurrent();
}

void XmlObjectSwatch::SelectCurrent() {
    const Page* const page = m_document.GetActivePage();
    int current = -1;
    for (int i = 0; page && current < 0 && i < GetCount(); ++i) {
        current = UsesObject(*page, m_part, *static_cast<const Cell*>(GetCell(i))->object) ? i : -1;
    }
    if (current != GetSelection()) {
        Select(current);
    }
    Invalidate(false);
}

const XmlObject* XmlObjectSwatch::GetSelectedObject() const {
    const auto* const cell = static_cast<const Cell*>(GetCell(GetSelection()));
    return cell ? cell->object.Get() : nullptr;
}

// What goes to all pages is shown on the first one: the last may have a single chapter.
const Page* XmlObjectSwatch::GetShownPage() const {
    const bool isWhole = m_part == PagePart::Template || m_part == PagePart::Layout;
    return isWhole && m_document.GetInfo().prefs.globalXmlPageApply ? m_document.GetPage(0)
                                                                    : m_document.GetActivePage();
}

std::vector<Kernel::CPtr<DrawObject>> XmlObjectSwatch::MakeObjects(const Page& page, const XmlObject& chosen) const {
    XmlPage shown = page;
    ApplyObject(shown, m_part, chosen);
    if (m_part != PagePart::Template && m_part != PagePart::Layout) {
        shown.SetLayout(shown.GetLook().layout); // samples stand upright, wherever the user has put the page's own
    }
    PageContent content = m_document.GetPageContent(m_document.FindPage(&page), shown);
    content.showChapters |= m_part == PagePart::Thumbnails; // also while the menu does without them
    return CreateDrawObjects(shown, content);
}

// All samples leave room for the widest effect of any, so that they can be compared.
void XmlObjectSwatch::MeasureMargins(const Page& page) {
    m_margins = {};
    for (int i = 0; i < GetCount(); ++i) {
        const XmlObject& object = *static_cast<const Cell*>(GetCell(i))->object;
        const bool hasEffects = dynamic_cast<const XmlEffect*>(&object) || dynamic_cast<const XmlEffectTheme*>(&object);
        if (i > 0 && !hasEffects) { // it has those of the page, like the first
            continue;
        }
        for (const Kernel::CPtr<DrawObject>& sample : GetSamples(MakeObjects(page, object), m_part)) {
            const CRect margins = GetMargins(*sample);
            m_margins = {std::max(m_margins.left, margins.left), std::max(m_margins.top, margins.top),
                         std::max(m_margins.right, margins.right), std::max(m_margins.bottom, margins.bottom)};
        }
    }
}

void XmlObjectSwatch::Order(const Cell& cell, const CSize& size) {
    const Page* const page = GetShownPage();
    if (!page || size.cx <= 0 || size.cy <= 0) {
        return;
    }
    Objects objects = MakeObjects(*page, *cell.object);
    RendererInfo info = m_document.GetRendererInfo(*page);
    info.size = size;
    if (m_part == PagePart::Background) {
        std::erase_if(objects, [](const auto& object) { return !dynamic_cast<BackgroundDrawObject*>(object.Get()); });
    } else if (m_part != PagePart::Template && m_part != PagePart::Layout) {
        Objects samples = GetSamples(objects, m_part);
        if (samples.empty()) {
            return;
        }
        if (std::exchange(m_measured, m_revision) != m_revision) {
            MeasureMargins(*page);
        }
        CRect area = GetArea(samples, m_margins, size);
        MoveInto(info.logicalRect, area, samples);
        info.logicalRect = area;
        info.hiddenButtons.clear();
        std::erase_if(objects, [](const auto& object) { return !dynamic_cast<BackgroundDrawObject*>(object.Get()); });
        objects.insert(objects.end(), samples.begin(), samples.end());
    }
    m_renderer.AddRequest(std::make_unique<ASyncRendererRequest>(std::move(objects), info, cell.index));
}

// Cells order their pictures when they are painted. Those that have been scrolled away since can wait.
void XmlObjectSwatch::OnPaint() {
    OUISwatchWnd::OnPaint();
    CRect client;
    GetClientRect(&client);
    std::vector<int> seen;
    for (int i = 0; i < GetCount(); ++i) {
        if (!(GetCellRect(i) & client).IsRectEmpty()) {
            seen.push_back(i);
        }
    }
    m_renderer.PrioritiseRequests(seen);
}

LRESULT XmlObjectSwatch::OnRendered(WPARAM, LPARAM id) {
    const int index = static_cast<int>(id);
    const ASyncRenderer::Request request = m_renderer.GetCompletedRequest(index);
    if (auto* const cell = static_cast<Cell*>(GetCell(index)); cell && request) {
        cell->picture = request->GetRender();
        const CRect rect = GetCellRect(index);
        InvalidateRect(&rect, false);
    }
    return 0;
}
