#include "app/shell/BaseCmdTarget.h"

#include <array>

IMPLEMENT_DYNAMIC(BaseCmdTarget, CCmdTarget)

namespace {

// Filled before main(), in any order.
auto& Factories() {
    static std::array<std::unique_ptr<BaseCmdTarget> (*)(), BaseCmdTarget::OrderCount> factories{};
    return factories;
}

} // namespace

void BaseCmdTarget::Enter(Order order, Factory factory) {
    Factories()[order] = factory;
}

std::vector<std::unique_ptr<BaseCmdTarget>> BaseCmdTarget::MakeAll() {
    std::vector<std::unique_ptr<BaseCmdTarget>> targets;
    for (const Factory factory : Factories()) {
        if (factory) {
            targets.push_back(factory());
        }
    }
    return targets;
}

CString BaseCmdTarget::EscapeAmpersands(const CString& text) {
    const int names = text.Find(u'&') + 1;
    CString rest = text.Mid(names);
    rest.Replace(u"&", u"&&");
    return text.Left(names) + rest;
}
