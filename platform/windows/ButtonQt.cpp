// Buttons to press, to check and to choose with, and the frames around groups of them.

#include "platform/windows/ControlsQt.h"
#include "platform/windows/Dialog.h"

#include <QCheckBox>
#include <QPainter>
#include <QPushButton>
#include <QRadioButton>

namespace {

// Buttons whose style has no "auto" leave it to the program to check them.
template<class Button>
class CheckedButton final : public Button {
public:
    CheckedButton(const QString& text, bool automatic) : Button(text), m_automatic(automatic) {
        this->setAutoExclusive(false); // groups are made by WS_GROUP, not by parents
    }

protected:
    void nextCheckState() override {
        if (m_automatic) {
            Button::nextCheckState();
        }
    }

private:
    const bool m_automatic;
};

class OwnDrawnButton final : public QAbstractButton {
protected:
    void paintEvent(QPaintEvent*) override {
        DRAWITEMSTRUCT item;
        item.CtlType = ODT_BUTTON;
        item.itemState = (isDown() ? ODS_SELECTED : 0) | (isEnabled() ? 0 : ODS_DISABLED) |
                         (hasFocus() ? ODS_FOCUS : 0) | (underMouse() ? ODS_HOTLIGHT : 0);
        QPainter painter(this);
        if (const Window* window = Window::Of(this)) {
            DrawOwnItem(*window, painter, rect(), item);
        }
    }
    void enterEvent(QEnterEvent*) override { update(); }
    void leaveEvent(QEvent*) override { update(); }
};

// The controls inside are no children of the frame and may lie below it, so it only draws lines.
class GroupFrame final : public QAbstractButton {
public:
    GroupFrame() { setAttribute(Qt::WA_TransparentForMouseEvents); }

protected:
    void paintEvent(QPaintEvent*) override {
        constexpr int Indent = 8, Gap = 3;
        QPainter painter(this);
        const QRect title(Indent, 0, fontMetrics().size(Qt::TextShowMnemonic, text()).width(), fontMetrics().height());
        const int top = text().isEmpty() ? 0 : title.height() / 2;
        painter.setPen(palette().color(isEnabled() ? QPalette::WindowText : QPalette::Mid));
        painter.drawText(title, Qt::TextShowMnemonic, text());
        if (!text().isEmpty()) {
            painter.setClipRegion(QRegion(rect()) - title.adjusted(-Gap, 0, Gap, 0));
        }
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(palette().color(QPalette::Mid).lighter(115));
        painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, top + 0.5, -0.5, -0.5), 4, 4);
    }
};

template<class Button>
QAbstractButton* MakeCheckedButton(const QString& text, DWORD type) {
    return new CheckedButton<Button>(text,
                                     type == BS_AUTOCHECKBOX || type == BS_AUTO3STATE || type == BS_AUTORADIOBUTTON);
}

QAbstractButton* MakeButton(DWORD type, const QString& text) {
    switch (type) {
    case BS_CHECKBOX:
    case BS_AUTOCHECKBOX:
        return MakeCheckedButton<QCheckBox>(text, type);
    case BS_3STATE:
    case BS_AUTO3STATE: {
        QAbstractButton* const button = MakeCheckedButton<QCheckBox>(text, type);
        static_cast<QCheckBox*>(button)->setTristate(true);
        return button;
    }
    case BS_RADIOBUTTON:
    case BS_AUTORADIOBUTTON:
        return MakeCheckedButton<QRadioButton>(text, type);
    case BS_GROUPBOX:
        return new GroupFrame;
    case BS_OWNERDRAW:
        return new OwnDrawnButton;
    }
    auto* const button = new QPushButton(text);
    button->setAutoDefault(false);
    button->setDefault(type == BS_DEFPUSHBUTTON);
    return button;
}

DWORD TypeOf(const Window& window) {
    return window.style & BS_TYPEMASK;
}

void Clicked(QAbstractButton* button) {
    const Window* const window = Window::Of(button);
    if (window && TypeOf(*window) == BS_AUTORADIOBUTTON) {
        CWnd* const self = CWnd::FromHandle(window->handle);
        for (const CWnd* other : GetDlgGroup(self->GetParent(), self)) {
            if ((other->GetStyle() & BS_TYPEMASK) == BS_AUTORADIOBUTTON) {
                other->SendMessage(BM_SETCHECK, other == self);
            }
        }
    }
    TellParent(button, BN_CLICKED);
}

QWidget* MakeWidget(const CREATESTRUCTW& create) {
    QAbstractButton* const button = MakeButton(create.style & BS_TYPEMASK, ToQt(create.lpszName));
    button->setText(ToQt(create.lpszName));
    QObject::connect(button, &QAbstractButton::clicked, button, [button] { Clicked(button); });
    return button;
}

int CheckOf(const QAbstractButton& button) {
    const auto* const box = qobject_cast<const QCheckBox*>(&button);
    return !box ? button.isChecked() : box->checkState() == Qt::PartiallyChecked ? BST_INDETERMINATE : box->isChecked();
}

void SetCheck(QAbstractButton& button, int state) {
    if (auto* box = qobject_cast<QCheckBox*>(&button)) {
        box->setCheckState(state == BST_INDETERMINATE ? Qt::PartiallyChecked : state ? Qt::Checked : Qt::Unchecked);
    } else {
        button.setChecked(state != 0);
    }
}

LRESULT DialogCode(const Window& window, const QAbstractButton& button) {
    switch (TypeOf(window)) {
    case BS_RADIOBUTTON:
    case BS_AUTORADIOBUTTON:
        return DLGC_RADIOBUTTON;
    case BS_GROUPBOX:
        return DLGC_STATIC;
    case BS_PUSHBUTTON:
    case BS_DEFPUSHBUTTON:
    case BS_OWNERDRAW: {
        const auto* const push = qobject_cast<const QPushButton*>(&button);
        return push && push->isDefault() ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON;
    }
    }
    return 0;
}

LRESULT Answer(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& button = static_cast<QAbstractButton&>(*window.widget);
    switch (message) {
    case WM_GETDLGCODE:
        return DialogCode(window, button);
    case WM_SETTEXT:
        button.setText(TextAt(lParam));
        break;
    case BM_GETCHECK:
        return CheckOf(button);
    case BM_SETCHECK:
        return SetCheck(button, static_cast<int>(wParam)), 0;
    case BM_GETSTATE:
        return CheckOf(button) | (button.isDown() ? BST_PUSHED : 0) | (button.hasFocus() ? BST_FOCUS : 0);
    case BM_SETSTYLE:
        window.style = (window.style & ~BS_TYPEMASK) | (static_cast<DWORD>(wParam) & BS_TYPEMASK);
        if (auto* push = qobject_cast<QPushButton*>(&button)) {
            push->setDefault(TypeOf(window) == BS_DEFPUSHBUTTON);
        }
        return 0;
    case BM_CLICK:
        return button.click(), 0;
    }
    return DefaultControlMessage(window, message, wParam, lParam);
}

const bool buttonAdded = (AddWindowClass({.name = u"BUTTON",
                                          .makeWidget = MakeWidget,
                                          .makeObject = []() -> CWnd* { return new CButton; },
                                          .answer = Answer}),
                          true);

} // namespace
