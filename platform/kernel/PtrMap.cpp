#include "platform/kernel/PtrMap.h"

#include <algorithm>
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

void CPtrMap::ForgetRead() {
    m_read.clear();
    for (LoadMapPtr& entry : m_loadMap) {
        entry.object = nullptr;
    }
}

void Discard(CArchive& archive, std::shared_ptr<const void> object) {
    CArchiveMaps::Instance()->GetMap(archive)->m_discarded.push_back(std::move(object));
}

CUnsharedObjects::CUnsharedObjects(CArchive& archive)
    : m_map(*CArchiveMaps::Instance()->GetMap(archive)), m_before(m_map) {
    m_map.ForgetRead();
}
CUnsharedObjects::~CUnsharedObjects() {
    m_map.ForgetRead();
    m_map.m_read = m_before.m_read;
    std::ranges::copy(m_before.m_loadMap, m_map.m_loadMap.begin());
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

// What is read for an owner belongs to it from the start; an object that was read before has one already.
using Owner = std::unique_ptr<CPersist>;

CPersist* Created(CPersist* object, Owner* owner) {
    if (owner) {
        owner->reset(object);
    }
    return object;
}

CPersist* ReadReference(CArchive& archive, CPtrMap& map, Owner* owner) {
    std::int32_t id = 0;
    archive >> id;
    if (id == 0) {
        return nullptr;
    }
    CPersist* object = nullptr;
    if (id > 0) {
        object = owner ? nullptr : map.GetPtr(id);
    } else {
        std::string className;
        archive >> className;
        object = Created(Dynamic::CFactoryMap::Instance()->CreateObject(className), owner);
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
CPersist* ReadOldObject(CArchive& archive, CPtrMap& map, WORD first, Owner* owner) {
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
        if ((!known.object || owner) && tag.index != 0) {
            archive.Fail(CArchiveException::badClass);
        }
        return known.object;
    }
    const Dynamic::CAbstractFactory* const factory =
        tag.kind == Tag::NewClass ? ReadOldClass(archive, map) : known.factory;
    CPersist* const object = factory ? Created(factory->CreateObject(), owner) : nullptr;
    if (!object) {
        archive.Fail(CArchiveException::badClass);
    }
    const ArchiveLevel level(archive);
    map.AppendLoadMapPtr({.object = object});
    object->Serialize(archive);
    return object;
}

CPersist* ReadAny(CArchive& archive, Owner* owner) {
    // Of the older form's tags only this one can also open a reference: object 0x7FFE, when there are so many.
    constexpr WORD DoubtfulTag = 0x7FFE;
    WORD first = 0;
    archive >> first;
    CPtrMap& map = *CArchiveMaps::Instance()->GetMap(archive);
    if (first == ReferenceTag || (first == DoubtfulTag && map.GetLoadMapPtrCount() <= DoubtfulTag)) {
        return ReadReference(archive, map, owner);
    }
    return ReadOldObject(archive, map, first, owner);
}

} // namespace

CPersist* ReadPointer(CArchive& archive) {
    return ReadAny(archive, nullptr);
}

std::unique_ptr<CPersist> ReadNewPointer(CArchive& archive) {
    Owner object;
    ReadAny(archive, &object);
    return object;
}

} // namespace Persist
