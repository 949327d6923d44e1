#pragma once

// Lends the engine of the open film to one export at a time. User-interface thread only.

#include "engine/exporting/ExportTemplate.h"

#include <set>

class CKestravaDoc;

// The media files that are used in this part of the film, each with the time until which it is used.
OrvanAV::NeededFiles FindNeededFiles(CKestravaDoc& document, const OrvanAV::CTRange& range,
                                     std::set<CString>* missing = nullptr);
// Or the user can do without what is missing. That joins the accepted files, which are not asked about again.
bool IsMediaComplete(CKestravaDoc& document, const OrvanAV::CTRange& range, std::set<CString>& accepted);
bool IsUsedByFilm(CKestravaDoc& document, const CString& path); // then nothing may be written there

// While it lives, the engine exports and nothing else. Then the preview shows the film again. It fails when other media
// are missing than the accepted ones.
class FilmExport {
public:
    FilmExport(CKestravaDoc& document, const OrvanAV::CExportTemplate& how, const CString& path,
               const OrvanAV::CTRange& range, int quality, const std::set<CString>& accepted = {});
    ~FilmExport();
    FilmExport(const FilmExport&) = delete;
    FilmExport& operator=(const FilmExport&) = delete;

    // Before its start, which would do it on this thread: recordings that could go out as they are have to be read
    // through for it, which takes minutes where a drive is slow. False when the user does not want to wait.
    bool DecideWhatIsCopied();
    OrvanAV::CExportFile& GetFile() { return *m_file; }

private:
    CKestravaDoc& m_document;
    const CString m_path;
    const std::unique_ptr<OrvanAV::CExportFile> m_file;
};
