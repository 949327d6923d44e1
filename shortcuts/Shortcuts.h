#pragma once

// The commands of a program, and the keys that the user has given them. A key that is added counts once its profile is
// activated (Profiles.h); one that is removed stops at once.
//
//   OrvanACC::InitAccelerators(contexts);
//   OrvanACC::SetContext(TimelineContext);
//   in PreTranslateMessage: if (OrvanACC::HandleAccelerators(m->hwnd, m->message, m->wParam, m->lParam, frame)) return
//   true;

#include "shortcuts/Definitions.h"

class CWnd;

namespace OrvanACC {

class Listener {
public:
    virtual void OnAccelerator(int command, DWORD flags) = 0;

protected:
    ~Listener() = default;
};

// --- What there is ---
void InitAccelerators(const ContextDef* contexts);     // once: with the profile that was used last
void RegisterAccelerators(const ContextDef* contexts); // more of them
void RefreshContext(const ContextDef& context);        // its definition has changed

// --- Keys that are pressed ---
int SetContext(int id);               // answers the one before, -1: none. An unknown id changes nothing
void EnableAccelerators(bool enable); // calls count: as often on as off
void ExemptDialog(CWnd* dialog);      // shortcuts count in it too
void UnexemptDialog(CWnd* dialog);
void AddListener(int command, Listener* listener); // one for each command
void RemoveListener(int command);
// True: it was a shortcut. The target gets its command, without one the window that got the key.
bool HandleAccelerators(HWND window, UINT message, WPARAM wParam, LPARAM lParam, CWnd* target);

// The keys of a command in the current context, as a menu shows them: `preferred` if it is one of them, else the first.
// False: it has none. The text of an unknown command is left as it was.
bool DescribeShortcut(const CString& preferred, CString& text, int command);

// --- Changing them. Contexts and accelerators count from 0, in the order of their definitions ---
bool AddShortcut(int context, int accelerator, const Shortcut& shortcut); // false: it has as many as it can
void RemoveShortcut(int context, int accelerator, int slot);
void RemoveShortcutInContext(int context, const Shortcut& shortcut);
bool ShortcutUsedInContext(int context, const Shortcut& shortcut, CString& name); // by the command of this name
void ClearShortcuts(int context, int accelerator);                                // -1: of all in the context
void ClearShortcuts();

} // namespace OrvanACC
