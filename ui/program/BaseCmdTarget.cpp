#include "ui/program/BaseCmdTarget.h"

#include <map>

IMPLEMENT_DYNAMIC(BaseCmdTarget, CCmdTarget)

namespace {

// Filled before main(), in any order.
auto& Factories() {
    static std::multimap<BaseCmdTarget::Order, std::unique_ptr<BaseCmdTarget> (*)()> factories;
    return factories;
}

} // namespace

void BaseCmdTarget::Enter(Order order, Factory factory) {
    Factories().emplace(order, factory);
}

std::vector<std::unique_ptr<BaseCmdTarget>> BaseCmdTarget::MakeAll() {
    std::vector<std::unique_ptr<BaseCmdTarget>> targets;
    for (const auto& [order, factory] : Factories()) {
        targets.push_back(factory());
    }
    return targets;
}

CString BaseCmdTarget::EscapeAmpersands(const CString& text) {
    const int names = text.Find(u'&') + 1;
    CString rest = text.Mid(names);
    rest.Replace(u"&", u"&&");
    return text.Left(names) + rest;
}
