// What was rendered beforehand must never show a film as it was before an edit. Random edits of a film that has
// everything, undone and redone, with and without the files.

#include "app/edits/tests/RandomEdits.h"
#include "engine/exporting/tests/PrerenderedFilm.h"
#include "engine/mining/ProxyManager.h"
#include "platform/base/File.h"
#include "platform/windows/TestInput.h"

using namespace OrvanAV;

namespace {

class PrerenderedEdits : public PrerenderedFilm {
protected:
    static constexpr int PartLength = 12; // frames

    PrerenderedEdits() : PrerenderedFilm({192, 144}) {
        TestInput::Start(); // titles need fonts
        ChangeMedia();
    }

    // Another program writes to the file that all clips show.
    void ChangeMedia() {
        std::filesystem::copy_file((++m_changes % 2 ? m_clip : m_other).ToUtf8(), m_media.ToUtf8(),
                                   std::filesystem::copy_options::overwrite_existing);
        const auto now = std::filesystem::file_time_type::clock::now();
        std::filesystem::last_write_time(m_media.ToUtf8(), now + std::chrono::seconds(10 * m_changes));
        m_engine->FlushFile(m_media);
        CProxyManager::Instance().Add({m_media, 0}, CProxyManager::GetTime(m_media), {m_light, 0});
    }

    // Its media are only names. They become a real file, as that is now.
    void SetFilm(RandomFilm& film) {
        CFileStatus file;
        CFile::GetStatus(m_media, file);
        for (Timeline::CFileSource* const source : film.document.GetTimeline()->GetFileSources()) {
            const CMediaStreamInfo* const stream = source->GetMediaObject()->GetStreamInfo();
            if (dynamic_cast<Timeline::CVideoFileSource*>(source) &&
                (source->GetFileName() != m_media || !stream || stream->GetFileVersion() != FileVersion(file))) {
                source->SetFile(m_media, 0);
                source->RefreshFromFile(m_engine);
            }
        }
        Rec::AV::Video::CRecTree description;
        film.document.GetTimeline()->GetVideoMaster()->RenderVideo(&description);
        PrerenderedFilm::SetFilm(description);
    }

    // Light copies are played where there is no file; the files themselves are made without them.
    void Compare(int first, int end, bool useProxies) {
        const CTRange part = Frames(first, end);
        const std::vector<bool> found = FindFrames(first, end);
        m_found += static_cast<int>(std::ranges::count(found, true));
        std::vector<Picture> expected = Play(part, false);
        if (useProxies) {
            UseProxies(true);
            const std::vector<Picture> light = Play(part, false);
            for (std::size_t i = 0; i < expected.size(); ++i) {
                expected[i] = found.at(i) ? expected[i] : light.at(i);
            }
        }
        ExpectSame(Play(part, true), expected);
        UseProxies(false);
    }

    void Run(unsigned seed) { // the files of other films stay
        RandomFilm film(seed);
        SetFields(film.Toss() ? Interlace_BottomFirst : Interlace_None);
        std::vector<int> rendered; // where parts begin
        for (int round = 0; round < 12 && !HasFailure(); ++round) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", round " + std::to_string(round));
            SetFilm(film);
            if (round % 3 == 0) {
                rendered.push_back(film.Below(300));
                Render(Frames(rendered.back(), rendered.back() + PartLength));
            }
            const auto part = static_cast<std::size_t>(film.Below(static_cast<int>(rendered.size())));
            const int first = std::max(rendered[part] - 2, 0);
            Compare(first, first + PartLength + 4, film.Below(4) == 0);
            switch (film.Below(6)) {
            case 0:
                film.document.Undo(1 + film.Below(3));
                break;
            case 1:
                ChangeMedia();
                break;
            default:
                GetRandomEdits()[static_cast<std::size_t>(film.Below(static_cast<int>(GetRandomEdits().size())))].run(
                    film);
            }
        }
    }

    const CString m_clip = MakeClip(),
                  m_other = MakeMedia("other-numbers.mp4",
                                      NumberedPictures(200, "25") + "-vf negate -c:v libx264 -g 50 -crf 10"),
                  m_light = MakeMedia("light.mp4", "-f lavfi -i color=gray:s=128x32:r=25:d=8 -c:v libx264"),
                  m_media = CString::FromUtf8(std::filesystem::absolute("changing-media.mp4").string());
    int m_changes = 0;
    int m_found = 0;
};

// PRERENDER_SEEDS=100 runs as many, from another one each time; RANDOM_SEED=5 runs what failed with that seed.
TEST_F(PrerenderedEdits, ShowTheFilmAsItIsNow) {
    if (const char* const seed = std::getenv("RANDOM_SEED")) {
        return Run(static_cast<unsigned>(std::strtoul(seed, nullptr, 10)));
    }
    const char* const more = std::getenv("PRERENDER_SEEDS");
    const unsigned first = more ? std::random_device()() : 1, count = more ? static_cast<unsigned>(std::atoi(more)) : 3;
    for (unsigned seed = first; seed < first + count && !HasFailure(); ++seed) {
        Run(seed);
    }
    EXPECT_GT(m_found, static_cast<int>(count) * 30);
}

} // namespace
