#include "discdesigner/templates/XmlValues.h"

#include "platform/base/Archive.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"

IMPLEMENT_SERIAL(XmlDocSizeType, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlLabelName, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlNamedBool, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlNamedStringArray, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlColour, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlOpacity, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlFont, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlImage, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlBackground, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlMusic, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlUserResource, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlUserResourceBackground, XmlUserResource, 0 | CRuntimeClass::Versionable)

// --- Forms of their own --------------------------------------------------------------------------------------------
static XmlWords GetXmlWords(DocSize::Type) {
    static constexpr const char16_t* Words[] = {
        u"Unknown", u"NTSC_DVD", u"NTSC_VCD",           u"NTSC_DVD_WIDESCREEN", u"NTSC_VCD_WIDESCREEN",
        u"PAL_DVD", u"PAL_VCD",  u"PAL_DVD_WIDESCREEN", u"PAL_VCD_WIDESCREEN"};
    return {Words, u"Unknown"};
}

// With bars between; a bar within one is written as "%7C".
static CString ToXml(const XmlNamedStringArray::Strings& strings) {
    std::vector<CString> list = strings.list;
    for (CString& text : list) {
        text.Replace(u"%", u"%25");
        text.Replace(u"|", u"%7C");
    }
    return JoinXmlList(list, u'|');
}
static void FromXml(const CString& text, XmlNamedStringArray::Strings& strings) {
    strings.list = SplitXmlList(text, u'|');
    for (CString& each : strings.list) {
        each.Replace(u"%7C", u"|");
        each.Replace(u"%25", u"%");
    }
}

// Its name, then its colours.
static CString ToXml(const XmlBackground::Fill& fill) {
    std::vector<CString> list = fill.colours;
    list.insert(list.begin(), fill.name);
    return ToXml(list);
}
static void FromXml(const CString& text, XmlBackground::Fill& fill) {
    FromXml(text, fill.colours);
    if (!fill.colours.empty()) {
        fill.name = fill.colours.front();
        fill.colours.erase(fill.colours.begin());
    }
}

// --- The values ----------------------------------------------------------------------------------------------------
std::vector<XmlField> XmlDocSizeType::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"Type", m_type}});
}
std::vector<XmlField> XmlLabelName::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"Text", m_text}});
}
std::vector<XmlField> XmlNamedBool::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"Value", m_value}});
}
std::vector<XmlField> XmlNamedStringArray::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"Value", m_strings}});
}
std::vector<XmlField> XmlColour::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"Colour", m_colour}});
}
std::vector<XmlField> XmlOpacity::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"Opacity", m_opacity}});
}
std::vector<XmlField> XmlFont::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"FontFace", m_fontFace}, {u"Bold", m_bold}, {u"Italic", m_italic}});
}
std::vector<XmlField> XmlImage::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"Image", m_image}, {u"Mask", m_mask}});
}
std::vector<XmlField> XmlBackground::GetFields() {
    return Joined(XmlObject::GetFields(),
                  {{u"WSImage", m_wideImage}, {u"Image", m_image}, {u"Colour", m_colour}, {u"Fill", m_fill}});
}
std::vector<XmlField> XmlMusic::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"Music", m_music}});
}
std::vector<XmlField> XmlUserResource::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"Path", m_path}});
}

bool XmlUserResource::FinishLoading(const XmlAttributes&) {
    if (m_path == u"N\\A") {
        m_path.Empty();
    }
    return true;
}
void XmlUserResource::SetLiteralPath(const CString& path) {
    m_path = OCFileName::FromUNC(path);
}
bool XmlUserResource::ValidResourcePath(const CString& path) {
    return !path.IsEmpty() && KnownFiles::Recall(path).state == KnownFiles::There;
}

const CString XmlUserResourceBackground::m_csFixedName = u"{7888F989-5BE6-45bf-BDC9-C3E07415DA13}";
