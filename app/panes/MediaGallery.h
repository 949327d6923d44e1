#pragma once

// A gallery of media. It finds out what is in the files, those that can be seen first, and makes clips of what is
// selected. Its parent gets WM_FILE_DESCRIBED whenever one more is known.

#include "app/document/Selections.h"
#include "app/panes/FileCell.h"
#include "app/panes/GalleryWnd.h"

#include <deque>

class CMediaGallery : public GalleryWnd {
public:
    bool Create(CWnd* parent, UINT id) override;
    void OnHint(HintObject& hint) override;
    void OnVisibleSetChanged() override;

    std::vector<CFileCell*> GetFileCells() const;
    std::vector<CFileCell*> GetSelectedFileCells() const;
    std::vector<CMediaCell*> GetCellsForFilm() const; // the selected ones, and what is in selected folders
    void NotifyIndexed(const CString& path, bool success);

    // New clips of the cells for the film, one behind the other from 0 on; long ones overlap. They are the caller's.
    SourceSelection CreateClips();
    void SayWhatWasLeftOut() const; // in the status bar, once they are in the film

protected:
    // For files that are used before they are known: a second at most, for all together.
    void WaitForDescriptions(const std::vector<OrvanUiGdi::TreeList::Cell*>& cells);
    bool CanRename(const OrvanUiGdi::TreeList::Item&) const override { return true; }
    bool CanSelectMultiple() const override { return true; }
    bool IsPreviewEnabled() const override;
    std::unique_ptr<DragDropSession> CreateDragSession() override;
    void OnDropped() override;
    void ProbeFiles(); // those of which nothing is known yet

    LRESULT OnFileDescribed(WPARAM request, LPARAM result);
    LRESULT OnPoster(WPARAM, LPARAM cell);
    void OnTimer(UINT_PTR id);
    void OnShowWindow(bool show, UINT reason);
    void OnCreateIndex();
    void OnConvertMp3();

    DECLARE_MESSAGE_MAP()

private:
    void ProbeNextFiles();

    // Listed anew whenever a cell comes or goes.
    std::vector<CFileCell*> m_probed;
    std::deque<CFileCell*> m_waiting; // those that can be seen first
};
