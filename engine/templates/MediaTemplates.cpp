#include "engine/templates/MediaTemplates.h"

#include "engine/templates/TemplateVisitors.h"
#include "platform/base/File.h"
#include "platform/common/XMLUtils.h"

#include <pugixml.hpp>
#include <sstream>

namespace OrvanAV {

using OCXMLUtils::CAttributeMap;
using ByName = CMediaTemplateVisitorGetTemplateFromName;

namespace {

constexpr const char* RootName = "OrvanXML";
constexpr const char16_t* FormatVersion = u"1.0";
constexpr std::size_t LargestFile = 64 << 20;
constexpr int DeepestFolder = 64; // reading calls itself

std::string TextOf(const pugi::xml_node& node) {
    std::ostringstream text;
    node.print(text, "", pugi::format_raw);
    return text.str();
}

// Comments and declarations count as nodes: where the format has no place for one, it is refused.
bool ReadDocument(const std::string& text, CMediaTemplateObject& into) {
    pugi::xml_document document;
    if (!document.load_buffer(text.data(), text.size(), pugi::parse_full)) {
        return false;
    }
    const pugi::xml_node root = document.first_child();
    return OCXMLUtils::ValidateNodeName(root, RootName) && CAttributeMap(root).GetString("version") == FormatVersion &&
           into.Load(root.first_child());
}

bool WriteDocument(const CMediaTemplateObject& from, std::string& text) {
    pugi::xml_document document;
    const pugi::xml_node root = document.append_child(RootName);
    CAttributeMap(root).SetString("version", FormatVersion);
    if (!from.Save(root)) {
        return false;
    }
    text = TextOf(root);
    return true;
}

int DepthOf(pugi::xml_node node) {
    int depth = 0;
    while ((node = node.parent())) {
        ++depth;
    }
    return depth;
}

} // namespace

#define IMPLEMENT_TEMPLATE_NODE(Node, Visit)                                                                           \
    Visit_Result Node::Accept(CMediaTemplateVisitor& visitor) const {                                                  \
        return visitor.Visit(this);                                                                                    \
    }                                                                                                                  \
    Visit_Result Node::Accept(CMediaTemplateVisitor& visitor) {                                                        \
        return visitor.Visit(this);                                                                                    \
    }

IMPLEMENT_TEMPLATE_NODE(CMediaTemplateAttribute, VisitMediaTemplateAttribute)
IMPLEMENT_TEMPLATE_NODE(CMediaTemplateEmbeddedXml, VisitMediaTemplateEmbeddedXml)
IMPLEMENT_TEMPLATE_NODE(CMediaTemplateVideoStream, VisitMediaTemplateVideoStream)
IMPLEMENT_TEMPLATE_NODE(CMediaTemplateAudioStream, VisitMediaTemplateAudioStream)
IMPLEMENT_TEMPLATE_NODE(CMediaTemplateVideoCompression, VisitMediaTemplateVideoCompression)
IMPLEMENT_TEMPLATE_NODE(CMediaTemplateAudioCompression, VisitMediaTemplateAudioCompression)
IMPLEMENT_TEMPLATE_NODE(CMediaTemplateMux, VisitMediaTemplateMux)
IMPLEMENT_TEMPLATE_NODE(CMediaTemplate, VisitMediaTemplate)
IMPLEMENT_TEMPLATE_NODE(CMediaTemplateFolder, VisitMediaTemplateFolder)
IMPLEMENT_TEMPLATE_NODE(CMediaTemplates, VisitMediaTemplates)

// --- Any node --------------------------------------------------------------------------------------------------------
CMediaTemplateObject::CMediaTemplateObject(const CMediaTemplateObject& other) : OCTree(other), m_name(other.m_name) {
    for (const CMediaTemplateObject* child = other.GetChild(); child; child = child->GetRightSibling()) {
        AddChild(child->BaseClone());
    }
}

bool CMediaTemplateObject::Load(const pugi::xml_node& element) {
    if (!OCXMLUtils::ValidateNodeName(element, GetNodeName())) {
        return false;
    }
    m_name = CAttributeMap(element).GetString("Name");
    return LoadContent(element);
}

bool CMediaTemplateObject::LoadContent(const pugi::xml_node& element) {
    pugi::xml_node cursor = element.first_child();
    LoadAttributeChildren(cursor);
    return true;
}

template<class Node>
bool CMediaTemplateObject::LoadChild(pugi::xml_node& cursor) {
    auto child = std::make_unique<Node>();
    if (!child->Load(cursor)) {
        return false;
    }
    Add(std::move(child));
    cursor = cursor.next_sibling();
    return true;
}

void CMediaTemplateObject::LoadAttributeChildren(pugi::xml_node& cursor) {
    while (LoadChild<CMediaTemplateAttribute>(cursor)) {
    }
}

bool CMediaTemplateObject::Save(pugi::xml_node parent) const {
    const pugi::xml_node element = parent.append_child(GetNodeName());
    CAttributeMap(element).SetString("Name", m_name);
    bool isSaved = SaveAttributes(element);
    for (const CMediaTemplateObject* child = GetChild(); child && isSaved; child = child->GetRightSibling()) {
        isSaved = child->Save(element);
    }
    return isSaved;
}

bool CMediaTemplateObject::SaveAttributes(pugi::xml_node) const {
    return true;
}

// --- Inside a template -----------------------------------------------------------------------------------------------
bool CMediaTemplateAttribute::LoadContent(const pugi::xml_node& element) {
    const CAttributeMap attributes(element);
    SetReadOnly(attributes.GetBool("ReadOnly"));
    SetValue(attributes.GetString("Value"));
    return true;
}

bool CMediaTemplateAttribute::SaveAttributes(pugi::xml_node element) const {
    CAttributeMap attributes(element);
    attributes.SetBool("ReadOnly", IsReadOnly());
    attributes.SetString("Value", GetValue());
    return true;
}

bool CMediaTemplateEmbeddedXml::LoadContent(const pugi::xml_node& element) {
    SetReadOnly(CAttributeMap(element).GetBool("ReadOnly"));
    SetValue(CString::FromUtf8(TextOf(element.first_child())));
    return !element.first_child().empty();
}

bool CMediaTemplateEmbeddedXml::SaveAttributes(pugi::xml_node element) const {
    CAttributeMap(element).SetBool("ReadOnly", IsReadOnly());
    pugi::xml_document content;
    return content.load_string(GetValue().ToUtf8().c_str()) && element.append_copy(content.first_child());
}

bool CMediaTemplateVideoStream::LoadContent(const pugi::xml_node& element) {
    pugi::xml_node cursor = element.first_child();
    LoadAttributeChildren(cursor);
    return !cursor || LoadChild<CMediaTemplateVideoCompression>(cursor);
}

bool CMediaTemplateAudioStream::LoadContent(const pugi::xml_node& element) {
    pugi::xml_node cursor = element.first_child();
    LoadAttributeChildren(cursor);
    LoadChild<CMediaTemplateAudioCompression>(cursor);
    return true;
}

// --- CMediaTemplate --------------------------------------------------------------------------------------------------
bool CMediaTemplate::GetFileExtension(CString& extension) const {
    if (!m_fileExtension.IsEmpty()) {
        extension = m_fileExtension;
    }
    return !m_fileExtension.IsEmpty();
}

// The children have a fixed order; from the first that does not fit on, all are passed over.
bool CMediaTemplate::LoadContent(const pugi::xml_node& element) {
    const CAttributeMap attributes(element);
    m_type = attributes.GetString("Type");
    m_category = attributes.GetString("Category");
    m_isCustom = attributes.GetBool("CustomTemplate");
    m_generic = attributes.GetString("Generic");
    m_fileExtension = attributes.GetString("FileExtension");
    pugi::xml_node cursor = element.first_child();
    LoadAttributeChildren(cursor);
    LoadChild<CMediaTemplateVideoStream>(cursor);
    LoadChild<CMediaTemplateAudioStream>(cursor);
    if (!LoadChild<CMediaTemplateMux>(cursor)) {
        LoadChild<CMediaTemplateEmbeddedXml>(cursor);
    }
    return true;
}

bool CMediaTemplate::SaveAttributes(pugi::xml_node element) const {
    CAttributeMap attributes(element);
    attributes.SetString("Type", m_type);
    attributes.SetString("Category", m_category);
    attributes.SetBool("CustomTemplate", m_isCustom);
    attributes.SetString("Generic", m_generic);
    if (!m_fileExtension.IsEmpty()) {
        attributes.SetString("FileExtension", m_fileExtension);
    }
    return true;
}

bool CMediaTemplate::SaveAsXmlString(CString& xml) const {
    std::string text;
    const bool isSaved = WriteDocument(*this, text);
    xml = CString::FromUtf8(text);
    return isSaved;
}

bool CMediaTemplate::LoadFromXmlString(const CString& xml) {
    return ReadDocument(xml.ToUtf8(), *this);
}

// --- Folders and sets ------------------------------------------------------------------------------------------------
bool CMediaTemplateFolder::LoadContent(const pugi::xml_node& element) {
    if (DepthOf(element) > DeepestFolder) {
        return false;
    }
    pugi::xml_node cursor = element.first_child();
    while (LoadChild<CMediaTemplateFolder>(cursor) || LoadChild<CMediaTemplate>(cursor)) {
    }
    return !cursor;
}

CMediaTemplates::CMediaTemplates(const CMediaTemplates& other)
    : CMediaTemplateFolder(other), m_fileExtension(other.m_fileExtension), m_fileDescription(other.m_fileDescription) {}

bool CMediaTemplates::LoadContent(const pugi::xml_node& element) {
    const CAttributeMap attributes(element);
    m_fileExtension = attributes.GetString("FileExtension");
    m_fileDescription = attributes.GetString("FileDescription");
    return CMediaTemplateFolder::LoadContent(element);
}

bool CMediaTemplates::SaveAttributes(pugi::xml_node element) const {
    CAttributeMap attributes(element);
    attributes.SetString("FileExtension", m_fileExtension);
    attributes.SetString("FileDescription", m_fileDescription);
    return true;
}

std::unique_ptr<CMediaTemplates> CMediaTemplates::Load(const CString& path) {
    std::string text;
    try {
        CFile file(path, CFile::modeRead);
        text.resize(std::min<ULONGLONG>(file.GetLength(), LargestFile));
        text.resize(file.Read(text.data(), static_cast<UINT>(text.size())));
    } catch (CFileException* error) {
        error->Delete();
        return nullptr;
    }
    auto set = std::make_unique<CMediaTemplates>();
    return ReadDocument(text, *set) ? std::move(set) : nullptr;
}

bool CMediaTemplates::Save(const CString& path) const {
    std::string text;
    if (!WriteDocument(*this, text)) {
        return false;
    }
    try {
        CReplaceFile file;
        file.OpenOrThrow(path, CFile::modeCreate | CFile::modeWrite);
        file.Write(text.data(), static_cast<UINT>(text.size()));
        file.Close();
        return true;
    } catch (CFileException* error) {
        error->Delete();
        return false;
    }
}

CMediaTemplate* CMediaTemplates::GetDefaultTemplate() {
    return ByName::StaticGetTemplate(this, m_defaultName);
}

CMediaTemplate* CMediaTemplates::AddNewTemplate(std::unique_ptr<CMediaTemplate> added, CMediaTemplateObject* parent) {
    return added ? (parent ? parent : this)->Add(std::move(added)) : nullptr;
}

CMediaTemplate* CMediaTemplates::ReplaceTemplate(std::unique_ptr<CMediaTemplate> added, CMediaTemplateObject* parent) {
    const std::unique_ptr<CMediaTemplate> old(added ? ByName::StaticGetTemplate(this, added->GetName()) : nullptr);
    if (!old) {
        return AddNewTemplate(std::move(added), parent);
    }
    old->InsertRsibling(added.get());
    return added.release();
}

bool CMediaTemplates::DeleteTemplate(const CMediaTemplate& named) {
    const std::unique_ptr<CMediaTemplate> found(ByName::StaticGetTemplate(this, named.GetName()));
    return found != nullptr;
}

std::unique_ptr<CMediaTemplate> CMediaTemplates::CloneTemplate(const CMediaTemplate& original,
                                                               bool copyReadOnlyFlags) const {
    std::unique_ptr<CMediaTemplate> copy = original.Clone();
    const CMediaTemplate* const own = copyReadOnlyFlags ? ByName::StaticGetTemplate(this, original.GetName()) : nullptr;
    if (own) {
        CCopyMediaTemplateReadOnlyFlags::StaticCopy(*own, *copy);
    }
    return copy;
}

} // namespace OrvanAV
