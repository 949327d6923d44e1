#include "platform/base/Time.h"

CString CTime::Format(const char16_t* pattern) const {
    const std::time_t time = m_time;
    std::tm parts{};
    char text[256];
    if (!localtime_r(&time, &parts) || !std::strftime(text, sizeof(text), CString(pattern).ToUtf8().c_str(), &parts)) {
        return {};
    }
    return CString::FromUtf8(text);
}
