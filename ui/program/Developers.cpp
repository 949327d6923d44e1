#include "ui/program/Developers.h"

#include "platform/common/AppRegistry.h"

bool IsForDevelopers() {
    const auto isSet = [](OCAppRegistry::Area area, const char16_t* name) {
        const OCRegistry* const settings = OCAppRegistry::Instance().GetRegistry(area);
        int wanted = 0;
        return settings && settings->Get(u"Settings", name, wanted) && wanted == 1;
    };
    return isSet(OCAppRegistry::User, u"Debug Menu") || isSet(OCAppRegistry::Machine, u"Debug Menu") ||
           isSet(OCAppRegistry::Machine, u"Debug");
}
