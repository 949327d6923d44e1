// Fields to write in, with one line or many.

#include "platform/windows/ControlsQt.h"
#include "platform/windows/EditCue.h"
#include "platform/windows/Input.h"

#include <QLineEdit>
#include <QMenu>
#include <QPlainTextEdit>
#include <QRegularExpressionValidator>

#include <algorithm>
#include <optional>

namespace {

QWidget* MakeLine(const CREATESTRUCTW& create) {
    auto* const line = new QLineEdit(ToQt(create.lpszName));
    line->setFrame(create.dwExStyle & WS_EX_CLIENTEDGE || create.style & WS_BORDER);
    line->setAlignment((create.style & ES_CENTER  ? Qt::AlignHCenter
                        : create.style & ES_RIGHT ? Qt::AlignRight
                                                  : Qt::AlignLeft) |
                       Qt::AlignVCenter);
    line->setReadOnly(create.style & ES_READONLY);
    if (create.style & ES_PASSWORD) {
        line->setEchoMode(QLineEdit::Password);
    }
    if (create.style & ES_NUMBER) {
        line->setValidator(new QRegularExpressionValidator(QRegularExpression("[0-9]*"), line));
    }
    QObject::connect(line, &QLineEdit::textChanged, line, [line] { TellParent(line, EN_CHANGE); });
    return line;
}

QWidget* MakeText(const CREATESTRUCTW& create) {
    auto* const text = new QPlainTextEdit(ToQt(create.lpszName));
    text->setFrameShape(create.dwExStyle & WS_EX_CLIENTEDGE || create.style & WS_BORDER ? QFrame::StyledPanel
                                                                                        : QFrame::NoFrame);
    text->setReadOnly(create.style & ES_READONLY);
    text->setTabChangesFocus(true);
    text->setLineWrapMode(create.style & ES_AUTOHSCROLL ? QPlainTextEdit::NoWrap : QPlainTextEdit::WidgetWidth);
    QObject::connect(text, &QPlainTextEdit::textChanged, text, [text] { TellParent(text, EN_CHANGE); });
    return text;
}

QWidget* MakeWidget(const CREATESTRUCTW& create) {
    return create.style & ES_MULTILINE ? MakeText(create) : MakeLine(create);
}

// Its entries act on the field, whose events they are; it deletes itself.
void ShowMenu(QMenu* menu, LPARAM place) {
    const CPoint point = place == -1 ? GetCursorPos() : CPoint(place);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->popup({point.x, point.y});
}

// Nothing: not one of its messages.
std::optional<LRESULT> AnswerLine(QLineEdit& line, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SETTEXT:
        return line.setText(TextAt(lParam)), TRUE;
    case WM_GETTEXT:
        return PutText(line.text(), lParam);
    case WM_CONTEXTMENU:
        return ShowMenu(line.createStandardContextMenu(), lParam), 0;
    case EM_GETSEL: {
        const bool selected = line.hasSelectedText();
        return MakeLParam(selected ? line.selectionStart() : line.cursorPosition(),
                          selected ? line.selectionEnd() : line.cursorPosition());
    }
    case EM_SETSEL: {
        const int length = static_cast<int>(line.text().size());
        const int first = std::min(static_cast<int>(wParam), length);
        const int end = lParam < 0 ? length : std::min(static_cast<int>(lParam), length);
        if (first < 0 || first == end) {
            line.deselect();
            line.setCursorPosition(first < 0 ? line.cursorPosition() : first);
        } else {
            line.setSelection(first, end - first);
        }
        return 0;
    }
    case EM_REPLACESEL:
        return line.insert(TextAt(lParam)), 0;
    case EM_SETLIMITTEXT:
        return line.setMaxLength(wParam ? static_cast<int>(wParam) : 32767), 0;
    case EM_SETREADONLY:
        return line.setReadOnly(wParam), TRUE;
    }
    return std::nullopt;
}

std::optional<LRESULT> AnswerText(QPlainTextEdit& text, UINT message, WPARAM wParam, LPARAM lParam) {
    QTextCursor cursor = text.textCursor();
    switch (message) {
    case WM_SETTEXT:
        return text.setPlainText(TextAt(lParam)), TRUE;
    case WM_GETTEXT: // lines end as in all texts that films store
        return PutText(text.toPlainText().replace('\n', "\r\n"), lParam);
    case WM_CONTEXTMENU:
        return ShowMenu(text.createStandardContextMenu(), lParam), 0;
    case EM_GETSEL:
        return MakeLParam(cursor.selectionStart(), cursor.selectionEnd());
    case EM_SETSEL: {
        const int length = static_cast<int>(text.toPlainText().size());
        const int first = std::min(static_cast<int>(wParam), length);
        if (first < 0) {
            cursor.clearSelection();
        } else {
            cursor.setPosition(first);
            cursor.setPosition(lParam < 0 ? length : std::min(static_cast<int>(lParam), length),
                               QTextCursor::KeepAnchor);
        }
        return text.setTextCursor(cursor), 0;
    }
    case EM_SCROLLCARET:
        return text.ensureCursorVisible(), 0;
    case EM_REPLACESEL:
        return cursor.insertText(TextAt(lParam)), 0;
    case EM_SETREADONLY:
        return text.setReadOnly(wParam), TRUE;
    }
    return std::nullopt;
}

LRESULT Answer(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_GETDLGCODE: {
        const bool takesReturn = window.style & ES_MULTILINE && window.style & ES_WANTRETURN && wParam == VK_RETURN;
        return DLGC_HASSETSEL | DLGC_WANTARROWS | (takesReturn ? DLGC_WANTALLKEYS : 0);
    }
    case WM_SETFOCUS:
        TellParent(window.widget, EN_SETFOCUS);
        break;
    case WM_KILLFOCUS:
        TellParent(window.widget, EN_KILLFOCUS);
        break;
    default: {
        auto* const line = qobject_cast<QLineEdit*>(window.widget);
        const auto answer = line ? AnswerLine(*line, message, wParam, lParam)
                                 : AnswerText(static_cast<QPlainTextEdit&>(*window.widget), message, wParam, lParam);
        if (answer) {
            return *answer;
        }
    }
    }
    return DefaultControlMessage(window, message, wParam, lParam);
}

const bool editAdded = (AddWindowClass({.name = u"EDIT",
                                        .makeWidget = MakeWidget,
                                        .makeObject = []() -> CWnd* { return new CEdit; },
                                        .answer = Answer}),
                        true);

} // namespace

void SetEditCue(const CEdit& edit, const CString& text) {
    const Window* const found = Window::Find(edit.m_hWnd);
    if (auto* const line = found ? qobject_cast<QLineEdit*>(found->widget) : nullptr) {
        line->setPlaceholderText(ToQt(text));
    }
}
