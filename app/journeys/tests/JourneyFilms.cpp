#include "app/docking/PaneState.h"
#include "app/document/AudioObjects.h"
#include "app/document/Film.h"
#include "app/document/VideoObjects.h"
#include "app/journeys/tests/Journey.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Path.h"
#include "platform/common/AppUserFile.h"
#include "ui/program/AppAttributesMgr.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

template<class Clip>
CTPos AddClip(CTimeObject& track, const CString& path, CTPos start, CRenderEngine* engine) {
    auto* const clip = new Clip;
    track.AddChild(clip);
    clip->SetFileName(path);
    clip->RefreshFromFile(engine);
    clip->SetMediaRange({CTPos(0), CTPos(clip->GetMediaDuration())}, true);
    clip->SetRange(clip->GetMediaRange(false));
    clip->SetTimeMap({1, start.GetSamples()});
    return clip->GetTimelineRange().GetRight();
}

} // namespace

Journey::Path Journey::MakeFilm(const std::string& name, const std::vector<Path>& clips) const {
    const std::unique_ptr<Film> film = CreateFilm();
    const FilmScope scope(film.get());
    const Kernel::CPtr<CRenderEngine> engine(new CRenderEngine(CRenderEngine::Use::Export));
    engine->Init(true);
    CTPos end;
    for (const Path& clip : clips) {
        const CString path = FromNative(clip.string());
        AddClip<CAudioFileSource>(*film->timeline->GetAudioMaster()->GetChild(), path, end, engine);
        end = AddClip<CVideoFileSource>(*film->timeline->GetVideoMaster()->GetChild(), path, end, engine);
    }
    engine->Exit();
    Report report;
    EXPECT_TRUE(WriteFilm(*film, FromNative(File(name).string()), report));
    return File(name);
}

// Unless the user has arranged the panes already.
void Journey::CloseHowTo() const {
    const Path settings = m_folder / "data/Orvan/Kestrava/2.0";
    if (!std::filesystem::exists(settings)) {
        PaneState panes;
        panes.howTo.visible = false;
        OCAppUserFile::Instance().InitInstance({}, FromNative(settings.string()));
        EXPECT_TRUE(SaveSettingsObject(u"DockState", panes));
    }
}

std::unique_ptr<Film> Journey::ReadFilm(const Path& file) {
    Report report;
    std::unique_ptr<Film> film = ::ReadFilm(FromNative(file.string()), report);
    if (!film) {
        throw std::runtime_error("cannot read " + file.string());
    }
    return film;
}
