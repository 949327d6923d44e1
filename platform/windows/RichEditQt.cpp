#include "platform/windows/RichEdit.h"
#include "platform/windows/WindowTable.h"

#include <QPlainTextEdit>

namespace {

QPlainTextEdit& WidgetOf(const CWnd& control) {
    return static_cast<QPlainTextEdit&>(*Window::Find(control.m_hWnd)->widget);
}

DWORD EffectsOf(const QTextCharFormat& format) {
    return (format.fontWeight() >= QFont::Bold ? CFE_BOLD : 0) | (format.fontItalic() ? CFE_ITALIC : 0) |
           (format.fontUnderline() ? CFE_UNDERLINE : 0);
}

} // namespace

void CRichEditCtrl::GetSelectionCharFormat(CHARFORMAT& format) const {
    const QTextCursor selection = WidgetOf(*this).textCursor();
    QTextCursor letter = selection; // tells of the letter before it
    letter.setPosition(selection.selectionEnd());
    format = {CFE_BOLD | CFE_ITALIC | CFE_UNDERLINE,
              EffectsOf((selection.hasSelection() ? letter : selection).charFormat())};
    for (int end = selection.selectionStart() + 1; end < selection.selectionEnd(); ++end) {
        letter.setPosition(end);
        format.dwMask &= ~(EffectsOf(letter.charFormat()) ^ format.dwEffects);
    }
}

void CRichEditCtrl::SetSelectionCharFormat(const CHARFORMAT& format) {
    QTextCharFormat change;
    if (format.dwMask & CFE_BOLD) {
        change.setFontWeight(format.dwEffects & CFE_BOLD ? QFont::Bold : QFont::Normal);
    }
    if (format.dwMask & CFE_ITALIC) {
        change.setFontItalic(format.dwEffects & CFE_ITALIC);
    }
    if (format.dwMask & CFE_UNDERLINE) {
        change.setFontUnderline(format.dwEffects & CFE_UNDERLINE);
    }
    WidgetOf(*this).mergeCurrentCharFormat(change);
}
