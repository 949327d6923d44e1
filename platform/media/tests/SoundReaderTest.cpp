#include "platform/media/SoundReader.h"

#include "platform/media/tests/TestMedia.h"

#include <algorithm>
#include <fstream>
#include <random>

namespace {

const std::atomic<bool> goOn = false;

struct Container {
    const char* file;
    const char* options;
    int tolerance;
};
std::ostream& operator<<(std::ostream& out, const Container& container) {
    return out << container.file;
}

class EverySound : public testing::TestWithParam<Container> {};

// The samples that a plain decode of the whole file gives, with those that the file says to leave out. Vorbis leaves
// out some by itself, which newer versions of the library would give too.
std::vector<std::int16_t> DecodeWhole(const std::string& file) {
    const std::string flags = file.ends_with(".ogg") ? "" : "-flags2 +skip_manual ";
    MakeMedia(file + ".raw", flags + "-i " + file + " -map 0:a -f s16le -ac 2");
    std::ifstream raw(file + ".raw", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(raw), {});
    std::vector<std::int16_t> samples(bytes.size() / 2);
    std::memcpy(samples.data(), bytes.data(), samples.size() * 2);
    return samples;
}

TEST_P(EverySound, GivesTheExactSamples) {
    const Container& container = GetParam();
    const CString path = MakeMedia(
        container.file, "-f lavfi -i \"aevalsrc='0.4*sin(900*t+700*t*t)|0.3*sin(5000*t-200*t*t)':s=44100:d=8\" " +
                            std::string(container.options));
    const std::vector<std::int16_t> whole = DecodeWhole(container.file);
    CString reason;
    const auto reader = SoundReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    EXPECT_EQ(reader->GetSampleRate(), std::strstr(container.options, "-ar 48000") ? 48'000 : 44'100);
    SoundIndex::Packet first;
    ASSERT_TRUE(reader->GetIndex().GetPacket(0, first, goOn));
    const std::int64_t leadIn = -first.firstSample;
    EXPECT_NEAR(static_cast<double>(reader->GetIndex().CountSamples(goOn) + leadIn),
                static_cast<double>(whole.size()) / 2, 2'048);

    constexpr int Count = 1'500;
    std::mt19937 random(5);
    std::vector<std::int16_t> samples(Count * 2);
    for (int i = 0; i < 60; ++i) {
        const std::int64_t start = random() % (44'100 * 7);
        ASSERT_EQ(reader->Read(start, Count, samples.data()), MediaResult::Done);
        int worst = 0;
        for (std::size_t k = 0; k < samples.size(); ++k) {
            worst = std::max(worst, std::abs(samples[k] - whole[static_cast<std::size_t>(start + leadIn) * 2 + k]));
        }
        ASSERT_LE(worst, container.tolerance) << start;
    }
    EXPECT_EQ(reader->Read(44'100 * 20, Count, samples.data()), MediaResult::NothingThere);
}

TEST(SoundReader, TheStartSoundsTheSameWhateverWasHeardBefore) {
    const CString path = MakeMedia("loud.ac3", "-f lavfi -i anoisesrc=d=3:r=48000:a=0.9:s=1 -c:a ac3 -ac 2");
    CString reason;
    const auto reader = SoundReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    std::vector<std::int16_t> once(2 * 1'000), again(2 * 1'000);
    reader->Read(0, 1'000, once.data());
    reader->Read(100'000, 1'000, again.data());
    reader->Read(0, 1'000, again.data());
    EXPECT_EQ(again, once);
}

TEST(SoundReader, AToneOfATelephoneSoundsTheSameBehindAJump) {
    CString reason;
    const auto reader = SoundReader::Open(
        MakeMedia("tone-gsm.wav", "-f lavfi -i sine=f=440:r=8000:d=30 -c:a libgsm_ms"), 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    std::vector<std::int16_t> whole(28 * 8'000), part(1'000);
    reader->Read(0, 28 * 8'000, whole.data());
    for (int start = 24'000; start < 27 * 8'000; start += 9'123) {
        reader->Read(0, 1'000, part.data());
        reader->Read(start, 1'000, part.data());
        EXPECT_TRUE(std::equal(part.begin(), part.end(), whole.begin() + start)) << start;
    }
}

// Its decoder keeps the last packet until it knows that none follows.
TEST(SoundReader, WindowsMediaIsHeardToItsEnd) {
    const CString path = MakeMedia("to-the-end.wma", "-f lavfi -i anoisesrc=d=3:r=44100:a=0.3:s=1 -c:a wmav2 -ac 2");
    const std::vector<std::int16_t> whole = DecodeWhole("to-the-end.wma");
    CString reason;
    const auto reader = SoundReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    const std::int64_t count = reader->GetIndex().CountSamples(goOn);
    EXPECT_EQ(count, std::ssize(whole) / 2);
    std::vector<std::int16_t> end(2 * 1'000);
    reader->Read(count - 1'000, 1'000, end.data());
    EXPECT_EQ(end, std::vector(whole.end() - 2'000, whole.end()));
}

// Some programs put several packets into each block of Matroska. Large pictures lie between them.
TEST(SoundReader, HearsAllPacketsOfABlock) {
    MakeMedia("eight.ac3", "-f lavfi -i anoisesrc=d=6:r=48000:a=0.5:s=1 -c:a ac3 -b:a 256k -ac 2");
    const CString path = MakeMedia("eight.mkv", "-fflags noparse -raw_packet_size 8192 -i eight.ac3 -f lavfi -i "
                                                "testsrc2=d=6,noise=alls=50:allf=t -map 0 -map 1 -c:a copy "
                                                "-bsf:a setts=ts=N*256 -c:v mjpeg -q:v 2");
    const std::vector<std::int16_t> whole = DecodeWhole("eight.mkv");
    CString reason;
    const auto reader = SoundReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    ASSERT_EQ(reader->GetIndex().CountSamples(goOn), std::ssize(whole) / 2);
    std::vector<std::int16_t> samples(whole.size());
    reader->Read(0, static_cast<int>(whole.size() / 2), samples.data());
    EXPECT_EQ(samples, whole);
    for (int start = 200'000; start > 0; start -= 30'011) { // in other blocks
        std::vector<std::int16_t> part(2 * 1'000);
        reader->Read(start, 1'000, part.data());
        int worst = 0;
        for (std::size_t i = 0; i < part.size(); ++i) {
            worst = std::max(worst, std::abs(part[i] - whole[static_cast<std::size_t>(start) * 2 + i]));
        }
        EXPECT_LE(worst, 400) << start;
    }
}

// Here the library gives a packet whose header lies in two blocks the time of the one after it.
TEST(SoundIndex, FindsNoHoleWhereADiscNamesOneTimeTwice) {
    const CString path = MakeMedia("disc-sound.vob", "-f lavfi -i sine=r=48000:d=12 -c:a ac3 -f vob");
    CString reason;
    const auto reader = SoundReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    EXPECT_EQ(reader->GetIndex().CountSamples(goOn), 12 * 48'000);
}

TEST(SoundIndex, LeavesOutTheRestOfAPacketWithWhichADiscsSecondFileBegins) {
    constexpr std::uintmax_t Block = 2'048;
    MakeMedia("disc-sound.vob", "-f lavfi -i sine=r=48000:d=12 -c:a ac3 -f vob");
    std::ifstream whole("disc-sound.vob", std::ios::binary);
    whole.seekg(40 * Block);
    std::ofstream("disc-sound-2.vob", std::ios::binary) << whole.rdbuf();
    CString reason;
    const auto reader = SoundReader::Open(u"disc-sound-2.vob", 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    SoundIndex::Packet second;
    ASSERT_TRUE(reader->GetIndex().GetPacket(1, second, goOn));
    EXPECT_EQ(second.firstSample, 0);
}

TEST(SurroundSound, KeepsItsVoicesLoud) {
    const CString path = MakeMedia(
        "surround.wav", "-f lavfi -i \"aevalsrc=0|0|0.2*sin(3000*t)|0|0|0:c=5.1:s=48000:d=1\" -c:a pcm_s16le");
    CString reason;
    const auto reader = SoundReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    std::vector<std::int16_t> samples(2 * 10'000);
    ASSERT_EQ(reader->Read(10'000, 10'000, samples.data()), MediaResult::Done);
    EXPECT_NEAR(std::ranges::max(samples), 0.2 * 32'767 / std::sqrt(2), 50); // on both sides, 3 dB lower each
}

// From the left, recorded by a camera that looks all around; and ten microphones, of which the first speaks.
TEST(SurroundSound, OfRareKindsIsHeardOnItsSide) {
    const std::string tone = "0.2*sin(3000*t)";
    const CString allAround = MakeMedia("all-around.opus", "-f lavfi -i \"aevalsrc=" + tone + "|" + tone +
                                                               "|0|0:c=ambisonic 1:s=48000:d=1\" -mapping_family 2");
    const CString many =
        MakeMedia("many.wav", "-f lavfi -i \"aevalsrc=" + tone + "|0|0|0|0|0|0|0|0|0:s=48000:d=1\" -c:a pcm_s16le");
    for (const CString& path : {allAround, many}) {
        CString reason;
        const auto reader = SoundReader::Open(path, 0, goOn, reason);
        ASSERT_TRUE(reader) << reason.ToUtf8();
        std::vector<std::int16_t> samples(2 * 10'000);
        ASSERT_EQ(reader->Read(10'000, 10'000, samples.data()), MediaResult::Done);
        int loudest[2] = {};
        for (std::size_t i = 0; i < samples.size(); ++i) {
            loudest[i % 2] = std::max<int>(loudest[i % 2], samples[i]);
        }
        EXPECT_GT(loudest[0], 5'000) << path.ToUtf8();
        EXPECT_LT(loudest[1], loudest[0] / 2) << path.ToUtf8();
    }
}

TEST(SurroundSound, IsCutAtFullScaleWhereAllIsLoud) {
    const std::string tone = "0.9*sin(3000*t)";
    const CString path = MakeMedia("loud.wav", "-f lavfi -i \"aevalsrc=" + tone + "|" + tone + "|" + tone + "|0|" +
                                                   tone + "|" + tone + ":c=5.1:s=48000:d=1\" -c:a pcm_s16le");
    CString reason;
    const auto reader = SoundReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    std::vector<std::int16_t> samples(2 * 10'000);
    ASSERT_EQ(reader->Read(10'000, 10'000, samples.data()), MediaResult::Done);
    for (std::size_t i = 2; i < samples.size(); ++i) {
        ASSERT_LT(std::abs(samples[i] - samples[i - 2]), 10'000) << i;
    }
}

INSTANTIATE_TEST_SUITE_P(
    Media, EverySound,
    testing::Values(Container{"aac.mp4", "-c:a aac", 1}, Container{"aac.mkv", "-c:a aac", 1},
                    Container{"cinema.mkv", "-c:a dca -strict -2 -ar 48000", 2},
                    Container{"cinema-hd.mkv", "-c:a truehd -strict -2 -ar 48000", 1},
                    Container{"sound.mp3", "-c:a libmp3lame -q:a 3", 1}, Container{"sound.wav", "-c:a pcm_s16le", 0},
                    Container{"sound.wma", "-c:a wmav2", 1}, Container{"sound.avi", "-c:a mp3", 1},
                    Container{"sound.ts", "-c:a mp2", 1}, Container{"sound.mpg", "-c:a mp2 -f vob", 1},
                    Container{"sound.flac", "", 0}, Container{"vorbis.ogg", "-c:a libvorbis", 1},
                    Container{"radio.ogg", "-c:a libvorbis -output_ts_offset 200", 1}, Container{"sound.tta", "", 0},
                    Container{"opus.webm", "-c:a libopus -ar 48000", 2},
                    Container{"opus.opus", "-c:a libopus -ar 48000", 2},
                    Container{"sound.m2ts", "-c:a ac3 -ar 48000", 400},
                    Container{"disc.mp4", "-c:a ac3 -ar 48000", 400},
                    Container{"disc.vob", "-c:a ac3 -ar 48000 -f vob", 400},
                    Container{"stream.mov", "-c:a eac3 -ar 48000", 400}, Container{"song.mp4", "-c:a libmp3lame", 1},
                    Container{"old-disc.mp4", "-c:a mp2", 1}, Container{"deep.wav", "-c:a pcm_s24le", 1},
                    Container{"sound.aiff", "", 0}, Container{"bare.aac", "", 1}, Container{"alac.m4a", "-c:a alac", 0},
                    Container{"pcm.mov", "-c:a pcm_s16le", 0}, Container{"pcm.m2ts", "-c:a pcm_bluray -ar 48000", 0},
                    Container{"pcm.vob", "-c:a pcm_s16be -ar 48000 -f dvd -v fatal", 0},
                    Container{"deep.vob", "-c:a pcm_dvd -sample_fmt s32 -ar 48000 -f dvd", 1}));

TEST(SoundIndex, CountsAlsoPacketsThatAreTooLargeToBeSkimmed) {
    const CString path = MakeMedia("surround.mkv", "-f lavfi -i aevalsrc='random(0)|random(1)|random(2)|random(3)|"
                                                   "random(4)|random(5)|random(6)|random(7):c=7.1:s=48000:d=10' "
                                                   "-c:a libopus -mapping_family 1 -b:a 1500k -frame_duration 60");
    CString reason;
    const auto reader = SoundReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    EXPECT_NEAR(static_cast<double>(reader->GetIndex().CountSamples(goOn)), 480'000, 2'000);
}

// Of a few bytes at a rate that nobody records, hours would be made.
TEST(SoundIndex, CountsNoMoreSamplesThanDamagedFramesHold) {
    const auto read = [](const CString& path) {
        std::ifstream file(path.ToUtf8(), std::ios::binary);
        return std::string(std::istreambuf_iterator(file), {});
    };
    const std::string good = read(MakeMedia("good.flac", "-f lavfi -i anullsrc=r=48000:cl=mono:d=0.2"));
    const std::string odd = read(MakeMedia("odd.flac", "-f lavfi -i anullsrc=r=10:cl=mono:d=800"));
    std::ofstream("damaged.flac", std::ios::binary) << good << odd.substr(odd.find("\xFF\xF8"));
    CString reason;
    const auto reader = SoundReader::Open(u"damaged.flac", 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    EXPECT_LT(reader->GetIndex().CountSamples(goOn), 48'000);
}

} // namespace
