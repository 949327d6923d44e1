#include "app/shell/StyleImport.h"

#include "discdesigner/templates/XmlEffects.h"
#include "discdesigner/templates/XmlFiles.h"
#include "platform/base/Path.h"
#include "platform/common/XMLUtils.h"

#include <pugixml.hpp>
#include <sstream>

using namespace OrvanGDI;
using OCXMLUtils::CAttributeMap;

namespace {

// A new object of the class that the element names; null when it is no T.
template<class T>
std::unique_ptr<T> CreateObject(const pugi::xml_node& element) {
    std::unique_ptr<CObject> object(CRuntimeClass::CreateObject(CAttributeMap(element).GetString("_class")));
    T* const wanted = dynamic_cast<T*>(object.get());
    return std::unique_ptr<T>(wanted ? (object.release(), wanted) : nullptr);
}

COLORREF ReadColour(const CString& text) { // "#RRGGBB"
    const auto value = static_cast<DWORD>(std::strtoul(text.Mid(1).ToUtf8().c_str(), nullptr, 16));
    return RGB(value >> 16 & 0xFF, value >> 8 & 0xFF, value & 0xFF);
}

std::unique_ptr<CFill> ReadFill(const pugi::xml_node& element) {
    std::unique_ptr<CFill> fill = CreateObject<CFill>(element);
    const CString text = CAttributeMap(element).GetString("Colours");
    std::vector<COLORREF> colours;
    int start = 0;
    for (CString colour = text.Tokenize(u" ", start); start >= 0; colour = text.Tokenize(u" ", start)) {
        colours.push_back(ReadColour(colour));
    }
    if (auto* const solid = dynamic_cast<CFillSolid*>(fill.get()); solid && !colours.empty()) {
        solid->SetColour(CRGBColour(colours.front()));
    } else if (auto* const gradient = dynamic_cast<CFillGradient*>(fill.get())) {
        constexpr int End = 10'000;
        const int steps = std::max(static_cast<int>(colours.size()) - 1, 1);
        for (int i = 0; i < std::ssize(colours); ++i) {
            gradient->Add({CRGBColour(colours[static_cast<std::size_t>(i)]), i * End / steps});
        }
    }
    return fill;
}

std::optional<CLayerEffects> ReadEffects(const pugi::xml_node& element) {
    if (CAttributeMap(element).GetString("_class") != u"CLayerEffects") {
        return {};
    }
    std::vector<Kernel::CPtr<XmlObject>> read;
    std::vector<const XmlEffect*> list;
    for (const pugi::xml_node& child : element.children()) {
        std::ostringstream text;
        child.print(text);
        XmlObjectLoader loader;
        if (loader.LoadText(CString::FromUtf8(text.str())) && loader.GetObject<XmlEffect>()) {
            list.push_back(loader.GetObject<XmlEffect>());
            read.push_back(loader.GetObjects().front());
        }
    }
    CLayerEffects effects;
    XmlEffect::ApplyEffects(effects, list);
    return effects;
}

CObjectStyle ReadStyle(const pugi::xml_node& attributes) {
    CObjectStyle style;
    std::unique_ptr<CFill> lineFill;
    std::unique_ptr<CLineStyle> lineStyle;
    for (const pugi::xml_node& item : attributes.children("_item")) {
        const CString kind = CAttributeMap(item).GetString("_class");
        if (kind == u"ObStyleAtt_FilterEffect") {
            style.effects = ReadEffects(item.child("LayerEffects"));
        } else if (kind == u"ObStyleAtt_BrushFill") {
            style.fill = Cloned<CFill>(ReadFill(item.child("fill")).release());
        } else if (kind == u"ObStyleAtt_LineFill") {
            lineFill = ReadFill(item.child("fill"));
        } else if (kind == u"ObStyleAtt_LineStyle") {
            lineStyle = CreateObject<CLineStyle>(item.child("LineStyle"));
            if (lineStyle) {
                lineStyle->SetWidth(CAttributeMap(item.child("LineStyle")).GetDouble("Width", 1));
            }
        } else if (kind == u"ObStyleAtt_Text_GlyphAtts") {
            style.face = CAttributeMap(item.child("GlyphAtts").child("strings")).GetString("FontFace");
        }
    }
    if (lineFill) {
        style.pen = OrvanAV::CPen(1, *lineFill);
        if (lineStyle) {
            style.pen->SetLineStyle(*lineStyle);
        }
    }
    return style;
}

} // namespace

std::optional<std::vector<CObjectStyle>> ReadStyles(const CString& path) {
    pugi::xml_document document;
    if (!document.load_file(ToNative(path).c_str())) {
        return {};
    }
    const pugi::xml_node list = document.document_element().child("StylesV");
    if (!list) {
        return {};
    }
    const auto items = list.children("_item");
    std::vector<std::optional<CObjectStyle>> places(
        static_cast<std::size_t>(std::distance(items.begin(), items.end())));
    for (const pugi::xml_node& item : items) {
        const int number = CAttributeMap(item).GetLong("Label");
        if (number >= 1 && number <= std::ssize(places) && item.child("Atts")) {
            places[static_cast<std::size_t>(number - 1)] = ReadStyle(item.child("Atts"));
        }
    }
    std::vector<CObjectStyle> styles;
    for (std::optional<CObjectStyle>& style : places) {
        if (style) {
            styles.push_back(std::move(*style));
        }
    }
    return styles;
}
