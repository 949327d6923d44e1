// All of a file manager that journeys need: a magenta square at the top left of the screen, out of which the files of
// its command line are dragged. It turns grey once a window would take them.

#include <QDrag>
#include <QGuiApplication>
#include <QMimeData>
#include <QPainter>
#include <QRasterWindow>
#include <QTimer>
#include <QUrl>

#include <cstdio>

namespace {

class Square final : public QRasterWindow {
    void paintEvent(QPaintEvent*) override { QPainter(this).fillRect(QRect({}, size()), m_colour); }

    void mousePressEvent(QMouseEvent*) override {
        QList<QUrl> files;
        for (const QString& path : QGuiApplication::arguments().mid(1)) {
            files += QUrl::fromLocalFile(path);
        }
        auto* const drag = new QDrag(this);
        drag->setMimeData(new QMimeData);
        drag->mimeData()->setUrls(files);
        connect(drag, &QDrag::actionChanged, [this](Qt::DropAction action) {
            if (action != Qt::IgnoreAction) {
                m_colour = Qt::gray;
                update();
            }
        });
        QTimer::singleShot(0, [] { std::puts("dragging"), std::fflush(stdout); });
        drag->exec(Qt::CopyAction);
        hide(); // it lives on: the other program may still ask for the names
    }

    QColor m_colour = Qt::magenta;
};

} // namespace

int main(int argc, char** argv) {
    QGuiApplication application(argc, argv);
    application.setQuitOnLastWindowClosed(false);
    Square square;
    square.setFlags(Qt::X11BypassWindowManagerHint);
    square.setGeometry(0, 0, 20, 20);
    square.show();
    return application.exec();
}
