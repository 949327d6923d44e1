#include "shortcuts/Shortcuts.h"

#include "platform/windows/Dialog.h"
#include "platform/windows/Input.h"
#include "shortcuts/Profiles.h"
#include "shortcuts/Tables.h"

#include <algorithm>
#include <map>
#include <set>

namespace OrvanACC {

namespace {

ContextRecord* current = nullptr;
int disabled = 0;
std::set<const CWnd*> exemptDialogs;
std::map<int, Listener*> listeners;
std::map<WORD, std::set<const AcceleratorEntry*>> keyTable; // who had the key when a profile was activated

ContextRecord* FindContext(int id) {
    const auto found =
        std::ranges::find_if(GetContexts(), [=](const auto& record) { return record->context->id == id; });
    return found == GetContexts().end() ? nullptr : found->get();
}
ContextRecord* GetParent(const ContextRecord& record) {
    return record.context->parentId == -1 ? nullptr : FindContext(record.context->parentId);
}

AcceleratorEntry* FindShortcut(const Shortcut& shortcut) {
    const auto known = keyTable.find(shortcut.key);
    for (ContextRecord* record = current; record && known != keyTable.end(); record = GetParent(*record)) {
        for (AcceleratorEntry& entry : record->entries) {
            if (known->second.contains(&entry) && entry.Holds(shortcut)) {
                return &entry;
            }
        }
    }
    return nullptr;
}

bool IsDown(int key) {
    return GetKeyState(key) < 0;
}

// Names of keys may come in capital letters: "CTRL+SHIFT+F1".
CString Normalise(const CString& name) {
    CString text;
    bool isFirst = true;
    for (int i = 0; i < name.GetLength(); ++i) {
        const char16_t letter = name[i];
        const bool isCapital = letter >= u'A' && letter <= u'Z';
        if (letter != u' ') {
            text += isCapital && !isFirst ? static_cast<char16_t>(letter + u'a' - u'A') : letter;
        }
        isFirst = letter == u'+' || (isFirst && !isCapital);
    }
    return text;
}

} // namespace

// --- What there is ---------------------------------------------------------------------------------------------------
bool AcceleratorEntry::Holds(const Shortcut& shortcut) const {
    return std::ranges::count(shortcuts, shortcut) > 0;
}
bool AcceleratorEntry::Add(const Shortcut& shortcut) {
    if (!Holds(shortcut)) {
        if (std::ssize(shortcuts) == MostShortcuts) {
            return false;
        }
        shortcuts.push_back(shortcut);
    }
    return true;
}
void AcceleratorEntry::Remove(const Shortcut& shortcut) {
    std::erase(shortcuts, shortcut);
}

ContextRecord::ContextRecord(const ContextDef& definition) : context(&definition) {
    ForEach(definition.subContexts, [this](const SubContextDef& group) {
        ForEach(group.accelerators, [this](const AcceleratorDef& accelerator) { entries.push_back({&accelerator}); });
    });
}
AcceleratorEntry* ContextRecord::FindByCommand(int command) {
    const auto found =
        std::ranges::find_if(entries, [=](const auto& entry) { return entry.accelerator->command == command; });
    return found == entries.end() ? nullptr : &*found;
}

ContextRecords& GetContexts() {
    static ContextRecords contexts;
    return contexts;
}
ContextRecord* GetContext(int index) {
    return index >= 0 && index < std::ssize(GetContexts()) ? GetContexts()[static_cast<std::size_t>(index)].get()
                                                           : nullptr;
}
AcceleratorEntry* GetAccelerator(int context, int accelerator) {
    ContextRecord* const record = GetContext(context);
    return record && accelerator >= 0 && accelerator < std::ssize(record->entries)
               ? &record->entries[static_cast<std::size_t>(accelerator)]
               : nullptr;
}

void UpdateKeyTable() {
    keyTable.clear();
    for (const auto& record : GetContexts()) {
        for (const AcceleratorEntry& entry : record->entries) {
            for (const Shortcut& shortcut : entry.shortcuts) {
                keyTable[shortcut.key].insert(&entry);
            }
        }
    }
}

void InitAccelerators(const ContextDef* contexts) {
    LoadCurrentProfileName();
    RegisterAccelerators(contexts);
    RestoreMissingToDefaults();
    ActivateProfile(GetCurrentProfile());
}

void RegisterAccelerators(const ContextDef* contexts) {
    ForEach(contexts,
            [](const ContextDef& context) { GetContexts().push_back(std::make_unique<ContextRecord>(context)); });
}

void RefreshContext(const ContextDef& context) {
    if (ContextRecord* const record = FindContext(context.id)) {
        *record = ContextRecord(context);
        ActivateProfile(GetCurrentProfile());
    }
}

// --- Keys that are pressed -------------------------------------------------------------------------------------------
int SetContext(int id) {
    const int before = current ? current->context->id : -1;
    if (ContextRecord* const record = FindContext(id)) {
        current = record;
    }
    return before;
}

void EnableAccelerators(bool enable) {
    disabled = std::max(disabled + (enable ? -1 : 1), 0);
}

void ExemptDialog(CWnd* dialog) {
    exemptDialogs.insert(dialog);
}
void UnexemptDialog(CWnd* dialog) {
    exemptDialogs.erase(dialog);
}

void AddListener(int command, Listener* listener) {
    listeners[command] = listener;
}
void RemoveListener(int command) {
    listeners.erase(command);
}

bool HandleAccelerators(HWND window, UINT message, WPARAM wParam, LPARAM lParam, CWnd* target) {
    if (disabled || (message != WM_KEYDOWN && message != WM_SYSKEYDOWN) || !CWnd::GetFocus()) {
        return false;
    }
    CWnd* outermost = CWnd::GetFocus();
    while (CWnd* const parent = outermost->GetStyle() & WS_CHILD ? outermost->GetParent() : nullptr) {
        outermost = parent;
    }
    if (dynamic_cast<CDialog*>(outermost) && !exemptDialogs.contains(outermost)) {
        return false;
    }
    const int modifiers = (IsDown(VK_CONTROL) ? HOTKEYF_CONTROL : 0) | (IsDown(VK_SHIFT) ? HOTKEYF_SHIFT : 0) |
                          (IsDown(VK_MENU) ? HOTKEYF_ALT : 0) | (lParam & 1 << 24 ? HOTKEYF_EXT : 0);
    const AcceleratorEntry* const entry = FindShortcut({static_cast<WORD>(modifiers), static_cast<WORD>(wParam)});
    if (!entry) {
        return false;
    }
    const auto [command, flags] = std::pair(entry->accelerator->command, entry->accelerator->flags);
    if (flags == 0) {
        PostMessage(target ? target->m_hWnd : window, WM_COMMAND, static_cast<WPARAM>(command));
    }
    if (const auto listener = listeners.find(command); listener != listeners.end()) {
        listener->second->OnAccelerator(command, flags);
    }
    return true;
}

bool DescribeShortcut(const CString& preferred, CString& text, int command) {
    const AcceleratorEntry* entry = nullptr;
    for (ContextRecord* record = current; record && !entry; record = GetParent(*record)) {
        entry = record->FindByCommand(command);
    }
    if (!entry) {
        return false;
    }
    text = entry->shortcuts.empty() ? CString() : Normalise(entry->shortcuts.front().text);
    for (const Shortcut& shortcut : entry->shortcuts) {
        if (Normalise(shortcut.text) == preferred) {
            text = preferred;
        }
    }
    return !text.IsEmpty();
}

// --- Changing them ---------------------------------------------------------------------------------------------------
bool AddShortcut(int context, int accelerator, const Shortcut& shortcut) {
    AcceleratorEntry* const entry = GetAccelerator(context, accelerator);
    return entry && entry->Add(shortcut);
}

void RemoveShortcut(int context, int accelerator, int slot) {
    AcceleratorEntry* const entry = GetAccelerator(context, accelerator);
    if (entry && slot >= 0 && slot < std::ssize(entry->shortcuts)) {
        entry->shortcuts.erase(entry->shortcuts.begin() + slot);
    }
}

void RemoveShortcutInContext(int context, const Shortcut& shortcut) {
    if (ContextRecord* const record = GetContext(context)) {
        const auto found =
            std::ranges::find_if(record->entries, [&](const auto& entry) { return entry.Holds(shortcut); });
        if (found != record->entries.end()) {
            found->Remove(shortcut);
        }
    }
}

bool ShortcutUsedInContext(int context, const Shortcut& shortcut, CString& name) {
    if (const ContextRecord* const record = GetContext(context)) {
        for (const AcceleratorEntry& entry : record->entries) {
            if (entry.Holds(shortcut)) {
                name = entry.accelerator->name;
                return true;
            }
        }
    }
    return false;
}

void ClearShortcuts(int context, int accelerator) {
    if (AcceleratorEntry* const entry = GetAccelerator(context, accelerator)) {
        entry->shortcuts.clear();
    } else if (ContextRecord* const record = accelerator == -1 ? GetContext(context) : nullptr) {
        for (AcceleratorEntry& each : record->entries) {
            each.shortcuts.clear();
        }
    }
}

void ClearShortcuts() {
    for (int context = 0; context < std::ssize(GetContexts()); ++context) {
        ClearShortcuts(context, -1);
    }
}

} // namespace OrvanACC
