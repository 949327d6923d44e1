#pragma once

// For the dialog in which a program lets its users change shortcuts: fills its controls, so that what is chosen there
// has the numbers that the functions of Shortcuts.h take.

#include "platform/windows/HotKeyCtrl.h"

class CTreeCtrl;

namespace OrvanACC {

void PopulateProfileCombo(CComboBox& combo); // the current one is chosen
void PopulateContextCombo(CComboBox& combo);
// The data of an item is its accelerator; that of a folder NoAccelerator.
inline constexpr DWORD_PTR NoAccelerator = 0xFFFF;
void PopulateCommandTree(int context, CTreeCtrl& tree);
void PopulateShortcutList(int context, int accelerator, CListBox& list);

} // namespace OrvanACC

// Also takes keys that otherwise work the dialog, such as Tab, and tells its parent of each by a command.
class ACCHotKeyCtrl : public CHotKeyCtrl {
    DECLARE_DYNAMIC(ACCHotKeyCtrl)
    bool Accepts(WORD) const override { return true; }
    void OnPressed(WORD key) override;
};
