#pragma once

// How a program describes its commands: contexts (a window, a mode), in them groups, in those the commands with their
// default keys. All arrays end with an element made by the default constructor, belong to the program, and live as long
// as it does.

#include "platform/base/String.h"
#include "platform/windows/HotKeyCtrl.h"

#include <vector>

namespace OrvanACC {

struct Shortcut {
    WORD modifiers = 0; // HotKeyModifier
    WORD key = 0;       // VK_; 0: none
    CString text{};     // "Ctrl+S"

    void Set(WORD newKey, WORD newModifiers, const CString& newText) { *this = {newModifiers, newKey, newText}; }
    void Clear() { *this = {}; }
    bool IsUsed() const { return key != 0; }
    friend bool operator==(const Shortcut& a, const Shortcut& b) {
        return a.key == b.key && a.modifiers == b.modifiers;
    }
};

inline constexpr int MostShortcuts = 8; // of one command

struct AcceleratorDef {
    AcceleratorDef() = default;
    AcceleratorDef(int hostValue, const CString& keyName, int command, DWORD flags)
        : hostValue(hostValue), keyName(keyName), command(command), flags(flags) {}

    void AddDefaultKey(int key, int modifiers); // at most MostShortcuts
    bool IsValid() const { return hostValue != -1 || !name.IsEmpty(); }
    static bool IsExtended(int key) { return IsExtendedKey(key); } // needs HOTKEYF_EXT

    CString name;       // for people
    int hostValue = -1; // the program's own
    CString keyName;    // in the files of profiles
    int command = -1;
    DWORD flags = 0;                              // 0: WM_COMMAND is posted; else only the listener hears of it
    std::vector<std::pair<int, int>> defaultKeys; // with their modifiers
};

struct SubContextDef {
    SubContextDef() = default;
    SubContextDef(int hostValue, const AcceleratorDef* accelerators)
        : hostValue(hostValue), accelerators(accelerators) {}

    bool IsValid() const { return accelerators != nullptr; }
    int NumAccelerators() const;
    const AcceleratorDef* FindAcceleratorByCommand(int command) const; // or null

    CString name;
    int hostValue = -1;
    const AcceleratorDef* accelerators = nullptr;
};

struct ContextDef {
    ContextDef() = default;
    ContextDef(int hostValue, int id, int secondHostValue, const SubContextDef* subContexts, int parentId)
        : hostValue(hostValue), secondHostValue(secondHostValue), subContexts(subContexts), id(id), parentId(parentId) {
    }

    bool IsValid() const { return subContexts != nullptr; }
    CString GetID() const; // the name, as profiles have it
    int NumSubContexts() const;
    int NumAccelerators() const;
    const AcceleratorDef* FindAcceleratorByCommand(int command) const; // or null

    CString name;
    int hostValue = -1;
    int secondHostValue = -1;
    const SubContextDef* subContexts = nullptr;
    int id = -1;
    int parentId = -1; // whose shortcuts count where this context has none of that key; -1: nobody's
};

// Calls it with each element before the one that ends the array.
template<class Definition, class Function>
void ForEach(const Definition* definitions, Function function) {
    for (; definitions && definitions->IsValid(); ++definitions) {
        function(*definitions);
    }
}

} // namespace OrvanACC
