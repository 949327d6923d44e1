#pragma once

// An event that lives as long as somebody may still signal it.

#include "platform/base/Wait.h"
#include "platform/kernel/RefCount.h"

class CRefEvent : public Kernel::CRefCount, public CEvent {
public:
    explicit CRefEvent(bool manualReset = false, bool signalled = false) : CEvent(signalled, manualReset) {}
};
