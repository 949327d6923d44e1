#pragma once

// What designs keep under a name of its own: single values, colours and fonts, pictures, music and files of the user.

#include "discdesigner/templates/DocSize.h"
#include "discdesigner/templates/XmlObject.h"

// --- Single values, as the program and the designer exchange them ---------------------------------------------------
class XmlDocSizeType : public XmlObject {
    DECLARE_SERIAL(XmlDocSizeType)
public:
    XmlDocSizeType* Clone() const override { return new XmlDocSizeType(*this); }
    DocSize::Type GetType() const { return m_type; }
    void SetType(DocSize::Type type) { m_type = type; }

protected:
    std::vector<XmlField> GetFields() override;

private:
    DocSize::Type m_type = DocSize::Unknown;
};

class XmlLabelName : public XmlObject {
    DECLARE_SERIAL(XmlLabelName)
public:
    XmlLabelName* Clone() const override { return new XmlLabelName(*this); }
    const CString& GetText() const { return m_text; }
    void SetText(const CString& text) { m_text = text; }

protected:
    std::vector<XmlField> GetFields() override;

private:
    CString m_text;
};

class XmlNamedBool : public XmlObject {
    DECLARE_SERIAL(XmlNamedBool)
public:
    XmlNamedBool* Clone() const override { return new XmlNamedBool(*this); }
    bool GetBool() const { return m_value; }
    void SetBool(bool value) { m_value = value; }

protected:
    std::vector<XmlField> GetFields() override;

private:
    bool m_value = false;
};

class XmlNamedStringArray : public XmlObject {
    DECLARE_SERIAL(XmlNamedStringArray)
public:
    XmlNamedStringArray* Clone() const override { return new XmlNamedStringArray(*this); }
    const std::vector<CString>& GetArray() const { return m_strings.list; }
    void SetArray(const std::vector<CString>& strings) { m_strings.list = strings; }
    void AddString(const CString& text) { m_strings.list.push_back(text); }

    struct Strings { // may hold any character
        std::vector<CString> list;
    };

protected:
    std::vector<XmlField> GetFields() override;

private:
    Strings m_strings;
};

// --- Colours and fonts ----------------------------------------------------------------------------------------------
class XmlColour : public XmlObject {
    DECLARE_SERIAL(XmlColour)
public:
    XmlColour* Clone() const override { return new XmlColour(*this); }
    COLORREF GetColour() const { return m_colour; }
    void SetColour(COLORREF colour) { m_colour = colour; }

protected:
    std::vector<XmlField> GetFields() override;

private:
    COLORREF m_colour = RGB(0, 0, 0);
};

class XmlOpacity : public XmlObject {
    DECLARE_SERIAL(XmlOpacity)
public:
    XmlOpacity* Clone() const override { return new XmlOpacity(*this); }
    BYTE GetOpacity() const { return static_cast<BYTE>(m_opacity); }
    void SetOpacity(BYTE opacity) { m_opacity = opacity; }

protected:
    std::vector<XmlField> GetFields() override;

private:
    std::int32_t m_opacity = 255;
};

class XmlFont : public XmlObject {
    DECLARE_SERIAL(XmlFont)
public:
    XmlFont* Clone() const override { return new XmlFont(*this); }
    const CString& GetFontFace() const { return m_fontFace; }
    void SetFontFace(const CString& fontFace) { m_fontFace = fontFace; }
    bool GetBold() const { return m_bold; }
    void SetBold(bool bold) { m_bold = bold; }
    bool GetItalic() const { return m_italic; }
    void SetItalic(bool italic) { m_italic = italic; }

protected:
    std::vector<XmlField> GetFields() override;

private:
    CString m_fontFace = u"Arial";
    bool m_bold = false;
    bool m_italic = false;
};

// --- Pictures, music, files -----------------------------------------------------------------------------------------
class XmlImage : public XmlObject { // paths with the symbol of their folder
    DECLARE_SERIAL(XmlImage)
public:
    XmlImage* Clone() const override { return new XmlImage(*this); }
    const CString& GetImage() const { return m_image; }
    void SetImage(const CString& path) { m_image = path; }
    const CString& GetMask() const { return m_mask; } // black where a film is seen through the picture; may be empty
    void SetMask(const CString& path) { m_mask = path; }

protected:
    std::vector<XmlField> GetFields() override;

private:
    CString m_image, m_mask;
};

// A picture for each shape of page; without one a colour, or else a fill. All of them by their names.
class XmlBackground : public XmlObject {
    DECLARE_SERIAL(XmlBackground)
public:
    XmlBackground* Clone() const override { return new XmlBackground(*this); }
    const CString& GetImageSymbol(bool widescreen) const { return widescreen ? m_wideImage : m_image; }
    void SetImageSymbol(const CString& image, bool widescreen) { (widescreen ? m_wideImage : m_image) = image; }
    const CString& GetColour() const { return m_colour; }
    void SetColour(const CString& colour) { m_colour = colour; }

    struct Fill {
        CString name;
        std::vector<CString> colours; // along the fill
    };
    const Fill& GetFill() const { return m_fill; }
    void SetFill(const Fill& fill) { m_fill = fill; }

protected:
    std::vector<XmlField> GetFields() override;

private:
    CString m_wideImage, m_image, m_colour;
    Fill m_fill;
};

class XmlMusic : public XmlObject {
    DECLARE_SERIAL(XmlMusic)
public:
    XmlMusic* Clone() const override { return new XmlMusic(*this); }
    const CString& GetMusic() const { return m_music; }
    void SetMusic(const CString& path) { m_music = path; }

protected:
    std::vector<XmlField> GetFields() override;

private:
    CString m_music;
};

class XmlUserResource : public XmlObject { // a file that the user chose
    DECLARE_SERIAL(XmlUserResource)
public:
    XmlUserResource* Clone() const override { return new XmlUserResource(*this); }
    const CString& GetLiteralPath() const { return m_path; }
    void SetLiteralPath(const CString& path);

    bool ValidResourcePath() const { return ValidResourcePath(m_path); } // is there such a file?
    static bool ValidResourcePath(const CString& path);

protected:
    std::vector<XmlField> GetFields() override;
    bool FinishLoading(const XmlAttributes& attributes) override;

private:
    CString m_path;
};

class XmlUserResourceBackground : public XmlUserResource {
    DECLARE_SERIAL(XmlUserResourceBackground)
public:
    XmlUserResourceBackground* Clone() const override { return new XmlUserResourceBackground(*this); }
    static const CString m_csFixedName; // the name of all: each page has a picture of the user's
    const CString& GetName() const override { return m_csFixedName; }
};
