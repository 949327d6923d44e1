#include "platform/kernel/Factory.h"

#include "platform/base/Object.h"
#include "platform/kernel/Persist.h"

#include <map>
#include <mutex>

namespace Dynamic {

CPersist* CMFCFactory::CreateObject() const {
    const CRuntimeClass* const record = CRuntimeClass::FromName(m_className.c_str());
    CObject* const object = record ? record->CreateObject() : nullptr;
    auto* const persist = dynamic_cast<CPersist*>(object);
    if (!persist) {
        delete object;
    }
    return persist;
}

struct CFactoryMap::Factories {
    std::mutex lock; // guards byName
    std::map<std::string, std::unique_ptr<CAbstractFactory>, std::less<>> byName;
};

CFactoryMap::CFactoryMap() : m_factories(std::make_unique<Factories>()) {}

CFactoryMap* CFactoryMap::Instance() { // made at first use, before main(), and never destroyed
    static auto* const map = new CFactoryMap;
    return map;
}

const CAbstractFactory* CFactoryMap::AddFactory(std::string_view name, std::unique_ptr<CAbstractFactory> factory) {
    const std::lock_guard lock(m_factories->lock);
    return m_factories->byName.try_emplace(std::string(name), std::move(factory)).first->second.get();
}

const CAbstractFactory* CFactoryMap::GetFactory(std::string_view name) const {
    const std::lock_guard lock(m_factories->lock);
    const auto found = m_factories->byName.find(name);
    return found == m_factories->byName.end() ? nullptr : found->second.get();
}

CPersist* CFactoryMap::CreateObject(std::string_view name) const {
    const CAbstractFactory* const factory = GetFactory(name);
    return factory ? factory->CreateObject() : nullptr;
}

} // namespace Dynamic
