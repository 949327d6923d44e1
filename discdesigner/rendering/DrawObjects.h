#pragma once

// The kinds of things on a page. Each is made from an object of a template, which counts in pixels and points, and then
// counts in the units of the page.

#include "discdesigner/rendering/DrawObject.h"
#include "discdesigner/templates/SyncBitmapCache.h"
#include "discdesigner/templates/XmlValues.h"
#include "platform/drawing/Fill.h"

// Fills the page: with a picture, else a colour, else a fill, else white.
class BackgroundDrawObject : public DrawObject {
public:
    explicit BackgroundDrawObject(const XmlBackground& background);
    explicit BackgroundDrawObject(const XmlUserResource& picture);
    explicit BackgroundDrawObject(COLORREF colour) : m_colour(colour) {}

    // A film is seen as it is after that time.
    void SetMoment(double seconds) { m_moment = seconds; }
    // Seen instead when the picture has gone or can't be read. It may also come back.
    void SetSubstitute(const Kernel::CPtr<const BackgroundDrawObject>& other) { m_substitute = other; }

    void Draw(OrvanGDI::CLtBitmap& page, const RendererInfo& info) const override;

private:
    Kernel::CPtr<OrvanGDI::CLtBitmap> GetPicture() const;

    double m_moment = 0;
    CString m_picture; // a path; empty without
    bool m_isOfUser = false;
    std::optional<COLORREF> m_colour;
    std::shared_ptr<const OrvanGDI::CFill> m_fill; // in pixels of the page
    Kernel::CPtr<const BackgroundDrawObject> m_substitute;
};

// A shape with a border, filled with a picture of the film.
class QSDrawObject : public OutlineDrawObject, public XmlQuickShapeItem {
public:
    explicit QSDrawObject(const XmlQuickShapeItem& item);
    void SetPicture(const Kernel::CPtr<OrvanGDI::CLtBitmap>& picture) { m_picture = picture; } // instead of the film's

protected:
    Shape GetShape() const override;
    double GetBorderWidth() const override { return GetBorderWidthL(); }
    void DrawLayer(OrvanAV::CBitmap& layer, const Shape& shape, const O2DLtGeneral& toLayer,
                   const RendererInfo& info) const override;

private:
    const XmlItem& GetItem() const override { return *this; }
    Kernel::CPtr<OrvanGDI::CLtBitmap> m_picture;
};

// A picture of the film, seen through the mask of a frame.
class ImageDrawObject : public OutlineDrawObject, public XmlImageItem {
public:
    explicit ImageDrawObject(const XmlImageItem& item);
    void SetPicture(const Kernel::CPtr<OrvanGDI::CLtBitmap>& picture) { m_picture = picture; } // instead of the film's

protected:
    void DrawLayer(OrvanAV::CBitmap& layer, const Shape& shape, const O2DLtGeneral& toLayer,
                   const RendererInfo& info) const override;

private:
    const XmlItem& GetItem() const override { return *this; }
    Kernel::CPtr<OrvanGDI::CLtBitmap> m_picture;
};

// As large as its picture.
class ButtonDrawObject : public OutlineDrawObject, public XmlButton {
public:
    explicit ButtonDrawObject(const XmlButton& button);
    void SetImageSymbol(const CString& image, bool widescreen = false) override;
    void SetUseMask(bool useMask) { m_useMask = useMask; } // draws that instead of the picture

protected:
    void DrawLayer(OrvanAV::CBitmap& layer, const Shape& shape, const O2DLtGeneral& toLayer,
                   const RendererInfo& info) const override;

private:
    const XmlItem& GetItem() const override { return *this; }
    SyncBitmapCache::Picture GetPicture(bool mask) const;
    bool m_useMask = false;
};

// As large as its text.
class TextDrawObject : public OutlineDrawObject {
protected:
    virtual CSize GetRoom() const { return {}; } // longer texts are broken into lines, and cut; empty: no limit
    Shape GetShape() const override;
    void DrawLayer(OrvanAV::CBitmap& layer, const Shape& shape, const O2DLtGeneral& toLayer,
                   const RendererInfo& info) const override;

private:
    const XmlItem& GetItem() const override { return GetTextItem(); }
    virtual const XmlText& GetTextItem() const = 0;
};
class LabelDrawObject : public TextDrawObject, public XmlLabel {
public:
    explicit LabelDrawObject(const XmlLabel& label);

private:
    CSize GetRoom() const override { return GetDim(); }
    const XmlText& GetTextItem() const override { return *this; }
};
class TitleDrawObject : public TextDrawObject, public XmlTitle {
public:
    explicit TitleDrawObject(const XmlTitle& title);

private:
    const XmlText& GetTextItem() const override { return *this; }
};

// Where a text can be clicked on and chosen: without letters it takes the room of a word. Measured on a copy, since the
// object may just be drawn.
template<class Text>
DrawObject::Quads GetQuadsOfWord(const Text& text) {
    if (!CString(text.GetText()).Trim().IsEmpty()) {
        return text.GetLogicalQuads();
    }
    const Kernel::CPtr<Text> copy = new Text(text);
    copy->SetText(u"Some text");
    return copy->GetLogicalQuads();
}
