#include "platform/common/tests/SilentDrive.h"
#include "platform/media/CodecSettings.h"
#include "platform/media/Components.h"
#include "platform/media/FilterGraph.h"
#include "platform/media/MediaFile.h"
#include "platform/media/Mp4Index.h"
#include "platform/media/PushSource.h"
#include "platform/media/SoundReader.h"
#include "platform/media/VideoReader.h"
#include "platform/media/tests/TestMedia.h"

#include <array>
#include <cmath>
#include <numbers>
#include <random>

namespace {

const std::atomic<bool> goOn = false;
constexpr int Width = 256, Height = 64;

// Eight bars of grey that show the number, the left one for the lowest bit. Below it is white.
std::vector<BYTE> PixelsFor(int number, int bytesPerPixel) {
    std::vector<BYTE> pixels(static_cast<std::size_t>(Width * Height * bytesPerPixel), 255);
    for (int i = 0; i < Width * Height / 2; ++i) {
        const int bit = i % Width / 32;
        std::fill_n(pixels.begin() + i * bytesPerPixel, 3, number >> bit & 1 ? BYTE{250} : BYTE{5});
    }
    return pixels;
}

constexpr int Count = 30, SampleRate = 48'000;

struct Pictures : IAVPushSourceCallback {
    HRESULT FillSample(CMediaSample& sample) override {
        std::vector<BYTE> pixels = PixelsFor(made, 3);
        if (isNoise && made % 12 < 2) {
            std::ranges::generate(pixels, [this] { return static_cast<BYTE>(random() >> 8); });
        }
        sample.picture = DecodedPicture::FromPixels(pixels.data(), Width * 3, 3, {Width, Height}, format);
        return made++ < limit ? S_OK : S_FALSE;
    }
    PictureFormat format;
    int limit = Count;
    bool isNoise = false; // now and then
    std::minstd_rand random;
    std::atomic<int> made = 0;
};

struct Tone : IAVPushSourceCallback { // one second
    HRESULT FillSample(CMediaSample& sample) override {
        std::array<std::int16_t, 2 * 1'000> samples{};
        for (std::size_t i = 0; i < samples.size(); i += 2, ++made) {
            samples[i] = samples[i + 1] =
                static_cast<std::int16_t>(10'000 * std::sin(2 * std::numbers::pi * 500 * made / SampleRate));
        }
        const auto* const bytes = reinterpret_cast<const BYTE*>(samples.data());
        sample.bytes.assign(bytes, bytes + sizeof(samples));
        return made <= SampleRate ? S_OK : S_FALSE;
    }
    int made = 0;
};

struct Kind {
    const char* container;
    GUID mux;
    const char* pictures; // empty: it goes into the multiplexer as it is
    const char* sound;
    double rate;
};
constexpr Kind Mp4{"mp4", CLSID_Mp4Mux, "libx264", "aac", 25}, Mpeg{"vob", CLSID_MpegMux, "mpeg2video", "mp2", 29.97},
    PlainAvi{"avi", CLSID_AviMux, "", "", 25};

// Two sources into one file.
struct Recording : FilterGraph {
    Recording(const Kind& kind, const CString& path, CMediaType::Fields fields = CMediaType::Progressive)
        : Recording(kind, {CMediaType::Video, false, {Width, Height}, kind.rate, 1, fields}, path) {}
    Recording(const Kind& kind, const CMediaType& type, const CString& path) {
        GraphFilter* const mux = Add(CoCreateInstance(kind.mux));
        MuxerSettings& settings = Query<IModuleConfig<MuxerSettings>>(mux)->GetSettings();
        settings.container = kind.container;
        settings.video.bitRate = 2'000'000;
        settings.audio.bitRate = 128'000;
        pictures->format = AddSource(pictures, type, kind.pictures, 2'000'000, mux->GetInput(0));
        AddSource(new Tone, {.majortype = CMediaType::Audio, .sampleRate = SampleRate, .channelCount = 2}, kind.sound,
                  128'000, mux->GetInput(1));
        GraphFilter* const file = Add(CoCreateInstance(CLSID_FileWriter));
        ConnectDirect(mux->GetOutput(), file->GetInput());
        writer = Query<IFileSinkFilter>(file);
        writer->SetFileName(path, false);
    }

    GraphFilter* Add(GraphFilter* filter) { return AddFilter(filter), filter; }
    PictureFormat AddSource(IAVPushSourceCallback* callback, const CMediaType& type, const char* codec, int bitRate,
                            InputPin* end) {
        auto* const source = new CAVPushSource;
        source->SetMediaType(type);
        source->SetCallback(callback);
        OutputPin* last = Add(source)->GetOutput();
        if (*codec) {
            GraphFilter* const encoder = Add(CoCreateInstance(CLSID_H264Encoder));
            EncoderSettings& settings = Query<IModuleConfig<EncoderSettings>>(encoder)->GetSettings();
            settings = {codec, bitRate};
            if (settings.codec == "mpeg2video") { // as discs need it
                settings.minBitRate = settings.maxBitRate = bitRate;
                settings.bufferBits = 224 * 8'192;
            }
            ConnectDirect(std::exchange(last, encoder->GetOutput()), encoder->GetInput());
        }
        ConnectDirect(last, end);
        const InputPin* const taker = source->GetOutput()->ConnectedTo();
        return taker ? taker->pictureFormat : PictureFormat();
    }
    bool RunToEnd() {
        const bool isComplete = SUCCEEDED(Run()) && WaitForSingleObject(GetEventHandle(), 60'000) == WAIT_OBJECT_0 &&
                                GetEvent() == EC_COMPLETE;
        Stop();
        return isComplete;
    }

    const Kernel::CPtr<Pictures> pictures{new Pictures};
    IFileSinkFilter* writer = nullptr;
};

class GraphTest : public testing::TestWithParam<Kind> {};

// What is written can be read again: every picture under its number, the sound with its length and its pitch.
TEST_P(GraphTest, WritesWhatReadersFind) {
    const Kind& kind = GetParam();
    const CString path = CString::FromUtf8(std::string("written.") + kind.container);
    Recording graph(kind, path);
    ASSERT_TRUE(graph.RunToEnd()) << graph.GetReason().ToUtf8();
    ASSERT_EQ(graph.writer->Keep(), S_OK);

    CString reason;
    MediaFileFacts facts;
    ASSERT_TRUE(ReadMediaFile(path, goOn, facts, reason)) << reason.ToUtf8();
    ASSERT_EQ(facts.streams.size(), 2u);
    EXPECT_NEAR(facts.streams[0].frameRate, kind.rate, 0.01);
    EXPECT_EQ(facts.streams[0].count, Count);
    const auto reader = VideoReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    for (const int number : {0, 7, Count - 1}) {
        std::shared_ptr<const DecodedPicture> picture;
        ASSERT_EQ(reader->Read(number, picture), MediaResult::Done);
        std::vector<BYTE> pixels(Width * Height * 4);
        ASSERT_TRUE(picture->Write(pixels.data(), Width * 4, 4, {Width, Height}));
        for (int bit = 0; bit < 8; ++bit) {
            EXPECT_EQ(pixels[4 * static_cast<std::size_t>(16 * Width + 32 * bit + 16)] > 128, (number >> bit & 1) != 0);
        }
    }
    const auto soundReader = SoundReader::Open(path, 1, goOn, reason);
    ASSERT_TRUE(soundReader) << reason.ToUtf8();
    std::vector<std::int16_t> read(2 * SampleRate / 2);
    ASSERT_EQ(soundReader->Read(SampleRate / 4, SampleRate / 2, read.data()), MediaResult::Done);
    int rises = 0;
    for (std::size_t i = 2; i < read.size(); i += 2) {
        rises += read[i - 2] < 0 && read[i] >= 0;
    }
    EXPECT_NEAR(rises, 250, 2);
}

INSTANTIATE_TEST_SUITE_P(Files, GraphTest,
                         testing::Values(Mp4, Mpeg, Kind{"avi", CLSID_AviMux, "mjpeg", "", 23.976}, PlainAvi,
                                         Kind{"asf", CLSID_WMAsfWriter, "", "", 25},
                                         Kind{"mpegts", CLSID_MpegMux, "mpeg2video", "ac3", 30}),
                         [](const auto& info) { return std::string(info.param.container) + info.param.pictures; });

// Some take a height below 0 for the shape of the pixels, know no MPEG-4 of other names, or change the colours of
// televisions to those of screens.
TEST(Graph, WritesWhatPlayersUnderstand) {
    using namespace std::string_view_literals;
    const std::pair<Kind, std::string_view> cases[] = {{PlainAvi, "strf\x28\0\0\0\x28\0\0\0\0\1\0\0\x40\0\0\0"sv},
                                                       {{"avi", CLSID_AviMux, "mpeg4", "", 25}, "XVID"sv},
                                                       {Mp4, "colrnclx\0\1\0\1\0\6"sv}};
    for (const auto& [kind, mark] : cases) {
        Recording graph(kind, u"for-players");
        ASSERT_TRUE(graph.RunToEnd() && graph.writer->Keep() == S_OK) << graph.GetReason().ToUtf8();
        std::ifstream file("for-players", std::ios::binary);
        EXPECT_NE(std::string(std::istreambuf_iterator<char>(file), {}).find(mark), std::string::npos) << mark;
    }
}

TEST(Graph, GivesAFileItsNameOnlyWhenItIsKept) {
    std::ofstream("kept.mp4") << "the old film";
    EXPECT_TRUE(Recording(Mp4, u"kept.mp4").RunToEnd());
    EXPECT_EQ(std::filesystem::file_size("kept.mp4"), 12u);
    Recording nowhere(Mp4, u"no/such/folder.mp4");
    EXPECT_FALSE(nowhere.RunToEnd());
    EXPECT_FALSE(nowhere.GetReason().IsEmpty());
}

TEST(Graph, ThatIsGivenUpDoesNotWaitForASilentDrive) {
    const SilentDrive drive("silent");
    if (!drive.IsThere()) {
        GTEST_SKIP() << "needs the right to mount";
    }
    const CEvent stop(true, true);
    Recording graph(Mp4, {});
    graph.writer->SetFileName(u"silent/film.mp4", false, stop);
    EXPECT_FALSE(graph.RunToEnd());
    EXPECT_FALSE(graph.GetReason().IsEmpty());
}

TEST(Graph, ThatIsStoppedFinishesItsFile) {
    Recording graph(Mp4, u"stopped.mp4");
    graph.pictures->limit = std::numeric_limits<int>::max();
    ASSERT_EQ(graph.Run(), S_OK);
    while (graph.pictures->made < 5) {
        Sleep(1);
    }
    graph.Stop();
    ASSERT_EQ(graph.writer->Keep(), S_OK);
    MediaFileFacts facts;
    CString reason;
    ASSERT_TRUE(ReadMediaFile(u"stopped.mp4", goOn, facts, reason)) << reason.ToUtf8();
    EXPECT_EQ(facts.streams[0].count, graph.pictures->made);
}

TEST(Graph, SaysWhichFieldComesFirst) {
    for (const Kind& kind : {Mp4, Mpeg}) {
        for (const auto fields : {CMediaType::TopFirst, CMediaType::BottomFirst}) {
            Recording graph(kind, u"fields", fields);
            ASSERT_TRUE(graph.RunToEnd() && graph.writer->Keep() == S_OK) << graph.GetReason().ToUtf8();
            MediaFileFacts facts;
            CString reason;
            ASSERT_TRUE(ReadMediaFile(u"fields", goOn, facts, reason)) << reason.ToUtf8();
            EXPECT_EQ(facts.streams[0].interlacing, fields) << kind.container;
        }
    }
}

// A player reads 75 sectors a second, and each must be full.
TEST(Graph, VideoCdsFillTheirSectors) {
    constexpr int Sector = 2'324;
    Recording graph({"vcd", CLSID_MpegMux, "mpeg1video", "mp2", 25}, u"sectors.mpg");
    ASSERT_TRUE(graph.RunToEnd() && graph.writer->Keep() == S_OK) << graph.GetReason().ToUtf8();
    std::ifstream file("sectors.mpg", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    for (std::size_t at = 0; at + Sector <= bytes.size(); at += Sector) {
        ASSERT_EQ(bytes.substr(at, 4), std::string("\0\0\1\xBA", 4)) << at;
    }
}

// Even one that is much larger than the others must have been read when it is due.
TEST(Graph, PicturesOfDVDsComeInTime) {
    Recording graph({"dvd", CLSID_MpegMux, "mpeg2video", "ac3", 25},
                    {.majortype = CMediaType::Video, .size = {720, 576}, .frameRate = 25}, u"late.mpg");
    graph.pictures->isNoise = true;
    ASSERT_TRUE(graph.RunToEnd() && graph.writer->Keep() == S_OK) << graph.GetReason().ToUtf8();
    std::ifstream file("late.mpg", std::ios::binary);
    const std::vector<BYTE> bytes(std::istreambuf_iterator<char>(file), {});
    const auto stamp = [](const BYTE* p) { // in 1/90000 s
        return (p[0] >> 1 & 7LL) << 30 | p[1] << 22 | p[2] >> 1 << 15 | p[3] << 7 | p[4] >> 1;
    };
    int pictures = 0;
    std::int64_t due = std::numeric_limits<std::int64_t>::max(); // of the picture before
    for (const BYTE* pack = bytes.data(); pack + 2'048 <= bytes.data() + bytes.size(); pack += 2'048) {
        const std::int64_t now = (pack[4] >> 3 & 7LL) << 30 | (pack[4] & 3) << 28 | pack[5] << 20 | pack[6] >> 3 << 15 |
                                 (pack[6] & 3) << 13 | pack[7] << 5 | pack[8] >> 3;
        const BYTE* const packet = pack + 14;
        if (packet[3] == 0xE0 && packet[7] >> 6) { // a picture begins
            EXPECT_LE(now, due) << "picture " << pictures;
            ++pictures;
            due = stamp(packet + (packet[7] >> 6 == 3 ? 14 : 9));
        }
    }
    EXPECT_GT(pictures, 10);
}

// The colours of pixels come back from YUV as they went in.
TEST(DecodedPicture, KeepsColours) {
    constexpr BYTE Colours[][3] = {{0, 0, 0}, {255, 255, 255}, {0, 0, 255}, {0, 255, 0}, {255, 0, 0}, {40, 120, 200}};
    Recording graph(Mpeg, {.majortype = CMediaType::Video, .size = {64, 32}, .frameRate = 25}, u"unwritten");
    PictureFormat format = graph.pictures->format;
    for (const bool isHighDef : {false, true}) {
        format.isHighDef = isHighDef;
        for (const auto& colour : Colours) {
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

// A camera saw black, and white a moment later. A menu that plays its film shows one of them, not combs or grey.
TEST(DecodedPicture, OfTwoFieldsShowsOneMoment) {
    constexpr int Width = 64, Height = 32;
    Recording graph(Mpeg, {.majortype = CMediaType::Video, .size = {Width, Height}, .frameRate = 25}, u"unwritten");
    PictureFormat format = graph.pictures->format;
    format.hasFields = true;
    std::vector<BYTE> pixels(Width * Height * 4);
    for (std::size_t row = 1; row < Height; row += 2) {
        std::fill_n(pixels.begin() + static_cast<std::ptrdiff_t>(row * Width * 4), Width * 4, BYTE{255});
    }
    const auto picture = DecodedPicture::FromPixels(pixels.data(), Width * 4, 4, {Width, Height}, format);
    for (const CSize& size : {CSize(Width, Height), CSize(20, 10)}) {
        std::vector<BYTE> shown(static_cast<std::size_t>(size.cx * size.cy * 3));
        ASSERT_TRUE(picture->GetOneMoment()->Write(shown.data(), size.cx * 3, 3, size));
        EXPECT_LT(std::ranges::max(shown), 8) << size.cx;
    }
}

} // namespace

// The film is copied behind that room.
TEST(FilmIndex, HasRoomAtTheStartWhateverItsSize) {
    constexpr unsigned Block = 4096;
    for (unsigned size = Block - 64; size <= Block; size += 4) {
        CSharedFile film;
        const auto write = [&](unsigned size, const char* name) {
            std::vector<BYTE> atom(size);
            const auto begin = [&](unsigned at, const char* name) {
                atom[at + 2] = static_cast<BYTE>((size - at) >> 8);
                atom[at + 3] = static_cast<BYTE>(size - at);
                std::copy_n(name, 4, &atom[at + 4]);
            };
            begin(0, name);
            begin(8, "free"); // all that is in it
            film.Write(atom.data(), size);
        };
        write(32, "ftyp");
        write(64, "mdat");
        write(size, "moov");
        const std::optional<LateIndex> index = FindLateIndex(film, false);
        ASSERT_TRUE(index);
        EXPECT_LE(index->head.size(), index->room) << size;
    }
}
