#include "ui/fills/PictureThumbnail.h"

#include "platform/base/Path.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

using std::filesystem::path;

TEST(PictureThumbnail, IsMadeAnewUnlessItIsThatOfThePicture) {
    const CString root = FullPath(u"Originals"), place = u"/Sky/Sun set.jpg";
    std::filesystem::create_directories("Originals/Sky");
    const auto paint = [&](const std::string& how) {
        ASSERT_EQ(std::system(("convert -size " + how + " 'Originals/Sky/Sun set.jpg'").c_str()), 0);
    };
    const auto getRed = [&] {
        const auto small = GetPictureThumbnail(root, place);
        return small ? small->GetBits()[2] : -1;
    };
    paint("170x64 xc:red");
    EXPECT_EQ(GetPictureThumbnail(root, place)->Size(), CSize(85, 32));
    const path kept =
        path(ToNative(GetSpecialFolder(CSIDL_APPDATA))) / "Orvan/Fills/ReflectionMaps/Thumbnails" / "Sky/Sun set.thm";
    const auto made = std::filesystem::last_write_time(kept);
    EXPECT_GT(getRed(), 250);
    EXPECT_EQ(std::filesystem::last_write_time(kept), made) << "it was read";

    paint("40x30 xc:black"); // a newer picture
    EXPECT_EQ(GetPictureThumbnail(root, place)->Size(), CSize(85, 63));
    std::string bytes;
    {
        std::ifstream file(kept, std::ios::binary);
        bytes.assign(std::istreambuf_iterator<char>(file), {});
    }
    for (const std::string& damaged : {std::string(), bytes.substr(0, 3), bytes.substr(0, bytes.size() - 9),
                                       std::string(4, '\xFF') + bytes, std::string(100'000, '\0')}) {
        std::ofstream(kept, std::ios::binary) << damaged;
        EXPECT_EQ(getRed(), 0);
        EXPECT_EQ(std::filesystem::file_size(kept), bytes.size());
    }
    std::filesystem::remove_all(kept.parent_path());
    std::ofstream(kept.parent_path()) << "no folder"; // nothing can be kept
    EXPECT_EQ(getRed(), 0);
    std::filesystem::remove(kept.parent_path());
}

} // namespace
