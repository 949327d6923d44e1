#pragma once

// An event that lives as long as somebody may still signal it.

#include "platform/base/Wait.h"
#include "platform/kernel/RefCount.h"

class CRefEvent : public Kernel::CRefCount, public CEvent {
public:
    explicit CRefEvent(bool manualReset = false, bool signalled = false) : CEvent(signalled, manualReset) {}
};

// Whoever is called back later gets a reference with it, as a plain pointer, and takes it from there.
template<class T>
void* GiveTo(const Kernel::CPtr<T>& context) {
    context->AddRef();
    return context.Get();
}
template<class T>
Kernel::CPtr<T> Receive(void* context) {
    const Kernel::CPtr<T> received(static_cast<T*>(context));
    received->Release();
    return received;
}
