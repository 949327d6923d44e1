#include "platform/common/AttributesMgr.h"

#include "platform/common/AppRegistry.h"

void OCConfigurable::LoadDefaultConfiguration() {
    RegisterKeys();
    LoadConfiguration(GetSection());
}

template<class Value>
static void Store(const OCRegistry& registry, const CString& section, const CString& name, const Value& value) {
    if (const auto* number = std::get_if<std::int64_t>(&value)) {
        registry.Set(section, name, *number);
    } else if (const auto* text = std::get_if<CString>(&value)) {
        registry.Set(section, name, *text);
    }
}

void OCAttributesMgr::SaveConfiguration(const CString& section) {
    const OCRegistry* registry = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    if (!registry || !m_loaded) {
        return;
    }
    for (const auto& [name, value] : m_values) {
        Store(*registry, section, name, value);
    }
}

void OCAttributesMgr::Change(const CString& name, Value value) {
    Value& known = m_values[name];
    if (known == value) {
        return;
    }
    known = std::move(value);
    if (const OCRegistry* registry = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User); registry && m_loaded) {
        Store(*registry, GetSection(), name, known);
    }
}

void OCAttributesMgr::LoadConfiguration(const CString& section) {
    std::erase_if(m_values, [](const auto& one) { return one.second.index() == 0; }); // looked up again when needed
    if (const OCRegistry* registry = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)) {
        for (auto& [name, value] : m_values) {
            if (auto* number = std::get_if<std::int64_t>(&value)) {
                registry->Get(section, name, *number);
            } else if (auto* text = std::get_if<CString>(&value)) {
                registry->Get(section, name, *text);
            }
        }
    }
    m_loaded = true;
}

const OCAttributesMgr::Value& OCAttributesMgr::Find(const CString& name) const {
    const auto [place, isNew] = m_values.try_emplace(name);
    const OCRegistry* registry = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    if (isNew && registry) {
        std::int64_t number = 0;
        CString text;
        if (registry->Get(GetSection(), name, number)) {
            place->second = number;
        } else if (registry->Get(GetSection(), name, text)) {
            place->second = text;
        }
    }
    return place->second;
}

bool OCAttributesMgr::Get(const CString& name, std::int64_t& value) const {
    const auto* number = std::get_if<std::int64_t>(&Find(name));
    return number && (value = *number, true);
}

bool OCAttributesMgr::Get(const CString& name, int& value) const {
    std::int64_t number = 0;
    return Get(name, number) && (value = static_cast<int>(number), true);
}

bool OCAttributesMgr::Get(const CString& name, bool& value) const {
    std::int64_t number = 0;
    return Get(name, number) && (value = number != 0, true);
}

bool OCAttributesMgr::Get(const CString& name, CString& value) const {
    const auto* text = std::get_if<CString>(&Find(name));
    return text && (value = *text, true);
}

bool OCAttributesMgr::Toggle(const CString& name, bool fallback) {
    const bool value = !GetBool(name, fallback);
    Set(name, value);
    return value;
}
