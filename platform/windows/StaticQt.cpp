// Labels, pictures, frames and lines.

#include "platform/windows/ControlsQt.h"
#include "platform/windows/QtFont.h"

#include <QPainter>
#include <QStyle>

namespace {

class Label final : public QWidget {
public:
    Label(DWORD style, const QString& text) : m_style(style), m_text(text) {
        setAttribute(Qt::WA_TransparentForMouseEvents, !(style & SS_NOTIFY));
    }
    void SetText(const QString& text) {
        m_text = text;
        update();
    }
    void SetPicture(const Picture& picture) {
        m_picture = ToPixmap(picture.GetPixels());
        update();
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        switch (m_style & SS_TYPEMASK) {
        case SS_ICON:
        case SS_BITMAP:
            return PaintPicture(painter);
        case SS_ETCHEDHORZ:
            painter.setPen(palette().color(QPalette::Mid));
            return painter.drawLine(0, 0, width(), 0);
        case SS_ETCHEDFRAME:
        case SS_BLACKFRAME:
            painter.setPen(palette().color((m_style & SS_TYPEMASK) == SS_BLACKFRAME ? QPalette::Dark : QPalette::Mid));
            return painter.drawRect(rect().adjusted(0, 0, -1, -1));
        }
        PaintText(painter);
    }

private:
    void PaintPicture(QPainter& painter) const {
        const QSize size = m_picture.deviceIndependentSize().toSize();
        const QPoint corner = m_style & SS_CENTERIMAGE ? rect().center() - QRect({}, size).center() : QPoint();
        painter.drawPixmap(corner, m_picture);
    }
    void PaintText(QPainter& painter) const {
        const DWORD type = m_style & SS_TYPEMASK;
        const DWORD ellipsis = m_style & SS_WORDELLIPSIS;
        const bool oneLine = type == SS_LEFTNOWORDWRAP || ellipsis || m_style & SS_CENTERIMAGE;
        const int flags = (type == SS_CENTER  ? Qt::AlignHCenter
                           : type == SS_RIGHT ? Qt::AlignRight
                                              : Qt::AlignLeft) |
                          (m_style & SS_CENTERIMAGE ? Qt::AlignVCenter : Qt::AlignTop) |
                          (oneLine ? 0 : Qt::TextWordWrap) | Qt::TextExpandTabs |
                          (m_style & SS_NOPREFIX ? 0 : Qt::TextShowMnemonic);
        const Qt::TextElideMode cut = ellipsis == SS_PATHELLIPSIS ? Qt::ElideMiddle : Qt::ElideRight;
        const QString all = ToReadable(m_text);
        const QString text = ellipsis ? fontMetrics().elidedText(all, cut, width(), flags) : all;
        style()->drawItemText(&painter, rect(), flags, palette(), isEnabled(), text, QPalette::WindowText);
    }

    const DWORD m_style;
    QString m_text;
    QPixmap m_picture;
};

LRESULT Answer(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& label = static_cast<Label&>(*window.widget);
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_STATIC;
    case WM_SETTEXT:
        label.SetText(TextAt(lParam));
        break;
    case STM_SETPICTURE:
        label.SetPicture(*LoadPicture(static_cast<Resources::Picture::Kind>(wParam), static_cast<UINT>(lParam)));
        return 0;
    case WM_LBUTTONDOWN:
        TellParent(&label, BN_CLICKED);
        return 0;
    }
    return DefaultControlMessage(window, message, wParam, lParam);
}

const bool staticAdded = (AddWindowClass({.name = u"STATIC",
                                          .makeWidget = [](const CREATESTRUCTW& create) -> QWidget* {
                                              return new Label(create.style, ToQt(create.lpszName));
                                          },
                                          .makeObject = []() -> CWnd* { return new CStatic; },
                                          .answer = Answer}),
                          true);

} // namespace
