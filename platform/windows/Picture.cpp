#include "platform/windows/Picture.h"

#include "platform/base/Path.h"

#include <QImage>

#include <filesystem>
#include <map>
#include <mutex>

Picture::Picture(int width, int height)
    : m_width(width), m_height(height), m_pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height)) {}

Picture Picture::FromFile(const char* path) {
    const std::filesystem::path file = std::filesystem::path(ToNative(GetProgramFolder())) / "pictures" / path;
    const QImage image = QImage(QString::fromStdString(file.string())).convertToFormat(QImage::Format_ARGB32);
    Picture picture(image.width(), image.height());
    for (int y = 0; y < image.height(); ++y) {
        std::memcpy(picture.GetPixels().At(0, y), image.constScanLine(y), static_cast<std::size_t>(image.width()) * 4);
    }
    return picture;
}

PixelView Picture::GetPixels() const {
    return const_cast<Picture*>(this)->GetPixels();
}
PixelSurface Picture::GetPixels() {
    return {reinterpret_cast<BYTE*>(m_pixels.data()), m_width, m_height, std::ptrdiff_t{m_width} * 4, 4, true};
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
