#pragma once

// The media that belong to the open film, in folders: files come in by a dialog, from the desktop or the clipboard, and
// leave for the timeline.

#include "app/panes/MediaGallery.h"
#include "platform/windows/DragDrop.h"

class CMediaBinGallery : public CMediaGallery, private IDropTarget {
public:
    CMediaBinGallery();
    bool Create(CWnd* parent, UINT id) override;

    // What the film stores.
    std::unique_ptr<CMediaBasket> CreateBasket() const;
    void LoadBasket(const CMediaBasket& basket); // adds to what is there

    static bool IsMediaFile(const CString& path); // by its name
    bool ImportMedia();                           // asks for files; false: none
    void AddFiles(const std::vector<CString>& paths, OrvanUiGdi::TreeList::Folder& folder); // and folders; one edit
    void AddToTimeline(); // what is selected, at the caret, which moves behind it

    void OnHint(HintObject& hint) override;

protected:
    bool CanReorder() const override { return true; }
    void OnActivated() override;
    void OnPaintBackground(CDC& dc, const CRect& rect) override;

    void OnContextMenu(CWnd* window, CPoint screen);
    LRESULT OnFilesDropped(WPARAM, LPARAM);
    void OnImport() { ImportMedia(); }
    void OnAddToTimeline() { AddToTimeline(); }
    void OnNewFolder();
    void OnCopy();
    void OnCut();
    void OnPaste();
    void OnRename();
    void OnRemove() { RemoveSelected(); }
    void OnSelectAll() { SelectAllCells(); }
    void OnOpen();
    void OnOpenFolder();

    DECLARE_MESSAGE_MAP()

private:
    void DragEnter(const std::vector<CString>& files, CPoint point) override;
    void DragOver(CPoint point) override;
    void DragLeave() override { SetDropFolder(nullptr); }
    void Drop(const std::vector<CString>& files, CPoint point) override;

    std::vector<CString> m_dropped; // to be imported when the other program has its answer
    CPoint m_dropPoint;
};
