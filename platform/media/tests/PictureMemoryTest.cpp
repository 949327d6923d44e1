#include "platform/media/StillImage.h"
#include "platform/media/VideoReader.h"
#include "platform/media/tests/TestMedia.h"

#include <cstring>

namespace {

const std::atomic<bool> goOn = false;

std::shared_ptr<std::byte> UsedMemory(std::size_t bytes) {
    void* const memory = std::memset(std::aligned_alloc(64, (bytes + 63) / 64 * 64), 0xA7, bytes);
    return {static_cast<std::byte*>(memory), std::free};
}

std::atomic<bool> isUsedUp = false;

std::shared_ptr<std::byte> MemoryWhileThereIsSome(std::size_t bytes) {
    return isUsedUp ? nullptr : UsedMemory(bytes);
}

std::vector<BYTE> ReadPixels(const CString& path, PictureMemory memory) {
    CString reason;
    const auto reader = VideoReader::Open(path, 0, goOn, reason, 4, memory);
    std::vector<BYTE> pixels;
    for (const int number : {0, 5, 1}) {
        std::shared_ptr<const DecodedPicture> picture;
        if (!reader || reader->Read(number, picture) != MediaResult::Done) {
            ADD_FAILURE() << path.ToUtf8() << ", picture " << number;
            break;
        }
        const CSize size = picture->GetSize();
        const std::size_t start = pixels.size();
        pixels.resize(start + static_cast<std::size_t>(size.cx * size.cy * 4));
        EXPECT_TRUE(picture->Write(&pixels[start], size.cx * 4, 4, size)) << path.ToUtf8();
    }
    return pixels;
}

} // namespace

TEST(PictureMemory, ChangesNoPicture) {
    const std::pair<std::string, std::string> files[] = {
        {"avc.mp4", "-s 202x118 -c:v libx264 -pix_fmt yuv420p"},
        {"hevc.mp4", "-s 202x118 -c:v libx265 -pix_fmt yuv420p10le -x265-params log-level=none"},
        {"vp9.webm", "-s 201x117 -c:v libvpx-vp9 -deadline realtime"},
        {"dv.avi", "-s 720x480 -r 30000/1001 -c:v dvvideo -pix_fmt yuv411p"},
        {"prores.mov", "-s 202x118 -c:v prores_ks -pix_fmt yuva444p10le"},
        {"rle.mov", "-s 201x117 -c:v qtrle -pix_fmt argb"},
        {"moving.gif", "-s 201x117"},
    };
    for (const auto& [name, options] : files) {
        const CString path = MakeMedia("memory-" + name, "-f lavfi -i testsrc2=r=25:d=0.32 " + options);
        EXPECT_TRUE(ReadPixels(path, UsedMemory) == ReadPixels(path, nullptr)) << name;
    }
}

// Whoever writes a film must not take the picture before for it.
TEST(PictureMemory, IsKnownToBeMissing) {
    CString reason;
    std::shared_ptr<const DecodedPicture> picture;
    for (const std::string name : {"h264.mp4", "mpeg2video.mpg", "mjpeg.avi", "vp9.webm", "ffv1.mkv"}) {
        const CString path = MakeMedia("missing-" + name, "-f lavfi -i testsrc2=s=208x128:r=25:d=2 -pix_fmt yuvj420p "
                                                          "-c:v " +
                                                              name.substr(0, name.find('.')));
        const auto reader = VideoReader::Open(path, 0, goOn, reason, 4, MemoryWhileThereIsSome);
        ASSERT_TRUE(reader) << name;
        EXPECT_EQ(reader->Read(0, picture), MediaResult::Done) << name;
        isUsedUp = true;
        EXPECT_EQ(reader->Read(40, picture), MediaResult::NoMemory) << name;
        isUsedUp = false;
        EXPECT_EQ(reader->Read(40, picture), MediaResult::Done) << name;
    }
    const CString photo = MakeMedia("missing.jpg", "-f lavfi -i testsrc2=s=208x128 -frames:v 1 -pix_fmt yuvj420p");
    isUsedUp = true;
    EXPECT_FALSE(ReadStillImage(photo, goOn, reason, MemoryWhileThereIsSome));
    EXPECT_TRUE(IsOfMemory(reason)) << reason.ToUtf8();
    isUsedUp = false;
}
