#pragma once

// Command targets: objects whose class has a map from messages and commands to its handlers.
//
//   class CPane : public CWnd {
//       DECLARE_MESSAGE_MAP()
//       ...
//   BEGIN_MESSAGE_MAP(CPane, CWnd)
//       ON_MESSAGE(WM_SIZE, OnSize)                    void OnSize(UINT type, int width, int height)
//       ON_MESSAGE(WM_APP + 7, OnPoster)               LRESULT OnPoster(WPARAM, LPARAM)
//       ON_COMMAND(ID_CUT, OnCut)                      void OnCut(); a bool answer of false passes the command on
//       ON_COMMAND_RANGE(1001, 2000, OnTemplate)       void OnTemplate(UINT id)
//       ON_UPDATE_COMMAND_UI(ID_CUT, OnUpdateCut)      void OnUpdateCut(CCmdUI*)
//       ON_CONTROL(EN_CHANGE, 1138, OnNameChanged)     void OnNameChanged()
//       ON_NOTIFY(LVN_ITEMCHANGED, 12, OnItemChanged)  void OnItemChanged(NMHDR*, LRESULT*)
//   END_MESSAGE_MAP()
//
// The types of a handler's parameters say how they come out of the message's two numbers; those for windows are in
// platform/windows/MessageParameters.h. The class's own map comes before its base's, and the first entry wins.

#include "platform/base/Object.h"
#include "platform/base/Rect.h"
#include "platform/base/WindowMessages.h"

#include <span>
#include <type_traits>

class CCmdTarget;
class CMenu;

// Codes of a command. Controls tell what happened to them by codes of their own, from 0 on.
inline constexpr int CN_COMMAND = 0;            // chosen: a menu item, a key, a button
inline constexpr int CN_UPDATE_COMMAND_UI = -1; // how does it look now? `extra` is the CCmdUI

// What a control sends with WM_NOTIFY; most have a longer record that begins with this one.
struct NMHDR {
    HWND hwndFrom = nullptr;
    UINT_PTR idFrom = 0;
    int code = 0;
};
struct NotifyCall { // `extra` of a WM_NOTIFY
    NMHDR* header;
    LRESULT* result;
};
// The code by which OnCmdMsg tells what came with WM_NOTIFY from what came with WM_COMMAND.
constexpr int NotifyCode(int code) {
    return static_cast<int>(MakeLong(code, WM_NOTIFY));
}

// Added to a message that a control sends to its parent (WM_COMMAND, WM_HSCROLL ...): the control is asked first.
inline constexpr UINT WM_REFLECT = 0x2000;

struct MessageEntry {
    UINT message;
    int code; // of WM_COMMAND, where NotifyCode stands for WM_NOTIFY too
    UINT firstId, lastId;
    // Calls the handler. Of a command, `number` is the id, lParam is `extra`, and the answer is whether it was handled.
    LRESULT (*call)(CCmdTarget& target, UINT number, WPARAM wParam, LPARAM lParam);
};

struct MessageMap {
    const MessageMap* (*base)(); // null at the end of the chain
    std::span<const MessageEntry> entries;
};

// Who would handle a command.
struct HandlerInfo {
    CCmdTarget* target = nullptr;
    const MessageEntry* entry = nullptr;
};

class CCmdTarget : public CObject {
    DECLARE_DYNAMIC(CCmdTarget)
public:
    // Handles a command or passes it on; false when nobody took it. With `info` nothing is called, only found.
    virtual bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info);

    // May be nested; the last end brings the old pointer back.
    static void BeginWaitCursor();
    static void EndWaitCursor();

    virtual const MessageMap* GetMessageMap() const { return GetThisMessageMap(); }
    static const MessageMap* GetThisMessageMap();

    // The entry for a message (not a command), or null.
    const MessageEntry* FindMessage(UINT message) const;
    // The entry for a command or notification; message: WM_COMMAND, or WM_REFLECT + WM_COMMAND.
    const MessageEntry* FindCommand(UINT message, UINT id, int code) const;
};

class CWaitCursor {
public:
    CWaitCursor() { CCmdTarget::BeginWaitCursor(); }
    ~CWaitCursor() { CCmdTarget::EndWaitCursor(); }
    CWaitCursor(const CWaitCursor&) = delete;
    CWaitCursor& operator=(const CWaitCursor&) = delete;
};

// A menu item or button that shows a command: update handlers set its look. Each kind of item has its subclass.
class CCmdUI {
public:
    virtual ~CCmdUI() = default;
    virtual void Enable(bool on = true) = 0;
    virtual void SetCheck(int) {} // 0, 1, or 2: in between
    virtual void SetRadio(bool on = true) { SetCheck(on); }
    virtual void SetText(const char16_t*) {}

    // Asks the target; true when there was an update handler. Without one, the item is enabled when anybody handles
    // the command, and disabled otherwise if that is wanted.
    bool DoUpdate(CCmdTarget* target, bool disableIfNoHandler);

    UINT m_nID = 0;
    UINT m_nIndex = 0;        // in its menu or bar
    CMenu* m_pMenu = nullptr; // of a menu item
};

// --- How handlers are called -----------------------------------------------------------------------------------------
// The handler may be inherited, also from a base that is no command target: hence std::type_identity_t.
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(), UINT, WPARAM, LPARAM) {
    return (self.*handler)();
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(WPARAM, LPARAM), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(wParam, lParam);
}

template<class Class, class Result>
Result CallCommand(std::type_identity_t<Class>& self, Result (Class::*handler)(), UINT, void*) {
    return (self.*handler)();
}
template<class Class, class Result>
Result CallCommand(std::type_identity_t<Class>& self, Result (Class::*handler)(UINT), UINT id, void*) {
    return (self.*handler)(id);
}
template<class Class, class Result>
Result CallCommand(std::type_identity_t<Class>& self, Result (Class::*handler)(CCmdUI*), UINT, void* extra) {
    return (self.*handler)(static_cast<CCmdUI*>(extra));
}
template<class Class, class Result>
Result CallCommand(std::type_identity_t<Class>& self, Result (Class::*handler)(NMHDR*, LRESULT*), UINT, void* extra) {
    const auto* call = static_cast<NotifyCall*>(extra);
    return (self.*handler)(call->header, call->result);
}

template<class Self, auto handler>
LRESULT CallMessageEntry(CCmdTarget& target, UINT number, WPARAM wParam, LPARAM lParam) {
    auto& self = static_cast<Self&>(target);
    if constexpr (std::is_void_v<decltype(CallHandler(self, handler, number, wParam, lParam))>) {
        return CallHandler(self, handler, number, wParam, lParam), 0;
    } else {
        return (LRESULT)CallHandler(self, handler, number, wParam, lParam); // a number or a handle
    }
}
template<class Self, auto handler>
LRESULT CallCommandEntry(CCmdTarget& target, UINT id, WPARAM, LPARAM extraAddress) {
    auto& self = static_cast<Self&>(target);
    void* const extra = reinterpret_cast<void*>(extraAddress);
    if constexpr (std::is_void_v<decltype(CallCommand(self, handler, id, extra))>) {
        return CallCommand(self, handler, id, extra), TRUE;
    } else {
        return CallCommand(self, handler, id, extra);
    }
}

#define DECLARE_MESSAGE_MAP()                                                                                          \
public:                                                                                                                \
    const MessageMap* GetMessageMap() const override {                                                                 \
        return GetThisMessageMap();                                                                                    \
    }                                                                                                                  \
    static const MessageMap* GetThisMessageMap();

#define BEGIN_MESSAGE_MAP(Class, Base)                                                                                 \
    const MessageMap* Class::GetThisMessageMap() {                                                                     \
        using Self [[maybe_unused]] = Class;                                                                           \
        constexpr auto base = &Base::GetThisMessageMap;                                                                \
        static constexpr MessageEntry entries[] = {

#define END_MESSAGE_MAP()                                                                                              \
    MessageEntry {} /* matches nothing, and lets a map be empty */                                                     \
    }                                                                                                                  \
    ;                                                                                                                  \
    static constexpr MessageMap map{base, entries};                                                                    \
    return &map;                                                                                                       \
    }

#define ON_MESSAGE(message, handler) MessageEntry{message, 0, 0, 0, &CallMessageEntry<Self, &Self::handler>},

#define ON_COMMAND_ENTRY_(message, code, first, last, handler)                                                         \
    MessageEntry{message, code, first, last, &CallCommandEntry<Self, &Self::handler>},
#define ON_COMMAND(id, handler) ON_COMMAND_RANGE(id, id, handler)
#define ON_COMMAND_RANGE(first, last, handler) ON_COMMAND_ENTRY_(WM_COMMAND, CN_COMMAND, first, last, handler)
#define ON_UPDATE_COMMAND_UI(id, handler) ON_UPDATE_COMMAND_UI_RANGE(id, id, handler)
#define ON_UPDATE_COMMAND_UI_RANGE(first, last, handler)                                                               \
    ON_COMMAND_ENTRY_(WM_COMMAND, CN_UPDATE_COMMAND_UI, first, last, handler)
#define ON_CONTROL(code, id, handler) ON_CONTROL_RANGE(code, id, id, handler)
#define ON_CONTROL_RANGE(code, first, last, handler) ON_COMMAND_ENTRY_(WM_COMMAND, code, first, last, handler)
#define ON_NOTIFY(code, id, handler) ON_COMMAND_ENTRY_(WM_COMMAND, NotifyCode(code), id, id, handler)

// What the control itself sent, before its parent sees it. A bool answer of false lets the parent have it too.
#define ON_CONTROL_REFLECT(code, handler) ON_COMMAND_ENTRY_(WM_REFLECT + WM_COMMAND, code, 0, 0xFFFFFFFF, handler)
