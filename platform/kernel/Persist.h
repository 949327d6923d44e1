#pragma once

// Objects that are stored with the name of their class.
//
//   archive << object;   the object in place: only its own record
//   archive << pointer;  a reference: null, an object that this archive holds already, or its class and its record
//
// Every class whose objects are stored by reference has beside its functions one static object
//   const Persist::Class<CGain> entered{"class OrvanAV::CGain", "CGain"};
// The first name stands in files for ever, whatever the class is called in the source.

#include "platform/base/Archive.h"
#include "platform/kernel/Factory.h"

#include <typeinfo>

class CPersist {
public:
    virtual ~CPersist() = default;
    virtual void Serialize(CArchive&) {}

protected:
    CPersist() = default;
    CPersist(const CPersist&) = default;
    CPersist& operator=(const CPersist&) = default;
};

namespace Persist {

void EnterName(const std::type_info& type, const char* storedName);

// A class without factory: it can be written, for a hash, but not read back.
template<std::derived_from<CPersist> T>
struct Name {
    explicit Name(const char* storedName) { EnterName(typeid(T), storedName); }
};

// The plain name is the last part of the stored one; older files use it.
template<std::derived_from<CPersist> T>
struct Class {
    explicit Class(const char* storedName, const char* plainName = nullptr) {
        EnterName(typeid(T), storedName);
        for (const char* name : {storedName, plainName}) {
            if (name) {
                Dynamic::CFactoryMap::Instance()->AddFactory(name, std::make_unique<Dynamic::CFactory<T>>());
            }
        }
    }
};

void WritePointer(CArchive& archive, const CPersist* object);
CPersist* ReadPointer(CArchive& archive);

// Into a pointer of any class with virtual functions; an object of another class ends in an exception.
template<class T>
void ReadPointer(CArchive& archive, T*& object) {
    object = nullptr;
    CPersist* const read = ReadPointer(archive);
    object = dynamic_cast<T*>(read);
    if (read && !object) {
        archive.Fail(CArchiveException::badClass);
    }
}

// An object that the reader owns from now on, or null; see CArchive::ReadOwned.
std::unique_ptr<CPersist> ReadNewPointer(CArchive& archive);
template<class T>
std::unique_ptr<T> ReadOwned(CArchive& archive) {
    std::unique_ptr<CPersist> object = ReadNewPointer(archive);
    T* const wanted = dynamic_cast<T*>(object.get());
    if (object && !wanted) {
        archive.Fail(CArchiveException::badClass);
    }
    object.release();
    return std::unique_ptr<T>(wanted);
}

} // namespace Persist

inline CArchive& operator<<(CArchive& archive, const CPersist& object) {
    const_cast<CPersist&>(object).Serialize(archive);
    return archive;
}
inline CArchive& operator>>(CArchive& archive, CPersist& object) {
    object.Serialize(archive);
    return archive;
}

template<std::derived_from<CPersist> T>
CArchive& operator<<(CArchive& archive, const T* object) {
    Persist::WritePointer(archive, object);
    return archive;
}
template<std::derived_from<CPersist> T>
CArchive& operator>>(CArchive& archive, T*& object) {
    Persist::ReadPointer(archive, object);
    return archive;
}
