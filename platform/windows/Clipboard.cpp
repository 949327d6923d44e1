#include "platform/windows/Clipboard.h"

#include <QClipboard>
#include <QDataStream>
#include <QGuiApplication>
#include <QIODevice>
#include <QImage>
#include <QMimeData>

#include <algorithm>
#include <optional>
#include <utility>

namespace {

constexpr UINT FirstRegistered = 0xC000;
constexpr char ImageMime[] = "application/x-qt-image"; // which Qt offers to others as PNG, BMP and so on

std::vector<CString>& RegisteredNames() {
    static auto* const names = new std::vector<CString>; // formats are registered before main()
    return *names;
}

// Between programs a format goes by its name.
QString MimeOf(UINT format) {
    switch (format) {
    case CF_TEXT:
    case CF_UNICODETEXT:
        return "text/plain";
    case CF_DIB:
        return ImageMime;
    default:
        const CString& name = RegisteredNames().at(format - FirstRegistered);
        return "application/x-orvan;name=" + QString::fromUtf16(name.GetString()).replace(' ', '-');
    }
}

QByteArray BytesOf(HGLOBAL memory) {
    return {static_cast<const char*>(GlobalLock(memory)), static_cast<qsizetype>(GlobalSize(memory))};
}
HGLOBAL MemoryOf(const void* bytes, qsizetype size) {
    const HGLOBAL memory = GlobalAlloc(static_cast<std::size_t>(size));
    std::copy_n(static_cast<const BYTE*>(bytes), size, static_cast<BYTE*>(GlobalLock(memory)));
    return memory;
}

QImage PictureOf(const QByteArray& dib) {
    QByteArray file; // a BMP file is the same behind a header of its own
    QDataStream header(&file, QIODevice::WriteOnly);
    header.setByteOrder(QDataStream::LittleEndian);
    constexpr quint32 HeaderSize = 14;
    header << quint16(0x4D42) << HeaderSize + quint32(dib.size()) << quint32(0)
           << HeaderSize + quint32(sizeof(BITMAPINFOHEADER));
    return QImage::fromData(file + dib, "BMP");
}

// Shows a data source to Qt, which asks it for the data when another program or our own wants it.
class Offer final : public QMimeData {
public:
    explicit Offer(std::unique_ptr<COleDataSource> source) : m_source(std::move(source)) {}

    QStringList formats() const override {
        QStringList names;
        for (const UINT format : m_source->GetFormats()) {
            names += MimeOf(format);
        }
        return names;
    }
    bool hasFormat(const QString& name) const override { return formats().contains(name); }

protected:
    QVariant retrieveData(const QString& name, QMetaType) const override {
        for (const UINT format : m_source->GetFormats()) {
            const HGLOBAL memory = MimeOf(format) == name ? m_source->GetGlobalData(format) : nullptr;
            if (!memory) {
                continue;
            }
            const QByteArray bytes = BytesOf(memory);
            GlobalFree(memory);
            return format == CF_DIB           ? QVariant(PictureOf(bytes))
                   : format == CF_TEXT        ? QVariant(QString::fromUtf8(bytes.constData()))
                   : format == CF_UNICODETEXT ? QVariant(QString(reinterpret_cast<const QChar*>(bytes.constData())))
                                              : QVariant(bytes);
        }
        return {};
    }

private:
    const std::unique_ptr<COleDataSource> m_source;
};

// Asking the clipboard's owner takes a while, and menus ask often: the answer is kept until the content changes.
const QStringList& AvailableFormats() {
    static std::optional<QStringList> formats;
    static const auto connection =
        QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, [] { formats.reset(); });
    if (!formats) {
        const QMimeData* const data = QGuiApplication::clipboard()->mimeData(); // null before the first copy
        formats = data ? data->formats() : QStringList();
    }
    return *formats;
}

} // namespace

UINT RegisterClipboardFormatW(const CString& name) {
    std::vector<CString>& names = RegisteredNames();
    const auto known = std::ranges::find(names, name);
    const auto index = known - names.begin();
    if (known == names.end()) {
        names.push_back(name);
    }
    return FirstRegistered + static_cast<UINT>(index);
}

bool IsClipboardFormatAvailable(UINT format) {
    return AvailableFormats().contains(MimeOf(format));
}

void SetClipboardText(const CString& text) {
    QGuiApplication::clipboard()->setText(QString::fromUtf16(text.GetString()));
}
CString GetClipboardText() {
    return CString(QGuiApplication::clipboard()->text().toStdU16String());
}

HGLOBAL GetClipboardData(UINT format) {
    if (!IsClipboardFormatAvailable(format)) {
        return nullptr;
    }
    const CString text = GetClipboardText();
    if (format == CF_UNICODETEXT) {
        return MemoryOf(text.GetString(), (text.GetLength() + 1) * qsizetype(sizeof(char16_t)));
    }
    if (format == CF_TEXT) {
        const std::string bytes = text.ToUtf8();
        return MemoryOf(bytes.c_str(), static_cast<qsizetype>(bytes.size()) + 1);
    }
    const QByteArray bytes = QGuiApplication::clipboard()->mimeData()->data(MimeOf(format));
    return MemoryOf(bytes.constData(), bytes.size());
}

// --- COleDataSource ------------------------------------------------------------------------------------------------
COleDataSource::~COleDataSource() {
    for (const auto& [format, memory] : m_data) {
        GlobalFree(memory);
    }
}

void COleDataSource::CacheGlobalData(UINT format, HGLOBAL memory) {
    GlobalFree(std::exchange(m_data[format], memory));
}

void COleDataSource::SetClipboard(std::unique_ptr<COleDataSource> source) {
    QGuiApplication::clipboard()->setMimeData(new Offer(std::move(source))); // which it deletes
}

std::vector<UINT> COleDataSource::GetFormats() const {
    std::vector<UINT> formats;
    for (const auto& [format, memory] : m_data) {
        formats.push_back(format);
    }
    return formats;
}

HGLOBAL COleDataSource::GetGlobalData(UINT format) {
    const auto found = m_data.find(format);
    if (found == m_data.end()) {
        return nullptr;
    }
    const HGLOBAL memory = found->second;
    return memory ? MemoryOf(GlobalLock(memory), qsizetype(GlobalSize(memory))) : OnRenderGlobalData(format);
}
