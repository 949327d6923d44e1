#pragma once

// Media in folders: those of the open film, which stores them, or the user's library for all films. Files come in by a
// dialog, from the desktop or the clipboard, and leave for the timeline. Each change is one undo step.

#include "app/panes/MediaBinCells.h"
#include "app/panes/MediaGallery.h"
#include "ui/controls/FileDropTarget.h"

class CMediaBinGallery : public CMediaGallery, private CFileDropTarget {
public:
    using Folder = OrvanUiGdi::TreeList::Folder;

    explicit CMediaBinGallery(bool library);
    bool Create(CWnd* parent, UINT id) override;
    bool IsLibrary() const { return m_library; }

    // --- What is stored ---
    std::unique_ptr<CMediaBasket> CreateBasket() const;  // without the samples
    void ShowBasket(const CMediaBasket& basket);         // in place of what is there
    bool LocateFiles(OCFileHunter& hunter, bool isEdit); // see DocumentHost::LocateShownMedia
    void LoadLibrary();
    void SaveLibrary() const;

    // --- Media come in; without a folder, where the selection is ---
    bool ImportMedia(bool insert = false); // asks for files; false: none. `insert` only changes the dialog's title
    void AddFiles(const std::vector<CString>& paths, Folder* folder = nullptr); // and folders with media in them
    void AddFile(const CString& path, double pixelAspect = -1);                 // whatever its name says
    // From the desktop, onto any other window of the program: they also become clips of the film, if its tracks are
    // there. False when there are no media among them.
    bool DropOnFilm(std::vector<CString> paths, CPoint screen);
    void AddProcItem(const Timeline::CKeyframeEnvelope& params, const CString& name);
    void AddDrawSourceItem(const Timeline::CDrawSource& source, const CString& name);

    // --- The selection ---
    void AddToTimeline(); // at the caret, which moves behind it
    bool IsSelectionReadOnly() const;
    bool CanRotate() const;
    void Rotate(int quarterTurns); // to the left
    bool CanTrim() const;
    void Trim(); // asks which part of the file is used
    bool CanFindScenes() const;
    void FindScenes(); // the scenes that the user chooses become items

    void OnHint(HintObject& hint) override;

protected:
    bool CanRename(const OrvanUiGdi::TreeList::Item& item) const override { return item.CanMove(); }
    bool CanReorder() const override { return true; }
    void OnHeaderClicked(int column) override { SortBy(column); }
    void OnActivated() override;
    void OnEntered() override;
    void OnEdited() override;
    void OnPaintBackground(CDC& dc, const CRect& rect) override;

    void OnDestroy();
    void OnContextMenu(CWnd* window, CPoint screen);
    LRESULT OnFilesDropped(WPARAM, LPARAM);
    void OnImport(UINT command);
    void OnNewSource(UINT command);
    void OnNewFolder();
    void OnCopy() { Copy(); }
    void OnCut();
    void OnPaste();
    void OnAddToOther();
    void OnProperties();
    void OnRename();
    void OnRemove();
    void OnOpen();
    void OnOpenFolder();

    DECLARE_MESSAGE_MAP()

private:
    Folder& GetInsertFolder(Folder* wanted = nullptr) const; // the root instead of one that takes nothing
    void AddItems(OrvanUiGdi::TreeList::Items items, Folder* folder = nullptr);
    void AddItem(const CMediaItemBase& item, Folder* folder = nullptr);
    void DropSelected(CPoint place);
    bool WaitForSelected();
    void SayWhyNothingCame() const;
    void StoreSelection(CMediaFolder& into) const;
    bool Copy();

    bool AcceptFiles(const std::vector<CString>& paths) override;
    void OnDragOverFiles(CPoint screen) override;
    void OnDragLeaveFiles() override { SetDropFolder(nullptr); }
    void OnDropFiles(const std::vector<CString>& paths, CPoint screen) override;
    Folder& GetFolderAt(CPoint screen) const;

    const bool m_library;
    std::vector<CString> m_dropped; // to be imported when the other program has its answer
    CPoint m_dropPoint;
};
