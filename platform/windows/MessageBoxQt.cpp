#include "platform/windows/MessageBox.h"

#include "platform/windows/AskUser.h"
#include "platform/windows/ControlsQt.h"
#include "platform/windows/QtDialogs.h"
#include "platform/windows/QtFocus.h"

#include <QGuiApplication>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>

#include <algorithm>
#include <map>
#include <optional>

namespace {

struct Button {
    int answer;
    const char* text;
    QMessageBox::ButtonRole role;
};
constexpr Button ok{IDOK, "OK", QMessageBox::AcceptRole};
constexpr Button cancel{IDCANCEL, "Cancel", QMessageBox::RejectRole};
constexpr Button yes{IDYES, "&Yes", QMessageBox::YesRole};
constexpr Button no{IDNO, "&No", QMessageBox::NoRole};
constexpr Button retry{IDRETRY, "&Retry", QMessageBox::AcceptRole};

std::vector<Button> ButtonsOf(UINT style) {
    switch (style & 0xF) {
    case MB_OKCANCEL:
        return {ok, cancel};
    case MB_YESNOCANCEL:
        return {yes, no, cancel};
    case MB_YESNO:
        return {yes, no};
    case MB_RETRYCANCEL:
        return {retry, cancel};
    }
    return {ok};
}

QPixmap IconOf(UINT style) {
    static const std::map<UINT, const char*> files = {{MB_ICONERROR, "platform/windows/error.png"},
                                                      {MB_ICONQUESTION, "platform/windows/question.png"},
                                                      {MB_ICONWARNING, "platform/windows/warning.png"},
                                                      {MB_ICONINFORMATION, "platform/windows/information.png"}};
    const auto file = files.find(style & 0xF0);
    return file == files.end() ? QPixmap() : ToPixmap(Picture::FromFile(file->second));
}

int ShowBox(HWND owner, const CString& text, const CString& caption, UINT style, QPointer<QMessageBox>& shown) {
    const Window* const window = Window::Find(owner);
    QMessageBox box(window && window->widget ? window->widget->window() : nullptr);
    shown = &box;
    box.setWindowTitle(caption.IsEmpty() ? QGuiApplication::applicationDisplayName() : ToQt(caption));
    box.setTextFormat(Qt::PlainText);
    box.setText(ToQt(text));
    box.setIconPixmap(IconOf(style));

    std::map<const QAbstractButton*, int> answers;
    const std::vector<Button> buttons = ButtonsOf(style);
    const std::size_t first = std::min<std::size_t>(style >> 8 & 0xF, buttons.size() - 1);
    for (const Button& button : buttons) {
        QPushButton* const added = box.addButton(button.text, button.role);
        answers[added] = button.answer;
        if (&button == &buttons[first]) {
            box.setDefaultButton(added);
        }
        if (button.answer == IDCANCEL || buttons.size() == 1) {
            box.setEscapeButton(added);
        }
    }
    if (style & MB_HELP) {
        QPushButton* const help = box.addButton("&Help", QMessageBox::HelpRole);
        help->disconnect(&box); // it does not end the question
        QObject::connect(help, &QPushButton::clicked, &box, [owner] { PostMessage(owner, WM_HELP); });
    }
    RunDialog(box, owner);
    const auto answer = answers.find(box.clickedButton());
    return answer == answers.end() ? IDCANCEL : answer->second;
}

// Without an owner, the active window is it.
int Ask(std::optional<HWND> owner, const CString& text, const CString& caption, UINT style) {
    struct Question {
        QPointer<QMessageBox> box;
        int answer = IDCANCEL;
    };
    const auto question = std::make_shared<Question>();
    const auto ask = [=] {
        question->answer = ShowBox(owner.value_or(GetActiveWindow()), text, caption, style, question->box);
    };
    const auto close = [=] {
        if (question->box) {
            question->box->reject();
        }
    };
    return AskUser(ask, close) ? question->answer : IDCANCEL;
}

} // namespace

int MessageBoxW(HWND owner, const CString& text, const CString& caption, UINT style) {
    return Ask(owner, text, caption, style);
}

int AfxMessageBox(const CString& text, UINT style) {
    return Ask({}, text, {}, style);
}

int AfxMessageBox(UINT textId, UINT style) {
    CString text;
    text.LoadStringW(textId);
    return AfxMessageBox(text, style);
}
