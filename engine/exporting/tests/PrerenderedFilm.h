#pragma once

// Films of which parts are rendered beforehand. With these files and without, an engine must make the same pictures.

#include "engine/exporting/FilmWriter.h"
#include "engine/playback/PreviewFileFinder.h"
#include "engine/playback/PreviewFileManager.h"
#include "engine/playback/tests/NumberedFilm.h"
#include "engine/templates/OptionIds.h"
#include "platform/media/VideoReader.h"

#include <future>
#include <map>
#include <ranges>

namespace OrvanAV {

class PrerenderedFilm : public testing::Test {
protected:
    static constexpr double Rate = 25;
    static CTRange Frames(int first, int end) { return {FrameStart(first, Rate), FrameStart(end, Rate)}; }

    explicit PrerenderedFilm(const CSize& size) {
        // Not where the last test had it: for a second such a folder is taken for the one that was there.
        static int count = 0;
        const std::string root =
            (std::filesystem::current_path() / "Preview Files ").string() + std::to_string(++count);
        std::filesystem::remove_all(root);
        m_root = CString::FromUtf8(root);
        m_format.SetFrameRate(Rate);
        m_format.GetDIBFormat().SetFrameSize(size);
        m_format.GetDIBFormat().SetPixelFormat(PixelFormat::Bgra32); // as all films have it
        m_engine->Init(true);
        SetFields(Interlace_None);
        UseProxies(false);
        Files().SetRootFolders({m_root});
    }
    ~PrerenderedFilm() override { m_engine->Exit(Soon); }

    CPreviewFileManager& Files() { return *m_engine->GetPreviewFileManager(); }

    void SetFields(InterlaceType type) {
        m_format.SetInterlacingType(type);
        m_engine->SetFormats(nullptr, &m_format);
    }

    void UseProxies(bool use) {
        CAVQuality quality;
        InitQuality(quality, 4); // as files are written
        quality.video.useProxies = use;
        m_engine->SetAVQuality(quality, false);
    }

    void SetFilm(const Rec::AV::Video::CRecTree& film) {
        m_film = film.GetRecList();
        Files().SetFilm(m_film);
    }

    void Render(const CTRange& range) {
        if (const std::optional<CPreviewFileManager::Job> job = Files().Plan(range)) {
            std::promise<HRESULT> result;
            CPreviewFileWriter writer([&](HRESULT done) { result.set_value(done); });
            EXPECT_TRUE(writer.Start(*job->film, job->format, job->range, job->file->GetPath()))
                << writer.GetReason().ToUtf8();
            EXPECT_EQ(result.get_future().get(), S_OK) << writer.GetReason().ToUtf8();
            Files().Add(job->file);
        }
    }

    std::vector<bool> FindFrames(int first, int end) { // those that come from files
        Files().Enable(true);
        PreviewFileFinder finder(*m_film, m_format);
        std::vector<bool> found;
        for (int frame = first; frame < end; ++frame) {
            found.push_back(finder.Find(frame, Files(), m_format.GetInterlacingType()) != nullptr);
        }
        return found;
    }
    int CountFound(int first, int end) {
        const std::vector<bool> found = FindFrames(first, end);
        return static_cast<int>(std::ranges::count(found, true));
    }

    // --- Pictures: their blue, green and red ---
    using Picture = std::vector<BYTE>;

    std::vector<Picture> Play(const CTRange& range, bool useFiles) {
        Describe(range, useFiles);
        m_engine->Pause();
        EXPECT_TRUE(m_engine->WaitForState(PlayState::Pause, Soon));
        std::vector<Picture> played;
        CContextPtr<CMediaFrame> taken;
        for (CTRange when; m_engine->GetVideoWarehouse()->GetFrame(taken, &when, Soon) && taken;) {
            played.push_back(GetPixels(*dynamic_cast<const CVideoFrame&>(*taken.Get()).GetBitmap()));
            m_engine->GetVideoWarehouse()->ReturnFrame(taken);
        }
        m_engine->Stop();
        EXPECT_TRUE(m_engine->WaitForState(PlayState::Stop, Soon));
        return played;
    }

    // Into a file that loses nothing.
    std::vector<Picture> Export(const CTRange& range, bool useFiles, InterlaceType fields) {
        Describe(range, useFiles);
        const Kernel::CPtr<CExportConfig> config(new CExportConfig);
        config->CreateExportOptions(CExportOptions::Avi);
        CExportOptions& options = *config->GetExportOptions();
        const CSize size = m_format.GetDIBFormat().GetFrameSize();
        options.Set(GUID_OptionVideoExport, true);
        options.Set(GUID_OptionAudioExport, false);
        options.Set(GUID_OptionSize, size);
        options.Set(GUID_OptionPixelAspectRatio, 1.0);
        options.Set(GUID_OptionFramerate, Rate);
        options.Set(GUID_OptionInterlacing, std::int32_t{fields});
        const CString path = CString::FromUtf8(std::filesystem::absolute("exported.avi").string());
        CExportFile file(config, path);
        file.Init(m_engine, range, 4, false);
        std::promise<HRESULT> result;
        EXPECT_TRUE(file.Start([&](CExportFile::Notice notice, HRESULT status) {
            if (notice == CExportFile::Notice_Status) {
                result.set_value(status);
            }
        })) << file.GetReason().ToUtf8();
        EXPECT_EQ(result.get_future().get(), S_OK) << file.GetReason().ToUtf8();
        file.Exit();

        const std::atomic<bool> goOn = false;
        CString reason;
        const auto reader = VideoReader::Open(path, 0, goOn, reason);
        std::vector<Picture> exported;
        std::shared_ptr<const DecodedPicture> picture;
        while (reader && reader->Read(std::ssize(exported), picture) == MediaResult::Done &&
               std::ssize(exported) < reader->GetIndex().CountPictures(goOn)) {
            CBitmap bitmap;
            bitmap.CreateEx(size.cx, size.cy, PixelFormat::Bgr32, false, true);
            bitmap.SetPicture(picture);
            exported.push_back(GetPixels(bitmap));
        }
        return exported;
    }

    // Coding loses a little everywhere. What is wrong is wrong in one place, such as the edge of a moving title.
    void ExpectSame(const std::vector<Picture>& film, const std::vector<Picture>& expected) const {
        ASSERT_EQ(film.size(), expected.size());
        for (std::size_t frame = 0; frame < film.size(); ++frame) {
            EXPECT_LT(GetWorstBlock(film[frame], expected[frame]), 25) << "frame " << frame;
        }
    }

    // How much its values differ on average.
    double GetWorstBlock(const Picture& a, const Picture& b) const {
        constexpr int Side = 16, ValuesEach = 3;
        const CSize size = m_format.GetDIBFormat().GetFrameSize();
        std::map<std::pair<int, int>, double> blocks;
        for (int i = 0; i < size.cx * size.cy * ValuesEach; ++i) {
            const int pixel = i / ValuesEach, x = pixel % size.cx, y = pixel / size.cx;
            blocks[{x / Side, y / Side}] += std::abs(a.at(i) - b.at(i)) / double(Side * Side * ValuesEach);
        }
        return std::ranges::max(blocks | std::views::values);
    }

    const Kernel::CPtr<CRenderEngine> m_engine{new CRenderEngine(CRenderEngine::Use::Export)};
    CVideoStreamInfo m_format;
    CString m_root;
    Kernel::CPtr<Rec::CRecList> m_film;

private:
    void Describe(const CTRange& range, bool useFiles) {
        Files().Enable(useFiles);
        CVideoRenderUser* const pictures = m_engine->OpenVideoRender();
        m_film->Replay(pictures);
        m_engine->CloseAndSeek(nullptr, pictures, range.GetLeft(), &range);
    }

    static Picture GetPixels(const CBitmap& bitmap) {
        Picture pixels;
        for (int y = 0; y < bitmap.Height(); ++y) {
            for (int x = 0; x < bitmap.Width(); ++x) {
                pixels.insert(pixels.end(), bitmap.GetBits(CPoint(x, y)), bitmap.GetBits(CPoint(x, y)) + 3);
            }
        }
        return pixels;
    }
};

} // namespace OrvanAV
