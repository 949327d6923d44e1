#pragma once

// Settings: values with a name, under keys that nest ("Software\Orvan\Common"). Names are found in any case.
//
// The user's settings are one text file, shared by all running programs. Changes are there at once for this process,
// and written together half a second later, or when it ends. Values for the whole machine are not stored: the program
// enters them when it starts.

#include "platform/base/String.h"

#include <concepts>
#include <vector>

enum class RegistryArea { User, Machine };

// A place in the settings. It costs nothing to make, need not exist, and can be used by any thread.
class RegistryKey {
public:
    RegistryKey(RegistryArea area, const CString& path) : m_area(area), m_path(path) {}
    RegistryKey operator[](const CString& path) const; // a key below this one
    const CString& Path() const { return m_path; }

    // False, with `value` as it was, when there is no such value or it is of another kind. Whole numbers are one kind.
    // The value without a name is the key's own.
    bool Get(const CString& name, CString& value) const;
    bool Get(const CString& name, std::int64_t& value) const;
    bool Get(const CString& name, std::vector<BYTE>& value) const;
    template<std::integral T>
    bool Get(const CString& name, T& value) const {
        std::int64_t wide = 0;
        return Get(name, wide) && (value = static_cast<T>(wide), true);
    }

    // Make the key, with those above it, when it is missing.
    void Set(const CString& name, const CString& value) const;
    void Set(const CString& name, std::int64_t value) const;
    void Set(const CString& name, const std::vector<BYTE>& value) const;
    template<std::integral T>
    void Set(const CString& name, T value) const {
        Set(name, static_cast<std::int64_t>(value));
    }

    bool Exists() const;
    void Create() const;
    bool DeleteValue(const CString& name) const;  // false when there was none
    bool Delete(bool withKeysBelow = true) const; // false when it is missing, or has keys below that must stay
    std::vector<CString> KeyNames() const;        // directly below; in order, numbers by their value
    std::vector<CString> ValueNames() const;      // the same

    static bool WriteNow(); // what has not been written yet; false: nobody will find it at the next start

private:
    template<class T>
    bool Read(const CString& name, T& value) const;
    template<class T>
    void Write(const CString& name, const T& value) const;

    RegistryArea m_area;
    CString m_path;
};
