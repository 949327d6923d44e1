#pragma once

// While it lives, CString::Format writes numbers on this thread as the desktop does: "12,5" in many countries. Only for
// texts that people read: what is stored has a point everywhere.
class WithDecimalSign {
public:
    WithDecimalSign();
    ~WithDecimalSign();
    WithDecimalSign(const WithDecimalSign&) = delete;
    WithDecimalSign& operator=(const WithDecimalSign&) = delete;

private:
    const char m_before;
};
