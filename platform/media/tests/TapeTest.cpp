// Films from tapes: frames of DV, as they are in a file of their own and in AVI.

#include "platform/media/SoundReader.h"
#include "platform/media/VideoReader.h"
#include "platform/media/tests/TestMedia.h"

#include <cmath>

namespace {

const std::atomic<bool> goOn = false;
constexpr std::size_t FrameSize = 144'000;
constexpr int SamplesInFrame = 1'920;

// Four seconds with a tone that begins after `silence` seconds.
std::vector<std::string> MakeFrames(const std::string& name, double silence, int rate = 48'000) {
    const std::string tone =
        "aevalsrc='0.5*sin(2*PI*440*t)*gte(t," + std::to_string(silence) + ")':s=" + std::to_string(rate) + ":d=4";
    const CString path = MakeMedia(name, "-f lavfi -i testsrc2=s=720x576:r=25:d=4 -f lavfi -i \"" + tone + "," +
                                             "aformat=channel_layouts=stereo\" -pix_fmt yuv420p -f dv");
    std::ifstream file(path.ToUtf8(), std::ios::binary);
    std::vector<std::string> frames;
    for (std::string frame(FrameSize, '\0'); file.read(frame.data(), FrameSize);) {
        frames.push_back(frame);
    }
    return frames;
}

template<class Function>
void ForEachSoundBlock(std::string& frame, Function function) {
    for (std::size_t sequence = 0; sequence < 12; ++sequence) {
        for (std::size_t block = 0; block < 9; ++block) {
            function(sequence, &frame[sequence * 12'000 + 480 + 1'280 * block]);
        }
    }
}

// As between two recordings: the frames say nothing of sound.
void TakeSoundAway(std::string& frame) {
    ForEachSoundBlock(frame, [](std::size_t, char* block) { std::fill_n(block + 3, 5, '\xFF'); });
}

CString Write(const std::string& name, const std::vector<std::string>& frames) {
    std::ofstream file(name, std::ios::binary);
    for (const std::string& frame : frames) {
        file << frame;
    }
    return CString::FromUtf8(name);
}

// One stream with pictures and sound in it.
CString WriteAvi(const std::string& name, const std::vector<std::string>& frames) {
    const auto number = [](std::size_t value) {
        return std::string{static_cast<char>(value), static_cast<char>(value >> 8), static_cast<char>(value >> 16),
                           static_cast<char>(value >> 24)};
    };
    const auto chunk = [&](const std::string& kind, const std::string& data) {
        return kind + number(data.size()) + data;
    };
    const std::string zero = number(0);
    const std::string file = number(40'000) + zero + zero + number(16) + number(frames.size()) + zero + number(1) +
                             number(FrameSize) + number(720) + number(576) + std::string(16, '\0');
    const std::string stream = "iavsdvsd" + zero + zero + zero + number(1) + number(25) + zero + number(frames.size()) +
                               number(FrameSize) + number(0xFFFFFFFF) + zero + std::string(8, '\0');
    std::string movie = "movi", table;
    for (const std::string& frame : frames) {
        table += "00__" + number(16) + number(movie.size()) + number(frame.size());
        movie += chunk("00__", frame);
    }
    const std::string head = "hdrl" + chunk("avih", file) +
                             chunk("LIST", "strl" + chunk("strh", stream) + chunk("strf", std::string(32, '\0')));
    std::ofstream(name, std::ios::binary)
        << chunk("RIFF", "AVI " + chunk("LIST", head) + chunk("LIST", movie) + chunk("idx1", table));
    return CString::FromUtf8(name);
}

std::vector<std::int16_t> Listen(const CString& path, int seconds = 4) {
    CString reason;
    const auto sound = SoundReader::Open(path, 1, goOn, reason);
    EXPECT_TRUE(sound) << reason.ToUtf8();
    EXPECT_NEAR(static_cast<double>(sound->GetIndex().CountSamples(goOn)), seconds * 48'000, SamplesInFrame);
    std::vector<std::int16_t> samples(static_cast<std::size_t>(2 * 48'000 * seconds));
    sound->Read(0, 48'000 * seconds, samples.data());
    return samples;
}

double FindBeginning(const std::vector<std::int16_t>& samples) {
    const auto loud = std::ranges::find_if(samples, [](int sample) { return std::abs(sample) > 3'000; });
    return static_cast<double>(loud - samples.begin()) / 2 / 48'000;
}

TEST(Tape, SoundStaysInPlaceAfterFramesWithoutAny) {
    std::vector<std::string> frames = MakeFrames("late-tone.dv", 3);
    std::for_each(frames.begin() + 20, frames.begin() + 25, TakeSoundAway);
    EXPECT_NEAR(FindBeginning(Listen(Write("gap.dv", frames))), 3, 0.01);
    EXPECT_NEAR(FindBeginning(Listen(WriteAvi("gap.avi", frames))), 3, 0.01);
}

// The frame before is shown, and nothing behind it moves.
TEST(Tape, EmptyFramesTakeTheirTime) {
    std::vector<std::string> frames = MakeFrames("late-tone.dv", 3);
    const CString whole = WriteAvi("whole.avi", frames);
    std::for_each(frames.begin() + 20, frames.begin() + 30, [](std::string& frame) { frame.clear(); });
    const CString path = WriteAvi("dropped.avi", frames);
    EXPECT_NEAR(FindBeginning(Listen(path)), 3, 0.01);
    CString reason;
    const auto expected = VideoReader::Open(whole, 0, goOn, reason), reader = VideoReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(expected && reader) << reason.ToUtf8();
    EXPECT_EQ(reader->GetIndex().CountFrames(goOn), 100);
    const auto look = [](VideoReader& at, int frame) {
        std::shared_ptr<const DecodedPicture> picture;
        std::vector<BYTE> pixels(72 * 58 * 4);
        EXPECT_EQ(at.Read(at.GetIndex().PictureOfFrame(frame, goOn), picture), MediaResult::Done);
        picture->Write(pixels.data(), 72 * 4, 4, CSize(72, 58));
        return pixels;
    };
    for (const auto& [frame, shown] : {std::pair(60, 60), {25, 19}, {30, 30}, {99, 99}, {5, 5}}) {
        EXPECT_EQ(look(*reader, frame), look(*expected, shown)) << frame;
    }
}

template<class Condition>
void LoseSound(std::string& frame, Condition isLost) {
    ForEachSoundBlock(frame, [&](std::size_t sequence, char* block) {
        for (int k = 0; k < 36 && isLost(sequence); ++k) {
            block[8 + 2 * k] = '\x80';
            block[9 + 2 * k] = 0;
        }
    });
}

TEST(Tape, LostSamplesDoNotClick) {
    std::vector<std::string> frames = MakeFrames("tone.dv", 0);
    const std::vector<std::int16_t> whole = Listen(Write("whole.dv", frames));
    for (std::size_t i = 50; i < 53; ++i) {
        LoseSound(frames[i], [](std::size_t sequence) { return sequence == 2 || sequence == 8; });
    }
    const std::vector<std::int16_t> mended = Listen(Write("scratched.dv", frames));
    int worst = 0;
    for (std::size_t i = 0; i < whole.size(); ++i) {
        worst = std::max(worst, std::abs(whole[i] - mended[i]));
    }
    EXPECT_LT(worst, 200);
}

TEST(Tape, SoundThatIsLostForSeveralFramesIsSilent) {
    std::vector<std::string> frames = MakeFrames("tone.dv", 0);
    for (std::size_t i = 50; i < 55; ++i) {
        LoseSound(frames[i], [](std::size_t) { return true; });
    }
    const std::vector<std::int16_t> samples = Listen(Write("lost.dv", frames));
    const auto at = [&](int frame) { return samples.begin() + 2 * SamplesInFrame * frame; };
    EXPECT_TRUE(std::all_of(at(51), at(54), [](int sample) { return sample == 0; }));
}

TEST(Tape, SoundOfAnotherRateKeepsItsPitch) {
    std::vector<std::string> frames = MakeFrames("tone.dv", 0);
    const std::vector<std::string> slower = MakeFrames("tone32.dv", 0, 32'000);
    frames.resize(50);
    frames.insert(frames.end(), slower.begin(), slower.begin() + 50);
    for (const CString& path : {Write("rates.dv", frames), WriteAvi("rates.avi", frames)}) {
        const std::vector<std::int16_t> samples = Listen(path);
        const auto countWaves = [&](std::size_t from, std::size_t to) {
            int waves = 0;
            for (std::size_t i = from * 96'000 + 2; i < to * 96'000; i += 2) {
                waves += samples[i - 2] < 0 && samples[i] >= 0;
            }
            return waves;
        };
        EXPECT_NEAR(countWaves(0, 1), 440, 2);
        EXPECT_NEAR(countWaves(3, 4), 440, 2);
    }
}

} // namespace
