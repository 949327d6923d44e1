#pragma once

// What went wrong while a film was read or written. It is shown afterwards: a message box in between would let the
// program go on with half a film.

#include "platform/base/Exceptions.h"

#include <vector>

class Report {
public:
    void Add(const CString& text); // each text once
    void Add(UINT textID);
    void Add(const CException& exception, const char16_t* otherwise);
    const std::vector<CString>& GetTexts() const { return m_texts; }
    void Show() const;

private:
    std::vector<CString> m_texts;
};
