#include "discdesigner/templates/XmlObject.h"

#include "platform/common/ArchiveHelpers.h"

IMPLEMENT_SERIAL(XmlObject, CObject, 0 | CRuntimeClass::Versionable)

CString XmlObject::GetRootName() const {
    return CString::FromUtf8(GetRuntimeClass()->m_lpszClassName);
}

bool XmlObject::Load(const XmlAttributes& attributes, const std::vector<Kernel::CPtr<XmlObject>>& within) {
    for (const XmlField& field : GetFields()) {
        field.Load(attributes);
    }
    for (const Kernel::CPtr<XmlObject>& object : within) {
        AddElement(*object);
    }
    return FinishLoading(attributes);
}

XmlAttributes XmlObject::Save(SaveType type) const {
    XmlAttributes attributes;
    for (const XmlField& field : const_cast<XmlObject*>(this)->GetFields()) { // they only read here
        field.Save(attributes, type);
    }
    return attributes;
}

// As in XML, so that one list of values serves both.
void XmlObject::Serialize(CArchive& archive) {
    std::int32_t schema = 0;
    OCFF::SerializeSchema(archive, schema);
    if (archive.IsStoring()) {
        const XmlAttributes attributes = Save(XmlField::InArchives);
        archive << static_cast<std::int32_t>(std::distance(attributes.begin(), attributes.end()));
        for (const auto& [name, value] : attributes) {
            archive << name << value;
        }
        const std::vector<Element> elements = GetElements(XmlField::InArchives);
        archive << static_cast<std::int32_t>(elements.size());
        for (const Element& element : elements) {
            archive.WriteObject(element.object);
        }
        return;
    }
    XmlAttributes attributes;
    std::int32_t count = 0;
    archive >> count;
    for (; count > 0; --count) {
        CString name, value;
        archive >> name >> value;
        attributes.Add(name, value);
    }
    std::vector<Kernel::CPtr<XmlObject>> within;
    for (archive >> count; count > 0; --count) {
        within.push_back(ReadXmlObject(archive));
    }
    if (!Load(attributes, within)) {
        archive.Fail(CArchiveException::badClass);
    }
}

std::vector<XmlField> Joined(std::vector<XmlField> fields, std::initializer_list<XmlField> more) {
    fields.insert(fields.end(), more);
    return fields;
}

Kernel::CPtr<XmlObject> ReadXmlObject(CArchive& archive) {
    std::unique_ptr<XmlObject> object = archive.ReadOwned<XmlObject>();
    if (!object) {
        archive.Fail(CArchiveException::badClass);
    }
    return object.release();
}
