#pragma once

// What the files of this library share: the registered commands with their keys.

#include "shortcuts/Definitions.h"

#include <memory>

namespace OrvanACC {

struct AcceleratorEntry {
    const AcceleratorDef* accelerator;
    std::vector<Shortcut> shortcuts{}; // at most MostShortcuts

    bool Add(const Shortcut& shortcut); // true also when it has it already
    void Remove(const Shortcut& shortcut);
    bool Holds(const Shortcut& shortcut) const;
};

struct ContextRecord {
    const ContextDef* context;
    std::vector<AcceleratorEntry> entries;

    explicit ContextRecord(const ContextDef& definition);
    AcceleratorEntry* FindByCommand(int command);
};

using ContextRecords = std::vector<std::unique_ptr<ContextRecord>>;
ContextRecords& GetContexts();
ContextRecord* GetContext(int index);                           // null: there is none
AcceleratorEntry* GetAccelerator(int context, int accelerator); // null: there is none

void UpdateKeyTable(); // all keys that the commands have now count

} // namespace OrvanACC
