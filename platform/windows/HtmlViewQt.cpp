#include "platform/windows/HtmlView.h"

#include "platform/windows/ControlsQt.h"

#include <QFileInfo>
#include <QImage>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextBrowser>

#include <algorithm>
#include <utility>

namespace {

constexpr UINT WM_LINKCLICKED = WM_USER; // posted: the click is still at work inside the widget

// The links of a page lead to other pages, to web sites, or to what only the program understands.
class Browser final : public QTextBrowser {
public:
    Browser() {
        setFrameShape(QFrame::NoFrame);
        setOpenLinks(false);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff); // lines are broken where the window ends
        document()->setDocumentMargin(4);
        connect(this, &QTextBrowser::anchorClicked, this, [this](const QUrl& link) {
            m_clicked = link;
            PostMessage(Window::Of(this)->handle, WM_LINKCLICKED);
        });
    }

    void Show(const QUrl& page) {
        setSource(page);
        if (!page.hasFragment() || !HasAnchor(page.fragment())) {
            verticalScrollBar()->setValue(0);
        }
    }
    const QUrl& GetClicked() const { return m_clicked; }

private:
    // Pictures have a twin with twice the pixels, for fine screens. They are never wider than the column.
    QVariant loadResource(int type, const QUrl& name) override {
        const QString path = source().resolved(name).toLocalFile();
        if (type != QTextDocument::ImageResource || path.isEmpty()) {
            return QTextBrowser::loadResource(type, name);
        }
        const double scale = devicePixelRatioF();
        QImage picture;
        if (scale > 1 && picture.load(QString(path).replace("/pictures/", "/pictures-doubled/"))) {
            picture.setDevicePixelRatio(2);
        } else if (!picture.load(path)) {
            return {};
        }
        const int width = qRound(picture.deviceIndependentSize().width());
        m_widest = std::max(m_widest, width);
        const int pixels = qRound(std::min(width, ColumnWidth()) * scale);
        if (pixels != picture.width()) {
            picture = picture.scaledToWidth(pixels, Qt::SmoothTransformation);
        }
        picture.setDevicePixelRatio(scale);
        return picture;
    }

    void resizeEvent(QResizeEvent* event) override {
        QTextBrowser::resizeEvent(event);
        if (const int width = std::min(m_widest, ColumnWidth()); width != std::exchange(m_widestShown, width)) {
            const int place = verticalScrollBar()->value();
            reload();
            verticalScrollBar()->setValue(place);
        }
    }

    // Always with room for the scroll bar: smaller pictures must not make it go, and so grow again.
    int ColumnWidth() const {
        constexpr int Least = 40;
        return std::max(Least, width() - verticalScrollBar()->sizeHint().width() -
                                   2 * static_cast<int>(document()->documentMargin()));
    }

    bool HasAnchor(const QString& name) const {
        for (QTextBlock block = document()->begin(); block.isValid(); block = block.next()) {
            for (auto part = block.begin(); !part.atEnd(); ++part) {
                if (part.fragment().charFormat().anchorNames().contains(name)) {
                    return true;
                }
            }
        }
        return false;
    }

    QUrl m_clicked;
    int m_widest = 0; // picture so far
    int m_widestShown = 0;
};

Browser& BrowserOf(const CWnd& control) {
    return static_cast<Browser&>(*Window::Find(control.m_hWnd)->widget);
}

LRESULT Answer(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& browser = static_cast<Browser&>(*window.widget);
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case WM_CONTEXTMENU:
        return 0;
    case WM_LINKCLICKED: {
        const QUrl link = browser.GetClicked();
        if (link.isLocalFile()) {
            browser.Show(link);
        } else if (auto* const view = dynamic_cast<CHtmlView*>(window.AttachedObject())) {
            view->OnLink(FromQt(link.host().isEmpty() ? link.scheme() + ':' + link.path(QUrl::FullyDecoded)
                                                      : link.toString(QUrl::FullyEncoded)));
        }
        return 0;
    }
    }
    return DefaultControlMessage(window, message, wParam, lParam);
}

const bool added = (AddWindowClass({.name = u"HtmlView",
                                    .makeWidget = [](const CREATESTRUCTW&) -> QWidget* { return new Browser; },
                                    .makeObject = []() -> CWnd* { return new CHtmlView; },
                                    .answer = Answer}),
                    true);

} // namespace

IMPLEMENT_DYNAMIC(CHtmlView, CWnd)

bool CHtmlView::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"HtmlView", u"", style | WS_CHILD, rect, parent, id);
}

bool CHtmlView::Show(const CString& page, const CString& anchor) {
    const QString path = ToQt(page);
    if (!QFileInfo::exists(path)) {
        return false;
    }
    QUrl url = QUrl::fromLocalFile(path);
    if (!anchor.IsEmpty()) {
        url.setFragment(ToQt(anchor));
    }
    BrowserOf(*this).Show(url);
    return true;
}

void CHtmlView::Back() {
    BrowserOf(*this).backward();
}
void CHtmlView::Forward() {
    BrowserOf(*this).forward();
}

CString CHtmlView::GetPage() const {
    return FromQt(BrowserOf(*this).source().toLocalFile());
}
