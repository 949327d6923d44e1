#include "discdesigner/templates/XmlFiles.h"

#include "platform/base/File.h"
#include "platform/common/FileName.h"

#include <pugixml.hpp>

namespace {

constexpr int Deepest = 32; // elements within each other: a damaged file must not fill the stack

// What stands in an attribute for the end of a line.
constexpr std::pair<const char16_t*, const char16_t*> LineEnds[] = {
    {u"\r\n", u"{105B7425-729C-4767-AE11-9BD06E1945AF}"},
    {u"\n", u"{D462F0D4-0CEE-4319-AF51-70C5273D391A}"},
};

// --- Reading -------------------------------------------------------------------------------------------------------
using Objects = std::vector<Kernel::CPtr<XmlObject>>;

XmlAttributes GetAttributes(const pugi::xml_node& node) {
    XmlAttributes attributes;
    for (const pugi::xml_attribute& attribute : node.attributes()) {
        CString value = CString::FromUtf8(attribute.value());
        for (const auto& [lineEnd, token] : LineEnds) {
            value.Replace(token, lineEnd);
        }
        attributes.Add(CString::FromUtf8(attribute.name()), value);
    }
    return attributes;
}

CString GetClassName(const pugi::xml_node& node) { // also a text is taken for one
    const CString name = CString::FromUtf8(node.type() == pugi::node_element ? node.name() : node.value()).Trim();
    return name.Mid(name.Find(u':') + 1);
}

bool Read(const pugi::xml_node& node, Objects& objects, int depth) {
    const CRuntimeClass* const kind = CRuntimeClass::FromName(GetClassName(node));
    if (!kind || !kind->m_pfnCreateObject) {
        return true;
    }
    if (!kind->IsDerivedFrom(RUNTIME_CLASS(XmlObject)) || depth == Deepest) { // no file makes a window
        return false;
    }
    Objects within;
    for (const pugi::xml_node& child : node.children()) {
        if (!Read(child, within, depth + 1)) {
            return false;
        }
    }
    const Kernel::CPtr<XmlObject> object = dynamic_cast<XmlObject*>(kind->CreateObject());
    if (!object->Load(GetAttributes(node), within)) {
        return false;
    }
    objects.push_back(object);
    return true;
}

Objects GetObjects(const pugi::xml_document& document) {
    Objects objects;
    Read(document.document_element(), objects, 0);
    return objects;
}

// --- Writing -------------------------------------------------------------------------------------------------------
void Write(pugi::xml_node parent, const XmlObject::Element& element, XmlObject::SaveType type) {
    pugi::xml_node node = parent.append_child(element.name.ToUtf8().c_str());
    for (auto [name, value] : element.object->Save(type)) {
        for (const auto& [lineEnd, token] : LineEnds) {
            value.Replace(lineEnd, token);
        }
        node.append_attribute(name.ToUtf8().c_str()) = value.ToUtf8().c_str();
    }
    for (const XmlObject::Element& each : element.object->GetElements(type)) {
        Write(node, each, type);
    }
}

struct TextWriter : pugi::xml_writer {
    std::string text;
    void write(const void* data, std::size_t size) override { text.append(static_cast<const char*>(data), size); }
};

std::string GetXml(const XmlObject& object, XmlObject::SaveType type) {
    pugi::xml_document document;
    Write(document, {&object}, type);
    TextWriter writer;
    document.save(writer, " ", pugi::format_default | pugi::format_no_declaration, pugi::encoding_utf8);
    return writer.text;
}

} // namespace

bool XmlObjectLoader::Load(const CString& path) {
    m_objects.clear();
    pugi::xml_document document;
    if (OCFileName::GetExt(path).CompareNoCase(u"xml") != 0 || !document.load_file(path.ToUtf8().c_str())) {
        return false;
    }
    m_objects = ::GetObjects(document);
    return true;
}

bool XmlObjectLoader::LoadText(const CString& text) {
    m_objects.clear();
    pugi::xml_document document;
    if (!document.load_string(text.ToUtf8().c_str())) {
        return false;
    }
    m_objects = ::GetObjects(document);
    return true;
}

bool XmlObjectSaver::Save(const CString& path, const XmlObject& object, XmlObject::SaveType type) {
    const std::string text = GetXml(object, type);
    CReplaceFile file;
    if (!file.Open(path, CFile::modeCreate | CFile::modeWrite)) {
        return false;
    }
    try {
        file.Write(text.data(), static_cast<UINT>(text.size()));
        file.Close();
        return true;
    } catch (CFileException* error) {
        error->Delete();
        return false;
    }
}

CString XmlObjectSaver::SaveText(const XmlObject& object, XmlObject::SaveType type) {
    return CString::FromUtf8(GetXml(object, type));
}
