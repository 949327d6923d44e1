#pragma once

// Objects that are stored by the name of their class and their own record. Unlike CArchive::WriteObject this never
// points back to an earlier object, so equal values give equal bytes: the renderer knows a title by its record.

#include "platform/base/Archive.h"
#include "platform/base/Object.h"
#include "platform/common/Cloned.h"

namespace OrvanAV {

inline void WriteByValue(CArchive& archive, const CObject* object) { // may be null
    archive << (object ? CString::FromUtf8(object->GetRuntimeClass()->m_lpszClassName) : CString());
    if (object) {
        const_cast<CObject*>(object)->Serialize(archive);
    }
}

template<class T>
std::unique_ptr<T> ReadByValue(CArchive& archive) {
    CString name;
    archive >> name;
    if (name.IsEmpty()) {
        return nullptr;
    }
    std::unique_ptr<CObject> object(CRuntimeClass::CreateObject(name));
    if (!dynamic_cast<T*>(object.get())) {
        archive.Fail(CArchiveException::badClass);
    }
    object->Serialize(archive);
    return std::unique_ptr<T>(static_cast<T*>(object.release()));
}

template<class T>
void SerializeByValue(CArchive& archive, Cloned<T>& object) {
    if (archive.IsStoring()) {
        WriteByValue(archive, object.Get());
    } else {
        object = Cloned<T>(ReadByValue<T>(archive).release());
    }
}

} // namespace OrvanAV
