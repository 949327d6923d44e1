#include "platform/windows/Picture.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QImage>

TEST(Picture, KeepsColoursAndAlphaOfItsFile) {
    QImage image(2, 1, QImage::Format_ARGB32);
    image.setPixel(0, 0, 0x80112233);
    image.setPixel(1, 0, 0xFF445566);
    const std::string file = QDir::current().filePath("picture.png").toStdString();
    ASSERT_TRUE(image.save(QString::fromStdString(file)));
    const Picture picture = Picture::FromFile(file.c_str());
    ASSERT_EQ(picture.Width(), 2);
    const PixelView pixels = picture.GetPixels();
    EXPECT_TRUE(pixels.hasAlpha);
    EXPECT_EQ(std::vector<int>(pixels.At(0, 0), pixels.At(2, 0)),
              (std::vector<int>{0x33, 0x22, 0x11, 0x80, 0x66, 0x55, 0x44, 0xFF}));
    EXPECT_TRUE(Picture::FromFile("missing.png").IsEmpty());
    EXPECT_TRUE(LoadPicture(Resources::Picture::Png, 0xFFFFFF)->IsEmpty());
}
