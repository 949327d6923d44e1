#pragma once

// The fields that the dialogs for fills share. Each takes over controls of a template.

#include "platform/windows/Controls.h"
#include "ui/fills/Gradients.h"

#include <optional>

// A list that can be typed into. What is typed counts as chosen, by CBN_SELCHANGE, at Enter and when the keyboard
// leaves.
class CTypedCombo : public CComboBox {
public:
    bool PreTranslateMessage(MSG* message) override;

protected:
    void ShowText(const CString& text); // also selects the same text in the list

private:
    void OnEditChange() { m_typed = true; }
    void OnKillFocus();
    DECLARE_MESSAGE_MAP()

    bool m_typed = false; // and not told yet
};

// From -100, black, over 0, the colour itself, to 100, white.
class CTintComboCtrl : public CTypedCombo {
public:
    void Init(CWnd& dialog, UINT id);
    int GetTint() const;
    void SetTint(int tint);
};

// Widths of lines, in thousandths of a point; shown in points.
class OUIFlatUnitCombo : public CTypedCombo {
public:
    void Init(CWnd& dialog, UINT id);
    std::optional<int> GetSize() const; // none unless it holds one
    void SetSize(int size);
};

// The same widths, in steps that grow with them.
class CSizeSlider : public CSliderCtrl {
public:
    void Init(CWnd& dialog, UINT id);
    int GetSize() const;
    void SetSize(int size); // the nearest position
};

class GradientTypeCombo : public CComboBox {
public:
    void Init(CWnd& dialog, UINT id, bool linearOnly = false);
    GradientType GetType() const { return static_cast<GradientType>(std::max(GetCurSel(), 0)); }
    void SetType(GradientType type) { SetCurSel(static_cast<int>(type)); }
};

// A number from 0 to 100 with arrows. The dialog gets EN_CHANGE from the field for each change.
class PercentField {
public:
    void Init(CWnd& dialog, UINT editId, UINT spinId);
    std::optional<int> GetTyped() const; // none while it is empty, or is being set by the program
    void Set(int percent);
    void Enable(bool enable);

private:
    CSpinButtonCtrl m_spin;
    CEdit m_edit; // goes first: losing the keyboard, it has the arrows set
    bool m_setting = true;
};
