#pragma once

// All that a project file holds. The open document has one; another can be read or written beside it.

#include "app/document/Markers.h"
#include "app/document/Timeline.h"

namespace OrvanAV {
class CDIBFormat;
}

struct Film {
    Film();
    ~Film();
    Film(const Film&) = delete;
    Film& operator=(const Film&) = delete;

    Timeline::CAppStateMap appStates;
    std::unique_ptr<CKestravaTimeline> timeline;
    Timeline::CMarkers markers;
};

// The film that the objects at hand belong to: the one that is being read or destroyed, else the open one. May be null.
Film* CurrentFilm();

class FilmScope {
public:
    explicit FilmScope(Film* film);
    ~FilmScope();
    FilmScope(const FilmScope&) = delete;
    FilmScope& operator=(const FilmScope&) = delete;

private:
    Film* const m_outer;
};

// The frame of the open film; null when there is none.
const OrvanAV::CDIBFormat* GetProjectVideoFormat();
