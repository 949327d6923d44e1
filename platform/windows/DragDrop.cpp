#include "platform/windows/DragDrop.h"

#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/WindowTable.h"

#include <QDropEvent>
#include <QFile>
#include <QMimeData>
#include <QUrl>

#include <algorithm>
#include <map>
#include <utility>

namespace {

struct DragNews {
    HWND window;
    QEvent::Type kind;
    CPoint point;
    std::vector<CString> files;
    bool isLate = false; // a dialog was open meanwhile
};

// Some file managers name the computer.
bool IsHere(const QUrl& url) {
    const QString computer = url.host();
    return url.isLocalFile() && (computer.isEmpty() || computer == "localhost" ||
                                 computer.compare(QSysInfo::machineHostName(), Qt::CaseInsensitive) == 0);
}

// File managers show shares that only they can reach.
bool IsElsewhere(const QMimeData& data) {
    return data.hasUrls() && std::ranges::none_of(data.urls(), IsHere);
}

// Once the other program has its answer: until then it holds the mouse.
void SayToCopyFirst() {
    SetTimer(nullptr, 0, 0, [](HWND, UINT, UINT_PTR timer, DWORD) {
        KillTimer(nullptr, timer);
        AfxMessageBox(Translated(u"These files lie on a network place. Copy them to this computer first, and add the "
                                 u"copies."),
                      MB_ICONINFORMATION);
    });
}

std::vector<CString> FilesOf(const QMimeData& data) {
    std::vector<CString> files;
    for (QUrl url : data.urls()) {
        if (IsHere(url)) {
            url.setHost({});
            files.push_back(FromNative(QFile::encodeName(url.toLocalFile()).toStdString()));
        }
    }
    return files;
}

// Hears of drags over one widget, and dies with it.
class DropFilter final : public QObject {
public:
    DropFilter(QWidget& widget, HWND window, IDropTarget* target);
    ~DropFilter() override;

    bool eventFilter(QObject*, QEvent* event) override;
    void Tell(const DragNews& news);

private:
    bool IsWaiting() const;

    QWidget& m_widget;
    const HWND m_window;
    IDropTarget* const m_target; // null: the window gets a message
    bool m_isWelcome = false;    // the other program was told that it can drop its files
};

// Hands on what Qt told, in a message of its own: a target may ask the user something, which no handler may do while Qt
// is delivering an event.
class Messenger final : public WindowProcedure {
public:
    static Messenger& Instance() {
        static auto* const messenger = new Messenger;
        return *messenger;
    }
    void Post(DragNews news) {
        PostMessage(m_handle, WM_APP, 0, reinterpret_cast<LPARAM>(new DragNews(std::move(news))));
    }

    // What has been dropped just as a dialog opened comes after it: the file manager believes that it has arrived.
    void PostLater(DragNews news) {
        constexpr UINT BetweenLooks = 100; // milliseconds
        news.isLate = true;
        m_late.push_back(std::move(news));
        SetTimer(nullptr, 0, BetweenLooks, [](HWND, UINT, UINT_PTR timer, DWORD) {
            KillTimer(nullptr, timer);
            for (DragNews& late : std::exchange(Instance().m_late, {})) {
                Instance().Post(std::move(late));
            }
        });
    }

    std::map<HWND, DropFilter*> filters;

private:
    LRESULT WindowMessage(HWND, UINT message, WPARAM, LPARAM lParam) override {
        if (message == WM_APP) {
            const std::unique_ptr<DragNews> news(reinterpret_cast<DragNews*>(lParam));
            const auto found = filters.find(news->window);
            if (found != filters.end() && IsWindow(news->window)) {
                found->second->Tell(*news);
            }
        }
        return 0;
    }

    const HWND m_handle = AddWindow(*this);
    std::vector<DragNews> m_late;
};

DropFilter::DropFilter(QWidget& widget, HWND window, IDropTarget* target)
    : QObject(&widget), m_widget(widget), m_window(window), m_target(target) {
    Messenger::Instance().filters[window] = this;
    widget.setAcceptDrops(true);
    widget.installEventFilter(this);
}
DropFilter::~DropFilter() {
    Messenger::Instance().filters.erase(m_window);
}

bool DropFilter::eventFilter(QObject*, QEvent* event) {
    const QEvent::Type kind = event->type();
    if (kind == QEvent::DragLeave) {
        Messenger::Instance().Post({m_window, kind, {}, {}});
        return true;
    }
    if (kind != QEvent::DragEnter && kind != QEvent::DragMove && kind != QEvent::Drop) {
        return false;
    }
    auto* const drag = static_cast<QDropEvent*>(event);
    m_isWelcome = kind == QEvent::Drop ? m_isWelcome : !IsWaiting();
    if (!m_isWelcome) {
        drag->ignore();
        return true;
    }
    if (kind == QEvent::Drop && IsElsewhere(*drag->mimeData())) {
        Messenger::Instance().Post({m_window, QEvent::DragLeave, {}, {}});
        SayToCopyFirst();
        return true;
    }
    const QPoint point = m_widget.mapToGlobal(drag->position().toPoint());
    const bool withFiles = kind != QEvent::DragMove;
    Messenger::Instance().Post(
        {m_window, kind, {point.x(), point.y()}, withFiles ? FilesOf(*drag->mimeData()) : std::vector<CString>()});
    drag->setDropAction(Qt::CopyAction); // never a move, after which a file manager may delete them
    drag->accept();
    return true;
}

// Nothing is dropped behind an open dialog.
bool DropFilter::IsWaiting() const {
    Window* const window = Window::Find(m_window);
    return !window || !window->TopLevel()->IsEnabled();
}

void DropFilter::Tell(const DragNews& news) {
    if (news.kind == QEvent::Drop && IsWaiting()) {
        if (m_target) {
            m_target->DragLeave();
        }
        return Messenger::Instance().PostLater(news);
    }
    if (!m_target) {
        if (news.kind == QEvent::Drop && !news.files.empty()) {
            SendMessage(m_window, WM_DROPFILES, static_cast<WPARAM>(MakeLParam(news.point.x, news.point.y)),
                        reinterpret_cast<LPARAM>(&news.files));
        }
        return;
    }
    switch (news.kind) {
    case QEvent::DragEnter:
        return m_target->DragEnter(news.files, news.point);
    case QEvent::DragMove:
        return m_target->DragOver(news.point);
    case QEvent::DragLeave:
        return m_target->DragLeave();
    default:
        if (news.isLate) { // other drags may have come by
            m_target->DragEnter(news.files, news.point);
        }
        return m_target->Drop(news.files, news.point);
    }
}

} // namespace

void RegisterDragDrop(HWND handle, IDropTarget* target) {
    RevokeDragDrop(handle);
    if (const Window* window = Window::Find(handle); window && window->widget) {
        new DropFilter(*window->widget, handle, target); // owned by the widget
    }
}

void RevokeDragDrop(HWND window) {
    const auto found = Messenger::Instance().filters.find(window);
    if (found != Messenger::Instance().filters.end()) {
        delete found->second;
    }
}

void DragAcceptFiles(HWND window) {
    RegisterDragDrop(window, nullptr);
}
