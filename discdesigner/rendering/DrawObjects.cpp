#include "discdesigner/rendering/DrawObjects.h"

#include "discdesigner/rendering/BitmapTools.h"
#include "discdesigner/templates/MenuResources.h"
#include "discdesigner/templates/XmlFills.h"
#include "engine/text/GDIContext.h"
#include "platform/geometry/QuickShape.h"
#include "platform/raster/Blend.h"

using OrvanAV::CBrush;
using OrvanAV::CGDIContext;
using Picture = Kernel::CPtr<OrvanGDI::CLtBitmap>;

namespace {

constexpr ResampleOption::Type Fine = ResampleOption::CubicTaylor;

// From pixels to the units of a page.
template<class Item>
Item InUnits(Item item) {
    const O2DLtTranslate& place = item.GetTranslate();
    item.SetTranslate({place.GetX() * MenuUnits::PerPixel, place.GetY() * MenuUnits::PerPixel});
    item.SetDim(MenuUnits::GetSize(item.GetDim()));
    return item;
}

CBrush MakeBrush(const CString& colourName, const CString& opacityName) { // black and opaque by default
    const auto* const colour = MenuResources::Find<XmlColour>(MenuPlaces::Colours, colourName);
    const auto* const opacity = MenuResources::Find<XmlOpacity>(MenuPlaces::Opacities, opacityName);
    return {OrvanGDI::CFillSolid(colour ? colour->GetColour() : RGB(0, 0, 0)),
            OrvanGDI::CTransparencyFlat(opacity ? opacity->GetOpacity() : 255)};
}

// Stretches a picture, or a part of it, over a rectangle of an object's plane.
void DrawPicture(OrvanAV::CBitmap& layer, const Kernel::CBaseBitmap& picture, const CRect& part,
                 const O2DDblRect& place, const O2DLtGeneral& toLayer, BlendMode::Type mode = BlendMode::Normal) {
    O2DLtGeneral toPicture;
    if ((O2DLtGeneral::FromTo(part, place) + toLayer).GetInverse(toPicture)) {
        BlendPicture(layer, CRect(CPoint(), layer.Size()), picture, part, toPicture, Fine, mode);
    }
}
void DrawPicture(OrvanAV::CBitmap& layer, const Kernel::CBaseBitmap& picture, const O2DDblRect& place,
                 const O2DLtGeneral& toLayer, BlendMode::Type mode = BlendMode::Normal) {
    DrawPicture(layer, picture, CRect(CPoint(), picture.Size()), place, toLayer, mode);
}

} // namespace

// --- Backgrounds ---------------------------------------------------------------------------------------------------
BackgroundDrawObject::BackgroundDrawObject(const XmlBackground& background) {
    const MenuResources* const resources = MenuResources::Get();
    const bool isWide = resources && resources->GetDocSize().IsWideScreen();
    if (const XmlImage* const image =
            MenuResources::Find<XmlImage>(MenuPlaces::Images, background.GetImageSymbol(isWide))) {
        m_picture = resources->GetPlaces().backgrounds.LiteralPath(image->GetImage());
    } else if (const auto* const colour = MenuResources::Find<XmlColour>(MenuPlaces::Colours, background.GetColour())) {
        m_colour = colour->GetColour();
    } else if (const auto* const fill = MenuResources::Find<XmlFill>(MenuPlaces::Fills, background.GetFill().name)) {
        m_fill = fill->CreateGDIFill(background.GetFill().colours);
    }
}
BackgroundDrawObject::BackgroundDrawObject(const XmlUserResource& picture)
    : m_picture(picture.GetLiteralPath()), m_isOfUser(true) {}

Kernel::CPtr<OrvanGDI::CLtBitmap> BackgroundDrawObject::GetPicture() const {
    const MenuResources* const resources = MenuResources::Get();
    if (!resources || m_picture.IsEmpty()) {
        return nullptr;
    }
    const Picture moving = m_moment > 0 ? resources->GetFilm().GetFrame(m_picture, m_moment) : nullptr;
    if (moving) {
        return moving;
    }
    SyncBitmapCache& pictures = resources->GetPictures();
    return (m_isOfUser ? pictures.GetUserPicture(m_picture) : pictures.GetPicture(m_picture)).bitmap;
}

void BackgroundDrawObject::Draw(OrvanGDI::CLtBitmap& page, const RendererInfo& info) const {
    const COLORREF colour = m_colour.value_or(RGB(255, 255, 255));
    page.Clear(colour | 0xFF000000);
    if (const Picture picture = GetPicture()) {
        // It covers the frame of the layout; what sticks out is cut off.
        const O2DDblRect frame = CRect(CPoint(), MenuUnits::GetSize(info.layoutDocSize.GetAuthorDim()));
        const double scale = std::max(frame.Width() / picture->Width(), frame.Height() / picture->Height());
        const O2DDblPoint middle(picture->Width() / 2.0, picture->Height() / 2.0);
        const O2DLtGeneral toPage = O2DLtTranslate(middle * -1) + O2DLtScale(scale, scale) +
                                    O2DLtTranslate(frame.CenterPoint()) + info.GetLogicalToDevice();
        BlendPicture(page, CRect(CPoint(), page.Size()), *picture, CRect(CPoint(), picture->Size()),
                     toPage.GetInverse(), Fine, BlendMode::Normal, 255, nullptr, false);
    } else if (m_fill) {
        m_fill->Draw(page, MenuUnits::FromPixels + info.GetLogicalToDevice());
    } else if (m_substitute) {
        m_substitute->Draw(page, info);
    }
}

// --- Shapes and frames ---------------------------------------------------------------------------------------------
QSDrawObject::QSDrawObject(const XmlQuickShapeItem& item) : XmlQuickShapeItem(InUnits(item)) {
    SetBorderWidth(item.GetBorderWidthL() * MenuUnits::PerPixel);
}

OutlineDrawObject::Shape QSDrawObject::GetShape() const {
    Shape shape{GetDim(), {}};
    if (const auto quickShape = O2DQuickShapesLibrary::Instance().CreateQuickShape(GetQuickShape())) {
        for (int i = 0; i < quickShape->GetNumParameters(); ++i) {
            O2DQuickShapeParam parameter = quickShape->GetParameter(i);
            parameter.SetValue(GetParam(i));
            quickShape->SetParameter(i, parameter);
        }
        shape.outline = quickShape->GetOutline(CRect(CPoint(), GetDim()));
    }
    return shape;
}

void QSDrawObject::DrawLayer(OrvanAV::CBitmap& layer, const Shape& shape, const O2DLtGeneral& toLayer,
                             const RendererInfo& info) const {
    CGDIContext context;
    context.SetDevice(&layer);
    if (const Picture picture = m_picture ? m_picture : GetPoster(info)) {
        OrvanGDI::CFillBitmap fill;
        fill.SetBitmapForFill(picture);
        fill.SetControlsForNonTiling(CoverPreservingAspect(picture->Size(), CRect(CPoint(), GetDim())));
        const CBrush brush(fill);
        context.PushWorldTransform(toLayer);
        context.PushBrush(&brush);
        context.PolyCurve(shape.outline);
        context.PopBrush();
        context.PopWorldTransform();
    }
    // Its line is as wide however the shape is stretched.
    if (O2DLtScale back; GetBorderWidthL() > 0 && GetScale().GetInverse(back)) {
        O2DOutline outline = shape.outline;
        outline.Transform(GetScale());
        const CBrush colour = MakeBrush(GetBorderColour(), GetBorderOpacity());
        OrvanAV::CPen pen(GetBorderWidthL(), *colour.GetFill());
        pen.SetTrans(*colour.GetTrans());
        context.PushWorldTransform(back + toLayer);
        context.PushPen(&pen);
        context.PolyCurve(outline);
    }
}

ImageDrawObject::ImageDrawObject(const XmlImageItem& item) : XmlImageItem(InUnits(item)) {}

void ImageDrawObject::DrawLayer(OrvanAV::CBitmap& layer, const Shape& shape, const O2DLtGeneral& toLayer,
                                const RendererInfo& info) const {
    const CRect frame(CPoint(), shape.frame);
    if (const Picture picture = m_picture ? m_picture : GetPoster(info)) {
        const CRect part = FitRectPreservingAspect(frame.Size(), CRect(CPoint(), picture->Size()), true);
        DrawPicture(layer, *picture, part, frame, toLayer);
    }
    const XmlImage* const image =
        MenuResources::Find<XmlImage>(MenuPlaces::Images, GetImageSymbol(info.layoutDocSize.IsWideScreen()));
    if (!image) {
        return;
    }
    const MenuResources& resources = *MenuResources::Get();
    const auto draw = [&](const Picture& picture, BlendMode::Type mode) {
        if (picture) {
            DrawPicture(layer, *picture, FitRectPreservingAspect(picture->Size(), frame, true), toLayer, mode);
        }
    };
    draw(resources.GetPictures().GetMask(resources.GetPlaces().items.LiteralPath(image->GetMask())).bitmap,
         BlendMode::Mask);
    draw(resources.GetPictures().GetPicture(resources.GetPlaces().items.LiteralPath(image->GetImage())).bitmap,
         BlendMode::Normal);
}

// --- Buttons -------------------------------------------------------------------------------------------------------
ButtonDrawObject::ButtonDrawObject(const XmlButton& button) : XmlButton(InUnits(button)) {
    SetImageSymbol(button.GetImageSymbol());
}

void ButtonDrawObject::SetImageSymbol(const CString& image, bool) {
    XmlButton::SetImageSymbol(image);
    if (const SyncBitmapCache::Picture picture = GetPicture(false); picture.bitmap) {
        SetDim(MenuUnits::GetSize(picture.size));
    }
}

SyncBitmapCache::Picture ButtonDrawObject::GetPicture(bool mask) const {
    const XmlImage* const image = MenuResources::Find<XmlImage>(MenuPlaces::Images, GetImageSymbol());
    if (!image) {
        return {};
    }
    const MenuResources& resources = *MenuResources::Get();
    return resources.GetPictures().GetPicture(
        resources.GetPlaces().buttons.LiteralPath(mask ? image->GetMask() : image->GetImage()));
}

void ButtonDrawObject::DrawLayer(OrvanAV::CBitmap& layer, const Shape& shape, const O2DLtGeneral& toLayer,
                                 const RendererInfo&) const {
    if (const SyncBitmapCache::Picture picture = GetPicture(m_useMask); picture.bitmap) {
        DrawPicture(layer, *picture.bitmap, CRect(CPoint(), shape.frame), toLayer);
    }
}

// --- Texts ---------------------------------------------------------------------------------------------------------
namespace {

std::vector<CString> GetLines(CString text) {
    text.Replace(u"\r\n", u"\n");
    std::vector<CString> lines;
    for (int start = 0; start >= 0;) {
        const int end = text.Find(u'\n', start);
        lines.push_back(end < 0 ? text.Mid(start) : text.Mid(start, end - start));
        start = end < 0 ? -1 : end + 1;
    }
    return lines;
}

LOGFONTW GetFont(const XmlText& text) {
    const MenuResources* const resources = MenuResources::Get();
    const CString face = resources ? resources->ValidateFontFace(text.GetFont()) : text.GetFont();
    LOGFONTW font;
    font.lfHeight = -text.GetPointSize();
    font.lfWeight = text.GetBold() ? 700 : 400;
    font.lfItalic = text.GetItalic();
    font.lfCharSet = 1; // any
    std::copy_n(face.GetString(), std::min<int>(face.GetLength(), std::size(font.lfFaceName) - 1), font.lfFaceName);
    return font;
}

double GetWidth(const CString& line, const LOGFONTW& font) {
    return GetBBox(ShapeLine(line, font)).right;
}

// As many letters as fit, with a sign that there are more.
CString CutLine(const CString& line, const LOGFONTW& font, int width) {
    int fits = 0, tooMany = line.GetLength();
    const auto cut = [&](int letters) { return line.Left(letters).TrimRight() + u"\u2026"; };
    while (tooMany - fits > 1) {
        const int middle = (fits + tooMany) / 2;
        (GetWidth(cut(middle), font) <= width ? fits : tooMany) = middle;
    }
    return cut(fits);
}

std::size_t CountLines(const CSize& room, const LOGFONTW& font) {
    return static_cast<std::size_t>(std::max(room.cy / -font.lfHeight, 1));
}

// Breaks lines where their script allows it. What is too much for the room is cut off.
std::vector<CString> BreakLines(const std::vector<CString>& lines, const LOGFONTW& font, const CSize& room,
                                bool& isCut) {
    const std::size_t most = CountLines(room, font);
    std::vector<CString> result;
    for (CString rest : lines) {
        while (result.size() + 1 < most && GetWidth(rest, font) > room.cx) {
            int end = 0; // of what fits
            for (const int next : FindLineBreaks(rest)) {
                if (GetWidth(rest.Left(next).TrimRight(), font) > room.cx) {
                    break;
                }
                end = next;
            }
            if (end == 0) {
                break; // one long word
            }
            result.push_back(rest.Left(end).TrimRight());
            rest = rest.Mid(end);
        }
        if (result.size() == most) {
            isCut = true;
            result.back() = CutLine(result.back() + u' ' + rest, font, room.cx);
            return result;
        }
        const bool isTooLong = GetWidth(rest, font) > room.cx;
        isCut |= isTooLong;
        result.push_back(isTooLong ? CutLine(rest, font, room.cx) : rest);
    }
    return result;
}

LOGFONTW Scale(LOGFONTW font, double factor) {
    font.lfHeight = RoundToInt(font.lfHeight * factor);
    return font;
}

// Somewhat smaller letters may save the end of a text, and "Chapter 10" from two lines beside "Chapter 9" in one.
std::vector<CString> FitLines(const std::vector<CString>& lines, LOGFONTW& font, const CSize& room) {
    double widest = 1;
    for (const CString& line : lines) {
        widest = std::max(widest, GetWidth(line, font));
    }
    if (const double scale = std::min(room.cx / widest, 1.0);
        scale >= 0.85 && lines.size() <= CountLines(room, Scale(font, scale))) {
        font = Scale(font, scale);
        return lines;
    }
    for (const double scale : {1.0, 0.93, 0.86, 0.78, 0.7, 0.62}) {
        const LOGFONTW smaller = Scale(font, scale);
        bool isCut = false;
        const std::vector<CString> result = BreakLines(lines, smaller, room, isCut);
        if (!isCut) {
            font = smaller;
            return result;
        }
    }
    bool isCut = false;
    return BreakLines(lines, font, room, isCut);
}

template<class Text>
Text TextInUnits(const Text& text) {
    Text result = InUnits(text);
    result.SetPointSize(text.GetPointSize() * MenuUnits::PerPoint);
    return result;
}

} // namespace

// Its lines lie one height of the font apart.
OutlineDrawObject::Shape TextDrawObject::GetShape() const {
    const XmlText& text = GetTextItem();
    LOGFONTW font = GetFont(text);
    struct Line {
        std::vector<PlacedGlyph> glyphs;
        double width;
    };
    std::vector<Line> lines;
    double widest = 0;
    std::vector<CString> texts = GetLines(text.GetText());
    if (const CSize room = GetRoom(); room.cx > 0) {
        texts = FitLines(texts, font, room);
    }
    for (const CString& each : texts) {
        std::vector<PlacedGlyph> glyphs = ShapeLine(each, font);
        const double width = std::max(GetBBox(glyphs).right, 0.0);
        lines.push_back({std::move(glyphs), width});
        widest = std::max(widest, lines.back().width);
    }
    const double aligned = static_cast<int>(text.GetAlign()) / 2.0; // left, centre, right
    Shape shape;
    const FontMetrics metrics = text.GetUnderline() ? GetFontMetrics(font) : FontMetrics();
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const double left = (widest - lines[i].width) * aligned;
        const double baseline = -font.lfHeight * static_cast<double>(i + 1);
        for (PlacedGlyph& glyph : lines[i].glyphs) {
            glyph.place = glyph.place + O2DDblPoint(left, baseline);
        }
        shape.outline.Append(GetOutline(lines[i].glyphs));
        std::ranges::copy_if(lines[i].glyphs, std::back_inserter(shape.emoji), &PlacedGlyph::picture);
        if (text.GetUnderline() && lines[i].width > 0) {
            const double top = baseline + metrics.underlinePlace - metrics.underlineThickness / 2;
            O2DArrayDblPoint bar;
            bar.AppendRect({left, top, left + lines[i].width, top + metrics.underlineThickness});
            shape.underline.AppendPolygon(bar);
        }
    }
    const O2DDblRect box = shape.GetBBox();
    for (O2DOutline* const outline : {&shape.outline, &shape.underline}) {
        outline->Transform(O2DLtTranslate(-box.left, -box.top));
    }
    for (PlacedGlyph& glyph : shape.emoji) {
        glyph.place = glyph.place - O2DDblPoint(box.left, box.top);
    }
    shape.frame = {RoundToInt(box.Width()), RoundToInt(box.Height())};
    return shape;
}

void TextDrawObject::DrawLayer(OrvanAV::CBitmap& layer, const Shape& shape, const O2DLtGeneral& toLayer,
                               const RendererInfo&) const {
    const CBrush brush = MakeBrush(GetTextItem().GetColour(), GetTextItem().GetOpacity());
    CGDIContext context;
    context.SetDevice(&layer);
    context.PushWorldTransform(toLayer);
    context.PushBrush(&brush);
    context.PushFillMode(CGDIContext::Winding); // letters may overlap
    context.PolyCurve(shape.underline);
    context.PolyCurve(shape.outline);
    context.DrawGlyphs(shape.emoji);
}

LabelDrawObject::LabelDrawObject(const XmlLabel& label) : XmlLabel(TextInUnits(label)) {}
TitleDrawObject::TitleDrawObject(const XmlTitle& title) : XmlTitle(TextInUnits(title)) {}
