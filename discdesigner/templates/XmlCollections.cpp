#include "discdesigner/templates/XmlCollections.h"

#include "discdesigner/templates/XmlFiles.h"
#include "platform/base/FileFind.h"
#include "platform/common/ArchiveHelpers.h"
#include "platform/common/CompressionFile.h"
#include "platform/common/FileName.h"

IMPLEMENT_SERIAL(XmlObjectCollection, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlEffectTheme, XmlObjectCollection, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlButtonTheme, XmlObjectCollection, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlObjectDir, CObject, 0 | CRuntimeClass::Versionable)

namespace {

using Objects = std::vector<Kernel::CPtr<XmlObject>>;

XmlObject* GetAt(const Objects& objects, int index) {
    return index >= 0 && index < std::ssize(objects) ? objects[static_cast<std::size_t>(index)].Get() : nullptr;
}

XmlObject* FindName(const Objects& objects, const CString& name) {
    for (const Kernel::CPtr<XmlObject>& object : objects) {
        if (object->GetName().CompareNoCase(name) == 0) {
            return object;
        }
        const auto* const collection = dynamic_cast<const XmlObjectCollection*>(object.Get());
        if (XmlObject* const within = collection ? collection->GetObjectFromName(name) : nullptr) {
            return within;
        }
    }
    return nullptr;
}

CString Translate(const CString& path, const CString& from, const CString& to) {
    const int at = from.IsEmpty() ? -1 : path.Find(from);
    return at < 0 ? path : path.Left(at) + to + path.Mid(at + from.GetLength());
}

} // namespace

// --- Collections ---------------------------------------------------------------------------------------------------
void XmlObjectCollection::AddObject(XmlObject* object) {
    if (object) {
        m_objects.emplace_back(object);
    }
}

XmlObject* XmlObjectCollection::GetObjectFromIndex(int index) const {
    return GetAt(m_objects, index);
}

XmlObject* XmlObjectCollection::GetObjectFromName(const CString& name) const {
    return FindName(m_objects, name);
}

std::vector<XmlObject::Element> XmlObjectCollection::GetElements(SaveType) const {
    std::vector<Element> elements;
    for (const Kernel::CPtr<XmlObject>& object : m_objects) {
        elements.push_back({object});
    }
    return elements;
}

// --- Paths ---------------------------------------------------------------------------------------------------------
void XmlResource::SetResourceLoc(const CString& folder, const CString& symbol) {
    m_folder = OCFileName::RemoveBackslash(folder);
    m_symbol = symbol;
}
CString XmlResource::SymbolPath(const CString& path) const {
    return Translate(path, m_folder, m_symbol);
}
CString XmlResource::LiteralPath(const CString& path) const {
    return Translate(path, m_symbol, m_folder);
}

// --- Folders -------------------------------------------------------------------------------------------------------
XmlObjectDir::XmlObjectDir(const CString& folder, const XmlResource& paths)
    : m_paths(paths), m_symbolDir(paths.SymbolPath(folder)) {
    std::vector<CString> files, folders;
    CFileFind find;
    for (bool more = !folder.IsEmpty() && find.FindFile(OCFileName::Join(folder, u"*")); more;) {
        more = find.FindNextFile();
        (find.IsDirectory() ? folders : files).push_back(find.GetFilePath());
    }
    for (std::vector<CString>* const paths : {&files, &folders}) { // or galleries would differ from machine to machine
        std::sort(paths->begin(), paths->end());
    }
    for (const CString& file : files) {
        XmlObjectLoader loader;
        loader.Load(file);
        m_objects.insert(m_objects.end(), loader.GetObjects().begin(), loader.GetObjects().end());
    }
    for (const CString& each : folders) {
        m_children.push_back(std::make_unique<XmlObjectDir>(each, paths));
    }
}

std::unique_ptr<XmlObjectDir> XmlObjectDir::ReadArchive(const CString& path, const XmlResource& paths) {
    OCCompressionFile file;
    if (path.IsEmpty() || !file.Open(path, CFile::modeRead)) {
        return nullptr;
    }
    try {
        CArchive archive(&file, CArchive::load);
        std::unique_ptr<XmlObjectDir> dir = archive.ReadOwned<XmlObjectDir>();
        if (dir) {
            dir->SetPaths(paths);
        }
        return dir;
    } catch (CException* error) { // the caller takes the folder instead
        error->Delete();
        return nullptr;
    }
}

bool XmlObjectDir::WriteArchive(const CString& path) const {
    OCCompressionFile file;
    if (!file.Open(path, CFile::modeCreate | CFile::modeWrite)) {
        return false;
    }
    try {
        CArchive archive(&file, CArchive::store);
        archive.WriteObject(this);
        archive.Close();
        file.Close();
        return true;
    } catch (CException* error) {
        error->Delete();
        return false;
    }
}

XmlObject* XmlObjectDir::GetObjectFromIndex(int index) const {
    return GetAt(m_objects, index);
}

const XmlObjectDir* XmlObjectDir::GetChildFromIndex(int index) const {
    return index >= 0 && index < GetNumChildren() ? m_children[static_cast<std::size_t>(index)].get() : nullptr;
}

std::vector<XmlObject*> XmlObjectDir::GetObjects(bool withChildren) const {
    std::vector<XmlObject*> objects(m_objects.begin(), m_objects.end());
    for (std::size_t i = 0; withChildren && i < m_children.size(); ++i) {
        const std::vector<XmlObject*> within = m_children[i]->GetObjects(true);
        objects.insert(objects.end(), within.begin(), within.end());
    }
    return objects;
}

void XmlObjectDir::SetObjects(Objects objects) {
    m_objects = std::move(objects);
    m_children.clear();
}

XmlObject* XmlObjectDir::GetObjectFromName(const CString& name) const {
    XmlObject* found = FindName(m_objects, name);
    for (std::size_t i = 0; !found && i < m_children.size(); ++i) {
        found = m_children[i]->GetObjectFromName(name);
    }
    return found;
}

const XmlObjectDir* XmlObjectDir::GetLiteralDirContents(const CString& folder) const {
    if (OCFileName::RemoveBackslash(folder) == OCFileName::RemoveBackslash(GetLiteralDir())) {
        return this;
    }
    for (const std::unique_ptr<XmlObjectDir>& child : m_children) {
        if (const XmlObjectDir* const found = child->GetLiteralDirContents(folder)) {
            return found;
        }
    }
    return nullptr;
}

void XmlObjectDir::SetPaths(const XmlResource& paths) {
    m_paths = paths;
    for (const std::unique_ptr<XmlObjectDir>& child : m_children) {
        child->SetPaths(paths);
    }
}

void XmlObjectDir::Serialize(CArchive& archive) {
    std::int32_t schema = 0;
    OCFF::SerializeSchema(archive, schema);
    OCFF::Serialize(archive, m_symbolDir);
    auto objectCount = static_cast<std::int32_t>(m_objects.size());
    auto childCount = static_cast<std::int32_t>(m_children.size());
    OCFF::Serialize(archive, objectCount);
    OCFF::Serialize(archive, childCount);
    if (archive.IsStoring()) {
        for (const Kernel::CPtr<XmlObject>& object : m_objects) {
            archive.WriteObject(object);
        }
        for (const std::unique_ptr<XmlObjectDir>& child : m_children) {
            archive.WriteObject(child.get());
        }
        return;
    }
    for (; objectCount > 0; --objectCount) {
        m_objects.push_back(ReadXmlObject(archive));
    }
    for (; childCount > 0; --childCount) {
        m_children.push_back(archive.ReadOwned<XmlObjectDir>());
        if (!m_children.back()) {
            archive.Fail(CArchiveException::badClass);
        }
    }
}
