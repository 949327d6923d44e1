#pragma once

// Runs the designer of menus, or the writing of a disc, inside one call. The program derives a class from this one for
// all that needs the film, which this library does not know.
//
// User-interface thread only.

#include "discdesigner/design/BurnInfo.h"
#include "engine/exporting/ExportFile.h"

#include <memory>
#include <set>

class BurnDoc;
class CDC;
class ChapterPointServer;
class CWnd;
class MenuResources;

// What of the film is exported, and how well.
struct FilmPart {
    OrvanAV::CTRange range;
    std::vector<OrvanAV::CTPos> chapters; // with which players shall be able to begin, on the timeline
    int quality;
    ULONGLONG room; // on the disc, in bytes: recordings that fit are copied as they are. 0: as the template says
};

// Plays a part of the film in a window, as long as it lives.
class PlayingFilm {
public:
    virtual ~PlayingFilm() = default;
    virtual void Move(const CRect& place) = 0; // in the window
    virtual void Draw(CDC& dc) = 0;
};

class BurnUI {
public:
    enum Result : unsigned { // bits, but for the second
        ResultRan = 1,
        ResultNotRun = 2, // the film is too short, or the user did not like what it was told about it
        ResultBurnInfoChanged = 4,
        ResultContentChanged = 8,
        ResultChaptersChanged = 0x10,
        ResultDiscWritten = 0x20,
        ResultUserBurnVCD = 0x40,
        ResultUserBurnDVD = 0x80
    };

    enum HelpTopic { // known to the program
        HelpDiscSettings = 6,
        HelpWriteDisc = 8,
        HelpWriteImage = 9,
        HelpWriteFromImage = 10,
        HelpDesigner = 11,
        HelpTutorial = 12 // about writing a project to DVD
    };

    BurnUI();
    virtual ~BurnUI();
    BurnUI(const BurnUI&) = delete;
    BurnUI& operator=(const BurnUI&) = delete;

    static BurnUI* Instance() { return m_running; }  // the one that runs, or null
    static constexpr int GetDpi() { return 72'000; } // the designer's own units in an inch

    unsigned DoModal(CWnd* parent, const BurnInfo& info); // Result bits; afterwards GetBurnInfo has what came of it
    BurnInfo& GetBurnInfo() { return m_info; }
    BurnDoc* GetDoc() const { return m_doc.get(); }
    CWnd* GetMainWnd() const { return m_parent; } // owns the dialogs

    // --- What the program does ---
    virtual bool IsDevMode() const { return false; } // for those who design templates
    virtual void ShowHelpTopic(int topic) = 0;
    // How a film is exported to a disc of this format; with this bit rate, unless it is 0. Null when it can't be.
    // It stays the program's.
    virtual OrvanAV::CExportTemplate* GetVideoExportTemplate(DocSize::Type type, double bitRate) = 0;
    // Asked whenever the user begins to write: media may have gone since the last time. False: he wants them back
    // first.
    virtual bool IsFilmComplete() { return true; }
    // The media of the film that are there now: the menu of a disc shows them when the film has long been exported.
    virtual std::set<CString> GetPresentMedia() { return {}; }
    // A part of the film, ready to be started. Until it is released the engine exports, and nothing else. Null when the
    // user does not want to wait until its media are read.
    virtual std::shared_ptr<OrvanAV::CExportFile> CreateMovieExportFile(const OrvanAV::CExportTemplate& how,
                                                                        const CString& path, const FilmPart& part) = 0;
    // Finished exports are used again. Also found is one of a lower bit rate.
    virtual bool FindCachedExport(const OrvanAV::CExportTemplate& how, const FilmPart& part, CString& path,
                                  double& bitRate) = 0;
    virtual void CacheExportRange(const OrvanAV::CExportTemplate& how, const CString& path, const FilmPart& part) = 0;
    virtual void CacheCopy(const CString& /*path*/, const CString& /*copy*/) {} // of a file that was found there
    // Then this file or folder can't be replaced.
    virtual bool UsesFilesOf(const CString& /*place*/) const { return false; }
    // That makes the film as large as this, in bytes; 0 when there is no way to export it.
    virtual double EstimateVideoBitRate(DocSize::Type type, ULONGLONG size, OrvanAV::CTDur duration) = 0;
    // Pictures of the film for the buttons of chapters. Null: they have none.
    virtual std::unique_ptr<ChapterPointServer> CreateChapterPictures();
    // Asks for a chapter's name, its picture, and what plays next. The range is its part of the film. False: no change.
    virtual bool EditChapter(ChapterPoint& chapter, const OrvanAV::CTRange& range, CWnd* parent);
    // The same for a new chapter, and where in the film it begins. `others`: the chapters that exist.
    virtual bool AddChapter(ChapterPoint& chapter, const std::vector<ChapterPoint>& others, CWnd* parent);
    // Asks for a film, or else a picture or a sound, as wanted. Empty: the user has chosen none.
    virtual CString DoImportMediaDialog(CWnd* parent, bool withPictures, bool withSound);
    // The user has changed something in the designer, which the program gets when that closes.
    virtual void OnDesigned() {}
    // The window hears WM_PREVIEW_ENDED when that part has played. Null: it can't be played.
    virtual std::unique_ptr<PlayingFilm> PlayFilm(CWnd& window, const CRect& place, const OrvanAV::CTRange& range);
    // The same with the beginning of a file, which is only heard.
    virtual std::unique_ptr<PlayingFilm> PlaySound(CWnd& window, const CString& path, double seconds);

protected:
    void Begin(CWnd* parent, const BurnInfo& info); // makes the document
    void End();
    // The galleries, and the pages as they were designed, or else those that every film gets. False: the galleries are
    // not there, and the user knows it.
    bool OpenMenus();
    void MakeThumbnails(DWORD longestWait); // for pictures of chapters that are still being made

private:
    unsigned DesignMenu(const BurnInfo& before); // Result bits: of the design, the chapters, and how the user left
    bool ValidateBurnDocSize();                  // these three are false when the user does not want it so
    bool ValidateChapterPoints();
    bool ValidateIntroChapterPoint();
    void ValidatePosterFrames();

    static inline BurnUI* m_running = nullptr;

    BurnInfo m_info;
    std::unique_ptr<MenuResources> m_menus;
    std::unique_ptr<ChapterPointServer> m_chapterPictures;
    std::unique_ptr<BurnDoc> m_doc;
    CWnd* m_parent = nullptr;
};
