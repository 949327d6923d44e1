// Films are exported to every type of file, and read again.

#include "engine/exporting/ExportConfig.h"
#include "engine/playback/tests/NumberedFilm.h"
#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"
#include "platform/media/SoundReader.h"
#include "platform/media/VideoReader.h"
#include "platform/media/WmProfile.h"

namespace OrvanAV {
namespace {

const std::atomic<bool> goOn = false;

struct Kind {
    const char* name;
    CExportOptions::FileType type;
    std::vector<std::pair<GUID, CGraphOptions::Value>> options;
    CSize size = {256, 64};
    double rate = 25;
};

class ExportTest : public NumberedFilm, public testing::WithParamInterface<Kind> {
protected:
    Kernel::CPtr<CExportConfig> Configure(const Kind& kind, const CString& path) {
        const Kernel::CPtr<CExportConfig> config(new CExportConfig);
        config->CreateExportOptions(kind.type);
        CExportOptions& options = *config->GetExportOptions();
        options.Set(GUID_OptionFileName, path);
        options.Set(GUID_OptionVideoExport, kind.type != CExportOptions::Wav);
        options.Set(GUID_OptionAudioExport, true);
        options.Set(GUID_OptionSize, kind.size);
        options.Set(GUID_OptionPixelAspectRatio, 1.0);
        options.Set(GUID_OptionFramerate, kind.rate);
        options.Set(GUID_OptionSamplingRate, sampleRate);
        options.Set(GUID_OptionBitdepth, 16);
        options.Set(GUID_OptionChannels, 2);
        for (const auto& [id, value] : kind.options) {
            EXPECT_EQ(options.Set(id, value), S_OK);
        }
        return config;
    }

    HRESULT Export(CExportConfig& config) {
        std::atomic<HRESULT> result = E_PENDING;
        const auto onDone = [](CPlayable*, NotifyMsg message, std::int64_t value, std::uintptr_t key) {
            if (message == NotifyMsg::JobFinished) {
                auto& done = *reinterpret_cast<std::atomic<HRESULT>*>(key);
                done = static_cast<HRESULT>(value);
                done.notify_all();
            }
        };
        m_engine->AddObserver(onDone, reinterpret_cast<std::uintptr_t>(&result));
        m_engine->EnterExportMode();
        if (config.Start() && m_engine->ConfigureExport(&config, config.GetExportOptions())) {
            m_engine->Seek(0);
            m_engine->Play();
            result.wait(E_PENDING);
        }
        m_engine->LeaveExportMode();
        m_engine->RemoveObserver(onDone, reinterpret_cast<std::uintptr_t>(&result));
        config.Stop();
        return result;
    }
};

TEST_P(ExportTest, PicturesAndSoundArriveInTheFile) {
    const Kind& kind = GetParam();
    const CString path = CString::FromUtf8((std::filesystem::current_path() / kind.name).string());
    const Kernel::CPtr<CExportConfig> config = Configure(kind, path);
    ASSERT_EQ(Export(*config), S_OK) << config->GetExporter()->GetReason().ToUtf8();

    CString reason;
    const bool hasVideo = kind.type != CExportOptions::Wav;
    if (hasVideo) {
        const auto video = VideoReader::Open(path, 0, goOn, reason);
        ASSERT_TRUE(video) << reason.ToUtf8();
        const auto count = std::lround(5 * kind.rate);
        std::shared_ptr<const DecodedPicture> picture;
        for (const long frame : {0L, count / 2, count - 1}) {
            ASSERT_EQ(video->Read(frame, picture), MediaResult::Done) << frame;
            ASSERT_EQ(picture->GetSize(), kind.size);
            CBitmap bitmap;
            bitmap.CreateEx(kind.size.cx, kind.size.cy, PixelFormat::Bgr32, false, true);
            bitmap.SetPicture(picture);
            const int shown = static_cast<int>(frame / kind.rate * 25 + 1e-3);
            EXPECT_NEAR(NumberIn(bitmap), shown < 75 ? shown : shown + 25, kind.rate == 25 ? 0 : 1) << frame;
        }
        EXPECT_EQ(video->GetIndex().PictureAt(1000, goOn), count - 1);
    }
    const auto sound = SoundReader::Open(path, hasVideo ? 1 : 0, goOn, reason);
    ASSERT_TRUE(sound) << reason.ToUtf8();
    constexpr double tones[] = {400, 500, 600, 800, 900};
    for (int second = 0; second < 5; ++second) {
        std::vector<std::int16_t> samples(sampleRate / 2 * static_cast<std::size_t>(sound->GetChannelCount()));
        ASSERT_EQ(sound->Read(sampleRate * second + sampleRate / 4, sampleRate / 2, samples.data()), MediaResult::Done);
        std::vector<std::int16_t> left;
        for (std::size_t i = 0; i < samples.size(); i += static_cast<std::size_t>(sound->GetChannelCount())) {
            left.push_back(samples[i]);
        }
        EXPECT_NEAR(ToneIn(left, 0, left.size()), tones[second], 4) << second;
    }
}

const GUID audioRate = GUID_OptionAudioBitrate, videoRate = GUID_OptionVideoBitrate;
INSTANTIATE_TEST_SUITE_P(
    Files, ExportTest,
    testing::Values(
        Kind{"film.mp4", CExportOptions::Mp4, {{videoRate, 2e6}, {audioRate, 128'000}, {GUID_OptionProfile, 2}}},
        Kind{"film.mpg", CExportOptions::Mpeg, {{GUID_OptionMpgType, 1}, {videoRate, 4e6}, {audioRate, 224e3}}},
        Kind{"dvd.mpg",
             CExportOptions::Mpeg,
             {{GUID_OptionMpgType, 4}, {GUID_OptionMpgAudioType, 3}, {videoRate, 6e6}, {audioRate, 190e3}},
             {720, 480},
             29.97},
        Kind{"mjpeg.avi", CExportOptions::Avi, {{GUID_OptionVideoCompressor, CString(MjpegCompressor)}}},
        Kind{"plain.avi", CExportOptions::Avi, {{GUID_OptionAudioCompressor, CString(Mp3Compressor)}}},
        Kind{"dv.avi", CExportOptions::Avi, {{GUID_OptionVideoCompressor, CString(DvCompressor)}}, {720, 576}},
        Kind{"film.wmv",
             CExportOptions::WindowsMediaVideo,
             {{GUID_OptionWindowsMediaProfile, WmProfile{1'000'000, {256, 64}, 25, 128'000, sampleRate, 2}.ToXml()}}},
        Kind{"film.wav", CExportOptions::Wav, {}}),
    [](const auto& info) {
        std::string name = info.param.name;
        std::ranges::replace(name, '.', '_');
        return name;
    });

} // namespace
} // namespace OrvanAV
