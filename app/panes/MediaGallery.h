#pragma once

// A gallery of media. It finds out what is in the files, those that can be seen first, and makes clips of what is
// selected.

#include "app/edits/Selections.h"
#include "app/panes/GalleryWnd.h"
#include "app/panes/MediaCells.h"
#include "app/timeline/tools/SourceDragDropSession.h"

class CMediaGallery : public GalleryWnd {
public:
    bool Create(CWnd* parent, UINT id) override;
    void OnHint(HintObject& hint) override;
    void OnVisibleSetChanged() override;

    // New clips of the selected cells, one behind the other from 0 on; long ones overlap. They are the caller's.
    SourceSelection CreateClips();

protected:
    bool CanRename(const OrvanUiGdi::TreeList::Item&) const override { return true; }
    bool CanSelectMultiple() const override { return true; }
    bool CanDrag() const override { return true; }
    void OnDragMove(CPoint screen) override;
    void OnDragEnd(CPoint screen) override;
    void OnDragCancel() override { m_dragged.reset(); }
    std::vector<CMediaBinFileCell*> GetFileCells(bool onlySelected) const;

    LRESULT OnFileDescribed(WPARAM request, LPARAM result);
    LRESULT OnPoster(WPARAM, LPARAM cell);

    DECLARE_MESSAGE_MAP()

private:
    void ProbeFiles();

    std::unique_ptr<SourceDragDropSession> m_dragged; // once they have left the gallery
};
