#include "platform/uikit/Broadcast.h"

OUICmdTarget::~OUICmdTarget() {
    for (OUIBroadcast* broadcast : m_observed) {
        std::erase(broadcast->m_observers, this);
    }
}

OUIBroadcast::~OUIBroadcast() {
    for (OUICmdTarget* observer : m_observers) {
        std::erase(observer->m_observed, this);
    }
}

void OUIBroadcast::RegisterObserver(OUICmdTarget& target) {
    m_observers.push_back(&target);
    target.m_observed.push_back(this);
}

bool OUIBroadcast::ReflectOnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) {
    for (OUICmdTarget* observer : std::vector(m_observers)) { // a handler may end this broadcast
        auto* const target = dynamic_cast<CCmdTarget*>(observer);
        if (target && target->OnCmdMsg(id, code, extra, info)) {
            return true;
        }
    }
    return false;
}
