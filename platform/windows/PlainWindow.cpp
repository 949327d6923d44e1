#include "platform/windows/PlainWindow.h"

#include <QApplication>
#include <QWidget>

int ShowPlainWindow(int argc, char** argv) {
    QApplication application(argc, argv);
    QWidget window;
    window.setWindowTitle("Kestrava");
    window.resize(1024, 700);
    window.show();
    return application.exec();
}
