#pragma once

// The base of all dialogs in the Properties pane. A dialog adds its controls in its constructor, shows the film's
// values in UpdateControls, and turns each committed change (CN_VALUE_CHANGED, CN_COMBO_CHOSEN ...) into one command
// for ExecuteCmd. What controls report while they are being filled does not reach it.
//
//   [title:] [name            ] [help]
//   [Add to Gallery]
//   what AddItem was given, from the top down

#include "app/properties/PropertyPage.h"
#include "platform/windows/Dialog.h"
#include "ui/rows/ImageButtonDlgCtrl.h"

#include <memory>
#include <vector>

class CKestravaCmd;
class HintObject;

class PropDlg : public CDialog {
    DECLARE_DYNAMIC(PropDlg)
public:
    enum : UINT { IDC_PROP_HELP = 201, IDC_ADD_TO_LIBRARY = 202, IDC_PROP_NAME = 207 };

    PropDlg();

    // --- For whoever shows it ---
    virtual bool Create(CWnd* parent); // filled, and ready for the user
    // Use this instead of deleting a dialog: the command that makes it obsolete may be its own. It is hidden, does
    // nothing any more, and is deleted when the program is idle.
    static void Retire(std::unique_ptr<PropDlg> dialog);
    static void DeleteRetired();

    virtual bool CanMergeWith(const PropDlg& other) const; // of the same class: this window can serve for it
    virtual void MergeFrom(PropDlg& other) = 0;            // takes over what that one edits; Refresh follows
    virtual void OnUpdate(HintObject& hint);               // refreshes after changes of the film
    virtual void OnIdleUpdate() {}                         // of the current page
    virtual void OnActivate(bool /*current*/) {}
    virtual void GetContextCommands(std::vector<UINT>& /*commands*/) const {} // adds buttons over the timeline

    SizeLimits GetSizeLimits() const; // with its margins
    virtual void ArrangeControls();

    // --- In the floating frame ---
    virtual std::unique_ptr<PropDlg> CreateTabDialog(PropertyPage) { return nullptr; } // Page_PlugIn, Page_Crop
    virtual CString GetTitle() const { return {}; }
    virtual const char16_t* GetSizeKey() const { return nullptr; } // the setting that keeps the frame's size
    virtual bool GetMinSize(CSize& /*size*/) const { return false; }

    // --- For the dialog itself, and its parts ---
    void AddItem(CArrangeItems& item, int id = 0) { m_root.AddItem(item, id); }
    template<class... Items>
    void AddItems(Items&... items) {
        m_root.AddItems(items...);
    }
    void Refresh(); // the only caller of UpdateControls; lays out again when controls have come or gone
    // One undo step, unless a transaction is open. A refusal is told in the status bar. Refreshes in any case.
    bool ExecuteCmd(CKestravaCmd* command);
    void SetHelpId(int topic);                         // -1: none
    void ShowName(const CString& name, bool editable); // in the header row; it reports as IDC_PROP_NAME
    void HideName();
    CString GetTypedName() const { return m_name.GetWindowText(); }

    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) final;
    bool PreTranslateMessage(MSG* message) override;

protected:
    virtual void BeforeInitDialog() {} // no control has a window yet
    virtual void InitControls() {}     // all have; the first refresh follows
    virtual void UpdateControls() {}
    virtual void OnRetire() {} // it hears of the film no more
    virtual bool ShowsName() const { return false; }
    virtual bool CanAddToLibrary(bool& /*toMediaPane*/) const { return false; }
    virtual void AddToLibrary() {}
    virtual bool RouteCommand(UINT id, int code, void* extra, HandlerInfo* info); // what counts as the user's doing

    void SetHeading(const CString& text) { m_heading.SetText(text); }
    void HideHeader() { m_headerRow.SetHidden(true); }

    CHorzContainer m_buttonRow; // more buttons may join it
    CImageButtonDlgCtrl m_addToLibrary;

    DECLARE_MESSAGE_MAP()

private:
    friend class CPropDlgDlgCtrl;

    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}
    LRESULT OnSectionToggled(WPARAM, LPARAM section);
    void OnHelp();
    void OnAddToLibrary();
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT type);
    bool IsUsersChange(UINT id, int& code);
    bool BelongsToControl(const MSG& key) const;
    void UpdateButtons();
    bool IsRetired() const;

    CVertContainer m_root;
    CHorzContainer m_headerRow;
    CLabelDlgCtrl m_heading;
    CEditDlgCtrl m_name;
    CImageButtonDlgCtrl m_help;
    int m_helpId = -1;
    bool m_updating = true;
    bool m_editChanged = false;
    bool m_comboChanged = false;
    bool m_usesKeyboard = false; // Tab has moved the focus last, not a click
    bool m_retired = false;
};

// A dialog among the controls of another, which owns it and is the parent of its window. It has no margins, and a
// line of the layout to itself.
class CPropDlgDlgCtrl : public CDlgCtrl {
public:
    void SetDlg(PropDlg* dialog) { m_dialog = dialog; } // or null
    using CDlgCtrl::GetWnd;
    const CWnd* GetWnd() const override { return m_dialog; }
    CRect SetRect(const CRect& offered) override;

private:
    bool CreateWnd(int, CWnd*) override { return true; }
    SizeLimits Measure() const override { return m_dialog ? m_dialog->m_root.GetSizeLimits() : SizeLimits(); }

    PropDlg* m_dialog = nullptr;
};

// --- What a dialog asks of the pane around it: app/editors/PropertiesPane.cpp answers ---
void RecalcPropertiesLayout(); // after it has grown or shrunk outside of Refresh
void ScrollPropertiesTo(const CWnd& control);
void HideExtraPropFrame(); // that floats
void UpdateExtraPropCaption();
