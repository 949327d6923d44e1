#include "platform/drawing/FilterManager.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/DriveThread.h"
#include "platform/windows/Picture.h"

#include <QBuffer>
#include <QFile>
#include <QImage>
#include <QImageReader>
#include <QThread>

namespace OrvanGDI {

FilterManager* FilterManager::m_pInstance = nullptr;

namespace {

// Where there is no application object, as when the engine runs alone, Qt takes the first thread that uses it for its
// main thread, and counts on that until the program's end. So it is used here, on the thread that loads this library,
// which lives long enough.
[[maybe_unused]] const QThread* const mainThread = QThread::currentThread();

// Bytes that a bitmap of ours can take as they are.
QImage::Format GetFormat(int bitsPerPixel) {
    return bitsPerPixel == 8    ? QImage::Format_Grayscale8
           : bitsPerPixel == 24 ? QImage::Format_BGR888
                                : QImage::Format_ARGB32;
}

Kernel::CPtr<CLtBitmap> ToBitmap(const QImage& image, int bitsPerPixel) {
    if (image.isNull()) {
        return nullptr;
    }
    if (bitsPerPixel < 0) {
        bitsPerPixel = image.hasAlphaChannel() ? 32 : image.format() == QImage::Format_Grayscale8 ? 8 : 24;
    }
    const QImage converted = image.convertToFormat(GetFormat(bitsPerPixel));
    const Kernel::CPtr<CLtBitmap> bitmap = new CLtBitmap(image.width(), image.height(), bitsPerPixel);
    if (!bitmap->GetBits()) {
        return nullptr;
    }
    for (int y = 0; y < image.height(); ++y) {
        std::memcpy(bitmap->GetBits(CPoint(0, y)), converted.constScanLine(y),
                    static_cast<std::size_t>(image.width() * bitsPerPixel / 8));
    }
    return bitmap;
}

Kernel::CPtr<CLtBitmap> Read(QIODevice& device, int bitsPerPixel) {
    QImageReader reader(&device);
    reader.setDecideFormatFromContent(true);
    return ToBitmap(reader.read(), bitsPerPixel);
}

} // namespace

FilterManager* FilterManager::GetInstance() {
    static auto* const fallback = new FilterManager;
    return m_pInstance ? m_pInstance : fallback;
}

Kernel::CPtr<CLtBitmap> FilterManager::Load(const CString& path, int bitsPerPixel) const {
    QFile file(QString::fromStdString(ToNative(path)));
    return file.open(QIODevice::ReadOnly) ? Read(file, bitsPerPixel) : nullptr;
}

Kernel::CPtr<CLtBitmap> FilterManager::LoadMemory(const void* data, std::size_t size, int bitsPerPixel) const {
    QByteArray bytes = QByteArray::fromRawData(static_cast<const char*>(data), static_cast<qsizetype>(size));
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::ReadOnly);
    return Read(buffer, bitsPerPixel);
}

Kernel::CPtr<CLtBitmap> FilterManager::LoadResource(UINT id, int bitsPerPixel) const {
    const std::shared_ptr<const Picture> picture = LoadPicture(Resources::Picture::Png, id);
    const PixelView pixels = picture->GetPixels();
    return ToBitmap(picture->IsEmpty()
                        ? QImage()
                        : QImage(pixels.bits, pixels.width, pixels.height, pixels.stride, QImage::Format_ARGB32),
                    bitsPerPixel);
}

bool FilterManager::Save(const Kernel::CBaseBitmap& bitmap, const CString& path, int bitsPerPixel,
                         const Patience& patience) const {
    const std::string name = ToNative(path);
    return Save(bitmap, path, name.substr(name.find_last_of("./") + 1).c_str(), bitsPerPixel, patience);
}

std::vector<BYTE> FilterManager::SaveMemory(const Kernel::CBaseBitmap& bitmap, const char* format,
                                            int bitsPerPixel) const {
    const int depth = bitsPerPixel < 0 ? bitmap.GetBitsPerPixel() : bitsPerPixel;
    CLtBitmap copy(bitmap.Width(), bitmap.Height(), depth); // rows from the top, in the wanted depth
    if (copy.GetDataSize() == 0) {
        return {};
    }
    copy.BitBlt(0, 0, bitmap.Width(), bitmap.Height(), bitmap, 0, 0);
    const QImage image(copy.GetBits(), copy.Width(), copy.Height(), copy.GetBytesPerScanline(), GetFormat(depth));
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    constexpr int JpegQuality = 95;
    const bool isMade = image.save(&buffer, format, qstricmp(format, "png") ? JpegQuality : -1);
    return isMade ? std::vector<BYTE>(bytes.begin(), bytes.end()) : std::vector<BYTE>();
}

bool FilterManager::Save(const Kernel::CBaseBitmap& bitmap, const CString& path, const char* format, int bitsPerPixel,
                         const Patience& patience) const {
    const std::vector<BYTE> bytes = SaveMemory(bitmap, format, bitsPerPixel);
    if (bytes.empty()) {
        return false;
    }
    const auto isGivenUp = std::make_shared<std::atomic<bool>>(false);
    const auto write = [path, bytes, isGivenUp] {
        CReplaceFile file;
        file.OpenOrThrow(path, CFile::modeCreate | CFile::modeWrite);
        file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
        file.CloseUnless(*isGivenUp);
    };
    try {
        *isGivenUp = !DoForDrive(write, patience);
        return !*isGivenUp;
    } catch (CFileException* exception) {
        exception->Delete();
        return false;
    }
}

} // namespace OrvanGDI
