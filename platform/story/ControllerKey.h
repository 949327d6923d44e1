#pragma once

#include "platform/kernel/RefCount.h"

namespace Story {

class CCmd;

// Turns keys into commands for the current selection; null for keys that mean nothing to a text. With Shift held, keys
// that move the caret select.
class CControllerKey {
public:
    Kernel::CPtr<CCmd> OnKeyDown(UINT key, UINT repeat, UINT flags) const;
    Kernel::CPtr<CCmd> OnChar(UINT character, UINT repeat, UINT flags);

private:
    char16_t m_high = 0; // the first half of a character that needs two
};

} // namespace Story
