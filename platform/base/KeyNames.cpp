#include "platform/base/KeyNames.h"

#include "platform/base/AllResources.h"
#include "platform/base/WindowMessages.h"

#include <QCoreApplication>
#include <QRegularExpression>

#include <algorithm>

namespace {

using Resources::Accelerator;

CString GetName(WORD key) {
    constexpr struct {
        int key;
        const char16_t* name;
    } Names[] = {
        {VK_BACK, u"Backspace"}, {VK_TAB, u"Tab"},      {VK_RETURN, u"Enter"}, {VK_ESCAPE, u"Esc"},
        {VK_SPACE, u"Space"},    {VK_PRIOR, u"PgUp"},   {VK_NEXT, u"PgDown"},  {VK_END, u"End"},
        {VK_HOME, u"Home"},      {VK_LEFT, u"Left"},    {VK_UP, u"Up"},        {VK_RIGHT, u"Right"},
        {VK_DOWN, u"Down"},      {VK_INSERT, u"Ins"},   {VK_DELETE, u"Del"},   {VK_OEM_PLUS, u"+"},
        {VK_OEM_MINUS, u"-"},    {VK_OEM_4, u"["},      {VK_OEM_5, u"\\"},     {VK_OEM_6, u"]"},
        {VK_OEM_COMMA, u"<"},    {VK_OEM_PERIOD, u">"},
    };
    if (key >= VK_F1 && key < VK_F1 + 24) {
        CString name;
        name.Format(u"F%d", key - VK_F1 + 1);
        return name;
    }
    const auto* const named = std::ranges::find(Names, int{key}, [](const auto& row) { return row.key; });
    return named != std::end(Names) ? CString(named->name) : CString(static_cast<char16_t>(key)); // a letter or a digit
}

} // namespace

CString TranslatedKeys(const CString& english) {
    static const QRegularExpression edgeOfWord("\\b");
    const QString all = QString::fromUtf16(english.GetString(), english.GetLength());
    QString keys;
    for (const QString& word : all.split(edgeOfWord, Qt::SkipEmptyParts)) {
        keys += QCoreApplication::translate("QShortcut", qPrintable(word)); // Qt knows the words of many languages
    }
    return keys.toStdU16String();
}

CString GetEnglishName(const Accelerator& key) {
    return CString(key.modifiers & Accelerator::Control ? u"Ctrl+" : u"") +
           (key.modifiers & Accelerator::Alt ? u"Alt+" : u"") + (key.modifiers & Accelerator::Shift ? u"Shift+" : u"") +
           GetName(key.key);
}

CString GetKeyName(UINT command) {
    for (const auto* const table : Resources::GetAll<Resources::Accelerators>()) {
        const auto key = std::ranges::find(table->keys, command, &Accelerator::command);
        if (key != table->keys.end()) {
            return TranslatedKeys(GetEnglishName(*key));
        }
    }
    return {};
}
