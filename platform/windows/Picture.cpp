#include "platform/windows/Picture.h"

#include "platform/base/Path.h"

#include <QGuiApplication>
#include <QImage>

#include <filesystem>
#include <map>
#include <mutex>

Picture::Picture(int width, int height)
    : m_width(width), m_height(height), m_pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height)) {}

namespace {

constexpr char DoubledFolder[] = "pictures-doubled";

std::string GetFile(const char* folder, const char* path) {
    return (std::filesystem::path(ToNative(GetProgramFolder())) / folder / path).string();
}

std::vector<std::uint32_t> ReadPixels(const char* folder, const char* path, QSize& size) {
    const QImage image = QImage(QString::fromStdString(GetFile(folder, path))).convertToFormat(QImage::Format_ARGB32);
    size = image.size();
    const auto* const first = reinterpret_cast<const std::uint32_t*>(image.constBits()); // 32 bits need no padding
    return {first, first + image.sizeInBytes() / 4};
}

} // namespace

Picture Picture::FromFile(const char* path) {
    Picture picture;
    QSize size, doubledSize;
    picture.m_pixels = ReadPixels("pictures", path, size);
    picture.m_width = size.width();
    picture.m_height = size.height();
    if (qGuiApp && qGuiApp->devicePixelRatio() > 1) { // of the finest screen
        picture.m_doubled = ReadPixels(DoubledFolder, path, doubledSize);
        if (doubledSize != 2 * size) {
            picture.m_doubled.clear();
        }
    }
    return picture;
}

PixelView Picture::GetPixels() const {
    return const_cast<Picture*>(this)->GetPixels();
}
PixelSurface Picture::GetPixels() {
    return {.bits = reinterpret_cast<BYTE*>(m_pixels.data()),
            .width = m_width,
            .height = m_height,
            .stride = std::ptrdiff_t{m_width} * 4,
            .hasAlpha = true,
            .doubled = m_doubled.empty() ? nullptr : reinterpret_cast<BYTE*>(m_doubled.data())};
}

std::shared_ptr<const Picture> LoadPicture(Resources::Picture::Kind kind, UINT id) {
    static auto* const lock = new std::mutex; // guards pictures; both live on for code that runs after main()
    static auto* const pictures = new std::map<std::pair<int, UINT>, std::shared_ptr<const Picture>>;
    const std::lock_guard hold(*lock);
    std::shared_ptr<const Picture>& picture = (*pictures)[{kind, id}];
    if (!picture) {
        const Resources::Picture* row = Resources::FindPicture(kind, id);
        picture = std::make_shared<Picture>(row ? Picture::FromFile(row->file) : Picture());
    }
    return picture;
}

CString FindPictureFile(Resources::Picture::Kind kind, UINT id) {
    const Resources::Picture* const row = Resources::FindPicture(kind, id);
    return row ? FromNative(GetFile(DoubledFolder, row->file)) : CString();
}
