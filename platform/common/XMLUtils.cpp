#include "platform/common/XMLUtils.h"

#include <pugixml.hpp>

namespace OCXMLUtils {

CString GetNodeName(const pugi::xml_node& node) {
    return CString::FromUtf8(node.name());
}

bool ValidateNodeName(const pugi::xml_node& node, const char* name) {
    return node.type() == pugi::node_element && std::string_view(node.name()) == name;
}

CAttributeMap::CAttributeMap(const pugi::xml_node& node) : m_node(node.internal_object()) {}

CString CAttributeMap::GetString(const char* name, const CString& fallback) const {
    const pugi::xml_attribute attribute = pugi::xml_node(m_node).attribute(name);
    return attribute ? CString::FromUtf8(attribute.value()) : fallback;
}

int CAttributeMap::GetLong(const char* name, int fallback) const {
    const CString value = GetString(name);
    return value.IsEmpty() ? fallback : _wtoi(value);
}

double CAttributeMap::GetDouble(const char* name, double fallback) const {
    const CString value = GetString(name);
    return value.IsEmpty() ? fallback : _wtof(value);
}

bool CAttributeMap::GetBool(const char* name, bool fallback) const {
    const CString value = GetString(name);
    return value.IsEmpty() ? fallback : value.CompareNoCase(u"true") == 0 || _wtoi(value) != 0;
}

void CAttributeMap::SetString(const char* name, const CString& value) {
    pugi::xml_node node(m_node);
    pugi::xml_attribute attribute = node.attribute(name);
    (attribute ? attribute : node.append_attribute(name)).set_value(value.ToUtf8().c_str());
}

void CAttributeMap::SetBool(const char* name, bool value) {
    SetString(name, value ? u"1" : u"0");
}

} // namespace OCXMLUtils
