#pragma once

// Commands, updates and notifications that reach targets outside the ordinary routing: a window broadcasts them to
// those who observe it. Either side may end first.

#include "platform/base/CmdTarget.h"

#include <vector>

class OUIBroadcast;

// Second base of a command target, whose message map then handles what it observes.
class OUICmdTarget {
public:
    OUICmdTarget() = default;
    OUICmdTarget(const OUICmdTarget&) = delete;
    OUICmdTarget& operator=(const OUICmdTarget&) = delete;
    virtual ~OUICmdTarget();

private:
    friend class OUIBroadcast;
    std::vector<OUIBroadcast*> m_observed;
};

class OUIBroadcast {
public:
    OUIBroadcast() = default;
    OUIBroadcast(const OUIBroadcast&) = delete;
    OUIBroadcast& operator=(const OUIBroadcast&) = delete;
    virtual ~OUIBroadcast();

    void RegisterObserver(OUICmdTarget& target);
    // As CCmdTarget::OnCmdMsg; the first observer that handles it is the last to be asked.
    bool ReflectOnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info);

private:
    friend class OUICmdTarget;
    std::vector<OUICmdTarget*> m_observers;
};
