#pragma once

// Dialogs: windows filled with controls from a template of the resources, and the exchange between the controls and
// the dialog's members.

#include "platform/base/Resources.h"
#include "platform/windows/Controls.h"
#include "platform/windows/Look.h"
#include "platform/windows/MessageBox.h"

class CDataExchange;

class CDialog : public CWnd {
    DECLARE_DYNAMIC(CDialog)
public:
    CDialog() = default;
    explicit CDialog(UINT templateId, CWnd* parent = nullptr) : m_templateId(templateId), m_parent(parent) {}

    // Shows the dialog until EndDialog(result), while the program's other windows wait; answers that result, or -1 when
    // the dialog's template is missing. Without a parent, the active window is the owner.
    virtual int DoModal();
    virtual void EndDialog(int result);
    // A dialog beside others, or a child filled with controls.
    bool Create(UINT templateId, CWnd* parent = nullptr);

    virtual bool OnInitDialog(); // true: the first control gets the focus
    virtual void OnOK();         // Enter, or the button IDOK
    virtual void OnCancel();     // Escape, the button IDCANCEL, or the window's close button

    // Between the controls and members, with the DDX_ and DDV_ functions below. False when a check failed: the user has
    // been told, and the control has the focus.
    bool UpdateData(bool save = true);
    virtual void DoDataExchange(CDataExchange*) {}

    void NextDlgCtrl();
    void GotoDlgCtrl(CWnd* control);
    void SetDefID(UINT id) { m_defaultId = id; } // the button that Enter presses, unless another has the focus
    void MapDialogRect(RECT* rect) const { *rect = Widened(FromDialogUnits(*rect)); }

    bool PreTranslateMessage(MSG* message) override;
    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override;

    DECLARE_MESSAGE_MAP()

protected:
    void OnClose() { OnCancel(); }
    bool OnEraseBkgnd(CDC* dc); // with the brush that WM_CTLCOLORDLG answers

    // Other languages have longer words, so dialogs get wider until every label has room: 1 in English.
    static double FindStretch(UINT templateId);

    UINT m_templateId = 0;
    CWnd* m_parent = nullptr;
    double m_stretch = 0; // 0: it is found when the dialog is made

private:
    bool CreateFromTemplate(CWnd* parent);
    void CreateControl(const Resources::DialogControl& control);
    CRect Widened(const CRect& rect) const;
    void PressDefaultButton(CWnd* focus);
    bool PressMnemonic(char16_t key);

    UINT m_defaultId = IDOK;
    int m_result = -1;
    bool m_ended = false;
};

// The next control that Tab reaches, and within a group the next that an arrow key reaches; both go round. From null:
// the first. Null when there is none.
CWnd* GetNextDlgTabItem(const CWnd* dialog, const CWnd* from, bool previous = false);
CWnd* GetNextDlgGroupItem(const CWnd* dialog, const CWnd* from, bool previous = false);
std::vector<CWnd*> GetDlgGroup(const CWnd* dialog, const CWnd* member); // from one control with WS_GROUP to the next

class CDataExchange {
public:
    CDataExchange(CDialog* dialog, bool save) : m_pDlgWnd(dialog), m_bSaveAndValidate(save) {}

    CWnd* PrepareCtrl(int id); // answers the control; a check that fails next puts the focus there
    [[noreturn]] void Fail();  // after the user was told why

    CDialog* const m_pDlgWnd;
    const bool m_bSaveAndValidate; // from the controls to the members

private:
    CWnd* m_last = nullptr;
};

void DDX_Text(CDataExchange* exchange, int id, CString& text);
void DDX_Text(CDataExchange* exchange, int id, int& value); // a text that is no number is refused
void DDX_Text(CDataExchange* exchange, int id, UINT& value);
void DDX_Text(CDataExchange* exchange, int id, double& value);
void DDX_Check(CDataExchange* exchange, int id, int& state); // 0, 1, or 2: neither
void DDX_Check(CDataExchange* exchange, int id, bool& checked);
void DDX_Radio(CDataExchange* exchange, int firstId, int& index); // -1: none of the group
void DDX_Slider(CDataExchange* exchange, int id, int& position);
void DDX_CBIndex(CDataExchange* exchange, int id, int& index);
void DDX_Control(CDataExchange* exchange, int id, CWnd& control); // takes the control over, the first time

void DDV_MinMaxInt(CDataExchange* exchange, int value, int least, int most);
