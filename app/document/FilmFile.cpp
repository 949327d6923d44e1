// The project file: a signature, a version, then all that a film holds.

#include "app/document/DocumentHost.h"
#include "app/document/Film.h"
#include "app/document/FilmUpgrades.h"
#include "app/document/ImportXml.h"
#include "app/document/MediaPaths.h"
#include "app/document/ReadChecks.h"
#include "discdesigner/design/DesignFiles.h"
#include "engine/foundation/TimeRange.h"
#include "platform/base/Translation.h"
#include "platform/common/CompressionFile.h"
#include "platform/common/FileName.h"
#include "platform/kernel/PtrMap.h"

namespace {

constexpr DWORD Signature = 0x0046534B; // "KSF"
constexpr std::int32_t CurrentVersion = 20;
constexpr std::int32_t LastWithoutSignature = 14;
constexpr int BufferSize = 0x10000;
constexpr UINT ConvertedText = 480, LostItemsText = 781, NewerVersionText = 1382, NotAProjectText = 1388;

// --- Parts of the file -----------------------------------------------------------------------------------------------
void Serialize(CArchive& archive, DiscSettings& disc) {
    std::int32_t version = 11;
    OCFF::Serialize(archive, version);
    OCFF::Serialize(archive, disc.menuDesign);
    if (version == 10) { // one text held both
        disc.burnSettings = disc.menuDesign;
    } else {
        OCFF::Serialize(archive, disc.burnSettings);
    }
    for (Kernel::CPtr<OrvanGDI::CBitmap>& thumbnail : disc.thumbnails) {
        if (archive.IsStoring()) {
            archive.WriteObject(thumbnail.Get());
        } else {
            thumbnail = archive.ReadOwned<OrvanGDI::CBitmap>().release();
        }
    }
}

// The menu knows its pictures and its music by their full paths, and they may have been moved with the film.
void FindMenuFiles(CString& design, const CString& folderBefore, const CString& folder) {
    if (design.IsEmpty() || folderBefore.IsEmpty() || folderBefore == OCFileName::ToUNC(folder)) {
        return;
    }
    const Timeline::PathScope paths(folder);
    Timeline::SetStoredProjectFolder(folderBefore);
    design = MoveDesignFiles(design, [&](const CString& path) {
        const CString relative = OCFileName::GetRelativePath(folderBefore, path);
        return relative.IsEmpty() ? path : Timeline::Resolve(relative);
    });
}

// The settings of the last export, as they were.
void ReadOldExport(CArchive& archive, std::int32_t version) {
    CString text;
    OrvanAV::CTRange range;
    bool flag = false;
    std::int32_t number = 0;
    archive >> text >> range;
    if (version >= 9) {
        archive >> flag;
    }
    archive >> number >> text;
}

// False when it is no project, or one of a newer program: the report says which.
bool ReadVersion(CArchive& archive, std::int32_t& version, Report& report) {
    archive >> version;
    if (static_cast<DWORD>(version) == Signature) {
        archive >> version;
        if (version > CurrentVersion) {
            report.Add(NewerVersionText);
            return false;
        }
        return true;
    }
    if (version < 1 || version > LastWithoutSignature) {
        report.Add(NotAProjectText);
        return false;
    }
    return true;
}

bool Read(CArchive& archive, Film& film, Report& report) {
    std::int32_t version = 0;
    if (!ReadVersion(archive, version, report)) {
        return false;
    }
    const Persist::CPtrMapsSession session(archive);
    if (version < 5) { // the texts of all titles stood here
        const Persist::CUnsharedObjects unshared(archive);
        Persist::ReadNewPointer(archive);
    }
    film.timeline = archive.ReadOwned<CKestravaTimeline>();
    if (!film.timeline) {
        return true; // the first films held nothing
    }
    const CString folderBefore = Timeline::GetStoredProjectFolder();
    if (version < 10) {
        TrimClipsToMedia(*film.timeline);
    }
    if (version >= 2) {
        archive >> film.settingsTemplate;
    }
    if (version >= 3) {
        film.basket = Persist::ReadOwned<CMediaBasket>(archive);
    }
    if (version >= 13) {
        Serialize(archive, film.disc);
    } else if (version >= 4) {
        archive >> film.disc.menuDesign;
        film.disc.burnSettings = film.disc.menuDesign;
    }
    FindMenuFiles(film.disc.menuDesign, folderBefore, Timeline::GetProjectFolder(archive));
    if (version >= 6) {
        archive >> film.markerCounter >> film.reserved;
    }
    if (version >= 7) {
        film.markers.Serialize(archive);
        film.appStates.Serialize(archive);
    }
    if (version >= 12) {
        film.exportRecord.Serialize(archive);
    } else if (version >= 8) {
        ReadOldExport(archive, version);
    }
    if (version < 11) {
        RemoveCropAspects(*film.timeline);
    }
    if (version >= 14) {
        film.previewFiles.Serialize(archive);
    }
    return true;
}

void Write(CArchive& archive, Film& film, Timeline::CAppStateMap& tidiedStates) {
    archive << Signature << CurrentVersion;
    const Persist::CPtrMapsSession session(archive);
    archive.WriteObject(film.timeline.get());
    archive << film.settingsTemplate << film.basket.get();
    Serialize(archive, film.disc);
    archive << film.markerCounter << film.reserved;
    film.markers.Serialize(archive);
    tidiedStates.Serialize(archive);
    film.exportRecord.Serialize(archive);
    film.previewFiles.Serialize(archive);
}

} // namespace

bool HasFilmSignature(const CString& path) {
    OCCompressionFile file;
    DWORD start = 0;
    try {
        return file.Open(path, CFile::modeRead | CFile::shareDenyWrite, nullptr) &&
               file.Read(&start, sizeof start) == sizeof start && start == Signature;
    } catch (CException* exception) {
        exception->Delete();
        return false;
    }
}

std::unique_ptr<Film> ReadFilm(const CString& path, Report& report) {
    if (std::unique_ptr<Film> converted = ImportXmlFilm(path)) {
        const FilmScope scope(converted.get());
        CheckFilm(*converted);
        report.Add(ConvertedText);
        return converted;
    }
    auto film = std::make_unique<Film>();
    const FilmScope scope(film.get());
    try {
        OCCompressionFile file;
        file.OpenOrThrow(path, CFile::modeRead | CFile::shareDenyWrite);
        CArchive archive(&file, CArchive::load, BufferSize);
        if (!Read(archive, *film, report)) {
            return nullptr;
        }
    } catch (CException* exception) {
        report.Add(*exception, Translated(u"The file could not be opened."));
        exception->Delete();
        return nullptr;
    }
    if (!film->timeline) {
        return CreateFilm();
    }
    if (!CheckFilm(*film)) {
        report.Add(NotAProjectText);
        return nullptr;
    }
    if (film->basket && film->basket->HasLostItems()) {
        report.Add(LostItemsText);
    }
    return film;
}

bool WriteFilm(Film& film, const CString& path, Report& report) {
    const FilmScope scope(&film);
    if (!HasSoundStructure(film)) { // by a fault of the program: the good file that is there stays
        report.Add(
            Translated(u"The film was not saved, since it could not be opened again.\nPlease undo the last steps."));
        return false;
    }
    if (std::unique_ptr<CMediaBasket> shown = DocumentHost::Get().CreateBasket()) {
        film.basket = std::move(shown);
    }
    // States of deleted objects are kept for undoing, but not saved. The copy lives until the archive has closed, since
    // an archive knows objects by their address.
    Timeline::CAppStateMap states(film.appStates);
    states.Tidy(*film.timeline);
    OCCompressionFile file;
    try {
        file.OpenOrThrow(path, CFile::modeCreate | CFile::modeReadWrite | CFile::shareExclusive);
        CArchive archive(&file, CArchive::store | CArchive::bNoFlushOnDelete, BufferSize);
        Write(archive, film, states);
        archive.Close();
        file.Close();
        return true;
    } catch (CException* exception) {
        file.Abort();
        report.Add(*exception, Translated(u"The file could not be saved."));
        exception->Delete();
        return false;
    }
}
