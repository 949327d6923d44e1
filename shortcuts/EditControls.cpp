#include "shortcuts/EditControls.h"

#include "platform/windows/TreeCtrl.h"
#include "shortcuts/Profiles.h"
#include "shortcuts/Tables.h"

namespace OrvanACC {

void PopulateProfileCombo(CComboBox& combo) {
    combo.ResetContent();
    for (const CString& name : GetProfiles()) {
        const int index = combo.AddString(name);
        if (name == GetCurrentProfile()) {
            combo.SetCurSel(index);
        }
    }
}

void PopulateContextCombo(CComboBox& combo) {
    combo.ResetContent();
    for (const auto& record : GetContexts()) {
        combo.AddString(record->context->name);
    }
}

void PopulateCommandTree(int context, CTreeCtrl& tree) {
    tree.DeleteAllItems();
    const ContextRecord* const record = GetContext(context);
    if (!record) {
        return;
    }
    const bool hasFolders = record->context->NumSubContexts() != 1;
    constexpr DWORD Buttons = TVS_HASBUTTONS | TVS_LINESATROOT;
    tree.ModifyStyle(hasFolders ? 0 : Buttons, hasFolders ? Buttons : 0);
    DWORD_PTR index = 0;
    ForEach(record->context->subContexts, [&](const SubContextDef& group) {
        HTREEITEM folder = TVI_ROOT;
        if (hasFolders) {
            folder = tree.InsertItem(group.name, 0, 0);
            tree.SetItemData(folder, NoAccelerator);
        }
        ForEach(group.accelerators, [&](const AcceleratorDef& accelerator) {
            tree.SetItemData(tree.InsertItem(accelerator.name, 0, 0, folder), index++);
        });
    });
}

void PopulateShortcutList(int context, int accelerator, CListBox& list) {
    list.ResetContent();
    if (const AcceleratorEntry* const entry = GetAccelerator(context, accelerator)) {
        for (const Shortcut& shortcut : entry->shortcuts) {
            list.AddString(shortcut.text);
        }
    }
}

} // namespace OrvanACC

IMPLEMENT_DYNAMIC(ACCHotKeyCtrl, CHotKeyCtrl)

void ACCHotKeyCtrl::OnPressed(WORD key) {
    if (!CHotKeyCtrl::Accepts(key)) {
        GetParent()->PostMessage(WM_COMMAND, static_cast<WPARAM>(GetDlgCtrlID()));
    }
}
