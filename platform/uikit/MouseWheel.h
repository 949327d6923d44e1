#pragma once

// The wheel turns what lies under the pointer, whoever has the focus. A window that has no use for the wheel itself
// passes its message on to the router; one that has acts only while the router is handling, and answers 0 otherwise,
// which gives the message to its parent.

#include "platform/base/Types.h"

// How far a message turns something that moves by `perNotch` steps with each notch. Touchpads send small parts of a
// notch; what is less than a step counts with the next message.
int GetWheelSteps(int delta, int perNotch = 1);

class OUIMouseWheel {
public:
    static OUIMouseWheel& Instance();

    // Gives the message to the window at this point of the screen, or to the next above it that takes it.
    bool HandleMessage(UINT keys, SHORT delta, int x, int y);
    bool IsHandling() const { return m_handling; }

private:
    bool m_handling = false;
};
