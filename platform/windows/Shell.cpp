#include "platform/windows/Shell.h"

#include "platform/base/Path.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDesktopServices>
#include <QFile>
#include <QUrl>

namespace {

QUrl UrlOf(const CString& path) {
    return QUrl::fromLocalFile(QFile::decodeName(ToNative(FullPath(path)).c_str()));
}

} // namespace

bool ShellOpen(const CString& target) {
    const QUrl link(QString::fromUtf16(target.GetString()), QUrl::StrictMode);
    const bool isLink = link.scheme() == "http" || link.scheme() == "https" || link.scheme() == "mailto";
    return QDesktopServices::openUrl(isLink ? link : UrlOf(target));
}

void ShellShowInFolder(const CString& file) {
    constexpr char manager[] = "org.freedesktop.FileManager1";
    QDBusMessage show = QDBusMessage::createMethodCall(manager, "/org/freedesktop/FileManager1", manager, "ShowItems");
    show << QStringList(UrlOf(file).toString(QUrl::FullyEncoded)) << QString();
    auto* const answer = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(show));
    QObject::connect(answer, &QDBusPendingCallWatcher::finished, [answer, file] {
        if (answer->isError()) { // an old one: the folder alone, then
            ShellOpen(file.Left(file.ReverseFind(u'/')));
        }
        answer->deleteLater();
    });
}
