#include "app/document/Film.h"

#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"

namespace {

Film* current = nullptr;

} // namespace

Film::Film() = default;

// Its objects must not touch the states of another film while they go.
Film::~Film() {
    const FilmScope scope(this);
    if (timeline) {
        timeline->ClearAppStateIndices();
        timeline.reset();
    }
}

std::unique_ptr<Film> CreateFilm() {
    auto film = std::make_unique<Film>();
    const FilmScope scope(film.get());
    film->timeline = std::make_unique<CKestravaTimeline>();
    film->timeline->CreateMasters();
    CreateDefaultTracks(*film->timeline);
    film->markers.AddMissingSelectionMarkers();
    return film;
}

FilmScope::FilmScope(Film* film) : m_outer(std::exchange(current, film)) {}
FilmScope::~FilmScope() {
    current = m_outer;
}

Film* CurrentFilm() {
    return current ? current : GetOpenDocument() ? &GetOpenDocument()->GetFilm() : nullptr;
}

const OrvanAV::CDIBFormat* GetProjectVideoFormat() {
    const Film* const film = CurrentFilm();
    const Timeline::CVideoMaster* const master = film && film->timeline ? film->timeline->GetVideoMaster() : nullptr;
    return master && master->GetStreamInfo() ? &master->GetStreamInfo()->GetDIBFormat() : nullptr;
}
