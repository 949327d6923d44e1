#include "platform/common/AppRegistry.h"

OCAppRegistry& OCAppRegistry::Instance() {
    static auto* instance = new OCAppRegistry; // settings are also written by what dies after main()
    return *instance;
}

void OCAppRegistry::Initialise(const CString& company, const CString& internalName, const CString& productVersion) {
    m_path.Format(u"Software\\%s\\%s\\%s", company, internalName, productVersion);
    m_user.emplace(RegistryArea::User, m_path);
    m_machine.emplace(RegistryArea::Machine, m_path);
}

OCRegistry* OCAppRegistry::GetRegistry(int area) {
    auto& registry = area == Machine ? m_machine : m_user;
    return registry && (area == User || area == Machine) ? &*registry : nullptr;
}
