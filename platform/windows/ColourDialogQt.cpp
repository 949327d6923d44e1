#include "platform/windows/ColourDialog.h"

#include "platform/base/Translation.h"
#include "platform/windows/ControlsQt.h"
#include "platform/windows/QtDialogs.h"
#include "platform/windows/WaitingWindows.h"
#include "platform/windows/WindowTable.h"

#include <QColorDialog>

int OUIColourDialog::DoModal() {
    const HWND owner = FindDialogOwner();
    const Window* const window = Window::Find(owner);
    QColorDialog dialog(window && window->widget ? window->widget->window() : nullptr);
    dialog.setOption(QColorDialog::DontUseNativeDialog);
    dialog.setWindowTitle(ToQt(Translated(u"Colour")));
    dialog.setCurrentColor({GetRValue(m_colour), GetGValue(m_colour), GetBValue(m_colour)});
    if (RunDialog(dialog, owner) != QDialog::Accepted) {
        return IDCANCEL;
    }
    const QColor chosen = dialog.selectedColor();
    m_colour = RGB(chosen.red(), chosen.green(), chosen.blue());
    return IDOK;
}
