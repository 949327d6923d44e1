#include "platform/windows/MessageBox.h"

#include "platform/base/Translation.h"
#include "platform/windows/AskUser.h"
#include "platform/windows/ChoiceBox.h"
#include "platform/windows/ControlsQt.h"
#include "platform/windows/QtDialogs.h"
#include "platform/windows/QtFont.h"
#include "platform/windows/WaitingWindows.h"

#include <QApplication>
#include <QCheckBox>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>
#include <QRegularExpression>
#include <QTimer>

#include <algorithm>
#include <chrono>
#include <map>

namespace {

struct Button {
    int answer;
    const char16_t* text;
};
constexpr Button Ok{IDOK, ListText(u"OK")};
constexpr Button Cancel{IDCANCEL, ListText(u"Cancel")};
constexpr Button Yes{IDYES, ListText(u"&Yes")};
constexpr Button No{IDNO, ListText(u"&No")};
constexpr Button Retry{IDRETRY, ListText(u"&Retry")};

std::vector<Button> ButtonsOf(UINT style) {
    switch (style & 0xF) {
    case MB_OKCANCEL:
        return {Ok, Cancel};
    case MB_YESNOCANCEL:
        return {Yes, No, Cancel};
    case MB_YESNO:
        return {Yes, No};
    case MB_RETRYCANCEL:
        return {Retry, Cancel};
    }
    return {Ok};
}

QPixmap IconOf(UINT style) {
    static const std::map<UINT, const char*> files = {{MB_ICONERROR, "platform/windows/error.png"},
                                                      {MB_ICONQUESTION, "platform/windows/question.png"},
                                                      {MB_ICONWARNING, "platform/windows/warning.png"},
                                                      {MB_ICONINFORMATION, "platform/windows/information.png"}};
    const auto file = files.find(style & 0xF0);
    return file == files.end() ? QPixmap() : ToPixmap(Picture::FromFile(file->second).GetPixels());
}

// As marked-up text in which only the links mean anything.
QString WithLinks(const CString& text) {
    static const QRegularExpression link("&lt;a href=&quot;(.*?)&quot;&gt;(.*?)&lt;/a&gt;");
    return ToQt(text).toHtmlEscaped().replace(link, R"(<a href="\1">\2</a>)").replace('\n', "<br>");
}

int ShowBox(HWND owner, ChoiceBox& choice, QPointer<QMessageBox>& shown) {
    const Window* const window = Window::Find(owner);
    QMessageBox box(window && window->widget ? window->widget->window() : nullptr);
    shown = &box;
    box.setWindowTitle(choice.caption.IsEmpty() ? QGuiApplication::applicationDisplayName() : ToQt(choice.caption));
    box.setTextFormat(choice.links ? Qt::RichText : Qt::PlainText);
    box.setText(ToReadable(choice.links ? WithLinks(choice.text) : ToQt(choice.text)));
    box.setIconPixmap(IconOf(choice.icon));

    QList<const QAbstractButton*> buttons;
    for (const CString& text : choice.buttons) {
        QPushButton* const added = box.addButton(ToQt(text), QMessageBox::AcceptRole); // one role keeps the order
        if (buttons.size() == choice.defaultButton) {
            box.setDefaultButton(added);
        }
        if (buttons.size() == choice.escapeButton) {
            box.setEscapeButton(added);
        }
        buttons.append(added);
    }
    if (choice.help) {
        QPushButton* const help = box.addButton(ToQt(Translated(u"&Help")), QMessageBox::HelpRole);
        help->disconnect(); // it does not end the question
        QObject::connect(help, &QPushButton::clicked, &box, [&] { PostMessage(owner, WM_HELP); });
    }
    if (!choice.checkBox.IsEmpty()) {
        box.setCheckBox(new QCheckBox(ToQt(choice.checkBox)));
        box.checkBox()->setChecked(choice.checked);
    }
    QTimer looks;
    if (choice.isOver) {
        QObject::connect(&looks, &QTimer::timeout, &box, [&] {
            if (choice.isOver()) {
                box.reject();
            }
        });
        looks.start(std::chrono::milliseconds(50));
    }
    RunDialog(box, owner);
    choice.checked = box.checkBox() && box.checkBox()->isChecked();
    return static_cast<int>(buttons.indexOf(box.clickedButton()));
}

int ShowBox(HWND owner, const CString& text, const CString& caption, UINT style, QPointer<QMessageBox>& shown) {
    const std::vector<Button> buttons = ButtonsOf(style);
    const int last = static_cast<int>(buttons.size()) - 1;
    ChoiceBox choice;
    choice.caption = caption;
    choice.text = text;
    choice.icon = style;
    for (const Button& button : buttons) {
        choice.buttons.push_back(Translated(button.text));
    }
    choice.defaultButton = std::min(static_cast<int>(style >> 8 & 0xF), last);
    choice.escapeButton = last;
    choice.help = style & MB_HELP;
    const int pressed = ShowBox(owner, choice, shown);
    return pressed < 0 ? IDCANCEL : buttons[static_cast<std::size_t>(pressed)].answer;
}

int Ask(HWND owner, const CString& text, const CString& caption, UINT style) {
    struct Question {
        QPointer<QMessageBox> box;
        int answer = IDCANCEL;
    };
    const auto question = std::make_shared<Question>();
    const auto ask = [=] {
        question->answer = ShowBox(owner ? owner : FindDialogOwner(), text, caption, style, question->box);
    };
    const auto close = [=] {
        if (question->box) {
            question->box->reject();
        }
    };
    return AskUser(ask, close) ? question->answer : IDCANCEL;
}

} // namespace

int ChoiceBox::Show() {
    QPointer<QMessageBox> shown;
    return ShowBox(FindDialogOwner(), *this, shown);
}

int MessageBoxW(HWND owner, const CString& text, const CString& caption, UINT style) {
    return Ask(owner, text, caption, style);
}

void BringMessagesToFront() {
    for (QWidget* const widget : QApplication::topLevelWidgets()) {
        if (qobject_cast<QMessageBox*>(widget) && widget->isVisible()) {
            widget->raise();
            widget->activateWindow();
        }
    }
}

int AfxMessageBox(const CString& text, UINT style) {
    return Ask(nullptr, text, {}, style);
}

int AfxMessageBox(UINT textId, UINT style) {
    CString text;
    text.LoadStringW(textId);
    return AfxMessageBox(text, style);
}
