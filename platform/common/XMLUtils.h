#pragma once

// Attributes of XML elements as settings are: by name, with a default, and the same in every language.

#include "platform/base/String.h"

namespace pugi {
class xml_node;
struct xml_node_struct;
} // namespace pugi

namespace OCXMLUtils {

CString GetNodeName(const pugi::xml_node& node);
bool ValidateNodeName(const pugi::xml_node& node, const char* name); // an element of this name

class CAttributeMap {
public:
    explicit CAttributeMap(const pugi::xml_node& node);

    CString GetString(const char* name, const CString& fallback = {}) const;
    int GetLong(const char* name, int fallback = 0) const;
    double GetDouble(const char* name, double fallback = 0) const;
    bool GetBool(const char* name, bool fallback = false) const;

    void SetString(const char* name, const CString& value);
    void SetBool(const char* name, bool value); // "1" or "0"; "true" and "false" are read too

private:
    pugi::xml_node_struct* m_node;
};

} // namespace OCXMLUtils
