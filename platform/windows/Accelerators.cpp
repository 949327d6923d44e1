#include "platform/windows/Accelerators.h"

#include "platform/base/Messages.h"
#include "platform/base/WindowMessages.h"
#include "platform/windows/Input.h"

#include <algorithm>
#include <vector>

namespace {

struct Table {
    std::vector<Resources::Accelerator> keys;
};

BYTE HeldModifiers() {
    using Resources::Accelerator;
    return static_cast<BYTE>((GetKeyState(VK_SHIFT) < 0 ? Accelerator::Shift : 0) |
                             (GetKeyState(VK_CONTROL) < 0 ? Accelerator::Control : 0) |
                             (GetKeyState(VK_MENU) < 0 ? Accelerator::Alt : 0));
}

} // namespace

HACCEL CreateAcceleratorTable(std::span<const Resources::Accelerator> keys) {
    return reinterpret_cast<HACCEL>(new Table{{keys.begin(), keys.end()}});
}

HACCEL LoadAccelerators(UINT id) {
    const Resources::Accelerators* const resource = Resources::FindAccelerators(id);
    return resource ? CreateAcceleratorTable(resource->keys) : nullptr;
}

void DestroyAcceleratorTable(HACCEL table) {
    delete reinterpret_cast<Table*>(table);
}

bool TranslateAccelerator(HWND window, HACCEL table, const MSG* message) {
    if (!table || (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN)) {
        return false;
    }
    const std::vector<Resources::Accelerator>& keys = reinterpret_cast<const Table*>(table)->keys;
    const auto found = std::ranges::find_if(keys, [&, held = HeldModifiers()](const Resources::Accelerator& key) {
        return key.key == message->wParam && key.modifiers == held;
    });
    if (found == keys.end()) {
        return false;
    }
    SendMessage(window, WM_COMMAND, found->command);
    return true;
}
