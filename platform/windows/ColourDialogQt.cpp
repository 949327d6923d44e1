#include "platform/windows/ColourDialog.h"
#include "platform/windows/QtDialogs.h"
#include "platform/windows/QtFocus.h"

#include <QColorDialog>
#include <QCoreApplication>
#include <QTranslator>

namespace {

// Qt writes "color", the rest of the program "colour".
class Spelling : public QTranslator {
    bool isEmpty() const override { return false; }
    QString translate(const char* context, const char* text, const char*, int) const override {
        return qstrcmp(context, "QColorDialog") == 0
                   ? QString(text).replace("Color", "Colour").replace("color", "colour")
                   : QString();
    }
};

} // namespace

int OUIColourDialog::DoModal() {
    const HWND owner = GetActiveWindow();
    const Window* const window = Window::Find(owner);
    Spelling spelling;
    QCoreApplication::installTranslator(&spelling);
    QColorDialog dialog(window && window->widget ? window->widget->window() : nullptr);
    dialog.setOption(QColorDialog::DontUseNativeDialog);
    dialog.setWindowTitle("Colour");
    dialog.setCurrentColor({GetRValue(m_colour), GetGValue(m_colour), GetBValue(m_colour)});
    if (RunDialog(dialog, owner) != QDialog::Accepted) {
        return IDCANCEL;
    }
    const QColor chosen = dialog.selectedColor();
    m_colour = RGB(chosen.red(), chosen.green(), chosen.blue());
    return IDOK;
}
