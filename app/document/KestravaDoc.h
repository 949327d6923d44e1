#pragma once

// CKestravaDoc: the open film, its file, its undo steps and the engine that plays it. The program has at most one.
// Edits come as commands; views hear of them by hints. User-interface thread only.

#include "app/document/AutoSave.h"
#include "app/document/CmdStack.h"
#include "app/document/Film.h"
#include "app/document/MediaWatch.h"
#include "platform/windows/Document.h"

#include <set>

namespace OrvanAV {
class CPreviewFileManager;
class CRenderEngine;
class CTextManager;
} // namespace OrvanAV
namespace Story {
struct CEvent;
}
namespace Timeline {
class CDrawObject;
}

class CKestravaDoc : public CDocument {
    DECLARE_DYNCREATE(CKestravaDoc)
public:
    CKestravaDoc();
    ~CKestravaDoc() override;

    bool OnNewDocument() override;
    bool OnOpenDocument(const CString& path) override;
    bool DoFileSave() override; // asks first when somebody else has saved another version
    bool OnSaveDocument(const CString& path) override;
    void OnCloseDocument() override;
    void DeleteContents() override;
    void SetModifiedFlag(bool modified = true) override;
    bool SaveCopy(const CString& path);          // the film keeps its own path, and its changes are still unsaved
    void SetAutoSave(bool on, int milliseconds); // how often that is done
    const FilmPlace& GetPlace() const { return m_place; }
    void OpenWorkEnded(); // see DocumentHost: the film has got what was kept of it

    // --- The film ---
    Film& GetFilm() { return *m_film; }
    CKestravaTimeline* GetTimeline() { return m_film->timeline.get(); }
    Timeline::CMarkers& GetMarkers() { return m_film->markers; }
    CMediaBasket* GetBasket() const { return m_film->basket.get(); } // or null
    void SetBasket(std::unique_ptr<CMediaBasket> basket) { m_film->basket = std::move(basket); }
    const ExportRecord& GetExportSettings() const { return m_film->exportRecord; }
    void SetExportSettings(const ExportRecord& settings);
    OrvanAV::CTRange GetExtent(); // of all that can be seen and heard
    // What is between the two selection markers; false when none is set.
    bool GetMarkerRange(OrvanAV::CTRange& range);

    // --- Editing; see CCmdSession ---
    CKestravaCmdStack& GetCmdStack() { return m_commands; }
    void Undo(int steps = 1);
    void Redo(int steps = 1);
    void UpdateModified(); // after anything was done, undone or redone
    void SendHint(HintObject& hint);
    void SendHint(int hint);
    void SendTextChanged(Timeline::CDrawObject& text); // by story commands, which send no hints
    // To be deleted as soon as the program has nothing else to do: titles whose text became empty.
    void QueueForDeletion(Timeline::CTimeObject* object) { m_toDelete.insert(object); }
    bool UnqueueForDeletion(Timeline::CTimeObject* object) { return m_toDelete.erase(object) != 0; }
    std::set<Timeline::CTimeObject*> TakeQueuedForDeletion() { return std::exchange(m_toDelete, {}); }

    // --- Playing ---
    OrvanAV::CRenderEngine* GetRenderEngine() const { return m_engine; }
    void UpdateRender();         // describes the film to the engine again
    void ApplyPreviewSettings(); // how well it renders, and the borders it shows
    OrvanAV::CTPos GetCaret() const { return m_caret; }
    void Seek(OrvanAV::CTPos position, bool byFrames = false, bool scrub = false); // or by so many frames
    void SetRenderPos(OrvanAV::CTPos position) { m_renderPosition = position; }
    void SyncCaretToEngine();
    bool SaveCaret(); // before scrubbing; false while the film plays
    void RestoreCaret();
    bool IsCaretSaved() const { return m_isCaretSaved; }
    void QuantizeToFrames(OrvanAV::CTPos& position, int mode);
    void QuantizeCaret();

    // --- Parts that were rendered beforehand ---
    OrvanAV::CPreviewFileManager& GetPreviewFiles();             // which know the film as it is now
    const std::vector<OrvanAV::CTRange>& GetPrerenderedRanges(); // none while such files are not used
    void PreviewFilesChanged();

    // --- Media files ---
    std::set<CString> GetMediaFiles();                                       // of all clips
    bool TakeNewlyOpened() { return std::exchange(m_isNewlyOpened, false); } // once for each film
    bool LookAtFilesOf(const std::vector<Timeline::CFileSource*>& clips);    // true when one is another clip now
    void UpdateCustomFilters();
    bool TryCustomFilters(const CString& path);             // true when the file can be read now
    void MediaFilesChanged(const std::set<CString>& paths); // written, gone, or there again
    void RefreshChangedMedia(); // before an export: other programs may just have written to files of the film
    void WatchMedia(MediaWatch::Versions others); // every few seconds; also tells of files that are not in the film

private:
    void SetFilm(std::unique_ptr<Film> film, const FilmPlace& place);
    bool Write(const CString& path, Report& report);
    void BeginFilm(); // the engine and all windows take to the film that was set
    void StartEngine();
    void EndEngine();
    void SetEngineFormats();
    void LocateMissingMedia();
    void FollowRenamedFolders();
    void RefreshClips(const std::set<CString>* paths = nullptr); // what their files turn out to be now; null: all files
    void OnAutoSaveBackup();
    void CreateTextManager();
    void ReleaseTextManager();
    bool OnStoryChanged(const Story::CEvent& event);

    Kernel::CPtr<OrvanAV::CTextManager> m_textManager; // of the titles' stories
    std::unique_ptr<Film> m_film;
    FilmPlace m_place;
    CKestravaCmdStack m_commands;
    std::uint64_t m_savedState = 0; // of the undo steps
    bool m_changedBesides = false;  // without an undo step, since it was saved
    Kernel::CPtr<OrvanAV::CRenderEngine> m_engine;
    std::set<Timeline::CTimeObject*> m_toDelete;
    OrvanAV::CTPos m_caret;
    OrvanAV::CTPos m_renderPosition;
    OrvanAV::CTPos m_savedCaret;
    bool m_isCaretSaved = false;
    bool m_isNewForPreviewFiles = true; // the film has changed since they were told
    bool m_isNewlyOpened = false;
    MediaWatch m_mediaWatch;
    OCAutoSave m_autoSave;
    bool m_toldOfFailedCopy = false; // since the last one that was made

    DECLARE_MESSAGE_MAP()
};

CKestravaDoc* GetOpenDocument();           // null before the first and after the last
OrvanAV::CRenderEngine* GetRenderEngine(); // the open film's; null while there is none
