#include "platform/windows/QtKeys.h"

#include "platform/base/WindowMessages.h"

#include <QKeyEvent>

#include <algorithm>
#include <iterator>
#include <string_view>

namespace {

struct Key {
    int qt;
    int number;
};
constexpr Key Keys[] = {
    {Qt::Key_Escape, VK_ESCAPE},  {Qt::Key_Tab, VK_TAB},       {Qt::Key_Backtab, VK_TAB},
    {Qt::Key_Backspace, VK_BACK}, {Qt::Key_Return, VK_RETURN}, {Qt::Key_Enter, VK_RETURN},
    {Qt::Key_Insert, VK_INSERT},  {Qt::Key_Delete, VK_DELETE}, {Qt::Key_Pause, VK_PAUSE},
    {Qt::Key_Print, VK_SNAPSHOT}, {Qt::Key_Clear, VK_CLEAR},   {Qt::Key_Home, VK_HOME},
    {Qt::Key_End, VK_END},        {Qt::Key_Left, VK_LEFT},     {Qt::Key_Up, VK_UP},
    {Qt::Key_Right, VK_RIGHT},    {Qt::Key_Down, VK_DOWN},     {Qt::Key_PageUp, VK_PRIOR},
    {Qt::Key_PageDown, VK_NEXT},  {Qt::Key_Shift, VK_SHIFT},   {Qt::Key_Control, VK_CONTROL},
    {Qt::Key_Alt, VK_MENU},       {Qt::Key_Meta, VK_LWIN},     {Qt::Key_CapsLock, VK_CAPITAL},
    {Qt::Key_Menu, VK_APPS},      {Qt::Key_Space, VK_SPACE},
};

// Keys that write something else with Shift or in other languages count by their place on the keyboard, as on a US one:
// the first number is that of their left one, as the desktop counts places.
struct Row {
    quint32 first;
    std::u16string_view plain;
    std::u16string_view shifted;
};
constexpr Row Rows[] = {
    {10, u"1234567890-=", u"!@#$%^&*()_+"},
    {24, u"QWERTYUIOP[]", u"QWERTYUIOP{}"},
    {38, u"ASDFGHJKL;'`", u"ASDFGHJKL:\"~"},
    {51, u"\\ZXCVBNM,./", u"|ZXCVBNM<>?"},
};

int NumberOfCharacter(char16_t character) {
    switch (character) {
    case u';':
        return VK_OEM_1;
    case u'=':
        return VK_OEM_PLUS;
    case u',':
        return VK_OEM_COMMA;
    case u'-':
        return VK_OEM_MINUS;
    case u'.':
        return VK_OEM_PERIOD;
    case u'/':
        return VK_OEM_2;
    case u'`':
        return VK_OEM_3;
    case u'[':
        return VK_OEM_4;
    case u'\\':
        return VK_OEM_5;
    case u']':
        return VK_OEM_6;
    case u'\'':
        return VK_OEM_7;
    default:
        return character; // a letter or digit
    }
}

int KeypadNumber(int key) {
    switch (key) {
    case Qt::Key_Asterisk:
        return VK_MULTIPLY;
    case Qt::Key_Plus:
        return VK_ADD;
    case Qt::Key_Minus:
        return VK_SUBTRACT;
    case Qt::Key_Comma:
    case Qt::Key_Period:
        return VK_DECIMAL;
    case Qt::Key_Slash:
        return VK_DIVIDE;
    default:
        return key >= Qt::Key_0 && key <= Qt::Key_9 ? VK_NUMPAD0 + key - Qt::Key_0 : 0;
    }
}

bool IsLetterOrDigit(int key) {
    return (key >= Qt::Key_A && key <= Qt::Key_Z) || (key >= Qt::Key_0 && key <= Qt::Key_9);
}

} // namespace

int KeyNumber(const QKeyEvent& event) {
    const int key = event.key();
    if (const int number = event.modifiers() & Qt::KeypadModifier ? KeypadNumber(key) : 0) {
        return number;
    }
    if (IsLetterOrDigit(key)) {
        return key;
    }
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24) {
        return VK_F1 + key - Qt::Key_F1;
    }
    if (const auto* const found = std::ranges::find(Keys, key, &Key::qt); found != std::end(Keys)) {
        return found->number;
    }
    // Plus and minus stand in menus as the user's keyboard has them, unless they share a key with a digit.
    const bool isOnDigit = event.nativeScanCode() - Rows[0].first < 10;
    if (!isOnDigit && (key == Qt::Key_Plus || key == Qt::Key_Minus)) {
        return key == Qt::Key_Plus ? VK_OEM_PLUS : VK_OEM_MINUS;
    }
    // So do these: many keyboards have a key of their own for "<", and the French comma lies where others have M.
    if (key == Qt::Key_Less || key == Qt::Key_Comma) {
        return VK_OEM_COMMA;
    }
    if (key == Qt::Key_Greater || key == Qt::Key_Period) {
        return VK_OEM_PERIOD;
    }
    for (const Row& row : Rows) {
        const quint32 place = event.nativeScanCode() - row.first;
        if (place < row.plain.size()) {
            return NumberOfCharacter(row.plain[place]);
        }
        for (const std::u16string_view characters : {row.plain, row.shifted}) {
            const auto found = key < 0x80 ? characters.find(static_cast<char16_t>(key)) : characters.npos;
            if (!event.nativeScanCode() && found != characters.npos) {
                return NumberOfCharacter(row.plain[found]);
            }
        }
    }
    return 0;
}

int QtKeyOf(int number) {
    if (IsLetterOrDigit(number)) {
        return number;
    }
    if (number >= VK_F1 && number < VK_F1 + 24) {
        return Qt::Key_F1 + number - VK_F1;
    }
    if (number >= VK_NUMPAD0 && number <= VK_NUMPAD0 + 9) {
        return Qt::Key_0 + number - VK_NUMPAD0;
    }
    if (const auto* const found = std::ranges::find(Keys, number, &Key::number); found != std::end(Keys)) {
        return found->qt;
    }
    for (const Row& row : Rows) {
        for (const char16_t character : row.plain) {
            if (NumberOfCharacter(character) == number) {
                return character;
            }
        }
    }
    return 0;
}
