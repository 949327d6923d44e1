#include "shortcuts/Definitions.h"

namespace OrvanACC {

void AcceleratorDef::AddDefaultKey(int key, int modifiers) {
    if (std::ssize(defaultKeys) < MostShortcuts) {
        defaultKeys.emplace_back(key, modifiers);
    }
}

int SubContextDef::NumAccelerators() const {
    int count = 0;
    ForEach(accelerators, [&](const AcceleratorDef&) { ++count; });
    return count;
}

const AcceleratorDef* SubContextDef::FindAcceleratorByCommand(int command) const {
    const AcceleratorDef* found = nullptr;
    ForEach(accelerators, [&](const AcceleratorDef& accelerator) {
        found = !found && accelerator.command == command ? &accelerator : found;
    });
    return found;
}

CString ContextDef::GetID() const {
    CString id = name;
    id.Replace(u" ", u"_");
    return id;
}

int ContextDef::NumSubContexts() const {
    int count = 0;
    ForEach(subContexts, [&](const SubContextDef&) { ++count; });
    return count;
}

int ContextDef::NumAccelerators() const {
    int count = 0;
    ForEach(subContexts, [&](const SubContextDef& group) { count += group.NumAccelerators(); });
    return count;
}

const AcceleratorDef* ContextDef::FindAcceleratorByCommand(int command) const {
    const AcceleratorDef* found = nullptr;
    ForEach(subContexts,
            [&](const SubContextDef& group) { found = found ? found : group.FindAcceleratorByCommand(command); });
    return found;
}

} // namespace OrvanACC
