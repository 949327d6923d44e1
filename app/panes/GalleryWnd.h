#pragma once

// The base of the program's galleries: lists whose cells play under the pointer and can be dragged onto the timeline,
// and whose edits are undo steps of the open film.

#include "app/document/Hints.h"
#include "engine/playback/VideoPreviewRect.h"
#include "platform/uikit/TreeList.h"

class DragDropSession;
class GalleryCell;

// To the window of the program that cells are dragged over, where the timeline does not take them.
// wParam: the gallery, null when they have left; lParam: the point on the screen.
inline constexpr UINT WM_GALLERY_DRAG_OVER = 0x8007;
inline constexpr UINT WM_GALLERY_DROP = 0x8008;

// Of the lists, from the left: a narrow pane shows only the first ones. Start and end are those of the part that is
// used.
enum GalleryColumn { NameColumn, DurationColumn, StartColumn, EndColumn };

class GalleryWnd : public OrvanUiGdi::TreeList::CtrlWithSelection {
public:
    GalleryWnd();
    ~GalleryWnd() override;

    virtual bool Create(CWnd* parent, UINT id);
    virtual void OnHint(HintObject&) {}
    void SetDraggable(bool draggable) { m_draggable = draggable; }

    void StartPreview(GalleryCell& cell); // unless one plays
    void StopPreview();
    bool IsPreviewing(const GalleryCell& cell) const { return m_previewed == &cell; }

    COLORREF GetBackgroundColour() const override;
    void OnVisibleSetChanged() override { StopPreview(); }
    bool PreTranslateMessage(MSG* message) override;

protected:
    virtual bool IsPreviewEnabled() const { return !IsDragging(); }
    virtual std::unique_ptr<DragDropSession> CreateDragSession() = 0; // of the selection; null: nothing to drag
    virtual void OnDropped();                                         // they are in the film
    virtual void OnEdited() {}                                        // done, undone or redone

    // The menu that belongs to a context menu message, where it belongs; its command is sent to the gallery.
    void TrackContextMenu(CMenu& menu, CPoint screen);

    void ExecuteEdit(OrvanUiGdi::TreeList::Edit* edit) override;
    void OnSelectionChanged() override;
    void OnPaintOver(CDC& dc) override;
    bool CanDrag() const override { return m_draggable; }
    void OnDragBegin() override { StopPreview(); }
    void OnDragMove(CPoint screen) override;
    void OnDragEnd(CPoint screen) override;
    void OnDragCancel() override;

    void OnDestroy();
    void OnShowWindow(bool show, UINT reason);
    LRESULT OnPreviewEnded(WPARAM wParam, LPARAM lParam);

    DECLARE_MESSAGE_MAP()

private:
    class UndoAction;
    void SetDropWindow(HWND window);

    bool m_draggable = true;
    bool m_hasLeft = false; // of a drag: the session is made then, since it may have to wait for files
    std::unique_ptr<DragDropSession> m_drag;
    HWND m_dropWindow = nullptr;
    OrvanAV::CVideoPreviewRect m_previewRect;
    const GalleryCell* m_previewed = nullptr; // only compared: it may be gone
};
