#include "app/document/Report.h"

#include "platform/windows/MessageBox.h"

#include <algorithm>

void Report::Add(const CString& text) {
    if (std::find(m_texts.begin(), m_texts.end(), text) == m_texts.end()) {
        m_texts.push_back(text);
    }
}

void Report::Add(UINT textID) {
    CString text;
    text.LoadStringW(textID);
    Add(text);
}

void Report::Add(const CException& exception, const char16_t* otherwise) {
    CString text;
    Add(exception.GetErrorMessage(text) ? text : CString(otherwise));
}

void Report::Show() const {
    for (const CString& text : m_texts) {
        AfxMessageBox(text, MB_ICONWARNING);
    }
}
