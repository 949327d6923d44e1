#pragma once

// What lies on a page: pictures, shapes, buttons and texts, each with its place. As parts of a template they count in
// pixels and points; as parts of a page that is drawn, in its units.

#include "discdesigner/templates/XmlObject.h"

class XmlTransform : public XmlObject {
    DECLARE_SERIAL(XmlTransform)
public:
    // The point of its box, turned with it, that lies at the translation.
    enum TranslateAlign : std::int32_t {
        TopLeft,
        TopCentre,
        TopRight,
        CentreLeft,
        Centre,
        CentreRight,
        BottomLeft,
        BottomCentre,
        BottomRight
    };

    XmlTransform* Clone() const override { return new XmlTransform(*this); }
    const O2DLtScale& GetScale() const { return m_scale; }
    void SetScale(const O2DLtScale& scale) { m_scale = scale; }
    const O2DLtRotate& GetRotate() const { return m_rotate; }
    void SetRotate(const O2DLtRotate& rotate) { m_rotate = rotate; }
    const O2DLtTranslate& GetTranslate() const { return m_translate; }
    void SetTranslate(const O2DLtTranslate& translate) { m_translate = translate; }
    TranslateAlign GetTranslateAlign() const { return m_translateAlign; }
    void SetTranslateAlign(TranslateAlign align) { m_translateAlign = align; }

protected:
    std::vector<XmlField> GetFields() override;

private:
    O2DLtScale m_scale;
    O2DLtRotate m_rotate;
    O2DLtTranslate m_translate;
    TranslateAlign m_translateAlign = Centre;
};

class XmlLabel;

class XmlItem : public XmlTransform {
    DECLARE_SERIAL(XmlItem)
public:
    enum Type : std::int32_t { Empty, Image, QuickShape };

    XmlItem();
    XmlItem(const XmlItem& other);
    XmlItem& operator=(const XmlItem& other);
    ~XmlItem() override;
    XmlItem* Clone() const override { return new XmlItem(*this); }

    Type GetType() const { return m_type; }
    // Tells the places of a layout apart. A copy keeps it, so that what is drawn is known by its place; files don't.
    int GetID() const { return m_id; }
    void SetID(int id) { m_id = id; }
    const CSize& GetDim() const { return m_dim; }
    void SetDim(const CSize& dim) { m_dim = dim; }
    void ValidateDim(double aspectRatio); // gives it the shape of a page, by its height
    XmlLabel* GetLabel() const;           // of a chapter; null without. Copies share it
    void SetLabel(XmlLabel* label);

    std::vector<Element> GetElements(SaveType type) const override;

protected:
    explicit XmlItem(Type type);
    std::vector<XmlField> GetFields() override;
    void AddElement(XmlObject& object) override;

private:
    Type m_type;
    int m_id;
    CSize m_dim;
    Kernel::CPtr<XmlItem> m_label; // an XmlLabel
};

class XmlQuickShapeItem : public XmlItem {
    DECLARE_SERIAL(XmlQuickShapeItem)
public:
    XmlQuickShapeItem() : XmlItem(QuickShape) {}
    XmlQuickShapeItem* Clone() const override { return new XmlQuickShapeItem(*this); }

    int GetQuickShape() const { return m_quickShape; } // of the library of shapes; others draw nothing
    void SetQuickShape(int quickShape) { m_quickShape = quickShape; }
    int GetParam(int index) const; // of its handles: 0 to 3
    void SetParam(int index, int value);
    int GetBorderWidthL() const { return m_borderWidth; }
    void SetBorderWidth(int width) { m_borderWidth = width; }
    const CString& GetBorderColour() const { return m_borderColour; } // names
    void SetBorderColour(const CString& colour) { m_borderColour = colour; }
    const CString& GetBorderOpacity() const { return m_borderOpacity; }
    void SetBorderOpacity(const CString& opacity) { m_borderOpacity = opacity; }

protected:
    std::vector<XmlField> GetFields() override;
    bool FinishLoading(const XmlAttributes&) override { return GetType() == QuickShape; }

private:
    std::int32_t m_quickShape = -1;
    std::array<std::int32_t, 4> m_params = {};
    std::int32_t m_borderWidth = 0;
    CString m_borderColour, m_borderOpacity;
};

class XmlImageItem : public XmlItem {
    DECLARE_SERIAL(XmlImageItem)
public:
    XmlImageItem() : XmlItem(Image) {}
    XmlImageItem* Clone() const override { return new XmlImageItem(*this); }

    // The name of its picture, for each shape of page.
    virtual const CString& GetImageSymbol(bool widescreen) const { return widescreen ? m_wideImage : m_image; }
    virtual void SetImageSymbol(const CString& image, bool widescreen) { (widescreen ? m_wideImage : m_image) = image; }

protected:
    std::vector<XmlField> GetFields() override;
    bool FinishLoading(const XmlAttributes&) override { return GetType() == Image; }

private:
    CString m_wideImage, m_image;
};

class XmlButton : public XmlImageItem { // to other pages; one picture serves all shapes of page
    DECLARE_SERIAL(XmlButton)
public:
    enum Action : std::int32_t { None, Forward, Backward };  // BurnDoc::GetTarget says where each leads
    static constexpr Action Actions[] = {Backward, Forward}; // as they are drawn

    XmlButton* Clone() const override { return new XmlButton(*this); }
    Action GetAction() const { return m_action; }
    void SetAction(Action action) { m_action = action; }
    const CString& GetImageSymbol(bool = false) const override { return XmlImageItem::GetImageSymbol(false); }
    void SetImageSymbol(const CString& image, bool = false) override { XmlImageItem::SetImageSymbol(image, false); }

protected:
    std::vector<XmlField> GetFields() override;

private:
    Action m_action = None;
};
XmlWords GetXmlWords(XmlButton::Action);

class XmlText : public XmlItem {
    DECLARE_SERIAL(XmlText)
public:
    enum Align : std::int32_t { Left, Centre, Right };

    XmlText* Clone() const override { return new XmlText(*this); }
    const CString& GetText() const { return m_text; } // may have several lines
    void SetText(const CString& text) { m_text = text; }
    const CString& GetFont() const { return m_font; }
    void SetFont(const CString& face) { m_font = face; }
    Align GetAlign() const { return m_align; }
    void SetAlign(Align align) { m_align = align; }
    int GetPointSize() const { return m_pointSize; }
    void SetPointSize(int size) { m_pointSize = size; }
    const CString& GetColour() const { return m_colour; } // names
    void SetColour(const CString& colour) { m_colour = colour; }
    const CString& GetOpacity() const { return m_opacity; }
    void SetOpacity(const CString& opacity) { m_opacity = opacity; }
    bool GetBold() const { return m_bold; }
    void SetBold(bool bold) { m_bold = bold; }
    bool GetItalic() const { return m_italic; }
    void SetItalic(bool italic) { m_italic = italic; }
    bool GetUnderline() const { return m_underline; }
    void SetUnderline(bool underline) { m_underline = underline; }

protected:
    std::vector<XmlField> GetFields() override;

private:
    CString m_text, m_font;
    Align m_align = Left;
    std::int32_t m_pointSize = 12;
    CString m_colour, m_opacity;
    bool m_bold = false, m_italic = false, m_underline = false;
};

class XmlLabel : public XmlText { // of a chapter, whose name it shows: files don't keep its text
    DECLARE_SERIAL(XmlLabel)
public:
    XmlLabel* Clone() const override { return new XmlLabel(*this); }

protected:
    std::vector<XmlField> GetFields() override;
};

class XmlTitle : public XmlText { // of a page
    DECLARE_SERIAL(XmlTitle)
public:
    XmlTitle* Clone() const override { return new XmlTitle(*this); }
};
