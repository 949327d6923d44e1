#include "platform/media/MediaWriter.h"

#include "platform/media/MediaFile.h"
#include "platform/media/SoundReader.h"
#include "platform/media/VideoReader.h"
#include "platform/media/tests/TestMedia.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {

const std::atomic<bool> goOn = false;
constexpr int width = 256, height = 64;

// Eight bars of grey that show the number, the left one for the lowest bit.
std::vector<BYTE> PixelsFor(int number, int bytesPerPixel) {
    std::vector<BYTE> pixels(static_cast<std::size_t>(width * height * bytesPerPixel), 255);
    for (int i = 0; i < width * height; ++i) {
        const int bit = i % width / 32;
        std::fill_n(pixels.begin() + i * bytesPerPixel, 3, number >> bit & 1 ? BYTE{250} : BYTE{5});
    }
    return pixels;
}

struct Kind {
    const char* container;
    const char* pictures;
    const char* sound;
    double rate;
};

class MediaWriterTest : public testing::TestWithParam<Kind> {};

// What is written can be read again: every picture under its number, the sound with its length and its pitch.
TEST_P(MediaWriterTest, WritesWhatReadersFind) {
    const Kind& kind = GetParam();
    constexpr int count = 30, sampleRate = 48'000;
    const CString path = CString::FromUtf8(std::string("written.") + kind.container);
    PictureEncoding pictures{.encoder = kind.pictures, .size = {width, height}, .frameRate = kind.rate};
    pictures.bitRate = 2'000'000;
    const SoundEncoding sound{.encoder = kind.sound, .sampleRate = sampleRate, .channelCount = 2, .bitRate = 128'000};
    CString reason;
    const auto writer = MediaWriter::Create(path, kind.container, &pictures, &sound, reason);
    ASSERT_TRUE(writer) << reason.ToUtf8();
    std::vector<std::int16_t> samples(2 * static_cast<std::size_t>(std::lround(sampleRate / kind.rate)));
    int sample = 0;
    for (int number = 0; number < count; ++number) {
        const std::vector<BYTE> pixels = PixelsFor(number, 3);
        const auto picture = DecodedPicture::FromPixels(pixels.data(), width * 3, 3, {width, height},
                                                        MediaWriter::GetPictureFormat(pictures));
        ASSERT_TRUE(picture && writer->WritePicture(*picture)) << writer->GetReason().ToUtf8();
        for (std::size_t i = 0; i < samples.size(); i += 2, ++sample) {
            samples[i] = samples[i + 1] =
                static_cast<std::int16_t>(10'000 * std::sin(2 * std::numbers::pi * 500 * sample / sampleRate));
        }
        ASSERT_TRUE(writer->WriteSound(samples.data(), static_cast<int>(samples.size() / 2)));
    }
    ASSERT_TRUE(writer->Finish()) << writer->GetReason().ToUtf8();

    MediaFileFacts facts;
    ASSERT_TRUE(ReadMediaFile(path, goOn, facts, reason)) << reason.ToUtf8();
    ASSERT_EQ(facts.streams.size(), 2u);
    EXPECT_NEAR(facts.streams[0].frameRate, kind.rate, 0.01);
    EXPECT_EQ(facts.streams[0].count, count);
    const auto reader = VideoReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    for (const int number : {0, 7, count - 1}) {
        std::shared_ptr<const DecodedPicture> picture;
        ASSERT_EQ(reader->Read(number, picture), MediaResult::Done);
        std::vector<BYTE> pixels(width * height * 4);
        ASSERT_TRUE(picture->Write(pixels.data(), width * 4, 4, {width, height}));
        for (int bit = 0; bit < 8; ++bit) {
            EXPECT_EQ(pixels[4 * static_cast<std::size_t>(32 * width + 32 * bit + 16)] > 128, (number >> bit & 1) != 0);
        }
    }
    const auto soundReader = SoundReader::Open(path, 1, goOn, reason);
    ASSERT_TRUE(soundReader) << reason.ToUtf8();
    std::vector<std::int16_t> read(2 * sampleRate / 2);
    ASSERT_EQ(soundReader->Read(sampleRate / 4, sampleRate / 2, read.data()), MediaResult::Done);
    int rises = 0;
    for (std::size_t i = 2; i < read.size(); i += 2) {
        rises += read[i - 2] < 0 && read[i] >= 0;
    }
    EXPECT_NEAR(rises, 250, 2);
}

INSTANTIATE_TEST_SUITE_P(Files, MediaWriterTest,
                         testing::Values(Kind{"mp4", "libx264", "aac", 25}, Kind{"vob", "mpeg2video", "mp2", 29.97},
                                         Kind{"avi", "mjpeg", "pcm_s16le", 23.976}, Kind{"asf", "wmv2", "wmav2", 25},
                                         Kind{"mpegts", "mpeg2video", "ac3", 30}),
                         [](const auto& info) { return std::string(info.param.container); });

TEST(MediaWriterFile, AppearsWhenItIsFinished) {
    std::ofstream("kept.mp4") << "the old film";
    const PictureEncoding pictures{.encoder = "libx264", .size = {width, height}};
    CString reason;
    {
        const auto writer = MediaWriter::Create(u"kept.mp4", "mp4", &pictures, nullptr, reason);
        ASSERT_TRUE(writer) << reason.ToUtf8();
    }
    EXPECT_EQ(std::filesystem::file_size("kept.mp4"), 12u);
    EXPECT_FALSE(MediaWriter::Create(u"no/such/folder.mp4", "mp4", &pictures, nullptr, reason));
    EXPECT_FALSE(reason.IsEmpty());
}

TEST(MediaWriterFile, SaysWhichFieldComesFirst) {
    for (const auto& [container, encoder] : {std::pair("mp4", "libx264"), {"vob", "mpeg2video"}}) {
        for (const auto fields : {PictureEncoding::Fields::TopFirst, PictureEncoding::Fields::BottomFirst}) {
            PictureEncoding pictures{.encoder = encoder, .size = {width, height}};
            pictures.fields = fields;
            pictures.bitRate = 1'000'000;
            CString reason;
            const auto writer = MediaWriter::Create(u"fields", container, &pictures, nullptr, reason);
            ASSERT_TRUE(writer) << reason.ToUtf8();
            const std::vector<BYTE> pixels = PixelsFor(5, 4);
            const auto picture = DecodedPicture::FromPixels(pixels.data(), width * 4, 4, {width, height},
                                                            MediaWriter::GetPictureFormat(pictures));
            for (int i = 0; i < 10; ++i) {
                ASSERT_TRUE(writer->WritePicture(*picture));
            }
            ASSERT_TRUE(writer->Finish());
            MediaFileFacts facts;
            ASSERT_TRUE(ReadMediaFile(u"fields", goOn, facts, reason)) << reason.ToUtf8();
            EXPECT_EQ(facts.streams[0].interlacing, static_cast<int>(fields)) << container;
        }
    }
}

// The colours of pixels come back from YUV as they went in.
TEST(DecodedPicture, KeepsColours) {
    constexpr BYTE colours[][3] = {{0, 0, 0}, {255, 255, 255}, {0, 0, 255}, {0, 255, 0}, {255, 0, 0}, {40, 120, 200}};
    const PictureEncoding pictures{.encoder = "mpeg2video", .size = {64, 32}};
    PictureFormat format = MediaWriter::GetPictureFormat(pictures);
    for (const bool isHighDef : {false, true}) {
        format.isHighDef = isHighDef;
        for (const auto& colour : colours) {
            for (const int bytes : {3, 4}) {
                std::vector<BYTE> pixels(64 * 32 * static_cast<std::size_t>(bytes));
                for (std::size_t i = 0; i < 64 * 32; ++i) {
                    std::copy_n(colour, 3, pixels.begin() + static_cast<std::ptrdiff_t>(i) * bytes);
                }
                const auto picture = DecodedPicture::FromPixels(pixels.data(), 64 * bytes, bytes, {64, 32}, format);
                ASSERT_TRUE(picture && picture->Fits(format));
                std::array<BYTE, 64 * 32 * 4> back{};
                ASSERT_TRUE(picture->Write(back.data(), 64 * 4, 4, {64, 32}));
                for (int i = 0; i < 3; ++i) {
                    EXPECT_NEAR(back[4 * 1000 + i], colour[i], 3) << isHighDef << bytes << i;
                }
            }
        }
    }
}

} // namespace
