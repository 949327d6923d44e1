#pragma once

// Parts of a film that were rendered beforehand, since they take long: they are played and exported in its place. A
// part is known by what it shows (HashedFilm.h), so its file serves wherever it is moved, and no longer once it is
// changed.
//
//   files.SetFilm(description); after each edit
//   if (auto job = files.Plan(range)) { have it written: see FilmWriter.h }
//   files.Add(job->file);
//
// Their frames have the fields of the film.
//
// Files lie below one folder: new ones in it, those of a saved film in a folder of its own; older ones below folders
// that the user had chosen before. No other file is ever moved or deleted, whatever a film says. Of the thread that
// owns the engine, but for what says so.

#include "engine/playback/PreviewFile.h"
#include "engine/video/HashedFilm.h"

namespace OrvanAV {

class CRenderEngine;

std::vector<CTRange> MergeRanges(std::vector<CTRange> ranges); // those that touch become one; in their order

class CPreviewFileManager : public Kernel::CRefCount {
public:
    explicit CPreviewFileManager(CRenderEngine* engine = nullptr) : m_engine(engine) {} // that reads the files

    void SetRootFolders(std::vector<CString> folders) { m_roots = std::move(folders); } // at least one, for new files
    void SetVideoFormat(const CVideoStreamInfo& format);                                // of the film
    // While it does not know all of its recordings, since one is away, it keeps the files that it had before.
    void SetFilm(Rec::CRecList* film, bool isComplete = true);
    const Rec::CRecList* GetFilmDescription() const { return m_description; } // may be null
    void Enable(bool enable) { m_isEnabled = enable; }
    bool IsEnabled() const { return m_isEnabled; }                   // any thread
    void SetAutomatic(bool automatic) { m_isAutomatic = automatic; } // new parts are rendered after each edit
    bool IsAutomatic() const { return m_isAutomatic; }

    struct Job {
        Kernel::CPtr<CPreviewFile> file; // to be written to its path
        CTRange range;
        Kernel::CPtr<Rec::CRecList> film;
        CVideoStreamInfo format;
    };
    // Nothing when no part of the range takes long, or files have them all.
    std::optional<Job> Plan(CTRange range);
    void Add(CPreviewFile* file);                       // it is there now
    const std::vector<CTRange>& GetPrerenderedRanges(); // of the film, in their order
    void Clear();                                       // deletes all files of the film

    // --- Any thread ---
    bool HasFiles() const;
    // Where the frame with this range on the timeline is, and its number there. The stretches are all that are in it.
    bool LookUp(const CTRange& frame, const std::vector<FilmStretch>& stretches, CString& path,
                std::int64_t& inFile) const;

    // --- The film's own file ---
    void Open(const PreviewFileRecord& record); // of another film. What the one before has not saved is deleted
    PreviewFileRecord GetRecord();              // of the files that the film uses
    void MoveTo(const CString& filmPath);       // before it is saved there: new files go into the film's folder
    void DeleteLeftovers(); // new files that the open film does not know: a program has ended before it could
    void OnSaved();         // now files that it uses no longer are deleted

private:
    HashedFilm& GetFilm();
    bool HasMedia(const FilmStretch& stretch);
    std::vector<CTRange> GetCovered(const FilmStretch& stretch) const;
    std::set<CPreviewFile*> GetFiles() const;
    std::set<CPreviewFile*> GetUsedFiles();
    void Forget(CPreviewFile* file);
    void Delete(const CString& path) const;
    void DeleteUnlessKept(const std::set<CString>& paths) const; // by a film that could not move them
    bool IsOwn(const CString& path) const;
    bool IsInRoot(const CString& path) const; // as new files are, and not in the folder of a film
    std::vector<CString> GetRoots() const;    // without those on a drive that does not answer: nobody waits for it
    const CString& GetRoot() const { return m_roots.front(); }
    CString GetFilmFolder() const;

    CRenderEngine* const m_engine;
    std::vector<CString> m_roots{CString()};
    CString m_subFolder;
    CString m_filmPath;
    std::set<CPreviewFile*> m_kept; // may show a recording that is away
    std::set<CString> m_unsaved;    // paths of files made since the film was saved
    CVideoStreamInfo m_format;
    Kernel::CPtr<Rec::CRecList> m_description;
    std::optional<HashedFilm> m_film; // of the description, since it was first needed
    std::optional<std::vector<CTRange>> m_prerendered;
    std::atomic<bool> m_isEnabled = true;
    bool m_isAutomatic = false;

    mutable std::mutex m_lock; // guards the files and their paths; the owner's thread alone changes them
    std::multimap<std::uint32_t, Kernel::CPtr<CPreviewFile>> m_files; // by each of their hashes
};

} // namespace OrvanAV
