#pragma once

// For tests: reads and uses a property dialog by the words that it shows. Dialogs inside it are a part of it.

#include "app/properties/PropDlg.h"
#include "platform/windows/TestInput.h"
#include "ui/controls/ColourControls.h"

#include <gtest/gtest.h>

class DialogUser {
public:
    struct Field {
        std::string label; // of a button: its own text
        CWnd* control;
    };

    explicit DialogUser(const CWnd& dialog) : m_dialog(dialog) {}

    // Also those of collapsed sections.
    std::vector<Field> GetFields() const {
        PropDlg::DeleteRetired();
        std::vector<Field> fields;
        Collect(m_dialog, fields);
        return fields;
    }
    // The one with this label, or the second one, and so on.
    Field Find(const std::string& label, int skipped = 0) const {
        for (const Field& field : GetFields()) {
            if (field.label == label && skipped-- == 0) {
                return field;
            }
        }
        throw std::runtime_error("the dialog has no \"" + label + "\"");
    }
    std::string Read(const std::string& label, int skipped = 0) const { return Read(Find(label, skipped)); }
    void Set(const std::string& label, const std::string& value, int skipped = 0) const {
        Set(Find(label, skipped), value);
    }
    void Press(const std::string& label, int skipped = 0) const { Press(Find(label, skipped)); }
    bool IsEnabled(const std::string& label) const { return Find(label).control->IsWindowEnabled(); }

    // Edits and combo boxes by their text, check boxes as "on" and "off", colours as "#ff8000"; buttons have none.
    static std::string Read(const Field& field) {
        if (const auto* const swatch = dynamic_cast<const CColourRect*>(field.control)) {
            const COLORREF colour = swatch->GetColour();
            CString text;
            text.Format(u"#%02x%02x%02x", GetRValue(colour), GetGValue(colour), GetBValue(colour));
            return text.ToUtf8();
        }
        if (const auto* const box = dynamic_cast<const CCheckBoxDlgCtrl*>(field.control)) {
            return box->IsChecked() ? "on" : "off";
        }
        return IsButton(field) ? "" : field.control->GetWindowText().ToUtf8();
    }

    static void Set(const Field& field, const std::string& value) {
        CWnd& control = *field.control;
        ASSERT_TRUE(control.IsWindowEnabled()) << field.label;
        if (auto* const combo = dynamic_cast<CComboBox*>(&control)) {
            const int item = combo->FindStringExact(-1, CString::FromUtf8(value));
            ASSERT_GE(item, 0) << field.label << " does not offer " << value;
            combo->SetCurSel(item);
            Notify(control, CBN_SELCHANGE);
            Notify(control, CN_COMBO_CHOSEN);
        } else if (auto* const swatch = dynamic_cast<CColourRect*>(&control)) {
            const unsigned long rgb = std::stoul(value.substr(1), nullptr, 16);
            swatch->SetColour(RGB(rgb >> 16, rgb >> 8 & 255, rgb & 255));
            Notify(control, CN_COLOUR_CHANGED);
        } else if (auto* const box = dynamic_cast<CButton*>(&control)) {
            box->SetCheck(value == "on");
            Notify(control, BN_CLICKED);
        } else if (auto* const edit = dynamic_cast<CEdit*>(&control)) {
            edit->SetSel(0, -1);
            edit->ReplaceSel(CString::FromUtf8(value));
            Notify(control, CN_VALUE_CHANGED);
        }
    }

    static void Press(const Field& field) {
        ASSERT_TRUE(field.control->IsWindowEnabled()) << field.label;
        Notify(*field.control, BN_CLICKED);
    }

    static bool IsButton(const Field& field) {
        return dynamic_cast<const CHotButtonDlgCtrl*>(field.control) ||
               (dynamic_cast<const CButton*>(field.control) && !dynamic_cast<const CCheckBoxDlgCtrl*>(field.control));
    }

private:
    static void Notify(const CWnd& control, WORD code) {
        NotifyParentOfChange(control, static_cast<ControlNotification>(code));
    }

    static void Collect(const CWnd& dialog, std::vector<Field>& fields) {
        std::string label;
        for (CWnd* child = dialog.GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT)) {
            const auto* const item = dynamic_cast<const CArrangeItems*>(child);
            if (const auto* const inner = dynamic_cast<const PropDlg*>(child)) {
                Collect(*inner, fields);
            } else if (!item || item->IsHidden()) {
                continue;
            } else if (dynamic_cast<const CStatic*>(child)) {
                label = child->GetWindowText().ToUtf8();
            } else if (const auto* const button = dynamic_cast<const CHotButtonDlgCtrl*>(child)) {
                fields.push_back({button->GetText().ToUtf8(), child});
            } else if (dynamic_cast<const CButton*>(child)) {
                fields.push_back({child->GetWindowText().ToUtf8(), child});
            } else if (dynamic_cast<const CEdit*>(child) || dynamic_cast<const CComboBox*>(child) ||
                       dynamic_cast<const CColourRect*>(child) || dynamic_cast<const CListBox*>(child)) {
                fields.push_back({label, child});
            }
        }
    }

    const CWnd& m_dialog;
};
