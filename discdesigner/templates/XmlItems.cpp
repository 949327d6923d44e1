#include "discdesigner/templates/XmlItems.h"

#include "platform/base/Archive.h"

#include <atomic>

IMPLEMENT_SERIAL(XmlTransform, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlItem, XmlTransform, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlQuickShapeItem, XmlItem, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlImageItem, XmlItem, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlButton, XmlImageItem, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlText, XmlItem, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlLabel, XmlText, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlTitle, XmlText, 0 | CRuntimeClass::Versionable)

// --- Words ---------------------------------------------------------------------------------------------------------
static XmlWords GetXmlWords(XmlTransform::TranslateAlign) {
    static constexpr const char16_t* Words[] = {u"TopLeft",    u"TopCentre",    u"TopRight",
                                                u"CentreLeft", u"Centre",       u"CentreRight",
                                                u"BottomLeft", u"BottomCentre", u"BottomRight"};
    return {Words, u"", XmlTransform::Centre};
}
static XmlWords GetXmlWords(XmlItem::Type) {
    static constexpr const char16_t* Words[] = {u"Empty", u"Image", u"QuickShape"};
    return {Words};
}
static XmlWords GetXmlWords(XmlText::Align) {
    static constexpr const char16_t* Words[] = {u"Left", u"Centre", u"Right"};
    return {Words};
}
XmlWords GetXmlWords(XmlButton::Action) {
    static constexpr const char16_t* Words[] = {u"None", u"Forward", u"Backward"};
    return {Words, u"None"};
}

// --- Places --------------------------------------------------------------------------------------------------------
std::vector<XmlField> XmlTransform::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"Scale", m_scale},
                                           {u"Rotate", m_rotate},
                                           {u"Translate", m_translate},
                                           {u"TranslateAlign", m_translateAlign}});
}

static int GetNewID() {
    static std::atomic<int> last = 0;
    return ++last;
}

XmlItem::XmlItem() : XmlItem(Empty) {}
XmlItem::XmlItem(Type type) : m_type(type), m_id(GetNewID()) {}
XmlItem::XmlItem(const XmlItem& other) = default;
XmlItem& XmlItem::operator=(const XmlItem& other) = default;
XmlItem::~XmlItem() = default;

XmlLabel* XmlItem::GetLabel() const {
    return static_cast<XmlLabel*>(m_label.Get());
}
void XmlItem::SetLabel(XmlLabel* label) {
    m_label = label;
}

void XmlItem::ValidateDim(double aspectRatio) {
    if (m_dim.cy != 0 && aspectRatio > 0) {
        SetScale({GetScale().GetRx(), GetScale().GetRx() * m_dim.cx / (aspectRatio * m_dim.cy)});
    }
}

std::vector<XmlField> XmlItem::GetFields() {
    return Joined(XmlTransform::GetFields(), {{u"Type", m_type, XmlField::Everywhere & ~XmlField::InLayouts},
                                              {u"Dim", m_dim, XmlField::InLayouts | XmlField::InArchives}});
}
std::vector<XmlObject::Element> XmlItem::GetElements(SaveType) const {
    return m_label ? std::vector<Element>{{m_label}} : std::vector<Element>();
}
void XmlItem::AddElement(XmlObject& object) {
    if (auto* const label = dynamic_cast<XmlLabel*>(&object); label && !m_label) {
        SetLabel(label);
    }
}

// --- Shapes, pictures, buttons -------------------------------------------------------------------------------------
int XmlQuickShapeItem::GetParam(int index) const {
    return index >= 0 && index < std::ssize(m_params) ? m_params[static_cast<std::size_t>(index)] : 0;
}
void XmlQuickShapeItem::SetParam(int index, int value) {
    if (index >= 0 && index < std::ssize(m_params)) {
        m_params[static_cast<std::size_t>(index)] = value;
    }
}

std::vector<XmlField> XmlQuickShapeItem::GetFields() {
    return Joined(XmlItem::GetFields(), {{u"QuickShape", m_quickShape},
                                         {u"Param1", m_params[0]},
                                         {u"Param2", m_params[1]},
                                         {u"Param3", m_params[2]},
                                         {u"Param4", m_params[3]},
                                         {u"BorderOpacity", m_borderOpacity},
                                         {u"BorderWidthL", m_borderWidth},
                                         {u"BorderColour", m_borderColour}});
}
std::vector<XmlField> XmlImageItem::GetFields() {
    return Joined(XmlItem::GetFields(), {{u"WSImage", m_wideImage}, {u"Image", m_image}});
}
std::vector<XmlField> XmlButton::GetFields() {
    return Joined(XmlImageItem::GetFields(), {{u"Action", m_action}});
}

// --- Texts ---------------------------------------------------------------------------------------------------------
std::vector<XmlField> XmlText::GetFields() {
    constexpr unsigned Looks = XmlField::InTemplates | XmlField::InArchives; // which layouts leave open
    constexpr unsigned Fits = XmlField::InLayouts | XmlField::InArchives;
    return Joined(XmlItem::GetFields(), {{u"Text", m_text, Looks},
                                         {u"Font", m_font, Looks},
                                         {u"Bold", m_bold, Looks},
                                         {u"Italic", m_italic, Looks},
                                         {u"Underline", m_underline, Looks},
                                         {u"Align", m_align, Fits},
                                         {u"PointSize", m_pointSize, Fits},
                                         {u"Colour", m_colour, Looks},
                                         {u"Opacity", m_opacity, Looks}});
}
std::vector<XmlField> XmlLabel::GetFields() {
    std::vector<XmlField> fields = XmlText::GetFields();
    std::erase_if(fields, [](const XmlField& field) { return field.GetName() == u"Text"; });
    return fields;
}
