#pragma once

// CObject and its run-time classes: what kind an object is, and how to make one when only its class's name is known.

#include "platform/base/Types.h"

#include <type_traits>

class CArchive;
class CObject;
class CString;

struct CRuntimeClass {
    static constexpr UINT NoSchema = 0xFFFF;
    static constexpr UINT Versionable = 0x80000000; // the class reads older schemas; see CArchive::GetObjectSchema

    const char* m_lpszClassName; // without namespace; it stands in archives
    UINT m_wSchema;
    CObject* (*m_pfnCreateObject)(); // null for an abstract class
    const CRuntimeClass* m_pBaseClass;

    CObject* CreateObject() const { return m_pfnCreateObject ? m_pfnCreateObject() : nullptr; }
    bool IsDerivedFrom(const CRuntimeClass* base) const;

    // Any class of the program or its libraries, or null.
    static const CRuntimeClass* FromName(const char* name);
    static const CRuntimeClass* FromName(const CString& name);
    static CObject* CreateObject(const CString& name); // null for an unknown or an abstract class
};

// Enters a class while its library loads. The first class of a name keeps it.
void AfxClassInit(const CRuntimeClass* record);

class CObject {
public:
    virtual const CRuntimeClass* GetRuntimeClass() const { return &classCObject; }
    virtual ~CObject() = default;
    virtual void Serialize(CArchive&) {}
    virtual void AssertValid() const {}
    virtual void Dump() const {}

    // By the chain of run-time classes, which may leave out C++ bases.
    bool IsKindOf(const CRuntimeClass* record) const { return GetRuntimeClass()->IsDerivedFrom(record); }

    static const CRuntimeClass classCObject;

protected:
    CObject() = default;
    CObject(const CObject&) = default;
    CObject& operator=(const CObject&) = default;
};

#define RUNTIME_CLASS(Class) (&Class::class##Class)

// In the class: its run-time class. In its .cpp file: the IMPLEMENT_ of the same name.
//   DYNAMIC    its kind is known
//   DYNCREATE  it can also be made by name, unless it is abstract
//   SERIAL     archives can also hold its objects, by << and >> of a pointer; the .cpp file includes Archive.h
#define DECLARE_DYNAMIC(Class)                                                                                         \
public:                                                                                                                \
    static const CRuntimeClass class##Class;                                                                           \
    const CRuntimeClass* GetRuntimeClass() const override {                                                            \
        return &class##Class;                                                                                          \
    }

#define DECLARE_DYNCREATE(Class)                                                                                       \
    DECLARE_DYNAMIC(Class)                                                                                             \
    static CObject* CreateObject();

#define DECLARE_SERIAL(Class)                                                                                          \
    DECLARE_DYNCREATE(Class)                                                                                           \
    friend CArchive& operator<<(CArchive& archive, const Class* object);                                               \
    friend CArchive& operator>>(CArchive& archive, Class*& object);

#define IMPLEMENT_RUNTIMECLASS_(Class, Base, name, schema, create)                                                     \
    const CRuntimeClass Class::class##Class = {name, schema, create, RUNTIME_CLASS(Base)};                             \
    [[maybe_unused]] static const bool entered##Class = (AfxClassInit(RUNTIME_CLASS(Class)), true);

#define IMPLEMENT_CREATE_(Class)                                                                                       \
    CObject* Class::CreateObject() {                                                                                   \
        return []<class T>(T*) -> CObject* {                                                                           \
            if constexpr (std::is_abstract_v<T>) {                                                                     \
                return nullptr;                                                                                        \
            } else {                                                                                                   \
                return new T;                                                                                          \
            }                                                                                                          \
        }(static_cast<Class*>(nullptr));                                                                               \
    }

#define IMPLEMENT_DYNAMIC(Class, Base) IMPLEMENT_RUNTIMECLASS_(Class, Base, #Class, CRuntimeClass::NoSchema, nullptr)

#define IMPLEMENT_DYNCREATE(Class, Base)                                                                               \
    IMPLEMENT_CREATE_(Class)                                                                                           \
    IMPLEMENT_RUNTIMECLASS_(Class, Base, #Class, CRuntimeClass::NoSchema, &Class::CreateObject)

#define IMPLEMENT_SERIAL(Class, Base, schema) IMPLEMENT_SERIAL_AS(Class, Base, schema, #Class)

// Under a name of its own in archives.
#define IMPLEMENT_SERIAL_AS(Class, Base, schema, name)                                                                 \
    IMPLEMENT_CREATE_(Class)                                                                                           \
    IMPLEMENT_RUNTIMECLASS_(Class, Base, name, schema, &Class::CreateObject)                                           \
    CArchive& operator<<(CArchive& archive, const Class* object) {                                                     \
        archive.WriteObject(object);                                                                                   \
        return archive;                                                                                                \
    }                                                                                                                  \
    CArchive& operator>>(CArchive& archive, Class*& object) {                                                          \
        object = dynamic_cast<Class*>(archive.ReadObject(RUNTIME_CLASS(Class)));                                       \
        return archive;                                                                                                \
    }
