#pragma once

// All that a project file holds. The open document has one; another can be read or written beside it.

#include "app/document/ExportRecord.h"
#include "app/document/Markers.h"
#include "app/document/MediaBin.h"
#include "app/document/Report.h"
#include "app/document/Timeline.h"
#include "engine/playback/PreviewFile.h"
#include "platform/drawing/Bitmap.h"

// The disc that the user has designed for the film.
struct DiscSettings {
    CString menuDesign; // both as XML, or empty
    CString burnSettings;
    Kernel::CPtr<OrvanGDI::CBitmap> thumbnails[2]; // of the menu, 4:3 and 16:9; may be null
};

struct Film {
    Film();
    ~Film();
    Film(const Film&) = delete;
    Film& operator=(const Film&) = delete;

    Timeline::CAppStateMap appStates;
    std::unique_ptr<CKestravaTimeline> timeline;
    Timeline::CMarkers markers;
    std::unique_ptr<CMediaBasket> basket; // may be null
    CString settingsTemplate;             // chosen last in the project's settings
    DiscSettings disc;
    ExportRecord exportRecord;
    OrvanAV::PreviewFileRecord previewFiles; // as they were when it was last written
    std::int32_t markerCounter = 1;          // numbers new markers
    std::int32_t reserved = 1;               // stored by older programs; kept
    bool isConverted = false;                // it differs from its file, since that is of an older kind
};

std::unique_ptr<Film> CreateFilm(); // a new one: a track of each kind, nothing selected

bool HasFilmSignature(const CString& path); // a project file, whatever its name. The oldest have none
// Reads a project file, of any version; null when it is none or damaged. The open film is left alone.
std::unique_ptr<Film> ReadFilm(const CString& path, Report& report);
// The old file stays as it is unless the new one is complete.
bool WriteFilm(Film& film, const CString& path, Report& report);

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
