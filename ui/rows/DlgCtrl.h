#pragma once

// The leaves of a layout: one window each. Most are that window too, so a CComboDlgCtrl answers GetCurSel and a
// CCheckBoxDlgCtrl GetCheck. They report to the dialog with the notifications of NotifyControls.h; buttons with 0.

#include "ui/controls/NotifyControls.h"
#include "ui/rows/Layout.h"

#include <vector>

inline constexpr int RowHeight = 20; // of everything that has one line

class CDlgCtrl : public CArrangeItems {
public:
    virtual const CWnd* GetWnd() const = 0; // null or without a handle while there is none
    CWnd* GetWnd() { return const_cast<CWnd*>(static_cast<const CDlgCtrl*>(this)->GetWnd()); }
    void SetSizes(CSize min, CSize max) { m_limits = {min, max}; }

    bool HasCtrlId(UINT id) const override;
    CRect SetRect(const CRect& offered) override;
    void EnableControls(bool enable) override;

protected:
    static constexpr DWORD ChildStyle = WS_CHILD | WS_VISIBLE;
    static bool IsActivationKey(const MSG& message); // Space or Enter, which do what a click does

    virtual bool CreateWnd(int id, CWnd* parent) = 0;

    bool CreateWindows(int& nextId, CWnd* parent) override;
    SizeLimits Measure() const override { return m_limits; }
    void ShowWindows() override;

private:
    bool HasWindow() const;

    SizeLimits m_limits;
    bool m_enabled = true;
};

// The base of a control that is its own window: supply the sizes and CreateWnd.
template<class Window>
class TDlgCtrl : public Window, public CDlgCtrl {
public:
    using CDlgCtrl::GetWnd;
    using Window::Window;
    const CWnd* GetWnd() const override { return this; }
};

// Places a window that its owner makes, as a child of the dialog.
class CGenericDlgCtrl : public CDlgCtrl {
public:
    CGenericDlgCtrl(CWnd& window, CSize min, CSize max) : m_window(window) { SetSizes(min, max); }
    using CDlgCtrl::GetWnd;
    const CWnd* GetWnd() const override { return &m_window; }

private:
    bool CreateWnd(int, CWnd*) override { return true; }

    CWnd& m_window;
};

// One line of text. Set the text before or after the window is made.
class CLabelDlgCtrl : public TDlgCtrl<CStatic> {
public:
    explicit CLabelDlgCtrl(UINT textId = 0, bool bold = false, int maxWidth = 120);
    void SetText(UINT textId);
    void SetText(const CString& text);
    void FitToText(bool fit = true) { m_fitsText = fit; } // as wide as its text, where there is room

private:
    bool CreateWindows(int& nextId, CWnd* parent) override;
    bool CreateWnd(int id, CWnd* parent) override;
    SizeLimits Measure() const override;

    CString m_text;
    const bool m_bold;
    bool m_fitsText = false;
};

class CEditDlgCtrl : public TDlgCtrl<CNotifyEdit> {
public:
    explicit CEditDlgCtrl(bool readOnly = false);

protected:
    bool CreateWnd(int id, CWnd* parent) override;

private:
    const bool m_readOnly;
};

// The arrows of the edit that was added just before.
class CSpinDlgCtrl : public TDlgCtrl<CEditSpin> {
public:
    CSpinDlgCtrl();

private:
    bool CreateWnd(int id, CWnd* parent) override;
};

class CComboDlgCtrl : public TDlgCtrl<CNotifyCombo> {
public:
    // The texts that it starts with. Others are added with AddString, when the window is there.
    explicit CComboDlgCtrl(std::vector<UINT> textIds = {}, bool editable = false);

private:
    bool CreateWnd(int id, CWnd* parent) override;

    const std::vector<UINT> m_textIds;
    const bool m_editable;
};

class CListDlgCtrl : public TDlgCtrl<CNotifyList> {
public:
    CListDlgCtrl();

private:
    bool CreateWnd(int id, CWnd* parent) override;
};

// A push button, and the base of those that are checked. As wide as its text needs.
class CButtonDlgCtrl : public TDlgCtrl<CButton> {
public:
    explicit CButtonDlgCtrl(UINT textId = 0) : CButtonDlgCtrl(textId, BS_PUSHBUTTON | WS_TABSTOP) {}
    void SetText(UINT textId);

protected:
    CButtonDlgCtrl(UINT textId, DWORD style);

private:
    bool CreateWnd(int id, CWnd* parent) override;

    CString m_text;
    const DWORD m_style;
};

class CCheckBoxDlgCtrl : public CButtonDlgCtrl {
public:
    // With three states, for values that differ, a click only tells the dialog, which then sets the state.
    explicit CCheckBoxDlgCtrl(UINT textId = 0, bool threeState = false)
        : CButtonDlgCtrl(textId, (threeState ? BS_3STATE : BS_AUTOCHECKBOX) | WS_TABSTOP | WS_GROUP) {}
    bool IsChecked() const { return GetCheck() == BST_CHECKED; }
};

class CRadioDlgCtrl : public CButtonDlgCtrl {
public:
    explicit CRadioDlgCtrl(UINT textId, bool firstOfGroup = false)
        : CButtonDlgCtrl(textId, BS_AUTORADIOBUTTON | (firstOfGroup ? WS_GROUP | WS_TABSTOP : 0)) {}
    bool IsChecked() const { return GetCheck() == BST_CHECKED; }
};

// --- Rows with a label -----------------------------------------------------------------------------------------------
// A label, and after it what is added. All such rows of a dialog have their fields in one column, however deep in
// sections they stand, and fields that can stretch end at one edge.
class CLabelledHorz : public CHorzContainer {
public:
    explicit CLabelledHorz(UINT labelId = 0);
    void SetLabel(UINT textId) { m_label.SetText(textId); }
    void SetLabel(const CString& text) { m_label.SetText(text); }

    void AddItem(CArrangeItems& item, int id = 0) override { m_field.AddItem(item, id); }
    CRect SetRect(const CRect& offered) override;

protected:
    SizeLimits Measure() const override;

private:
    CLabelDlgCtrl m_label;
    CHorzContainer m_field{Start, 0};
};

//     TLabelledCtrl<CComboDlgCtrl> m_direction{266, {493, 494, 495}};    m_direction->GetCurSel()
//     TLabelledCtrl<CColourRectDlgCtrl> m_colour{505};                   m_colour->GetColour()
// The id that the row is added with is that of its control.
template<class Ctrl>
class TLabelledCtrl : public CLabelledHorz {
public:
    explicit TLabelledCtrl(UINT labelId = 0) : CLabelledHorz(labelId) { AddItem(m_ctrl); }
    TLabelledCtrl(UINT labelId, std::vector<UINT> textIds) : CLabelledHorz(labelId), m_ctrl(std::move(textIds)) {
        AddItem(m_ctrl);
    }

    Ctrl& operator*() { return m_ctrl; }
    const Ctrl& operator*() const { return m_ctrl; }
    Ctrl* operator->() { return &m_ctrl; }
    const Ctrl* operator->() const { return &m_ctrl; }

private:
    Ctrl m_ctrl;
};
