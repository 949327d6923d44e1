#include "platform/windows/Shell.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDesktopServices>
#include <QFile>
#include <QProcess>
#include <QStandardPaths>
#include <QUrl>

namespace {

QString PathOf(const CString& path) {
    return QFile::decodeName(ToNative(path).c_str());
}
QUrl UrlOf(const CString& path) {
    return QUrl::fromLocalFile(PathOf(FullPath(path)));
}

} // namespace

bool ShellOpen(const CString& target) {
    const QUrl link(QString::fromUtf16(target.GetString()), QUrl::StrictMode);
    const bool isLink = link.scheme() == "http" || link.scheme() == "https" || link.scheme() == "mailto";
    return QDesktopServices::openUrl(isLink ? link : UrlOf(target));
}

void ShellShowInFolder(const CString& file) {
    constexpr char Manager[] = "org.freedesktop.FileManager1";
    QDBusMessage show = QDBusMessage::createMethodCall(Manager, "/org/freedesktop/FileManager1", Manager, "ShowItems");
    show << QStringList(UrlOf(file).toString(QUrl::FullyEncoded)) << QString();
    auto* const answer = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(show));
    QObject::connect(answer, &QDBusPendingCallWatcher::finished, [answer, file] {
        if (answer->isError()) { // an old one: the folder alone, then
            ShellOpen(file.Left(file.ReverseFind(u'/')));
        }
        answer->deleteLater();
    });
}

// --- Kinds of files ------------------------------------------------------------------------------------------------
namespace {

// Desktops know a kind of file from two small files in a data folder: one names it, one says who opens it.
struct TypeFiles {
    explicit TypeFiles(const CString& id) : name(id) {
        name.MakeLower().Replace(u'.', u'-');
        description = folder + u"/mime/packages/" + name + u".xml";
        program = folder + u"/applications/" + name + u"-user.desktop";
        installedProgram = u"applications/" + name + u".desktop";
    }
    // An installed program has an entry for all users. One of the user's with that name would hide it.
    bool DeleteOldEntry() const {
        const CString path = folder + u"/" + installedProgram;
        QFile old(PathOf(path));
        const bool isOurs = old.open(QIODevice::ReadOnly) && old.readAll().contains("\nTryExec=/");
        return isOurs && DeleteFileW(path);
    }
    bool IsInstalled() const {
        return !QStandardPaths::locate(QStandardPaths::GenericDataLocation, PathOf(installedProgram)).isEmpty();
    }
    void TellDesktop() const {
        for (const auto& [name, changed] :
             {std::pair("update-mime-database", u"/mime"), std::pair("update-desktop-database", u"/applications")}) {
            if (const QString updater = QStandardPaths::findExecutable(name); !updater.isEmpty()) {
                QProcess::startDetached(updater, {PathOf(folder + changed)});
            }
        }
    }

    const CString folder = GetSpecialFolder(CSIDL_LOCAL_APPDATA);
    CString name;
    CString description;
    CString program;
    CString installedProgram;
};

// False when the file held this text already, or cannot be written.
bool Write(const CString& path, const QString& text) {
    const QByteArray bytes = text.toUtf8();
    QFile old(PathOf(path));
    if (old.open(QIODevice::ReadOnly) && old.readAll() == bytes) {
        return false;
    }
    try {
        CreateFolder(path.Left(path.ReverseFind(u'/')));
        CReplaceFile file;
        file.OpenOrThrow(path, CFile::modeCreate | CFile::modeWrite);
        file.Write(bytes.constData(), static_cast<UINT>(bytes.size()));
        file.Close();
        return true;
    } catch (CFileException* error) {
        error->Delete();
        return false;
    }
}

QString Escaped(QString path) {
    return path.replace("\\", R"(\\)");
}

// As one word of the line that starts a program, which is unescaped twice.
QString Quoted(QString path) {
    path.replace("\\", R"(\\\\)").replace("%", "%%");
    for (const char* special : {"\"", "`", "$"}) {
        path.replace(special, QString(R"(\\)") + special);
    }
    return '"' + path + '"';
}

} // namespace

void ShellRegister(const ShellFileType& type, const CString& programName) {
    const TypeFiles files(type.id);
    const QString mime = "application/x-" + QString::fromUtf16(files.name);
    const QString description =
        QString(R"(<?xml version="1.0" encoding="UTF-8"?>
<mime-info xmlns="http://www.freedesktop.org/standards/shared-mime-info">
  <mime-type type="%1">
    <comment>%2</comment>
    <glob pattern="*%3"/>
  </mime-type>
</mime-info>
)")
            .arg(mime, QString::fromUtf16(type.name).toHtmlEscaped(), QString::fromUtf16(type.extension));
    const QString program = QCoreApplication::applicationFilePath(); // once it is gone, its entry isn't shown
    const QString entry =
        QString(R"([Desktop Entry]
Type=Application
Name=%1
Icon=%2
TryExec=%3
Exec=%4 %f
StartupWMClass=%1
MimeType=%5;
Categories=AudioVideo;Video;AudioVideoEditing;
)")
            .arg(QString::fromUtf16(programName), Escaped(PathOf(type.icon)), Escaped(program), Quoted(program), mime);
    const bool hadOldEntry = files.DeleteOldEntry();
    const bool hasNewEntry = files.IsInstalled() ? DeleteFileW(files.program) : Write(files.program, entry);
    if (Write(files.description, description) || hadOldEntry || hasNewEntry) {
        files.TellDesktop();
    }
}

void ShellUnregister(const ShellFileType& type) {
    const TypeFiles files(type.id);
    DeleteFileW(files.description);
    DeleteFileW(files.program);
    files.DeleteOldEntry();
    files.TellDesktop();
}
