#pragma once

// A question with answers of its own, and perhaps a box to tick.

#include "platform/windows/ChoiceBox.h"

class OUIMessageBox {
public:
    // `style` has the icon (MB_ICON). Escape answers with the last button.
    OUIMessageBox(const CString& text, std::vector<CString> buttons, UINT style, int defaultButton = -1);

    void AddCheckBox(const CString& text, bool checked = false);
    void EnableLinks() { m_box.links = true; } // <a href="...">words</a>

    int DoModal(); // over the active window; answers the index of the button
    bool IsChecked() const { return m_box.checked; }

private:
    ChoiceBox m_box;
};
