#pragma once

// Settings by name. A program registers its settings with their defaults. Others are added when they are first set, and
// are stored, too. User-interface thread only.

#include "platform/base/String.h"

#include <map>
#include <variant>

// Something that keeps its configuration in a section of the program's registry.
class OCConfigurable {
public:
    virtual ~OCConfigurable() = default;

    virtual CString GetSection() const = 0;
    virtual void SaveConfiguration(const CString& section) = 0;
    virtual void LoadConfiguration(const CString& section) = 0;
    void SaveDefaultConfiguration() { SaveConfiguration(GetSection()); }
    void LoadDefaultConfiguration();

protected:
    virtual void RegisterKeys() {}
};

// A setting's name and default. Truth values and colours are numbers too.
struct KeyInt {
    CString name;
    std::int32_t value;
};
struct KeyLongLong {
    CString name;
    std::int64_t value;
};
struct KeyString {
    CString name;
    CString value;
};

class OCAttributesMgr : public OCConfigurable {
public:
    void SaveConfiguration(const CString& section) override; // nothing before the first LoadConfiguration
    void LoadConfiguration(const CString& section) override; // a key without stored value keeps the one it has

    // False, with `value` as it was, when there is no such setting or it is of another kind. Numbers are one kind.
    bool Get(const CString& name, int& value) const;
    bool Get(const CString& name, std::int64_t& value) const;
    bool Get(const CString& name, bool& value) const;
    bool Get(const CString& name, CString& value) const;

    // The fallback only counts for a setting that is not registered.
    int GetInt(const CString& name, int fallback = 0) const { return GetOr(name, fallback); }
    std::int64_t GetLongLong(const CString& name, std::int64_t fallback = 0) const { return GetOr(name, fallback); }
    bool GetBool(const CString& name, bool fallback = false) const { return GetOr(name, fallback); }
    CString GetString(const CString& name, const CString& fallback = {}) const { return GetOr(name, fallback); }

    // Once the settings are loaded, each is stored at once: a crash does not bring the old ones back.
    void Set(const CString& name, int value) { Change(name, std::int64_t{value}); }
    void Set(const CString& name, std::int64_t value) { Change(name, value); }
    void Set(const CString& name, bool value) { Change(name, std::int64_t{value}); }
    void Set(const CString& name, const CString& value) { Change(name, value); }
    void Set(const CString& name, const char16_t* value) { Change(name, CString(value)); }
    bool Toggle(const CString& name, bool fallback = false); // the new value

protected:
    template<class Key>
    void AddKey(const Key& key) {
        m_values.insert_or_assign(key.name, key.value);
    }

private:
    using Value = std::variant<std::monostate, std::int64_t, CString>; // the first: known to have no value

    void Change(const CString& name, Value value);
    const Value& Find(const CString& name) const;
    template<class T>
    T GetOr(const CString& name, T value) const {
        Get(name, value);
        return value;
    }

    mutable std::map<CString, Value> m_values; // grows when an unknown name is looked up in the registry
    bool m_loaded = false;
};
