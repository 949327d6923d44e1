#pragma once

// The program's own place in the settings: one area of the user, and one with what an installation gives to everybody.

#include "platform/base/Registry.h"

#include <optional>

// Keys are named by their path below the area ("FilterMap\{...}\1") and made when something is written.
class OCRegistry {
public:
    OCRegistry(RegistryArea area, const CString& path) : m_root(area, path) {}

    // False, with `value` as it was, when there is no such value. Types as in RegistryKey.
    template<class T>
    bool Get(const CString& key, const CString& name, T& value) const {
        return m_root[key].Get(name, value);
    }
    template<class T>
    void Set(const CString& key, const CString& name, const T& value) const {
        m_root[key].Set(name, value);
    }

    bool KeyExists(const CString& key) const { return m_root[key].Exists(); }
    void DeleteValue(const CString& key, const CString& name) const { m_root[key].DeleteValue(name); }
    void DeleteKey(const CString& key) const { m_root[key].Delete(); } // and all below it

    // Ordered; numbers by their value.
    std::vector<CString> LocalGetKeyList(const CString& key) const { return m_root[key].KeyNames(); }
    std::vector<CString> GetValueList(const CString& key) const { return m_root[key].ValueNames(); }

private:
    RegistryKey m_root;
};

class OCAppRegistry {
public:
    enum Area { User = 0, Machine = 2 };

    static OCAppRegistry& Instance();
    // Once, when the program starts. Each version has settings of its own.
    void Initialise(const CString& company, const CString& internalName, const CString& productVersion);

    OCRegistry* GetRegistry(int area); // null when there is no such area, or nobody has initialised it
    const CString& GetRegistryName() const { return m_path; } // the path of both areas, for a RegistryKey

private:
    CString m_path;
    std::optional<OCRegistry> m_user;
    std::optional<OCRegistry> m_machine;
};
