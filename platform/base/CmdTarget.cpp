#include "platform/base/CmdTarget.h"

#include "platform/base/Messages.h"

IMPLEMENT_DYNAMIC(CCmdTarget, CObject)

namespace {

template<class Matches>
const MessageEntry* FindEntry(const MessageMap* map, Matches matches) {
    for (; map; map = map->base ? map->base() : nullptr) {
        for (const MessageEntry& entry : map->entries) {
            if (entry.call && matches(entry)) {
                return &entry;
            }
        }
    }
    return nullptr;
}

thread_local int waitCursors = 0;

} // namespace

const MessageMap* CCmdTarget::GetThisMessageMap() {
    static constexpr MessageMap Map{nullptr, {}};
    return &Map;
}

const MessageEntry* CCmdTarget::FindMessage(UINT message) const {
    if (message == WM_COMMAND || message == WM_REFLECT + WM_COMMAND) {
        return nullptr; // its entries are for certain commands
    }
    return FindEntry(GetMessageMap(), [=](const MessageEntry& entry) { return entry.message == message; });
}

const MessageEntry* CCmdTarget::FindCommand(UINT message, UINT id, int code) const {
    return FindEntry(GetMessageMap(), [=](const MessageEntry& entry) {
        return entry.message == message && entry.code == code && entry.firstId <= id && id <= entry.lastId;
    });
}

bool CCmdTarget::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) {
    const MessageEntry* entry = FindCommand(WM_COMMAND, id, code);
    if (!entry) {
        return false;
    }
    if (info) {
        *info = {this, entry};
        return true;
    }
    return entry->call(*this, id, 0, reinterpret_cast<LPARAM>(extra));
}

void CCmdTarget::BeginWaitCursor() {
    if (MessageSource* source = GetMessageSource(); source && ++waitCursors == 1) {
        source->ShowWaitCursor(true);
    }
}

void CCmdTarget::EndWaitCursor() {
    if (MessageSource* source = GetMessageSource(); source && waitCursors > 0 && --waitCursors == 0) {
        source->ShowWaitCursor(false);
    }
}

bool CCmdUI::DoUpdate(CCmdTarget* target, bool disableIfNoHandler) {
    if (target->OnCmdMsg(m_nID, CN_UPDATE_COMMAND_UI, this, nullptr)) {
        return true;
    }
    HandlerInfo info;
    const bool handled = target->OnCmdMsg(m_nID, CN_COMMAND, this, &info);
    if (handled || disableIfNoHandler) {
        Enable(handled);
    }
    return false;
}
