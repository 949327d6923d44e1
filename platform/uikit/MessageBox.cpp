#include "platform/uikit/MessageBox.h"

#include <algorithm>

OUIMessageBox::OUIMessageBox(const CString& text, std::vector<CString> buttons, UINT style, int defaultButton) {
    m_box.text = text;
    m_box.icon = style;
    m_box.defaultButton = std::max(defaultButton, 0);
    m_box.escapeButton = static_cast<int>(buttons.size()) - 1;
    m_box.buttons = std::move(buttons);
}

void OUIMessageBox::AddCheckBox(const CString& text, bool checked) {
    m_box.checkBox = text;
    m_box.checked = checked;
}

int OUIMessageBox::DoModal() {
    return m_box.Show();
}
