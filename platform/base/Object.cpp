#include "platform/base/Object.h"

#include "platform/base/String.h"

#include <map>
#include <mutex>
#include <string>
#include <string_view>

namespace {

struct Register {
    std::mutex lock; // guards classes: a library may load while another thread reads an archive
    std::map<std::string_view, const CRuntimeClass*> classes;
};

Register& Classes() { // made at first use, before main(), and never destroyed
    static auto* const classes = new Register;
    return *classes;
}

} // namespace

const CRuntimeClass CObject::classCObject = {"CObject", CRuntimeClass::NoSchema, nullptr, nullptr};

void AfxClassInit(const CRuntimeClass* record) {
    Register& all = Classes();
    const std::lock_guard lock(all.lock);
    const auto [entry, isNew] = all.classes.emplace(record->m_lpszClassName, record);
    if (!isNew && entry->second->m_wSchema == CRuntimeClass::NoSchema) {
        entry->second = record;
    }
}

bool CRuntimeClass::IsDerivedFrom(const CRuntimeClass* base) const {
    for (const CRuntimeClass* record = this; record; record = record->m_pBaseClass) {
        if (record == base) {
            return true;
        }
    }
    return false;
}

const CRuntimeClass* CRuntimeClass::FromName(const char* name) {
    Register& all = Classes();
    const std::lock_guard lock(all.lock);
    const auto found = all.classes.find(name);
    return found == all.classes.end() ? nullptr : found->second;
}
const CRuntimeClass* CRuntimeClass::FromName(const CString& name) {
    return FromName(name.ToUtf8().c_str());
}

CObject* CRuntimeClass::CreateObject(const CString& name) {
    const CRuntimeClass* record = FromName(name);
    return record ? record->CreateObject() : nullptr;
}
