#include "platform/kernel/PtrMap.h"

#include <cassert>
#include <mutex>
#include <typeindex>

namespace Persist {

namespace {

constexpr WORD ReferenceTag = 0x8000;

struct StoredNames {
    std::mutex lock; // guards byType
    std::unordered_map<std::type_index, const char*> byType;
};
StoredNames& Names() { // made at first use, before main(), and never destroyed
    static auto* const names = new StoredNames;
    return *names;
}

const char* StoredNameOf(const CPersist& object) {
    StoredNames& names = Names();
    const std::lock_guard lock(names.lock);
    const auto found = names.byType.find(typeid(object));
    assert(found != names.byType.end() && "a class stored by reference needs its Persist::Class");
    return found == names.byType.end() ? "" : found->second;
}

// The whole object, whichever of its bases it was reached by.
const void* AddressOf(const CPersist* object) {
    return dynamic_cast<const void*>(object);
}

} // namespace

void EnterName(const std::type_info& type, const char* storedName) {
    StoredNames& names = Names();
    const std::lock_guard lock(names.lock);
    names.byType.emplace(type, storedName);
}

// --- What an archive knows -----------------------------------------------------------------------------------------
std::int32_t CPtrMap::GetStoreID(const CPersist* object) const {
    const auto found = m_stored.find(AddressOf(object));
    return found == m_stored.end() ? NotStored : found->second;
}
void CPtrMap::AddStoreID(const CPersist* object, std::int32_t id) {
    m_stored.emplace(AddressOf(object), id);
}
CPersist* CPtrMap::GetPtr(std::int32_t id) const {
    const auto found = m_read.find(id);
    return found == m_read.end() ? nullptr : found->second;
}

CArchiveMaps* CArchiveMaps::Instance() {
    static CArchiveMaps maps;
    return &maps;
}
CPtrMap* CArchiveMaps::GetMap(CArchive& archive) {
    if (!archive.m_pointerMap) {
        archive.m_pointerMap = std::make_shared<CPtrMap>();
    }
    return static_cast<CPtrMap*>(archive.m_pointerMap.get());
}
void CArchiveMaps::OpenArchive(CArchive& archive) {
    ++GetMap(archive)->m_sessions;
}
void CArchiveMaps::CloseArchive(CArchive& archive) {
    if (--GetMap(archive)->m_sessions <= 0) {
        archive.m_pointerMap.reset();
    }
}

// --- References ----------------------------------------------------------------------------------------------------
void WritePointer(CArchive& archive, const CPersist* object) {
    archive << ReferenceTag;
    if (!object) {
        archive << std::int32_t{0};
        return;
    }
    CPtrMap& map = *CArchiveMaps::Instance()->GetMap(archive);
    const std::int32_t known = map.GetStoreID(object);
    archive << known;
    if (known >= 0) {
        return;
    }
    const ArchiveLevel level(archive);
    const std::int32_t id = map.NextID();
    archive << std::string_view(StoredNameOf(*object)) << id;
    map.AddStoreID(object, id); // before the record, which may refer back to the object
    const_cast<CPersist*>(object)->Serialize(archive);
}

namespace {

CPersist* ReadReference(CArchive& archive, CPtrMap& map) {
    std::int32_t id = 0;
    archive >> id;
    if (id == 0) {
        return nullptr;
    }
    CPersist* object = nullptr;
    if (id > 0) {
        object = map.GetPtr(id);
    } else {
        std::string className;
        archive >> className;
        object = Dynamic::CFactoryMap::Instance()->CreateObject(className);
    }
    if (!object) {
        AfxThrowArchiveException(CArchiveException::genericException);
    }
    if (id < 0) {
        const ArchiveLevel level(archive);
        archive >> id;
        map.AddPtr(id, object);
        object->Serialize(archive);
    }
    return object;
}

const Dynamic::CAbstractFactory* ReadOldClass(CArchive& archive, CPtrMap& map) {
    UINT unused = 0;
    const std::string name = archive.ReadClassName(unused);
    auto* const factories = Dynamic::CFactoryMap::Instance();
    const Dynamic::CAbstractFactory* factory = factories->GetFactory(name);
    if (!factory && CRuntimeClass::FromName(name.c_str())) {
        factory = factories->AddFactory(name, std::make_unique<Dynamic::CMFCFactory>(name));
    }
    map.AppendLoadMapPtr({.factory = factory});
    return factory;
}

// The record that CArchive::WriteObject makes; old files hold it where references stand today.
CPersist* ReadOldObject(CArchive& archive, CPtrMap& map, WORD first) {
    using Tag = CArchive::ObjectTag;
    const Tag tag = archive.ReadObjectTag(first);
    CPtrMap::LoadMapPtr known;
    if (tag.kind != Tag::NewClass) {
        if (tag.index >= map.GetLoadMapPtrCount()) {
            archive.Fail(CArchiveException::badIndex);
        }
        known = map.GetLoadMapPtr(tag.index);
    }
    if (tag.kind == Tag::KnownObject) {
        if (!known.object && tag.index != 0) {
            archive.Fail(CArchiveException::badClass);
        }
        return known.object;
    }
    const Dynamic::CAbstractFactory* const factory =
        tag.kind == Tag::NewClass ? ReadOldClass(archive, map) : known.factory;
    CPersist* const object = factory ? factory->CreateObject() : nullptr;
    if (!object) {
        archive.Fail(CArchiveException::badClass);
    }
    const ArchiveLevel level(archive);
    map.AppendLoadMapPtr({.object = object});
    object->Serialize(archive);
    return object;
}

} // namespace

CPersist* ReadPointer(CArchive& archive) {
    // Of the older form's tags only this one can also open a reference: object 0x7FFE, when there are so many.
    constexpr WORD DoubtfulTag = 0x7FFE;
    WORD first = 0;
    archive >> first;
    CPtrMap& map = *CArchiveMaps::Instance()->GetMap(archive);
    if (first == ReferenceTag || (first == DoubtfulTag && map.GetLoadMapPtrCount() <= DoubtfulTag)) {
        return ReadReference(archive, map);
    }
    return ReadOldObject(archive, map, first);
}

} // namespace Persist
