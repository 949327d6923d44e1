#pragma once

// The wheel turns what lies under the pointer, whoever has the focus. A window that has no use for the wheel itself
// passes its message on to the router; one that has acts only while the router is handling, and answers 0 otherwise,
// which gives the message to its parent.

#include "platform/base/Types.h"

class OUIMouseWheel {
public:
    static OUIMouseWheel& Instance();

    // Gives the message to the window at this point of the screen, or to the next above it that takes it.
    bool HandleMessage(UINT keys, SHORT delta, int x, int y);
    bool IsHandling() const { return m_handling; }

private:
    bool m_handling = false;
};
