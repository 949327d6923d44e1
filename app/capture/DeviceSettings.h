#pragma once

// What people choose for a camera or a microphone is kept under its name.

#include "platform/common/AppRegistry.h"

namespace Capture {

inline CString GetDeviceKey(const CString& device) {
    return u"DXFilters\\" + device;
}
template<class Value>
Value GetDeviceSetting(const CString& device, const CString& name, Value fallback) {
    OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)->Get(GetDeviceKey(device), name, fallback);
    return fallback;
}
template<class Value>
void SetDeviceSetting(const CString& device, const CString& name, const Value& value) {
    OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)->Set(GetDeviceKey(device), name, value);
}

} // namespace Capture
