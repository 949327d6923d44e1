#include "platform/story/ControllerKey.h"

#include "platform/base/WindowMessages.h"
#include "platform/story/Commands.h"
#include "platform/windows/Input.h"

namespace Story {

Kernel::CPtr<CCmd> CControllerKey::OnKeyDown(UINT key, UINT, UINT) const {
    const bool control = GetKeyState(VK_CONTROL) < 0, select = GetKeyState(VK_SHIFT) < 0;
    const auto move = [&](CCmdMoveCaret::Way way, int direction) { return new CCmdMoveCaret(way, direction, select); };
    switch (key) {
    case VK_LEFT:
        return move(control ? CCmdMoveCaret::Word : CCmdMoveCaret::Character, -1);
    case VK_RIGHT:
        return move(control ? CCmdMoveCaret::Word : CCmdMoveCaret::Character, 1);
    case VK_UP:
        return move(CCmdMoveCaret::Line, -1);
    case VK_DOWN:
        return move(CCmdMoveCaret::Line, 1);
    case VK_HOME:
        return move(control ? CCmdMoveCaret::TextEnd : CCmdMoveCaret::LineEnd, -1);
    case VK_END:
        return move(control ? CCmdMoveCaret::TextEnd : CCmdMoveCaret::LineEnd, 1);
    case VK_DELETE:
        return new CCmdDeleteText(1, control);
    case VK_BACK: // alone it comes as a character
        return control ? new CCmdDeleteText(-1, true) : nullptr;
    default:
        return nullptr;
    }
}

Kernel::CPtr<CCmd> CControllerKey::OnChar(UINT character, UINT repeat, UINT) {
    const auto unit = static_cast<char16_t>(character);
    if (unit == VK_BACK) {
        return new CCmdDeleteText(-1);
    }
    if (unit == VK_RETURN) {
        return new CCmdInsertText(u"\n", true);
    }
    if (unit >= 0xD800 && unit < 0xDC00) {
        m_high = unit;
        return nullptr;
    }
    CString text;
    if (unit >= 0xDC00 && unit < 0xE000) {
        const char16_t both[] = {std::exchange(m_high, u'\0'), unit, u'\0'};
        text = both;
    } else if (unit >= u' ' && unit != 0x7F) {
        text = CString(unit, std::max<int>(static_cast<int>(repeat), 1));
    }
    return text.IsEmpty() ? nullptr : new CCmdInsertText(text, true);
}

} // namespace Story
